#include "kovra/project/measplaceparam.h"

#include <cmath>
#include <numbers>

namespace kovra {

bool BearSettings::CompareType(const BearSettings& other) const {
    return type == other.type && (type != BearType::Database || streqW(bearing.name, other.bearing.name));
}

void BearSettings::SetNone() {
    type = BearType::None;
    bearing = BearParam::def;
}

void BearSettings::SetDatabase(const BearParam* definition) {
    if (!definition || !definition->name[0]) return SetNone();
    type = BearType::Database;
    bearing = *definition;
}

void BearSettings::SetUser(const BearParam* definition) {
    if (!definition) return SetNone();
    type = BearType::User;
    BearParam user;
    std::copy(std::begin(bearing.name), std::end(bearing.name), user.name);
    user.elements = definition->elements;
    user.elementDiameter = definition->elementDiameter;
    user.pitchDiameter = definition->pitchDiameter;
    user.contactAngle = definition->contactAngle;
    bearing = user;
}

double BearSettings::GetRatio() const {
    return bearing.elementDiameter / bearing.pitchDiameter *
           std::cos(bearing.contactAngle * std::numbers::pi / 180);
}

double BearSettings::GetFTF() const {
    if (HasFactors()) return bearing.ftf;
    return (outerRing == 1 ? 1 + GetRatio() : 1 - GetRatio()) / 2;
}

double BearSettings::GetBSF() const {
    if (HasFactors()) return bearing.bsf;
    return bearing.pitchDiameter / (2 * bearing.elementDiameter) * (1 - GetRatio() * GetRatio());
}

double BearSettings::GetBPFO() const {
    return HasFactors() ? bearing.bpfo : bearing.elements / 2 * (1 - GetRatio());
}

double BearSettings::GetBPFI() const {
    return HasFactors() ? bearing.bpfi : bearing.elements / 2 * (1 + GetRatio());
}

bool MeasPlaceParam::operator==(const MeasPlaceParam& other) const {
    MeasPlaceParam alike = other;
    alike.acCount = acCount;
    alike.dcCount = dcCount;
    alike.tachoCount = tachoCount;
    return EqualFields(alike);
}

void CopyAcFlags(const bool (&source)[4], bool (&target)[4]) {
    std::copy(std::begin(source), std::end(source), target);
}

void CopyDcFlags(const bool (&source)[4], bool (&target)[4]) {
    CopyAcFlags(source, target);
}

}  // namespace kovra
