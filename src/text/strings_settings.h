#pragma once

#include "text/stringsection.h"

// The rows and choices of the settings dialogs.
namespace text {

/// The definition of a measurement.
struct StringSectionMeasDlg : StringSection {
    StringSectionMeasDlg() : StringSection("MeasDlg") {}

    TEXT(DataType, "Type");
    TEXT(DataTypeWideband, "overall");
    TEXT(DataTypeDemodWideband, "g-demod overall");
    TEXT(DataTypeTime, "time");
    TEXT(DataTypeDemodTime, "g-demod time");
    TEXT(DataTypeOrbit, "orbit");
    TEXT(DataTypeSmax, "smax");
    TEXT(DataTypeSpec, "spectrum");
    TEXT(DataTypeCepstrum, "cepstrum");
    TEXT(DataTypeDemodSpec, "g-demod spectrum");
    TEXT(DataTypeSpeed, "speed");
    TEXT(DataTypeDorn, "dorn");
    TEXT(DataTypeOrders, "orders");
    TEXT(DataTypeAmpPhase, "1x amp+phase");
    TEXT(DataTypeFresp, "fresp");
    TEXT(DataTypeDc, "dc");
    TEXT(DataTypeCenterLine, "center line");
    TEXT(DataTypeBinaryInput, "binary input");
    TEXT(DataTypeOctaveSpectrum, "octave spectrum");
    TEXT(DataTypeSoundLevel, "sound level");
    TEXT(DataTypeEqSoundLevel, "equivalent sound level");
    TEXT(DataTypeVesko, "vesko");
    TEXT(DataTypePhaseShift, "phase shift");
    TEXT(DataTypeRecord, "record");
    TEXT(DataTypeIrTemperature, "ir temperature");
    TEXT(DataTypeUltrasound, "ultrasound");
    TEXT(ManualEntry, "Manual Entry");
    TEXT(Detect, "Detect Type");
    TEXT(DetectRMS, "RMS");
    TEXT(Detect0P, "0-P");
    TEXT(DetectPP, "P-P");
    TEXT(DetectScaled0P, "Scaled 0-P");
    TEXT(DetectScaledPP, "Scaled P-P");
    TEXT(DetectTrue0P, "True 0-P");
    TEXT(DetectTruePP, "True P-P");
    TEXT(DetectCrest, "Crest");
    TEXT(DetectKurtosis, "Kurtosis");
    TEXT(DetectAvg, "AVG");
    TEXT(Channel, "Channel");
    TEXT(Channel1, "A channel number");
    TEXT(Channel2, "B channel number");
    TEXT(DcChannel1, "DC A channel number");
    TEXT(DcChannel2, "DC B channel number");
    TEXT(AllChannels, "All Channels");
    TEXT(AllChannelsYes, "yes");
    TEXT(AllChannelsNo, "no");
    TEXT(ZoomSpec, "Zoom Spectrum");
    TEXT(CenterFreq, "Center Freq");
    TEXT(Fmin, "Fmin");
    TEXT(FminNone, "none");
    TEXT(Fmax, "Fmax");
    TEXT(DemodFmin, "DEMOD fmin");
    TEXT(DemodFmax, "DEMOD fmax");
    TEXT(TriggerControled, "Trigger Control");
    TEXT(Triggers, "Number of Triggers");
    TEXT(Samples, "Samples");
    TEXT(Avg, "Avg");
    TEXT(AvgOff, "off");
    TEXT(Unit, "Unit");
    TEXT(Lines, "Lines");
    TEXT(Overlap, "Overlap");
    TEXT(DornFs, "DORN FS");
    TEXT(Orders, "Orders");
    TEXT(FrespInput, "Input");
    TEXT(FrespOutput, "Output");
    TEXT(FrespResultType, "Result Type");
    TEXT(FrespResultTypeH1, "H1");
    TEXT(FrespResultTypeH2, "H2");
    TEXT(FrespResultTypeH3, "H3");
    TEXT(AvgType, "Averaging");
    TEXT(AvgTypeLinear, "linear");
    TEXT(AvgTypePeakHold, "peak hold");
    TEXT(AvgTypeTimeSynchro, "time synchro");
    TEXT(AvgTypeExponential, "exponential");
    TEXT(AvgTypeMaximum, "maximum");
    TEXT(AvgTypeMinimum, "minimum");
    TEXT(AvgTypeMedian, "median");
    TEXT(Win, "Window");
    TEXT(WinRectangular, "rectangular");
    TEXT(WinHanning, "hanning");
    TEXT(WinTransient, "transient");
    TEXT(WinExponential, "exponential");
    TEXT(WinFlatTop, "flat top");
    TEXT(WinShift, "Shift");
    TEXT(WinLength, "Length");
    TEXT(Resolution, "Resolution");
    TEXT(ResolutionSpeed, "speed");
    TEXT(ResolutionFrequency, "frequency");
    TEXT(OctResolution, "Resolution");
    TEXT(OctFreqRange, "Frequency Range");
    TEXT(OctFreqRangeHigh, "high");
    TEXT(OctFreqRangeLow, "low");
    TEXT(OctFrequencyWeighting, "Frequency Weighting");
    TEXT(OctFrequencyWeightingNone, "none");
    TEXT(EqLevelTime, "Time[s]");
    TEXT(Frequency, "Frequency");
    TEXT(Velfmin, "Vel fmin");
    TEXT(VelLimitsMultiplier, "Vel Limits Multiplier");
    TEXT(Accfmin, "Acc fmin");
    TEXT(AccLimitsMultiplier, "Acc Limits Multiplier");
};
extern StringSectionMeasDlg MeasDlg;

/// Where a measurement definition came from, in the order of kovra::RXC_Subtype.
struct StringSectionSubtypes : StringSection {
    StringSectionSubtypes() : StringSection("Subtypes") {}

