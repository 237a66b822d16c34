#include "kovra/measure/subtypes.h"

#include <iterator>

namespace kovra {
namespace {

struct Preset {
    const char* name;
    DataType type;
    Unit unit;
    float highpass = 0;  // Hz
    float lowpass = 0;
    int32_t length = 0;  // samples, or lines of a spectrum
    uint32_t avg = 1;
    DetectTypes detect = DetectTypes::Rms;
};

constexpr auto Speed = DataType::Speed, Stat = DataType::Stat, Time = DataType::Time, Spec = DataType::Spec;
constexpr Unit hz = Unit::herz, velocity = Unit::mm_in_sec, acc = Unit::g;
constexpr DetectTypes rms = DetectTypes::Rms, peak = DetectTypes::TrueZeroPeak;

// The place in the table is the subtype.
constexpr Preset presets[] = {
    {"", Stat, velocity, 10, 1000, 4096},
    {"SPEED", Speed, hz},
    {"ISO RMS", Stat, velocity, 10, 1000, 4096, 1, rms},
    {"BEARING RMS", Stat, acc, 5000, 25600, 65536, 1, rms},
    {"LBEARING RMS", Stat, acc, 500, 25600, 65536, 1, rms},
    {"OVERALL RMS", Stat, acc, 0, 25600, 65536, 1, rms},
    {"ISO 0P", Stat, velocity, 10, 1000, 4096, 1, peak},
    {"BEARING 0P", Stat, acc, 5000, 25600, 65536, 1, peak},
    {"LBEARING 0P", Stat, acc, 500, 25600, 65536, 1, peak},
    {"OVERALL 0P", Stat, acc, 0, 25600, 65536, 1, peak},
    {"SUBTYPE_ISO_TIME", Time, velocity, 10, 1000, 4096},  // the name that files hold
    {"BEARING TIME", Time, acc, 5000, 25600, 32768},
    {"LBEARING TIME", Time, acc, 500, 25600, 32768},
    {"OVERALL TIME", Time, acc, 0, 25600, 65536},
    {"ISO SPEC", Spec, velocity, 10, 1600, 1600, 4},
    {"OVERALL SPEC", Spec, acc, 0, 25600, 1600, 16},
};
static_assert(std::size(presets) == GetSubtypesCount());

const Preset* FindPreset(RXC_Subtype subtype) {
    const auto index = static_cast<uint32_t>(subtype);
    return index < std::size(presets) ? &presets[index] : nullptr;
}

}  // namespace

bool GetSubtypeParam(RXC_Subtype subtype, DataCellTypeParam& param, const Unit& speedUnit, bool imperial) {
    param = DataCellTypeParam::def;
    param.subtype = subtype;
    const Preset* preset = FindPreset(subtype);
    if (!preset) return false;

    param.type = preset->type;
    param.ResetRecord();
    // What the kind doesn't have is not set.
    param.SetDetect(&preset->detect);
    param.SetHighpass(&preset->highpass);
    param.SetLowpass(&preset->lowpass);
    param.SetNs(&preset->length);
    param.SetLines(&preset->length);
    param.SetAvg(&preset->avg);
    param.SetUnit(&preset->unit);
    SetUserUnit(param, speedUnit, imperial);
    return true;
}

const char* GetSubtypeName(RXC_Subtype subtype) {
    const Preset* preset = FindPreset(subtype);
    return preset ? preset->name : "";
}

void SetUserUnit(DataCellTypeParam& param, const Unit& speedUnit, bool imperial) {
    Unit* unit = param.GetUnitAddr();
    if (!unit) return;
    if (unit->GetUnitType() == UnitTypeIdEnum::Frequency) *unit = speedUnit;
    if (imperial && unit->GetUnitType() == UnitTypeIdEnum::Velocity) *unit = Unit::inch_in_sec;
}

}  // namespace kovra
