#include "wrapper/report/balancer.h"

namespace wrapper {

using kovra::IsDefinedValue;
using kovra::IsUndefinedValue;

namespace {

bool IsPositive(double value) {
    return IsDefinedValue(value) && value > 0;
}

void RepairPositive(double& value) {
    if (!IsPositive(value)) kovra::SetUndefinedValue(value);
}

}  // namespace

bool checkTrial(double mass) {
    return IsDefinedValue(mass) && mass != 0;
}

bool checkAp(const AP& entry) {
    if (IsUndefinedValue(entry.amplitude) && IsUndefinedValue(entry.phase)) return true;
    return IsPositive(entry.amplitude) && IsDefinedValue(entry.phase);
}

bool checkAps(const APS& entry) {
    if (IsUndefinedValue(entry.amplitude) && IsUndefinedValue(entry.phase) && IsUndefinedValue(entry.speed))
        return true;
    return IsPositive(entry.amplitude) && IsDefinedValue(entry.phase) && IsPositive(entry.speed);
}

void repairAp(AP& entry) {
    RepairPositive(entry.amplitude);
    if (!IsDefinedValue(entry.phase)) kovra::SetUndefinedValue(entry.phase);
}

void repairAps(APS& entry) {
    AP ap = {entry.amplitude, entry.phase};
    repairAp(ap);
    entry = {ap.amplitude, ap.phase, entry.speed};
    RepairPositive(entry.speed);
}

}  // namespace wrapper