    TEXT(GENERAL, "GENERAL");
    TEXT(SPEED, "SPEED");
    TEXT(ISO_RMS, "ISO RMS");
    TEXT(BEARING_RMS, "BEARING RMS");
    TEXT(LBEARING_RMS, "LBEARING RMS");
    TEXT(OVERALL_RMS, "OVERALL RMS");
    TEXT(ISO_0P, "ISO 0-P");
    TEXT(BEARING_0P, "BEARING 0-P");
    TEXT(LBEARING_0P, "LBEARING 0-P");
    TEXT(OVERALL_0P, "OVERALL 0-P");
    TEXT(ISO_TIME, "ISO TIME");
    TEXT(BEARING_TIME, "BEARING TIME");
    TEXT(LBEARING_TIME, "LBEARING TIME");
    TEXT(OVERALL_TIME, "OVERALL TIME");
    TEXT(ISO_SPEC, "ISO SPECTRUM");
    TEXT(OVERALL_SPEC, "OVERALL SPECTRUM");
};
extern StringSectionSubtypes Subtypes;

struct StringSectionGraphDlg : StringSection {
    StringSectionGraphDlg() : StringSection("GraphDlg") {}

    TEXT(StatisticsTable, "Statistics Table");
    TEXT(CursorPosition, "Cursor Position");
    TEXT(CursorType, "Cursor");
    TEXT(CursorTypeSingle, "single");
    TEXT(CursorTypeHarm, "harmonic");
    TEXT(CursorTypeSideband, "sideband");
    TEXT(CursorTypeDelta, "delta");
    TEXT(CursorTypePeriodic, "periodic");
    TEXT(PrimaryCursor, "Primary Cursor");
    TEXT(PrimaryCursorAmpl, "amplitude");
    TEXT(PrimaryCursorPhase, "phase");
    TEXT(PrimaryCursorCoh, "coherence");
    TEXT(PrimaryCursorReal, "real");
    TEXT(PrimaryCursorImag, "imag");
    TEXT(PrimaryCursorA, "A");
    TEXT(PrimaryCursorB, "B");
    TEXT(PrimaryCursorX, "X");
    TEXT(PrimaryCursorY, "Y");
    TEXT(AxeZ, "Axe Z");
    TEXT(AxeZTime, "time");
    TEXT(AxeZSpeed, "speed");
    TEXT(AxeZRegular, "regular");
    TEXT(OrderZ, "Order Z");
    TEXT(OrderZFirstInFront, "first in front");
    TEXT(OrderZLastInFront, "last in front");
    TEXT(View, "View");
    TEXT(SpecViewAmplitude, "amplitude");
    TEXT(SpecViewWaterfall, "cascade");
    TEXT(SpecViewFlat, "spectrograph");
    TEXT(SpecViewPhase, "phase");
    TEXT(SpecViewTime, "time");
    TEXT(OrbitViewOrbit, "orbit");
    TEXT(CenterLineViewCenterline, "center line");
    TEXT(OrbitViewAB, "AB");
    TEXT(OrbitViewXY, "XY");
    TEXT(OrbitViewABOrbit, "AB,orbit");
    TEXT(OrbitViewXYOrbit, "XY,orbit");
    TEXT(ApsViewSingle, "single");
    TEXT(ApsViewAps_t, "aps_t");
    TEXT(ApsViewAp_s, "ap_s");
    TEXT(ApsViewAd_s, "ad_s");
    TEXT(ApsViewPolar, "polar");
    TEXT(ApsView3D, "trend3D_t");
    TEXT(PhaseShiftViewLinear, "linear");
    TEXT(PhaseShiftViewPolar, "polar");
    TEXT(GraphLines, "Graph Lines");
    TEXT(GraphLinesContinuous, "continuous");
    TEXT(GraphLinesDiscrete, "discrete");
    TEXT(PeaksList, "Peaks List");
    TEXT(OrdaTable, "Orda Table");
    TEXT(RangeDb, "Range[dB]");
    TEXT(FrespViewAmplPhase, "ampl,phase");
    TEXT(FrespViewRealImag, "real,imag");
    TEXT(FrespViewNyquist, "nyquist");
    TEXT(FrespViewAmpl, "amplitude");
    TEXT(FrespViewPhase, "phase");
    TEXT(FrespViewCoh, "coherence");
    TEXT(FrespViewTime, "time");
    TEXT(FrespViewAmplitudes, "amplitudes");
    TEXT(Display, "Display", "verb, used in menu as Display value or Display trend");
    TEXT(DisplayValue, "value");
    TEXT(DisplayTrend, "trend");
    TEXT(AxeX, "Axe X");
    TEXT(AxeY, "Axe Y");
    TEXT(AxeLinear, "lin");
    TEXT(AxeLogaritmic, "log");
    TEXT(AxeDb, "dB", "dB shorcut for decibels");
    TEXT(Scale, "Scale");
    TEXT(ScaleMax, "max");
    TEXT(ScaleAuto, "auto");
    TEXT(ScaleFix, "user");
    TEXT(SpeedPeriod, "Speed Period");
    TEXT(FTFPeriod, "FTF Period");
    TEXT(BSFPeriod, "BSF Period");
    TEXT(BPFOPeriod, "BPFO Period");
    TEXT(BPFIPeriod, "BPFI Period");
    TEXT(SynchTable, "Synch Table");
    TEXT(Value, "Value Type");
};
extern StringSectionGraphDlg GraphDlg;

struct StringSectionSensorDlg : StringSection {
    StringSectionSensorDlg() : StringSection("SensorDlg") {}

