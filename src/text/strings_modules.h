#pragma once

#include "text/stringsection.h"

// The words of single modules, and of speed detection, notes and alarm limits.
namespace text {

struct StringSectionStrobo : StringSection {
    StringSectionStrobo() : StringSection("Strobo") {}

    TEXT(Running, "running");
    TEXT(Stopped, "stopped");
    TEXT(StroboSettings, "Strobo Settings");
    TEXT(Source, "Source");
    TEXT(SourceUser, "user");
    TEXT(SourceTacho, "tacho");
    TEXT(EnterSpeed, "Enter the speed");
};
extern StringSectionStrobo Strobo;

/// The diagnosis of a machine's condition.
struct StringSectionVesko : StringSection {
    StringSectionVesko() : StringSection("Vesko") {}

    TEXT(VeskoSettings, "VESKO Settings");
    TEXT(Channel, "Channel");
    TEXT(Speed, "Speed");
    TEXT(Tacho, "Tacho");
    TEXT(Auto, "Auto");
    TEXT(Manual, "Manual");
    TEXT(ConditionOk,
         "Machine is in good condition, no defect is found. Machine can be operated for unlimited period.");
    TEXT(ConditionWarning,
         "The beginning of defect is found on the machine. Machine is not acceptable for a long period "
         "operation, it could be operated till the repair time only.");
    TEXT(ConditionDanger,
         "There is a dangerous defect found on the machine, which can cause a damage of the machine. Machine "
         "shouldn't be in operation.");
    TEXT(Unbalance, "Unbalance found.");
    TEXT(Misalignment, "Misalignment found.");
    TEXT(Looseness, "Looseness found.");
    TEXT(Other, "Other vibration problem sources found (not the unbalance, misalignment, looseness).");
    TEXT(BearingFailure, "Bearing failure found.");
};
extern StringSectionVesko Vesko;

struct StringSectionMeter : StringSection {
    StringSectionMeter() : StringSection("Meter") {}

    TEXT(MeterSettings, "Meter Settings");
    TEXT(Alarms, "Alarms");
    TEXT(AlarmsLumbo, "lumbo");
    TEXT(AlarmsNone, "none");
};
extern StringSectionMeter Meter;

struct StringSectionBalancer : StringSection {
    StringSectionBalancer() : StringSection("Balancer") {}

