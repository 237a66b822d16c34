#pragma once

#include "kovra/measure/triggerparam.h"

namespace wrapper {

/// A measurement waits for a trigger,
constexpr bool istrig(const kovra::TriggerParam& trigger) {
    return trigger.source >= kovra::TrigEnum::External && trigger.source <= kovra::TrigEnum::ManualSequential;
}

/// and each of its averages for one of its own.
constexpr bool istrigavg(const kovra::TriggerParam& trigger) {
    return kovra::waitTrigBetweenAvgs(trigger.source);
}

}  // namespace wrapper
