#include "kovra/measure/limits.h"

#include <algorithm>

namespace kovra {

namespace {

using enum DataType;  // in here, since outside DataType::Record would clash with the template Record

}  // namespace

bool Limits::IsIntegrableType(DataType type) {
    return IsOneOf(type, Stat, Time, Orbit, Spec, Spec2, Orda, Aps, Fresp, Smax, Oct, SoundLevel,
                   EquivalentSoundLevel, Ceps, FOrbit, OrdSpec, ComplexSmax);
}

bool Limits::IsDeriveableType(DataType type) {
    return IsOneOf(type, Orda, Aps, FOrbit, OrdSpec);
}

bool Limits::IsViewIntegrableType(DataType type) {
    return IsOneOf(type, Spec, Orda, Aps, FOrbit, OrdSpec);
}

bool Limits::IsDensityAble(DataType type) {
    return IsOneOf(type, Stat, Speed, EnvStat, Dc, Smax, SoundLevel, EquivalentSoundLevel, IrTemperature);
}

bool Limits::IsMinMaxAble(DataType type) {
    return IsOneOf(type, Spec, Orda, EnvSpec, OrdSpec);
}

bool Limits::HasHipass(DataType type) {
    return IsOneOf(type, Stat, Time, Orbit, Spec, Smax, Ceps, ComplexSmax);
}

bool Limits::HasLopass(DataType type) {
    return IsOneOf(type, Stat, Time, Orbit, Smax, ComplexSmax);
}

const uint8_t* Limits::GetChannelCnt(DataType type) const {
    if (IsDcType(type)) return &dcCount;
    if (IsBinaryType(type)) return &binaryCount;
    return If(IsOneOf(type, Stat, Time, Orbit, Spec, Spec2, Dorn, Dorn2, Orda, Aps, Fresp, EnvStat, EnvSpec,
                      EnvTime, Smax, Ceps, Vesko, PhaseShift, FOrbit, OrdSpec, Mca, ComplexSmax),
              acCount);
}

const uint8_t* Limits::GetMaxOverlap(DataType type) const {
    return If(IsOneOf(type, Spec, Spec2, Fresp, Ceps), overlapMax);
}

const Limits::Floats* Limits::GetLopassVals(DataType type) const {
    if (type == Spec2) return &bands;
    if (type == OrdSpec) return &ordBands;
    return If(HasHipass(type) || type == Fresp, bandsFast);
}

const Limits::Ints* Limits::GetNsVals(DataType type) const {
    return If(IsOneOf(type, Time, Orbit, Dorn, Dorn2, EnvTime, Smax, ComplexSmax), timeSamples);
}

const Limits::Ints* Limits::GetLinesVals(DataType type) const {
    if (type == OrdSpec) return &ordSpecLines;
    return If(IsOneOf(type, Spec, Spec2, Fresp, EnvSpec, Ceps), specLines);
}

const Limits::UnitTypes* Limits::GetUnitTypes(DataType type) const {
    if (IsEnvelope(type)) return &envUnitTypes;
    return If(IsOneOf(type, SoundLevel, EquivalentSoundLevel), soundUnitTypes);
}

Unit Limits::GetDefaultUnit(DataType type, const Units& sensors, ImperialMetric system) {
    const bool imperial = system == ImperialMetric::Imperial;
    if (type == Speed) return Unit::RPM;
    if (IsEnvelope(type)) return Unit::g;
    if (IsOneOf(type, SoundLevel, EquivalentSoundLevel)) return Unit::Pascal;

    const Unit& displacement = imperial ? Unit::mil : Unit::micron;
    const Unit& velocity = imperial ? Unit::inch_in_sec : Unit::mm_in_sec;
    const Unit& usual = IsOneOf(type, Orbit, Gaps, Smax, ComplexSmax) ? displacement : velocity;
    const auto suits = [&](const Unit* unit) {
        return AreAllUnitsRelatedForMeas(!IsBinaryType(type) && !IsIrType(type), false, sensors, unit,
                                         IsIntegrableType(type), IsDeriveableType(type));
    };
    if (suits(&usual)) return usual;
    // There is a first sensor here, since without any the usual unit suits.
    if (sensors.front() && suits(sensors.front())) return *sensors.front();
    return suits(&Unit::mV) ? Unit::mV : usual;
}

bool Limits::AreUnitsRelatedForMeas(bool mV, bool mA, const Unit* sensor, const Unit* unit, bool integrable,
                                    bool deriveable) {
    const auto related = [&](const Unit* from) {
        return Unit::AreRelated(from, unit, integrable, deriveable);
    };
    return related(sensor) || (mV && related(&Unit::mV)) || (mA && related(&Unit::mA));
}

bool Limits::AreAllUnitsRelatedForMeas(bool mV, bool mA, const Units& sensors, const Unit* unit,
                                       bool integrable, bool deriveable) {
    return std::ranges::all_of(sensors, [&](const Unit* sensor) {
        return AreUnitsRelatedForMeas(mV, mA, sensor, unit, integrable, deriveable);
    });
}

bool Limits::IsMeasUnitValid(DataType type, bool mA, const Units& sensors, const Unit* unit) const {
    if (!unit) return true;
    const UnitTypes* types = GetUnitTypes(type);
    if (types && std::ranges::find(*types, unit->GetUnitType()) == types->end()) return false;
    return AreAllUnitsRelatedForMeas(!IsOneOf(type, Speed, Binary, IrTemperature), mA && IsDcType(type),
                                     sensors, unit, IsIntegrableType(type), IsDeriveableType(type));
}

void Limits::FitIntegrationHipass(DataType type, float* hipass, const Unit* unit,
                                  const Units& sensors) const {
    if (!IsIntegrableType(type) || !hipass || !unit) return;
    int integrations = 0;
    for (const Unit* sensor : sensors)
        integrations = std::max(integrations, Unit::GetIntegrations(sensor, unit));
    if (integrations > 0)
        *hipass = std::clamp(*hipass, integrations == 1 ? integrationHipassMin : integration2HipassMin,
                             integrationHipassMax);
}

LimitsBalancer::Extremes LimitsBalancer::GetAmplitudeExtremes() const {
    return {std::make_shared<StrongMin<double>>(0)};
}

LimitsBalancer::Extremes LimitsBalancer::GetPhaseExtremes() const {
    return {std::make_shared<WeakMin<double>>(phaseMin), std::make_shared<WeakMax<double>>(phaseMax)};
}

LimitsBalancer::Extremes LimitsBalancer::GetSpeedExtremes(const Unit& unit) const {
    return {std::make_shared<StrongMin<double>>(0),
            std::make_shared<StrongMax<double>>(speedMax * Unit::GetCoef(&Unit::herz, &unit))};
}

LimitsBalancer::Extremes LimitsBalancer::GetTrialExtremes(const Unit& unit) const {
    return {std::make_shared<StrongMin<double>>(0),
            std::make_shared<StrongMax<double>>(trialMassMax * Unit::GetCoef(&Unit::gram, &unit))};
}

}  // namespace kovra