    TEXT(BalancerSettings, "Balancer Settings");
    TEXT(UnitsSettings, "Units Settings");
    TEXT(Planes, "Planes");
    TEXT(Image, "Image");
    TEXT(ImageUndef, "undef");
    TEXT(ImageOverhungRotor, "overhung rotor");
    TEXT(ImageIntermediateRotor, "intermediate rotor");
    TEXT(ImageOutsideRotors, "2 outside rotors");
    TEXT(Look, "Look");
    TEXT(LookRight, "right");
    TEXT(LookLeft, "left");
    TEXT(Rotation, "Rotation");
    TEXT(RotationCW, "cw");
    TEXT(RotationCCW, "ccw");
    TEXT(RotationUndef, "undef");
    TEXT(PointChannel, "Point Channel");
    TEXT(PointAChannel, "Point A Channel");
    TEXT(PointBChannel, "Point B Channel");
    TEXT(RemoveTrialWeight, "Remove Trial Weight");
    TEXT(TrialWeightKept, "Trial weight kept");
    TEXT(TrialWeightRemoved, "Trial weight removed");
    TEXT(KeepTrialQuestion,
         "Temporarily keep trial weight in plane %d also during measurement with trial weight in plane %d?",
         "%d will be replaced by the number of plane");
    TEXT(RemoveTrialInfo1, "Remove trial weight!");
    TEXT(KeepTrialInfo1, "Keep trial weight!");
    TEXT(RemoveTrialInfo2, "Remove trial weight from plane %d!",
         "%d will be replaced by the number of plane");
    TEXT(KeepTrialInfo2, "Keep trial weight in plane %d!", "%d will be replaced by the number of plane");
    TEXT(CorrectionWeights, "Correction Weights");
    TEXT(add, "add (mount)");
    TEXT(remove, "remove (drill)");
    TEXT(Components, "Components", "It was called blades in older versions");
    TEXT(Component, "Component");
    TEXT(asplane1, "as plane 1");
    TEXT(ComponentsNone, "not used");
    TEXT(ComponentsEnterNumber, "enter number");
    TEXT(MeasMode, "Meas Mode");
    TEXT(MeasModeSingle, "single");
    TEXT(MeasModeOnlineMeter, "online meter");
    TEXT(RotorSettings, "Rotor Settings");
    TEXT(RotorMass, "Rotor Mass");
    TEXT(CorrectionRadius, "Correction Radius");
    TEXT(QualityGrade, "Quality Grade");
    TEXT(OperatingSpeed, "Operating Speed");
    TEXT(BalancingSpeed, "Balancing Speed");
    TEXT(sameasbalancingspeed, "same as balancing speed",
         "in menu: Operating Speed: same as balancing speed or enter value");
    TEXT(InitialRun, "Initial Run");
    TEXT(TrialRun, "Trial Run");
    TEXT(CorrectionRun, "Correction Run");
    TEXT(CorrectionWeight, "Correction Weight");
    TEXT(EnterValues, "Enter values");
    TEXT(EnterTrial, "Enter trial");
    TEXT(Recommended, "Recommended");
    TEXT(Plane, "Plane");
    TEXT(Point, "Point");
    TEXT(TrialWeight, "Trial Weight");
    TEXT(TrialWeightInPlane, "Trial Weight in Plane %d", "%d will be replaced by the number of the plane");
    TEXT(TrialPosition, "Trial Weight Position");
    TEXT(Angle, "Angle");
    TEXT(Arc, "Arc");
    TEXT(ArcShortcut, "Arc", "Shortcut in the picture. Should be as short as possible.");
    TEXT(Effect, "Effect");
    TEXT(Unbalance, "Unbalance");
    TEXT(PermUnbalance, "Perm. Unbalance", "Shotcut for Permissible Unbalance. Keep it short");
    TEXT(InitUnbalance, "Init. Unbalance", "Shotcut for Initial Unbalance. Keep it short");
    TEXT(ResUnbalance, "Res. Unbalance", "Shotcut for Residual Unbalance. Keep it short");
    TEXT(InitQuality, "Init. Quality", "Keep it short");
    TEXT(ResQuality, "Res. Quality", "Keep it short");
    TEXT(InitUnbalanceAndQuality, "Init. Unbalance&Quality");
    TEXT(ResUnbalanceAndQuality, "Res. Unbalance&Quality");
    TEXT(in_tolerance, "in tolerance");
    TEXT(outof_tolerance, "out of tolerance");
    TEXT(UnstablePhase, "The phase is unstable.");
    TEXT(TrialLowEffect, "The effect of trial weight is low.");
    TEXT(AmplChangeVector, "ampl vector change");
    TEXT(SpeedChange, "Unacceptable speed change");
    TEXT(SpeedError, "Speed error");
    TEXT(UndefVals, "Undefined values");
    TEXT(TrialNotDefined, "Trial not defined");
    TEXT(AmplitudeError, "Amplitude error");
    TEXT(DynamicFactorError, "Dynamic factor error");
    TEXT(Report, "Report");
    TEXT(ReportSaved, "Report saved");
    TEXT(ReportNotSaved, "Report not saved");
    TEXT(ErrorOpenTemplate, "Open template error");
    TEXT(ErrorReadTemplate, "Read template error");
    TEXT(ErrorOpenReport, "Open report error");
    TEXT(ErrorWriteReport, "Write report error");
    TEXT(Vector, "Vector");
    TEXT(TotalMass, "Total Mass");
    TEXT(DF, "DF", "Shortcut for Dynamic Factor");
    TEXT(DFA, "DFA", "Shortcut for Dynamic Factor Amplitude");
    TEXT(DFP, "DFP", "Shortcut for Dynamic Factor Phase");
    TEXT(EnterDF, "Enter DF");
    TEXT(DisplayDF, "Display DF");
    TEXT(SplitCorrectionWeight, "Split correction weight");
    TEXT(SetDefaultAngle, "Set default angle");
    TEXT(ChangeComponents, "Change components");
    TEXT(SetDefaultComponents, "Set default components");
    TEXT(EnterFirstAngle, "Enter first angle");
    TEXT(EnterSecondAngle, "Enter second angle");
    TEXT(EnterFirstComponent, "Enter first component");
    TEXT(EnterSecondComponent, "Enter second component");
    TEXT(DeleteAllRunsQuestion, "Delete all runs?");
    TEXT(DeleteNextRunsQuestion, "Delete next runs?");
    TEXT(DeleteThisAndNextRunsQuestion, "Delete this and next runs?");
    TEXT(DeleteRunsAfterTrialRunQuestion, "Delete runs after trial run?");
    TEXT(AdviceAgain, "To measure again:");
    TEXT(AdviceInitialRun, "Let the machine run without a trial weight. Then press %s.",
         "%s will be replaced by the key");
    TEXT(AdviceSensor, "Put the sensor at %s.", "%s will be replaced by the measuring point");
    TEXT(AdvicePoint, "Put the sensor at %s. Then press %s.",
         "%s will be replaced by the measuring point and by the key");
    TEXT(AdviceTrialWeight,
         "A trial weight will show how the machine reacts. Press %s to enter its mass and place.",
         "%s will be replaced by the key");
    TEXT(AdviceTrialRun,
         "If the trial weight isn't mounted yet, stop the machine and mount it. Let it run again. Then press "
         "%s.",
         "%s will be replaced by the key");
    TEXT(AdviceCorrectionRun,
         "If the correction weight isn't applied yet, stop the machine and apply it. Let it run again. Then "
         "press %s.",
         "%s will be replaced by the key");
};
extern StringSectionBalancer Balancer;

/// What the report writes into its template.
struct StringSectionBalancingReport : StringSection {
    StringSectionBalancingReport() : StringSection("BalancingReport") {}

