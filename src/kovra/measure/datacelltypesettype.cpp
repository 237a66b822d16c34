#include <algorithm>
#include <initializer_list>
#include <memory>

#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

namespace {

using Param = DataCellTypeParam;

// The settings that survive a change of kind.
namespace carry {

/// Takes a setting over from the old definition when both have it.
using Carry = void (*)(Param& to, const Param& from);

template <class T>
void Copy(T* to, const T* from) {
    if (to && from) *to = *from;
}

#define KOVRA_CARRY(Name)                                     \
    constexpr Carry Name = [](Param& to, const Param& from) { \
        Copy(to.Get##Name##Addr(), from.Get##Name##Addr());   \
    }
KOVRA_CARRY(AccHighpass);
KOVRA_CARRY(AccLimitCoef);
KOVRA_CARRY(Avg);
KOVRA_CARRY(Channel1);
KOVRA_CARRY(Channel2);
KOVRA_CARRY(Detect);
KOVRA_CARRY(DornFs);
KOVRA_CARRY(DornHighpass);
KOVRA_CARRY(EqSoundLevelTime);
KOVRA_CARRY(FreqCenter);
KOVRA_CARRY(FrespResult);
KOVRA_CARRY(FullSpec);
KOVRA_CARRY(Highpass);
KOVRA_CARRY(LineFreq);
KOVRA_CARRY(Lowpass);
KOVRA_CARRY(NumPolePairs);
KOVRA_CARRY(NumRotorBars);
KOVRA_CARRY(OctRange);
KOVRA_CARRY(OctResolution);
KOVRA_CARRY(OctWeighting);
KOVRA_CARRY(Order);
KOVRA_CARRY(Orders);
KOVRA_CARRY(Overlap);
KOVRA_CARRY(PhaseShiftFreq);
KOVRA_CARRY(PostEnvHighpass);
KOVRA_CARRY(PostEnvLowpass);
KOVRA_CARRY(PreEnvHighpass);
KOVRA_CARRY(PreEnvLowpass);
KOVRA_CARRY(Revolutions);
KOVRA_CARRY(SpecAvgType);
KOVRA_CARRY(SpeedControled);
KOVRA_CARRY(SpeedFreq);
KOVRA_CARRY(StatAvgType);
KOVRA_CARRY(TrueZoom);
KOVRA_CARRY(Unit);
KOVRA_CARRY(VelHighpass);
KOVRA_CARRY(VelLimitCoef);
KOVRA_CARRY(Window1);
KOVRA_CARRY(Window2);
#undef KOVRA_CARRY

// These settings exist in two forms, and a kind has one of them.
constexpr Carry Samples = [](Param& to, const Param& from) { to.SetNsEquivalent(from); };
constexpr Carry Lines = [](Param& to, const Param& from) { to.SetLinesEquivalent(from); };
constexpr Carry SpecAveraging = [](Param& to, const Param& from) { to.TakeSpecAvgType(&from); };

constexpr Carry ThreeChannels = [](Param& to, const Param& from) {
    if (!from.GetChannel3Addr()) return;
    Channel1(to, from);
    Channel2(to, from);
    to.SetChannel3(from.GetChannel3Addr());
};

struct Row {
    DataType type;
    std::initializer_list<Carry> settings;
};
constexpr Row table[] = {
    {DataType::Stat, {Detect, Avg, Channel1, Highpass, Lowpass, Samples, Unit, SpeedControled, StatAvgType}},
    {DataType::Time, {Avg, Channel1, Highpass, Lowpass, Samples, Unit, SpeedControled}},
    {DataType::Orbit, {Avg, Channel1, Channel2, Lowpass, Highpass, Samples, SpeedControled}},
    // FullSpec stands before Channel2 and Window2, which only a full spectrum has.
    {DataType::Spec,
     {Avg, Channel1, Highpass, Lowpass, Lines, Overlap, Unit, Window1, SpecAveraging, TrueZoom, FreqCenter,
      FullSpec, Channel2, Window2}},
    {DataType::Spec2, {Avg, Channel1, Channel2, Highpass, Lowpass, Lines, Overlap, Unit, Window1}},
    {DataType::Speed, {Avg, StatAvgType}},
    {DataType::Dorn, {Channel1, DornFs, DornHighpass, Samples, Unit}},
    {DataType::Dorn2, {Channel1, Channel2, DornFs, DornHighpass, Samples, Unit}},
    {DataType::Orda, {Avg, Channel1, Unit, Orders, SpecAveraging, Revolutions}},
    {DataType::Aps, {Avg, Channel1, Unit, SpecAvgType, PhaseShiftFreq, Order, Revolutions}},
    {DataType::Fresp, {Avg, Channel1, Channel2, Lines, Overlap, Lowpass, FrespResult, Window1, Window2}},
    {DataType::EnvStat, {PreEnvHighpass, PreEnvLowpass, Detect, Channel1, Samples, Avg, StatAvgType}},
    {DataType::EnvSpec,
     {PreEnvHighpass, PreEnvLowpass, PostEnvHighpass, PostEnvLowpass, Channel1, Lines, Window1, Avg,
      SpecAveraging}},
    {DataType::EnvTime, {PreEnvHighpass, PreEnvLowpass, Channel1, Samples}},
    {DataType::Dc, {Channel1, Unit, Avg, StatAvgType}},
    {DataType::Gaps, {Channel1, Channel2, Avg}},
    {DataType::Smax, {Avg, Channel1, Channel2, Lowpass, Highpass, Samples, SpeedControled, StatAvgType}},
    {DataType::Oct, {Channel1, OctResolution, OctRange, OctWeighting, SpecAveraging, Avg, Unit}},
    {DataType::SoundLevel, {Channel1, OctWeighting, SpecAveraging, Avg}},
    {DataType::EquivalentSoundLevel, {Channel1, OctWeighting, SpecAveraging, Avg, EqSoundLevelTime}},
    {DataType::Ceps, {Avg, Channel1, Highpass, Lowpass, Lines, Overlap, Unit, Window1}},
    {DataType::Vesko, {Channel1, VelHighpass, VelLimitCoef, AccHighpass, AccLimitCoef}},
    {DataType::PhaseShift, {Channel1, Channel2, Avg, PhaseShiftFreq, Order, Revolutions}},
    {DataType::FOrbit, {Avg, Channel1, Channel2, Unit, Orders, SpecAvgType}},
    {DataType::OrdSpec, {Avg, Channel1, Unit, SpecAveraging}},
    {DataType::Mca, {ThreeChannels, NumPolePairs, NumRotorBars, LineFreq, SpeedFreq}},
    {DataType::ComplexSmax,
     {Avg, Channel1, Channel2, Lowpass, Highpass, Samples, SpeedControled, SpecAvgType}},
};

}  // namespace carry

}  // namespace

void DataCellTypeParam::SetType(DataType newType, ImperialMetric system, bool outer) {
    DataType& kind = outer ? type : innerType;
    if (kind == newType) return;
    const DataCellTypeParam old = *this;
    kind = newType;

    if (outer && IsMeta()) {
        // The old definition becomes the inner one. Where its kind can't be wrapped, its settings go to one
        // that can.
        const bool isDensity = type == DataType::Density;
        if (!old.IsMeta()) innerType = old.type;
        if (!IsPermissibleType2(old.type))
            SetType(isDensity ? DataType::Stat : DataType::Spec, system, false);
        if (isDensity)
            std::construct_at(&density);
        else
            std::construct_at(&minmax);
        SetDuration(old.GetDurationAddr());
        return;
    }

    ResetRecord();
    const auto* row = std::ranges::find(carry::table, newType, &carry::Row::type);
    if (row == std::end(carry::table)) return;
    for (const carry::Carry setting : row->settings)
        setting(*this, old);
    if (newType == DataType::Speed)
        SetUnit(&SpeedParam::unitOfNew);
    else if (IsOneOf(newType, DataType::Orbit, DataType::Gaps, DataType::Smax, DataType::ComplexSmax))
        SetDefaultUnit({}, system);
}

void DataCellTypeParam::SetDefaultUnit(const std::vector<const Unit*>& sensors, ImperialMetric system) {
    if (Unit* unit = GetUnitAddr()) *unit = Limits::GetDefaultUnit(GetActiveType(), sensors, system);
}

}  // namespace kovra
