#pragma once

#include "kovra/core/fields.h"
#include "kovra/measure/enums.h"

namespace kovra {

/// When a measurement starts, and when a run-up saves.
struct TriggerParam : Record<TriggerParam> {
    static const TriggerParam def;

    TrigModeEnum mode = TrigModeEnum::Retrig;
    TrigEnum source = TrigEnum::Freerun;
    int32_t pretrig = 0;      // percent of a block; negative for a delay after the trigger
    float amplLevel = 1;      // in the unit of the trigger channel's sensor
    uint8_t amplChannel = 0;  // AC input
    RunupModeEnum runupMode = RunupModeEnum::Time;
    float speedChange = 1;  // Hz
    float timeChange = 1;   // s
    Edges externalEdge = Edges::Rising;
    float externalLevel = 6;  // V
    bool useAmplTacho = false;
    float amplTachoHysteresis = 1;
    float reserved1 = 0;
    float reserved2 = 0;
    bool reserved3 = false;

    auto Fields() {
        return std::tie(mode, source, pretrig, amplLevel, amplChannel, runupMode, speedChange, timeChange,
                        externalEdge, externalLevel, useAmplTacho, amplTachoHysteresis, reserved1, reserved2,
                        reserved3);
    }
};
inline constexpr TriggerParam TriggerParam::def{};

}  // namespace kovra