    TEXT(DcGapChannel, "DC gap channel");
    TEXT(DcGapChannelUndef, "undef");
    TEXT(Position, "Position[°]");
    TEXT(PositionUndef, "undef");
    TEXT(Icp, "ICP");
    TEXT(Sensitivity, "Sensitivity");
    TEXT(Unit, "Unit");
    TEXT(Offset, "Offset");
    TEXT(Name, "Name");
    TEXT(NameUndef, "undef");
    TEXT(linearized, "linearized");
    TEXT(SensorAlreadyDefined, "Sensor \"%s\" has been already defined.",
         "%%s will be replaced by name of the sensor");
    TEXT(LoadParametersQuestion, "Load its parameters?");
    TEXT(RewriteParametersQuestion, "Rewrite its parameters?");
    TEXT(ErrReadingSensorsList, "Error while reading sensors list.");
    TEXT(ErrWritingSensorsList, "Error while writing sensors list.");
};
extern StringSectionSensorDlg SensorDlg;

struct StringSectionTachoSensorDlg : StringSection {
    StringSectionTachoSensorDlg() : StringSection("TachoSensorDlg") {}

    TEXT(TachoLevel, "Tacho Trig Level [V]");
    TEXT(TachoLevelFactory, "factory");
    TEXT(TachoLevelDetect, "detect");
    TEXT(DetectingLevel, "Detecting level");
    TEXT(ErrorWhileDetectingLevel, "Error while detecting level");
    TEXT(SignalSwingIsToSmall, "Signal swing is too small");
    TEXT(TachoPulsesPerRotation, "Pulses per Rotation");
    TEXT(MinSpeed, "Min Speed");
};
extern StringSectionTachoSensorDlg TachoSensorDlg;

struct StringSectionTriggerDlg : StringSection {
    StringSectionTriggerDlg() : StringSection("TriggerDlg") {}

