#pragma once

#include "kovra/core/fields.h"
#include "kovra/measure/enums.h"

namespace kovra {

struct CheckSetup;
struct LimitsRecorder;

/// The inputs that a recording takes, and how fast.
struct SignalSourceSettings : Record<SignalSourceSettings> {
    static const SignalSourceSettings def;

    uint32_t fs = 65536;      // Hz
    uint8_t highpassOff = 1;  // in SignalSourceParam: whether the inputs' own high-pass was off
    uint32_t acCount = 4;
    uint32_t dcCount = 4;
    uint32_t tachoCount = 1;
    uint8_t acUsed[4] = {1, 0, 0, 0};
    uint8_t dcUsed[4] = {};
    uint8_t tachoUsed = 0;
    uint32_t bank = 0;  // a bank has four inputs; the first one's number is 4 * bank

    auto Fields() {
        return std::tie(fs, highpassOff, acCount, dcCount, tachoCount, acUsed, dcUsed, tachoUsed, bank);
    }

    /// Other programs rely on these counts, and the file that the record came from may have held wrong ones.
    void BeforeWrite() {
        acCount = 4;
        dcCount = 4;
        tachoCount = 1;
    }

    uint32_t GetUsedAcCnt() const;
    uint32_t GetUsedDcCnt() const;
    uint32_t GetUsedTachoCnt() const { return tachoUsed; }
    bool IsAnyChannelUsed() const { return GetUsedAcCnt() || GetUsedDcCnt() || GetUsedTachoCnt(); }
    uint32_t GetBytesPerSeconds() const;  // estimated

    bool Check(CheckSetup& setup, const LimitsRecorder& limits);  // in kovra/extra/limitschecks.cpp
};
inline constexpr SignalSourceSettings SignalSourceSettings::def{};

/// How long a recording lasts and how it starts.
struct RecordSettings : Record<RecordSettings> {
    static const RecordSettings def;

    float length = 0;  // minutes; 0 until it is stopped by hand
    RXC_RecorderTrigger trigger = RXC_RecorderTrigger::Freerun;
    float triggerLevel = 1;  // in the unit of the trigger channel's sensor
    uint8_t triggerChannel = 0;
    float pretrigger = 0;                  // minutes
    uint32_t showLengthInSeconds = 0;      // as it was typed; `length` is always in minutes
    uint32_t showPretriggerInSeconds = 0;  // as it was typed; `pretrigger` is always in minutes

    auto Fields() {
        return std::tie(length, trigger, triggerLevel, triggerChannel, pretrigger, showLengthInSeconds,
                        showPretriggerInSeconds);
    }

    int64_t GetDemandedInterval() const;  // 100 ns ticks

    bool Check(CheckSetup& setup, const LimitsRecorder& limits);  // in kovra/extra/limitschecks.cpp
};
inline constexpr RecordSettings RecordSettings::def{};

/// The whole seconds of a length, as 100 ns ticks.
uint64_t GetMinutesInterval(double minutes);

}  // namespace kovra
