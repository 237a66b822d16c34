#include "wrapper/texts/words.h"

#include <cerrno>
#include <cstring>

#include "kovra/measure/speclines.h"
#include "text/strings.h"
#include "wrapper/texts/choose.h"

namespace wrapper {

using text::formater;

namespace {

bool Resolution(const std::string& of, uint32_t revolutions, formater& out) {
    return out.Add("%s / %u", of.c_str(), revolutions);
}

}  // namespace

bool meastype2str(kovra::DataType type, formater& out) {
    using text::MeasDlg;
    using enum kovra::DataType;
    return Find<Word>(type,
                      {
                          {Stat, MeasDlg.DataTypeWideband},
                          {Time, MeasDlg.DataTypeTime},
                          {Orbit, MeasDlg.DataTypeOrbit},
                          {Spec, MeasDlg.DataTypeSpec},
                          {Spec2, "spec2"},
                          {Speed, MeasDlg.DataTypeSpeed},
                          {Dorn, MeasDlg.DataTypeDorn},
                          {Dorn2, "dorn2"},
                          {Orda, MeasDlg.DataTypeOrders},
                          {Aps, MeasDlg.DataTypeAmpPhase},
                          {Fresp, MeasDlg.DataTypeFresp},
                          {EnvStat, MeasDlg.DataTypeDemodWideband},
                          {EnvSpec, MeasDlg.DataTypeDemodSpec},
                          {EnvTime, MeasDlg.DataTypeDemodTime},
                          {Dc, MeasDlg.DataTypeDc},
                          {Gaps, MeasDlg.DataTypeCenterLine},
                          {Smax, MeasDlg.DataTypeSmax},
                          {Binary, MeasDlg.DataTypeBinaryInput},
                          {Oct, MeasDlg.DataTypeOctaveSpectrum},
                          {SoundLevel, MeasDlg.DataTypeSoundLevel},
                          {EquivalentSoundLevel, MeasDlg.DataTypeEqSoundLevel},
                          {Ceps, MeasDlg.DataTypeCepstrum},
                          {Vesko, MeasDlg.DataTypeVesko},
                          {PhaseShift, MeasDlg.DataTypePhaseShift},
                          {Record, MeasDlg.DataTypeRecord},
                          {IrTemperature, MeasDlg.DataTypeIrTemperature},
                          {Ultrasound, MeasDlg.DataTypeUltrasound},
                      },
                      out);
}

bool manualentry2str(kovra::RXC_Subtype subtype, formater& out) {
    return onoff2str(subtype == kovra::RXC_Subtype::ManualEntry, out);
}

bool detect2str(kovra::DetectTypes type, formater& out) {
    using text::MeasDlg;
    return Choose(type,
                  {MeasDlg.DetectRMS, MeasDlg.DetectTrue0P, MeasDlg.DetectTruePP, MeasDlg.DetectCrest,
                   MeasDlg.DetectKurtosis, MeasDlg.DetectAvg, MeasDlg.DetectScaled0P, MeasDlg.DetectScaledPP},
                  out);
}

bool dorndetect2str(kovra::DornDetectType type, formater& out) {
    return Choose(type, {"RMS", "PEAK"}, out);
}

bool valuetype2str(kovra::ValueTypes type, formater& out) {
    using text::MeasDlg;
    if (type == kovra::ValueTypes::Undefined) type = instrument::GetValType();
    return Choose(type, {UNKNOWN, MeasDlg.Detect0P, MeasDlg.DetectPP, MeasDlg.DetectRMS}, out);
}

bool specwindow2str(kovra::SpecWindows window, formater& out) {
    using text::MeasDlg;
    return Choose(window,
                  {MeasDlg.WinHanning, MeasDlg.WinRectangular, MeasDlg.WinTransient, MeasDlg.WinExponential,
                   MeasDlg.WinFlatTop},
                  out);
}

bool specAvgType2str(kovra::SpecAveragingTypes type, formater& out) {
    using text::MeasDlg;
    return Choose(type, {MeasDlg.AvgTypeLinear, MeasDlg.AvgTypePeakHold, MeasDlg.AvgTypeExponential}, out);
}

bool specAvgTypeEx2str(kovra::SpecAveragingTypesEx type, formater& out) {
    using text::MeasDlg;
    return Choose(type,
                  {MeasDlg.AvgTypeLinear, MeasDlg.AvgTypePeakHold, MeasDlg.AvgTypeExponential,
                   MeasDlg.AvgTypeTimeSynchro},
                  out);
}

bool statAvgType2str(kovra::StatAveragingTypes type, formater& out) {
    using text::MeasDlg;
    return Choose(
        type, {MeasDlg.AvgTypeLinear, MeasDlg.AvgTypeMaximum, MeasDlg.AvgTypeMinimum, MeasDlg.AvgTypeMedian},
        out);
}

bool statAvgType2str(uint32_t type, formater& out) {
    return statAvgType2str(kovra::StatAveragingTypes(type), out);
}

bool resolutionbyspeed2str(uint32_t revolutions, formater& out) {
    return Resolution(text::MeasDlg.ResolutionSpeed, revolutions, out);
}

bool resolutionbyfreq2str(uint32_t revolutions, formater& out) {
    return Resolution(text::MeasDlg.ResolutionFrequency, revolutions, out);
}

bool resolutionbyindex2str(uint8_t index, formater& out) {
    return resolutionbyspeed2str(kovra::GetApsSpeedLineByIndex(index), out);
}

bool rectrig2str(kovra::RXC_RecorderTrigger trigger, formater& out) {
    using text::Recorder;
    return Choose(trigger,
                  {Recorder.RecTriggerFreerun, Recorder.RecTriggerExternal, Recorder.RecTriggerAmplitude},
                  out);
}

bool alarms2str(kovra::Alarms alarms, formater& out) {
    return Choose(alarms, {text::Meter.AlarmsLumbo, "R13", "F13", "R24", "F24", text::Meter.AlarmsNone}, out);
}

std::string subtype2str(kovra::RXC_Subtype subtype) {
    const auto index = static_cast<size_t>(subtype);
    return index < text::Subtypes.size() ? text::Subtypes[index] : UNKNOWN;
}

std::string measTemplate2str(const kovra::MeasTemplate& measTemplate) {
    return measTemplate.IsUser() ? measTemplate.name : subtype2str(measTemplate.param.subtype);
}

bool scale2str(kovra::GraphScale scale, formater& out) {
    using text::GraphDlg;
    return Choose(scale, {GraphDlg.ScaleMax, GraphDlg.ScaleAuto, GraphDlg.ScaleFix}, out);
}

bool metric2str(kovra::AxeMetrics metric, formater& out) {
    using text::GraphDlg;
    return Choose(metric, {GraphDlg.AxeLinear, GraphDlg.AxeLogaritmic, GraphDlg.AxeDb}, out);
}

bool cursortime2str(kovra::GraphTimeCursor cursor, formater& out) {
    using text::GraphDlg;
    return Choose(cursor, {GraphDlg.CursorTypeSingle, GraphDlg.CursorTypePeriodic, GraphDlg.CursorTypeDelta},
                  out);
}

bool cursorspec2str(kovra::GraphSpecCursor cursor, formater& out) {
    using text::GraphDlg;
    return Choose(cursor,
                  {GraphDlg.CursorTypeSingle, GraphDlg.CursorTypeHarm, GraphDlg.CursorTypeSideband,
                   GraphDlg.CursorTypeDelta},
                  out);
}

bool orbitview2str(kovra::GraphViewOrbit view, formater& out) {
    using text::GraphDlg;
    return Choose(view, {GraphDlg.OrbitViewOrbit, GraphDlg.OrbitViewAB, GraphDlg.OrbitViewXY}, out);
}

bool graphlines2str(kovra::GraphLines lines, formater& out) {
    return Choose(lines, {text::GraphDlg.GraphLinesContinuous, text::GraphDlg.GraphLinesDiscrete}, out);
}

bool retrig2str(kovra::TrigModeEnum mode, formater& out) {
    return Choose(mode, {text::TriggerDlg.TrigmodeSingle, text::TriggerDlg.TrigmodeRetrig}, out);
}

bool runupmode2str(kovra::RunupModeEnum mode, formater& out) {
    using text::TriggerDlg;
    return Choose(mode,
                  {TriggerDlg.RunupModeAsap, TriggerDlg.RunupModeManual, TriggerDlg.RunupModeSpeed,
                   TriggerDlg.RunupModeTime, TriggerDlg.RunupModeTimeOrSpeed, TriggerDlg.RunupModeAsapAll},
                  out);
}

bool trig2str(kovra::TrigEnum source, formater& out) {
    using text::TriggerDlg;
    return Choose(source,
                  {TriggerDlg.TriggerFreerun, TriggerDlg.TriggerExternal, TriggerDlg.TriggerManual,
                   TriggerDlg.TriggerAmplitude, TriggerDlg.TriggerTacho, TriggerDlg.TriggerManualSequential},
                  out);
}

bool edge2str(kovra::Edges edge, formater& out) {
    using text::TriggerDlg;
    return Choose(edge, {TriggerDlg.ExternalTrigEdgeRising, TriggerDlg.ExternalTrigEdgeFalling}, out);
}

bool gap2str(int channel, formater& out) {
    if (channel == kovra::ACSensorParam::GAP_CHANNEL_NONE)
        return out.AddStr(text::SensorDlg.DcGapChannelUndef);
    return channel2str(channel, out);
}

bool ac2str(uint32_t channel, formater& out) {
    return out.Add("%s%u", text::MenuSensors.Ac.c_str(), channel + 1);
}

bool dc2str(uint32_t channel, formater& out) {
    return out.Add("%s%u", text::MenuSensors.Dc.c_str(), channel + 1);
}

bool tacho2str(uint32_t, formater& out) {
    return out.AddStr(text::MenuSensors.Tacho);
}

bool yesno2str(bool value, formater& out) {
    return out.AddStr(value ? text::Common.Yes : text::Common.No);
}

bool onoff2str(bool value, formater& out) {
    return out.AddStr(value ? text::Common.On : text::Common.Off);
}

bool im2str(kovra::ImperialMetric system, formater& out) {
    return Choose(system, {text::GlobalDlg.UnitsMetric, text::GlobalDlg.UnitsImperial}, out);
}

bool background2str(instrument::Backgrounds background, formater& out) {
    using text::GlobalDlg;
    return Choose(background, {GlobalDlg.BackgroundColorBlack, GlobalDlg.BackgroundColorWhite}, out);
}

bool phaserange2str(instrument::PhaseRanges range, formater& out) {
    return Choose(range, {"-180°;180°", "0°;360°"}, out);
}

bool dateformat2str(text::DateFormats format, formater& out) {
    const char* const year = text::DateFormat.YearShortcut.c_str();
    const char* const month = text::DateFormat.MonthShortcut.c_str();
    const char* const day = text::DateFormat.DayShortcut.c_str();
    switch (format) {
        case text::DateFormats::DayMonthYear:
            return out.Add("%s.%s.%s", day, month, year);
        case text::DateFormats::YearMonthDay:
            return out.Add("%s/%s/%s", year, month, day);
        case text::DateFormats::MonthDayYear:
            return out.Add("%s/%s/%s", month, day, year);
    }
    return out.AddStr(UNKNOWN);
}

bool anglescounting2str(bool againstRotation, formater& out) {
    return out.AddStr(againstRotation ? text::GlobalDlg.againstrotation : text::GlobalDlg.withrotation);
}

bool sleep2str(int minutes, formater& out) {
    return minutes == 0 ? out.AddStr(text::GlobalDlg.PowerOffNever) : int2str(minutes, out);
}

bool language2str(const std::string& language, formater& out) {
    return out.AddStr(language);
}

bool strobosource2str(instrument::StroboSources source, formater& out) {
    return Choose(source, {text::Strobo.SourceUser, text::Strobo.SourceTacho}, out);
}

const std::string& modul2str(instrument::Modules module) {
    const size_t index = static_cast<size_t>(module) - 1;
    return index < text::Moduls.size() ? text::Moduls[index] : UNKNOWN;
}

bool balplanes2str(int count, formater& out) {
    return Choose(count, {UNKNOWN, "1", "2"}, out);
}

bool balmachine2str(kovra::BalancerMachine machine, formater& out) {
    using text::Balancer;
    return Choose(
        machine,
        {Balancer.ImageIntermediateRotor, Balancer.ImageOverhungRotor, Balancer.ImageIntermediateRotor,
         Balancer.ImageOutsideRotors, Balancer.ImageUndef, Balancer.ImageUndef, Balancer.ImageOverhungRotor},
        out);
}

bool ballook2str(kovra::BalancerLook look, formater& out) {
    return Choose(look, {text::Balancer.LookRight, text::Balancer.LookLeft}, out);
}

bool balrotation2str(kovra::BalancerRotation rotation, formater& out) {
    using text::Balancer;
    return Choose(rotation, {Balancer.RotationCW, Balancer.RotationCCW, Balancer.RotationUndef}, out);
}

bool balmode2str(kovra::BalancerStopMode mode, formater& out) {
    return Choose(mode, {text::Balancer.MeasModeOnlineMeter, text::Balancer.MeasModeSingle}, out);
}

bool balangles2str(bool againstRotation, formater& out) {
    return out.AddStr(againstRotation ? text::GlobalDlg.AnglesAgainstRotation
                                      : text::GlobalDlg.AnglesWithRotation);
}

bool balweights2str(bool remove, formater& out) {
    return out.AddStr(remove ? text::Balancer.remove : text::Balancer.add);
}

bool balblades2str(uint8_t count, formater& out) {
    return count < 3 ? out.AddStr(text::Balancer.ComponentsNone) : int2str(count, out);
}

bool balcomponents2str(uint8_t count, formater& out) {
    return count == 0 ? out.AddStr(text::Balancer.asplane1) : balblades2str(count, out);
}

bool balPlane2str(int plane, formater& out) {
    return out.Add("%s %d", text::Balancer.Plane.c_str(), plane + 1);
}

bool balPoint2str(int point, formater& out) {
    return out.Add("%s %c", text::Balancer.Point.c_str(), 'A' + point);
}

bool errortype2str(pelta::Errors error, formater& out) {
    using text::ErrorTypes;
    return Choose(error,
                  {"", ErrorTypes.InvalidValue, ErrorTypes.MustBeLess, ErrorTypes.MustBeLessOrEq,
                   ErrorTypes.MustBeGreater, ErrorTypes.MustBeGreaterOrEq, ErrorTypes.MustBeNotEq},
                  out, "");
}

bool interfaceerror2str(kovra::Ret code, formater& out) {
    const auto index = static_cast<uint32_t>(code);
    const bool hasText = index <= static_cast<uint32_t>(kovra::Ret::CorruptedData);
    return out.AddStr(hasText ? text::InterfaceError[index] : text::Common.Error);
}

bool syserror2str(const char* text, formater& out) {
    return out.Add("%s (%d)", text, errno);
}

std::string GetCurableReason() {
    switch (errno) {
        case ENOSPC:
            return text::InterfaceError.NoSpace;
        case ENAMETOOLONG:
            return text::InterfaceError.NameTooLong;
        default:
            return "";
    }
}

std::string GetSystemReason() {
    const std::string reason = GetCurableReason();
    return reason.empty() ? std::strerror(errno) : reason;
}

std::string GetReason(kovra::Ret code) {
    using enum kovra::Ret;
    const bool isSystem = code == SystError || code == Write || code == FileDescriptor;
    const std::string reason = isSystem ? GetCurableReason() : "";
    if (!reason.empty()) return reason;
    text::formaterex text(256);
    interfaceerror2str(code, text);
    return text.Finish();
}

}  // namespace wrapper