    TEXT(Caption, "Balancing Report");
    TEXT(BalancingBy, "balancing made by");
    TEXT(ProtocolBy, "protocol made by");
    TEXT(Name, "Name");
    TEXT(DateTime, "Date, time");
    TEXT(Notes, "Notes");
    TEXT(measured, "measured");
    TEXT(entered, "entered");
    TEXT(NotUsed, "Not used");
    TEXT(Vectors, "Balancing Vectors");
};
extern StringSectionBalancingReport BalancingReport;

struct StringSectionRecorder : StringSection {
    StringSectionRecorder() : StringSection("Recorder") {}

    TEXT(RecordSettings, "Record Setting");
    TEXT(TrigsLost, "Trigs lost");
    TEXT(Length, "Length");
    TEXT(AvailableSpace, "Available space");
    TEXT(Time, "Time");
    TEXT(Date, "Date");
    TEXT(Fs, "Fs");
    TEXT(FrequencyRange, "Frequency range");
    TEXT(Pretrig, "Pretrig");
    TEXT(RecTrigger, "Start of Rec");
    TEXT(RecTriggerFreerun, "freerun");
    TEXT(RecTriggerExternal, "external");
    TEXT(RecTriggerAmplitude, "amplitude");
    TEXT(RequiredTimeManuallyStopped, "manually stopped");
    TEXT(RequiredLengthShortened, "Required length shortened!");
    TEXT(ContainsData, "Record contains data. Data will be rewritten.");
};
extern StringSectionRecorder Recorder;

struct StringSectionRecorderError : StringSection {
    StringSectionRecorderError() : StringSection("RecorderError") {}

    TEXT(ErrorWhileCreatingRecordDirectory, "Error while creating record directory");
    TEXT(ErrorWhileRecording, "Error while recording");
    TEXT(ErrorWhileOpening, "Error while opening the record");
    TEXT(LongFile, "Data file too long");
    TEXT(NoSpace, "Not enough space");
    TEXT(WritingError, "Writing error");
    TEXT(MemoryError, "Memory error");
    TEXT(InternalError, "Internal error");
};
extern StringSectionRecorderError RecorderError;

struct StringSectionSpeedDetection : StringSection {
    StringSectionSpeedDetection() : StringSection("SpeedDetection") {}

    TEXT(Speed, "speed");
    TEXT(SpeedDetection, "speed detection");
    TEXT(SpeedEntryRequired, "Speed entry required");
    TEXT(EnterTheSpeed, "Enter the speed");
    TEXT(EnterTheSpeedWarning, "Warning! If tacho sensor is used then tacho speed has priority.");
    TEXT(SpeedCouldNotBeDetected, "Speed could not be detected");
    TEXT(ImproperSensor, "Improper sensor");
};
extern StringSectionSpeedDetection SpeedDetection;

/// What can go wrong with a run-up or a trend.
struct StringSectionRunupError : StringSection {
    StringSectionRunupError() : StringSection("RunupError") {}

    TEXT(ErrorWhileStartingRunup, "Error while starting runup");
    TEXT(ErrorWhileStoppingRunup, "Error while stopping runup");
    TEXT(ErrorWhileSavingRunup, "Error while saving runup");
    TEXT(ErrorWhileStartingContinualSaving, "Error while starting continual saving");
    TEXT(ErrorWhileStoppingContinualSaving, "Error while stopping continual saving");
    TEXT(ErrorWhileContinualSaving, "Error while continual saving");
    TEXT(ErrorWhileLoadingTrend, "Error while loading trend");
    TEXT(ErrorWhileDeletingFiles, "Error while deleting files");
    TEXT(TrendDirectoryAlreadyExists, "Trend directory already exists");
    TEXT(TrendDirectoryNotCreated, "Trend directory not created");
    TEXT(DataDirectoryNotCreated, "Data directory not created");
    TEXT(RunupFileNotSaved, "Runup file not saved");
    TEXT(FileNotOpened, "File could not be opened");
    TEXT(FileNotClosed, "File could not be closed");
    TEXT(TooManyValues, "Too many values");
};
extern StringSectionRunupError RunupError;

/// The notes that the user can choose from. For each language a file is made of them, which he may change.
struct StringSectionPredefNotes : StringSection {
    StringSectionPredefNotes() : StringSection("PredefNotes") {}

