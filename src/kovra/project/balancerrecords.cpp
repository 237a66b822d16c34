#include "kovra/project/balancerrecords.h"

#include <algorithm>
#include <utility>

#include "kovra/core/time.h"

namespace kovra {

void BalancerHead::BeforeWrite() {
    GetActualFiletime(saveTime);
    oldAverages = static_cast<uint8_t>(std::min<uint32_t>(averages, UINT8_MAX));
}

void BalancerHead::AfterRead() {
    if (static_cast<uint32_t>(rotation) > 2) rotation = BalancerRotation::Cw;
    if (static_cast<uint32_t>(look) > 1) look = BalancerLook::Right;
    if (averages <= 1) averages = std::exchange(oldAverages, 1);  // older programs wrote only oldAverages
}

bool BalancerHead::Deserialize(Stream& stream) {
    const ValueTypes* source = valueTypeSource;
    const bool ok = Record::Deserialize(stream);
    valueTypeSource = source;
    return ok;
}

ValueTypes BalancerHead::GetValueType() const {
    if (valueType != ValueTypes::Undefined) return valueType;
    const bool given = valueTypeSource && *valueTypeSource != ValueTypes::Undefined;
    return given ? *valueTypeSource : ValueTypes::Rms;
}

uint8_t BalancerHead::GetBlades(int plane) const {
    if (plane == 0 || blades2 == 0) return blades1;
    return blades2 == 1 ? 0 : blades2;
}

double BalancerHead::GetRadius(int plane) const {
    return plane == 0 || radius2 == 0 ? radius1 : radius2;
}

void BalancerHead::ResetUnits() {
    amplitudeUnit = speedUnit = massUnit = rotorMassUnit = radiusUnit = Unit::no_unit;
}

void BalancerHead::SetDefaultUnits(bool imperial) {
    amplitudeUnit = imperial ? Unit::inch_in_sec : Unit::mm_in_sec;
    speedUnit = Unit::RPM;
    massUnit = imperial ? Unit::ounce : Unit::gram;
    rotorMassUnit = imperial ? Unit::pound : Unit::kilo_gram;
    radiusUnit = imperial ? Unit::inch : Unit::mm;
    unbalanceUnit = imperial ? Unit::ouncemeter : Unit::grammeter;
}

bool BalancerData::operator==(const BalancerData& other) const {
    BalancerData same = other;
    std::ranges::copy(reserved, same.reserved);
    return EqualFields(same);
}

void BalancerData::Clear(bool withTrend) {
    errors = warnings = 0;
    ResetVals();
    ResetResult();
    SetUndefinedValue(dynamicFactor.amplitude);
    SetUndefinedValue(dynamicFactor.phase);
    if (withTrend) trend = {};
}

void BalancerData::ResetResult() {
    SetUndefinedValue(mass);
    SetUndefinedValue(angle);
    ResetSplit();
}

void BalancerData::ResetVals() {
    SetUndefinedValue(amplitude);
    SetUndefinedValue(phase);
    SetUndefinedValue(speed);
}

void BalancerData::ResetSplit() {
    std::ranges::fill(splitAngles, GetUndefinedValue());
    std::ranges::fill(splitBlades, 0);
}

void BalancerData::WarningsToError() {
    if (warnings == 0) return;
    errors |= std::exchange(warnings, 0);
    ResetResult();
}

void BalancerData::GetDF(double& amplitude, double& phase) const {
    amplitude = dynamicFactor.amplitude;
    phase = dynamicFactor.phase;
}

bool BalancerData::IsDefinedAnyVal() const {
    return IsDefinedValue(amplitude) || IsDefinedValue(phase) || IsDefinedValue(speed);
}

bool BalancerData::IsMeasured() const {
    // Later runs may do without a phase. Where one is needed and missing, `errors` says so.
    const bool hasPhase = IsDefinedValue(phase) || !IsInitial();
    return errors == 0 && IsDefinedNotZero(speed) && IsDefinedNotZero(amplitude) && hasPhase;
}

bool BalancerData::IsInitial() const {
    return runType == BalancerDataType::Balancing && runNumber <= 1;
}

bool BalancerData::IsStill() const {
    return IsMeasured() && !IsDefinedValue(phase);
}

void BalancingVector::Init(int count, const Unit& amplitudeUnit, ValueTypes type) {
    planes.assign(static_cast<size_t>(count), {});
    unit = amplitudeUnit;
    valueType = type;
}

void BalancingVector::Push(int plane, std::complex<double> value) {
    if (static_cast<size_t>(plane) < planes.size()) planes[static_cast<size_t>(plane)].push_back(value);
}

double BalancingVector::GetAmplMax() const {
    double largest = 0;
    for (const auto& plane : planes) {
        for (const std::complex<double>& value : plane)
            largest = std::max(largest, std::abs(value));
    }
    return largest;
}

}  // namespace kovra
