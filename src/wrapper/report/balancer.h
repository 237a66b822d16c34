#pragma once

#include "kovra/core/values.h"

// What the user types while balancing. What was left out is undefined. checkAp and checkAps also accept an
// entry without anything.
namespace wrapper {

/// A vibration, an influence or a trial mass, with its phase or angle.
struct AP {
    double amplitude = kovra::GetUndefinedValue();
    double phase = kovra::GetUndefinedValue();
};

/// A vibration with its phase and the speed at which it was measured.
struct APS {
    double amplitude = kovra::GetUndefinedValue();
    double phase = kovra::GetUndefinedValue();
    double speed = kovra::GetUndefinedValue();
};

bool checkTrial(double mass);  // a negative mass is material that is taken off the rotor
bool checkAp(const AP& entry);
bool checkAps(const APS& entry);

// Take out what cannot be used. The entry may still be incomplete then.
void repairAp(AP& entry);
void repairAps(APS& entry);

}  // namespace wrapper
