#include "wrapper/texts/captions.h"

#include "instrument/sensors.h"
#include "text/strings.h"
#include "wrapper/texts/choose.h"
#include "wrapper/texts/words.h"

namespace wrapper {

using text::formater;

namespace {

/// The name of a setting, as "name [unit] (Plane 1)".
struct Caption {
    Word name;
    Word unit = "";
    int plane = 0;  // from 1; 0 for a setting that belongs to none
};

bool Append(const Caption& caption, formater& out) {
    out.AddStr(caption.name.text);
    if (*caption.unit.text) out.Add(" [%s]", caption.unit.text);
    if (caption.plane) out.Add(" (%s %d)", text::Balancer.Plane.c_str(), caption.plane);
    return out.AddStr("");
}

/// Appends the caption that stands at the number of the setting.
template <class Param>
bool Choose(Param param, std::initializer_list<Caption> captions, formater& out, Word otherwise = UNKNOWN) {
    const auto index = static_cast<uint32_t>(param);
    return index < captions.size() ? Append(captions.begin()[index], out) : out.AddStr(otherwise.text);
}

}  // namespace

bool measparam2str(pelta::ParamsMeas param, formater& out) {
    using namespace text;
    using enum pelta::ParamsMeas;
    const Word frequency = instrument::GetFreqUnitText();
    if (param == WindowShift || param == WindowLength) out.AddStr("   ");  // they belong to the row above
    return Find<Caption>(param,
                         {
                             {DataType, {MeasDlg.DataType}},
                             {ManualEntry, {MeasDlg.ManualEntry}},
                             {Detect, {MeasDlg.Detect}},
                             {DornDetect, {MeasDlg.Detect}},
                             {ChannelAc, {MeasDlg.Channel}},
                             {Channel1Ac, {MeasDlg.Channel1}},
                             {Channel2Ac, {MeasDlg.Channel2}},
                             {ChannelDc, {MeasDlg.Channel}},
                             {Channel1Dc, {MeasDlg.Channel1}},
                             {Channel2Dc, {MeasDlg.Channel2}},
                             {Unit, {MeasDlg.Unit}},
                             {Fmin, {MeasDlg.Fmin, frequency}},
                             {Fmax, {MeasDlg.Fmax, frequency}},
                             {SpecFmax, {MeasDlg.Fmax, frequency}},
                             {Samples, {MeasDlg.Samples}},
                             {Lines, {MeasDlg.Lines}},
                             {Avg, {MeasDlg.Avg}},
                             {Overlap, {MeasDlg.Overlap}},
                             {PreEnvFmin, {MeasDlg.DemodFmin, frequency}},
                             {PreEnvFmax, {MeasDlg.DemodFmax, frequency}},
                             {PostEnvFmin, {MeasDlg.Fmin, frequency}},
                             {PostEnvFmax, {MeasDlg.Fmax, frequency}},
                             {DornFmin, {MeasDlg.Fmin, frequency}},
                             {DornFs, {MeasDlg.DornFs, frequency}},
                             {Orders, {MeasDlg.Orders}},
                             {RevolutionsBySpeed, {MeasDlg.Resolution}},
                             {RevolutionsByFreq, {MeasDlg.Resolution}},
                             {PhaseShiftFreq, {MeasDlg.Frequency, frequency}},
                             {RecordFs, {Recorder.Fs, frequency}},
                             {Alarms, {Meter.Alarms}},
                             {RecordLengthMinutes, {Recorder.Length, Common.Minutes}},
                             {RecordLengthSeconds, {Recorder.Length, Common.Seconds}},
                             {RecordLengthOpen, {Recorder.Length}},
                             {RecordTrigger, {Recorder.RecTrigger}},
                             {RecordTriggerChannel, {TriggerDlg.TresholdChannel}},
                             {RecordTriggerLevel, {TriggerDlg.TresholdLevel}},
                             {PretriggerMinutes, {Recorder.Pretrig, Common.Minutes}},
                             {PretriggerSeconds, {Recorder.Pretrig, Common.Seconds}},
                             {PretriggerNone, {Recorder.Pretrig}},
                             {SpecAvgType, {MeasDlg.AvgType}},
                             {SpecAvgTypeEx, {MeasDlg.AvgType}},
                             {StatAvgType, {MeasDlg.AvgType}},
                             {StatAvgTypeMask, {MeasDlg.AvgType}},
                             {VelFmin, {MeasDlg.Velfmin, frequency}},
                             {AccFmin, {MeasDlg.Accfmin, frequency}},
                             {VelLimitCoef, {MeasDlg.VelLimitsMultiplier}},
                             {AccLimitCoef, {MeasDlg.AccLimitsMultiplier}},
                             {Window, {MeasDlg.Win}},
                             {WindowShift, {MeasDlg.WinShift, "ms"}},
                             {WindowLength, {MeasDlg.WinLength, "ms"}},
                         },
                         out);
}

bool veskoparam2str(pelta::ParamsMeas param, formater& out) {
    return param == pelta::ParamsMeas::ChannelAc ? out.AddStr(text::Vesko.Channel)
                                                 : measparam2str(param, out);
}

bool gpparam2str(pelta::ParamsGp param, formater& out) {
    using text::GraphDlg;
    return Choose(param,
                  {GraphDlg.CursorPosition, GraphDlg.Scale, GraphDlg.CursorType, GraphDlg.CursorType,
                   GraphDlg.Scale, GraphDlg.AxeX, GraphDlg.AxeY, GraphDlg.RangeDb, GraphDlg.Value,
                   GraphDlg.View, GraphDlg.GraphLines, GraphDlg.PeaksList},
                  out);
}

bool acparam2str(pelta::ParamsAc param, formater& out) {
    using text::SensorDlg;
    return Choose(param,
                  {SensorDlg.Name, "Flag", SensorDlg.Unit, SensorDlg.Sensitivity, SensorDlg.Icp,
                   SensorDlg.Position, SensorDlg.DcGapChannel},
                  out);
}

bool dcparam2str(pelta::ParamsDc param, formater& out) {
    using text::SensorDlg;
    return Choose(
        param,
        {SensorDlg.Name, "Flag", SensorDlg.Unit, SensorDlg.Sensitivity, SensorDlg.Offset, SensorDlg.Position},
        out);
}

bool tachoparam2str(pelta::ParamsTacho param, formater& out) {
    using text::TachoSensorDlg;
    return Choose(param,
                  {
                      {TachoSensorDlg.TachoLevel},
                      {TachoSensorDlg.TachoPulsesPerRotation},
                      {TachoSensorDlg.MinSpeed, instrument::GetSpeedUnitText()},
                  },
                  out, "");
}

bool triggerparam2str(pelta::ParamsTrigger param, formater& out) {
    using text::TriggerDlg;
    return Choose(param,
                  {
                      {TriggerDlg.Trigmode},
                      {TriggerDlg.RunupMode},
                      {TriggerDlg.RunupSpeed, instrument::GetSpeedUnitText()},
                      {TriggerDlg.RunupTime, "s"},
                      {TriggerDlg.Trigger},
                      {TriggerDlg.Pretrig},
                      {TriggerDlg.TresholdLevel},
                      {TriggerDlg.TresholdChannel},
                      {TriggerDlg.ExternalTrigEdge},
                      {TriggerDlg.ExternalTrigLevel},
                      {TriggerDlg.UseAmplTacho},
                      {TriggerDlg.AmplTachoHysteresis},
                  },
                  out);
}

bool globalparam2str(instrument::GlobalParams param, formater& out) {
    using text::GlobalDlg;
    return Choose(param,
                  {
                      {GlobalDlg.RouteAutosave},
                      {GlobalDlg.RouteAutoforward},
                      {GlobalDlg.CheckRouteSensors},
                      {GlobalDlg.EnableScreenshots},
                      {GlobalDlg.Language},
                      {GlobalDlg.Units},
                      {text::GraphDlg.Value},
                      {GlobalDlg.SpeedUnit},
                      {GlobalDlg.FreqUnit},
                      {GlobalDlg.PhaseRange},
                      {GlobalDlg.DateFormat},
                      {GlobalDlg.PowerOff, text::Common.Minutes},
                      {GlobalDlg.BackgroundColor},
                      {GlobalDlg.Advanced},
                      {GlobalDlg.AnglesCounting},
                  },
                  out);
}

bool stroboparam2str(instrument::StroboParams param, formater& out) {
    return Choose(param, {Word(text::Strobo.Source)}, out);
}

bool ultrasoundparam2str(instrument::UltrasoundParams param, formater& out) {
    return Choose(param, {text::Ultrasound.ScaleMinimum, text::Ultrasound.ScaleMaximum}, out);
}

bool balparam2str(pelta::ParamsBalancer param, formater& out) {
    using text::Balancer;
    return Choose(param,
                  {
                      {Balancer.Planes},
                      {Balancer.Rotation},
                      {Balancer.Rotation, "", 1},
                      {Balancer.Image},
                      {Balancer.Look},
                      {Balancer.PointChannel},
                      {Balancer.PointAChannel},
                      {Balancer.PointBChannel},
                      {Balancer.RemoveTrialWeight},
                      {Balancer.RemoveTrialWeight, "", 1},
                      {Balancer.RemoveTrialWeight, "", 2},
                      {Balancer.CorrectionWeights},
                      {Balancer.Components},
                      {Balancer.Components, "", 1},
                      {Balancer.Components, "", 2},
                      {Balancer.MeasMode},
                      {text::MeasDlg.Avg},
                      {text::MeasDlg.Resolution},
                  },
                  out);
}

bool balparamunits2str(pelta::ParamsBalancerUnits param, formater& out) {
    using text::Balancer, text::Common;
    return Choose(param,
                  {Common.Amplitude, text::GraphDlg.Value, Common.Speed, Common.Mass, Balancer.RotorMass,
                   Balancer.CorrectionRadius, Balancer.Unbalance},
                  out);
}

bool rotorparam2str(pelta::ParamsRotor param, formater& out) {
    using text::Balancer;
    return Choose(param,
                  {
                      {Balancer.RotorMass, "kg"},
                      {Balancer.CorrectionRadius, "mm"},
                      {Balancer.CorrectionRadius, "mm", 1},
                      {Balancer.CorrectionRadius, "mm", 2},
                      {Balancer.QualityGrade},
                      {Balancer.OperatingSpeed},
                  },
                  out);
}

bool caption2str(const std::string& name, int number, formater& out) {
    out.AddStr(name);
    return number > 0 ? out.Add(" %d", number) : out.AddStr("");
}

bool caption2str(const std::string& name, int number, const std::string& unit, formater& out) {
    caption2str(name, number, out);
    return out.Add(" [%s]", unit.c_str());
}

bool caption2str(const std::string& name, int number, const kovra::Unit& unit, formater& out) {
    return caption2str(name, number, unit.GetTextW(), out);
}

bool caption2str(const std::string& name, int number, const kovra::Unit& unit, const kovra::ValueTypes& type,
                 formater& out) {
    caption2str(name, number, out);
    out.Add(" [%s ", unit.GetTextW().c_str());
    valuetype2str(type, out);
    return out.AddStr("]");
}

bool levelcaption2str(const std::string& name, int channel, formater& out) {
    const kovra::ACSensorParam* sensor = instrument::GetAc(channel);
    return sensor ? caption2str(name, 0, sensor->unit, out) : caption2str(name, 0, out);
}

bool dfcaption2str(const std::string& name, int plane, int point, int planes, formater& out) {
    out.AddStr(name);
    return planes > 1 ? out.Add("%d%d", plane + 1, point + 1) : out.AddStr("");
}

bool dfcaption2str(const std::string& name, int plane, int point, int planes, const std::string& unit,
                   formater& out) {
    dfcaption2str(name, plane, point, planes, out);
    return out.Add(" [%s]", unit.c_str());
}

}  // namespace wrapper