    TEXT(N0, "Machine is not running");
    TEXT(N1, "New bearing");
    TEXT(N2, "New motor");
    TEXT(N3, "New coupling");
    TEXT(N4, "New belt");
    TEXT(N5, "Unsteady operation");
    TEXT(N6, "Dirty machine");
    TEXT(N7, "Oil under machine");
    TEXT(N8, "High noise");
    TEXT(N9, "Suspicious noise");
    TEXT(N10, "High temperature");
    TEXT(N11, "Gauge does not work correctly");
    TEXT(N12, "Machine under service");
    TEXT(N13, "Mounting bolt missing");
    TEXT(N14, "Mounting bolt broken");
    TEXT(N15, "Welds broken");
    TEXT(N16, "Structural cracks");
    TEXT(N17, "Floor cracks");
    TEXT(N18, "Foundation crack");
    TEXT(N19, "Corrosion");
    TEXT(N20, "Missing component");
    TEXT(N21, "Dust around machine");
    TEXT(N22, "Soft foot");
    TEXT(N23, "No lubrication");
    TEXT(N24, "Weak lubrication");
    TEXT(N25, "Oil/Grease flows from bearing");
};
extern StringSectionPredefNotes PredefNotes;

struct StringSectionUltrasound : StringSection {
    StringSectionUltrasound() : StringSection("Ultrasound") {}

    TEXT(UltrasoundSettings, "Ultrasound Settings");
    TEXT(ScaleMinimum, "Scale - minimum");
    TEXT(ScaleMaximum, "Scale - maximum");
    TEXT(Level, "Level");
    TEXT(ShockFactor, "Shock Factor");
};
extern StringSectionUltrasound Ultrasound;

/// The words for alarm limits. Most of them are looked up through kovra::Ex::translator.
struct StringSectionLimits : StringSection {
    StringSectionLimits() : StringSection("Limits") {}

    TEXT(Limits, "Limits");
    TEXT(LimitValue, "Limit Value");
    TEXT(Type, "Type");
    TEXT(TypeLumbo, "Lumbo");
    TEXT(TypeIso, "ISO 10816");
    TEXT(TypeUser, "user");
    TEXT(TypeNone, "none");
    TEXT(LimitsMultiplier, "Limits Multiplier");
    TEXT(Alarm, "Alarm");
    TEXT(Ok, "Ok");
    TEXT(Warning, "Warning");
    TEXT(Alert, "Alert");
    TEXT(Danger, "Danger");
    TEXT(AddLimitValue, "Add Limit Value");
    TEXT(edit, "edit");
    std::string delete_ = AddStr(delete_, "delete", "delete");
    TEXT(MsgNotSortLimits, "Limit value must be greater than previous and lower than following value.");
    TEXT(MsgLimitsRemoved, "The limits don't fit any more. Please set them again.");
    TEXT(MsgIsoSelGrpWrn, "The Machine Group is not defined");
    TEXT(MachineGroup, "Machine Group");
    TEXT(MachineFoundation, "Machine Foundation");
    TEXT(rigid, "rigid");
    TEXT(flexible, "flexible");
};
extern StringSectionLimits Limits;

/// The hidden game. It is not translated.
struct StringSectionSnake : StringSection {
    StringSectionSnake() : StringSection("Snake") {}

    TEXT(Had, "Had");
    TEXT(Speed, "Speed");
    TEXT(Score, "Score");
    TEXT(Maze, "Maze");
    TEXT(MazeNoMaze, "no maze");
    TEXT(MazeBox, "box");
    TEXT(MazeTunnel, "tunnel");
    TEXT(MazeCorners, "corners");
    TEXT(MazeSpiral, "spiral");
    TEXT(MazeRoom, "room");
    TEXT(MazeCross, "cross");
    TEXT(MazeFences, "fences");
    TEXT(Skin, "Skin");
    TEXT(SkinHad, "had");
    TEXT(SkinTrain, "train");
    TEXT(SkinBlocks, "blocks");
    TEXT(Help, "Help");
    TEXT(GameOver, "Game Over");
    TEXT(HighScore, "High Score");
    TEXT(EnterName, "Enter your name");
    TEXT(ErrSavingCfg, "Error while saving configuration");
    TEXT(ErrLoadingCfg, "Error while loading configuration");
    TEXT(ErrSavingScore, "Error while saving score");
    TEXT(ErrLoadingScore, "Error while loading score");
};
extern StringSectionSnake Snake;

}  // namespace text