    TEXT(Trigmode, "Trigger Mode");
    TEXT(TrigmodeSingle, "single");
    TEXT(TrigmodeRetrig, "retrig");
    TEXT(Trigger, "Trigger Source");
    TEXT(TriggerFreerun, "freerun");
    TEXT(TriggerExternal, "external");
    TEXT(TriggerTacho, "tacho");
    TEXT(TriggerAmplitude, "amplitude");
    TEXT(TriggerManual, "manual");
    TEXT(TriggerManualSequential, "manual sequential");
    TEXT(Pretrig, "Pretrig [%]");
    TEXT(RunupMode, "Runup Mode");
    TEXT(RunupModeAsap, "asap");
    TEXT(RunupModeAsapAll, "asap all");
    TEXT(RunupModeSpeed, "speed");
    TEXT(RunupModeTime, "time");
    TEXT(RunupModeTimeOrSpeed, "time or speed");
    TEXT(RunupModeManual, "manual");
    TEXT(RunupSpeed, "Speed Change");
    TEXT(RunupTime, "Time Change");
    TEXT(TresholdLevel, "Ampl Trig Level");
    TEXT(TresholdChannel, "Ampl Trig Channel");
    TEXT(ExternalTrigEdge, "External Trig Edge");
    TEXT(ExternalTrigEdgeRising, "rising");
    TEXT(ExternalTrigEdgeFalling, "falling");
    TEXT(ExternalTrigLevel, "External Trig Level [V]");
    TEXT(UseAmplTacho, "Use Ampl Tacho");
    TEXT(AmplTachoHysteresis, "Ampl Tacho Hysteresis");
};
extern StringSectionTriggerDlg TriggerDlg;

struct StringSectionGlobalDlg : StringSection {
    StringSectionGlobalDlg() : StringSection("GlobalDlg") {}

    TEXT(RouteAutosave, "Route Auto Save");
    TEXT(RouteAutoforward, "Route Auto Forward",
         "if true, automatically forwards to next point after data save");
    TEXT(CheckRouteSensors, "Check Route Sensors");
    TEXT(Language, "Language");
    TEXT(Units, "Units");
    TEXT(UnitsMetric, "metric");
    TEXT(UnitsImperial, "imperial");
    TEXT(FreqUnit, "Frequency Unit");
    TEXT(SpeedUnit, "Speed Unit");
    TEXT(PhaseRange, "Phase Range");
    TEXT(DateFormat, "Date Format");
    TEXT(EnableScreenshots, "Enable Screenshots");
    TEXT(PowerOff, "Power Off");
    TEXT(PowerOffNever, "never");
    TEXT(BackgroundColor, "Background Color");
    TEXT(BackgroundColorBlack, "black");
    TEXT(BackgroundColorWhite, "white");
    TEXT(Advanced, "Advanced");
    TEXT(AnglesCounting, "Angles Counting");
    TEXT(withrotation, "with rotation");
    TEXT(againstrotation, "against rotation",
         "if angles counting is set to against rotation, all angles are recalculated to opposite value "
         "(value with opposite sign)");
    TEXT(AnglesWithRotation, "Angles with rotation");
    TEXT(AnglesAgainstRotation, "Angles against rotation");
    TEXT(AnglesCountingError,
         "Angles counting in project is diffrent from settings in instrument.\nChange the value in menu %s / "
         "%s or create new project.");
};
extern StringSectionGlobalDlg GlobalDlg;

/// What a date format is shown with, as in dd.mm.yyyy.
struct StringSectionDateFormat : StringSection {
    StringSectionDateFormat() : StringSection("DateFormat") {}

    TEXT(YearShortcut, "yyyy");
    TEXT(MonthShortcut, "mm");
    TEXT(DayShortcut, "dd");
};
extern StringSectionDateFormat DateFormat;

struct StringSectionSetTimeDlg : StringSection {
    StringSectionSetTimeDlg() : StringSection("SetTimeDlg") {}

    TEXT(Year, "Year");
    TEXT(Month, "Month");
    TEXT(Day, "Day");
    TEXT(Hour, "Hour");
    TEXT(Minute, "Minute");
    TEXT(Second, "Second");
};
extern StringSectionSetTimeDlg SetTimeDlg;

/// What a running measurement is doing.
struct StringSectionSetStatus : StringSection {
    StringSectionSetStatus() : StringSection("SetStatus") {}

    TEXT(Init, "init");
    TEXT(Measuring, "meas");
    TEXT(NonRT, "non RT");
    TEXT(WaitTrig, "wait trig");
    TEXT(WaitRetrig, "wait retrig");
    TEXT(Done, "done");
    TEXT(Actual, "actual");
    TEXT(PressOk, "press ok");
};
extern StringSectionSetStatus SetStatus;

}  // namespace text
