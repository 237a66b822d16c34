#include <cstring>
#include <sstream>

#include "kovra/core/codepage.h"
#include "kovra/project/interface.h"

// The names of items: those that are given, and those that say what an item is.
namespace kovra {

namespace {

using enum DataType;

// Each of these writes one part of a data cell's name; kindNames tells which parts a kind has.

using Part = void (*)(std::ostream& out, const DataCellTypeParam& definition);

template <class T>
T ValueOf(const T* field) {
    return field ? *field : T{};
}

int ChannelNumber(const uint8_t* channel) {
    return ValueOf(channel) + 1;
}

void Channel(std::ostream& out, const DataCellTypeParam& definition) {
    out << "ch:" << ChannelNumber(definition.GetChannel1Addr());
}

void Channels(std::ostream& out, const DataCellTypeParam& definition) {
    Channel(out, definition);
    out << (definition.GetActiveType() == FOrbit ? ',' : ';') << ChannelNumber(definition.GetChannel2Addr());
}

void Fmax(std::ostream& out, const DataCellTypeParam& definition) {
    out << "B:" << ValueOf(definition.GetLowpassAddr());
}

void Band(std::ostream& out, const DataCellTypeParam& definition) {
    out << "B:" << ValueOf(definition.GetHighpassAddr()) << '-' << ValueOf(definition.GetLowpassAddr());
}

void EnvBand(std::ostream& out, const DataCellTypeParam& definition) {
    out << "B:" << ValueOf(definition.GetPreEnvHighpassAddr()) << '-'
        << ValueOf(definition.GetPreEnvLowpassAddr());
}

void Samples(std::ostream& out, const DataCellTypeParam& definition) {
    out << (ValueOf(definition.GetSpeedControledAddr()) ? "R:" : "NS:") << ValueOf(definition.GetNsAddr());
}

void Lines(std::ostream& out, const DataCellTypeParam& definition) {
    out << "L:" << ValueOf(definition.GetLinesAddr());
}

void DornFs(std::ostream& out, const DataCellTypeParam& definition) {
    out << "FS:" << ValueOf(definition.GetDornFsAddr());
}

void UnitText(std::ostream& out, const DataCellTypeParam& definition) {
    // GetTextA gives the micro sign in Latin-1, and names are UTF-8.
    const Unit& unit = definition.GetUnit();
    out << (unit.IsUser() ? unit.GetTextA()
                          : Unit::GetPrefixStr(unit.prefix) + std::string(unit.GetDefinition().ascii));
}

void Frequency(std::ostream& out, const DataCellTypeParam& definition) {
    const double frequency = ValueOf(definition.GetPhaseShiftFreqAddr());
    out << "f:";
    frequency > 0 ? out << frequency : out << "speed";
}

void FrequencyOrUnit(std::ostream& out, const DataCellTypeParam& definition) {
    (ValueOf(definition.GetPhaseShiftFreqAddr()) > 0 ? Frequency : UnitText)(out, definition);
}

void OctaveBands(std::ostream& out, const DataCellTypeParam& definition) {
    DataCellTypeParam::WithRecord(definition.GetActiveType(), [&](auto record) {
        if constexpr (requires { (definition.*record).BandsPerOctave(); })
            out << "1/" << (definition.*record).BandsPerOctave();
    });
}

void Duration(std::ostream& out, const DataCellTypeParam& definition) {
    out << "d:" << definition.GetDurationSeconds() << "sec";
}

void DensityBands(std::ostream& out, const DataCellTypeParam& definition) {
    out << "i:" << static_cast<uint32_t>(ValueOf(definition.GetDensityIntervalAddr()))
        << "_bpi:" << ValueOf(definition.GetBandsPerIntervalAddr());
}

constexpr struct {
    DataType type;
    const char* word;
    Part parts[4];
} kindNames[] = {
    {Stat, "stat", {Channel, Band, Samples, UnitText}},
    {Time, "time", {Channel, Band, Samples, UnitText}},
    {Orbit, "orbit", {Channels, Fmax, Samples, UnitText}},
    {Spec, "spec", {Channel, Band, Lines, UnitText}},
    {Spec2, "spec2", {Channels, Band, Lines, UnitText}},
    {Speed, "speed", {Channel, UnitText}},
    {Dorn, "dorn", {Channel, DornFs, Samples, UnitText}},
    {Dorn2, "dorn2", {Channels, DornFs, Samples, UnitText}},
    {Orda, "orda", {Channel, UnitText}},
    {Aps, "aps", {Channel, FrequencyOrUnit}},
    {Fresp, "fresp", {Channels, Fmax, Lines}},
    {EnvStat, "estat", {Channel, EnvBand, Samples, UnitText}},
    {EnvSpec, "espec", {Channel, EnvBand, Lines, UnitText}},
    {EnvTime, "etime", {Channel, EnvBand, Samples, UnitText}},
    {Dc, "dc", {Channel, UnitText}},
    {Gaps, "centerline", {Channels, UnitText}},
    {Smax, "smax", {Channels, Fmax, Samples, UnitText}},
    {Binary, "binary", {Channel}},
    {Oct, "octave", {OctaveBands, Channel, UnitText}},
    {SoundLevel, "L", {OctaveBands, Channel, UnitText}},
    {EquivalentSoundLevel, "L", {OctaveBands, Channel, UnitText}},
    {Ceps, "ceps", {Channel, Band, Lines, UnitText}},
    {Vesko, "vesko", {Channel}},
    {PhaseShift, "phaseshift", {Channels, Frequency}},
    {DataType::Record, "record", {}},
    {Ultrasound, "ultrasound", {}},
    {FOrbit, "forbit", {Channels, UnitText}},
    {OrdSpec, "ordspec", {Channel, UnitText}},
    {ComplexSmax, "complex_smax", {Channels, Fmax, Samples, UnitText}},
    {Density, "density", {Duration, DensityBands}},
    {MinMax, "minmax", {Duration}},
};

/// Writes the word of a kind and its parts, or nothing for a kind without a name.
void WriteKind(std::ostream& out, const DataCellTypeParam& definition, DataType type) {
    for (const auto& kind : kindNames) {
        if (kind.type != type) continue;
        out << kind.word;
        for (const Part part : kind.parts) {
            if (part) part(out << '_', definition);
        }
    }
}

void WriteDefinition(std::ostream& out, DataCellTypeParam definition, bool outer) {
    definition.subtype = RXC_Subtype::General;  // with ManualEntry, GetChannel1Addr would give null
    if (outer) {
        WriteKind(out, definition, definition.type);
        if (!definition.IsMeta()) return;
        out << '_';
    }
    // A damaged file may wrap a density into another one.
    if (!IsOneOf(definition.innerType, Density, MinMax)) WriteKind(out, definition, definition.innerType);
}

}  // namespace

std::string kovra_item::GetName() const {
    return StringToUtf8(name, codepage);
}

void kovra_item::SetName(const StringCoded& newName) {
    codepage = newName.codepage;
    (codepage == CODEPAGE_UTF8 ? CopyUtf8 : copy_string)(name, sizeof name, newName.text.c_str());
}

void kovra_item::GetOpcName(char* buffer, uint32_t capacity, bool withPrefix) const {
    static constexpr const char* words[] = {"root", "machine", "measplace"};
    if (data.level > LVL_DATA) return;

    std::ostringstream text;
    if (!IsDataCell() || withPrefix) {
        text.fill('0');
        text.width(3);
        text << id << '_';
    }
    if (IsDataCell())
        WriteDefinition(text, data.datacell.definition, withPrefix);
    else
        text << words[data.level];
    sprintf_safeA(buffer, capacity, "%s", text.str().c_str());
    DropCutChar(buffer);
}

void kovra_item::GenerateDefaultName(uint32_t nameCodepage) {
    GetOpcName(name, sizeof name, true);
    codepage = nameCodepage;
}

}  // namespace kovra
