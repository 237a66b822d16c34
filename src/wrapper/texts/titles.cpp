#include "wrapper/texts/titles.h"

#include <cstring>

#include "text/strings.h"
#include "wrapper/texts/choose.h"
#include "wrapper/texts/words.h"

namespace wrapper {

using text::formater;

namespace {

void Kind(const kovra::DataCellTypeParam& definition, formater& out) {
    // Higher numbers come from newer programs.
    const bool known = static_cast<uint32_t>(definition.type) <= 36;
    Choose(definition.type,
           {
               UNKNOWN,          "",
               "TIME",           "ORBIT",
               "SPECTRUM",       "SPEC2",
               "SPEED",          "DORN ",
               "DORN2",          "ORDERS",
               "1x AMP+PHASE",   "",
               "G-DEMOD ",       "G-DEMOD SPECTRUM",
               "G-DEMOD TIME",   "DC",
               "CENTERLINE",     "SMAX",
               "BINARY",         "OCTAVE",
               "SOUND LEVEL",    "EQ SOUND LEVEL",
               "CEPS",           text::MeasDlg.DataTypeVesko,
               "PSHIFT",         "RECORD",
               "IR TEMPERATURE", "ULTRASOUND",
           },
           out, known ? Word(UNKNOWN) : Word(""));
    if (definition.IsMeta()) return;  // the detection would be that of the inner kind
    if (const auto* detect = definition.GetDetectAddr()) detect2str(*detect, out);
    if (const auto* detect = definition.GetDornDetectAddr()) dorndetect2str(*detect, out);
}

/// Appends "; 10-1000Hz", without the lower end when there is none.
void Band(const float* from, const float* to, formater& out) {
    if (!to) return;
    out.AddStr("; ");
    if (from) {
        freqnum2str(*from, out);
        out.AddStr("-");
    }
    freqnum2str(*to, out);
    out.AddStr(instrument::GetFreqUnitText());
}

void MeasuredParams(const kovra::DataCellTypeParam& definition, formater& out) {
    const uint8_t* channel = definition.GetChannel1Addr();
    const uint8_t* channels = kovra::Limits::def.GetChannelCnt(definition.type);
    if (channel && channels && *channels > 0) {
        out.AddStr("; ch");
        channels2str(channel, definition.GetChannel2Addr(), out);
    }
    Band(definition.GetHighpassAddr(), definition.GetLowpassAddr(), out);
    Band(definition.GetPreEnvHighpassAddr(), definition.GetPreEnvLowpassAddr(), out);
    Band(nullptr, definition.GetPostEnvLowpassAddr(), out);
    Band(nullptr, definition.GetDornFsAddr(), out);
    if (const double* frequency = definition.GetPhaseShiftFreqAddr()) {
        out.AddStr("; ");
        psfreq2str(*frequency, out);
        if (definition.IsPhaseShiftFreqUser()) out.AddStr(instrument::GetFreqUnitText());
    }
}

/// Appends "100 mV / g; ".
void Sensitivity(float sensitivity, const kovra::Unit& unit, formater& out) {
    sensitivity2str(sensitivity, out);
    out.AddStr(" ");
    sensitivityunit2str(unit, out);
    out.AddStr("; ");
}

/// Appends "; 45°", or nothing for a sensor without an angle.
bool Angle(float degrees, formater& out) {
    if (!kovra::IsSensorAngleDefined(degrees)) return out.AddStr("");
    out.AddStr("; ");
    angle2str(degrees, out);
    return out.AddStr("°");
}

}  // namespace

bool meas2str(const kovra::DataCellTypeParam& definition, bool withUnit, formater& out) {
    if (definition.IsManualEntry()) {
        out.AddStr(text::MeasDlg.ManualEntry);
    } else {
        Kind(definition, out);
        MeasuredParams(definition, out);
    }
    const kovra::Unit* unit = definition.GetUnitAddr();
    return withUnit && unit ? out.Add("; %s", unit->GetTextW().c_str()) : out.AddStr("");
}

bool acsensor2str(const kovra::ACSensorParam& sensor, formater& out) {
    Sensitivity(sensor.sensitivity, sensor.unit, out);
    out.Add("%s ", text::SensorDlg.Icp.c_str());
    onoff2str(sensor.icp, out);
    return Angle(sensor.angle, out);
}

bool dcsensor2str(const kovra::DCSensorParam& sensor, formater& out) {
    Sensitivity(sensor.sensitivity, sensor.unit, out);
    sensitivity2str(sensor.offset, out);
    out.AddStr(" ");
    offsetunit2str(out);
    return Angle(sensor.angle, out);
}

bool sensorname2str(const char* name, kovra::SensorFlags flags, formater& out) {
    if (!name || !*name) return out.AddStr(text::SensorDlg.NameUndef);
    return sensorcaption2str(name, flags, out);
}

bool sensorcaption2str(const char* name, kovra::SensorFlags flags, formater& out) {
    if (!*name) return out.AddStr("");
    out.AddStr(name);
    if (flags >= kovra::SensorFlags::X && flags <= kovra::SensorFlags::Z) {
        out.AddStr(" ");
        triaxText(name, out);
    }
    return Choose(flags, {"", " A", " B", "X", "Y", "Z"}, out, "");
}

bool triaxText(const std::string& name, formater& out) {
    return out.AddStr(strcasestr(name.c_str(), "triax") ? "" : "triax ");
}

}  // namespace wrapper
