#pragma once

#include "kovra/measure/triggerparam.h"

// For the engine, which may not include wrapper/run.
namespace wrapper {

/// Whether a measurement waits for a trigger.
constexpr bool istrig(const kovra::TriggerParam& trigger) {
    return trigger.source >= kovra::TrigEnum::External && trigger.source <= kovra::TrigEnum::ManualSequential;
}

/// Whether each average of a measurement waits for a trigger of its own.
constexpr bool istrigavg(const kovra::TriggerParam& trigger) {
    return kovra::waitTrigBetweenAvgs(trigger.source);
}

}  // namespace wrapper
