#pragma once

#include "kovra/measure/limits.h"

// The set-up and the findings of DataCellTypeParam::Check, SignalSourceSettings::Check and
// RecordSettings::Check, which compare a definition with the instrument's limits.
namespace kovra {

/// The settings that findings name.
enum class Params : uint32_t {
    None = 0,
    Type = 1,
    InnerType = 2,
    Duration = 3,
    Detect = 5,
    Channel1 = 7,
    Channel2 = 8,
    Channel3 = 9,
    Highpass = 11,
    DornHighpass = 12,
    PreEnvHighpass = 13,
    PostEnvHighpass = 14,
    Lowpass = 15,
    PreEnvLowpass = 16,
    PostEnvLowpass = 17,
    FreqCenter = 19,
    DornFs = 20,
    Ns = 21,
    Lines = 22,
    Overlap = 27,
    Unit = 28,
    Ords = 30,
    Order = 31,
    Revolutions = 32,
    FrespResult = 33,
    Window1Type = 34,
    Window1LenMs = 36,
    Window2Type = 37,
    Window2LenMs = 39,
    PhaseShiftFreq = 47,
    NumPolePairs = 51,
    NumRotorBars = 52,
    LineFreq = 53,
    SpeedFreq = 54,
    VelHighpass = 56,
    AccHighpass = 57,
    VelLimitCoef = 58,
    AccLimitCoef = 59,
    BandsPerInterval = 61,

    RecordingFs = 100,
    RecordingLength = 106,
    RecordingTrigger = 107,
    RecordingTriggerLevel = 108,
    RecordingTriggerChannel = 109,
    RecordingPretrigger = 110,
};

/// What is wrong with a setting.
enum class Findings : uint32_t {
    NoLimits = 0,  // nothing to check against
    NotAllowed = 1,
    NotAboveMin = 2,
    AboveMax = 4,
    BelowMin = 5,
    BandEmpty = 6,  // the first setting is not below the second
    ChannelsEqual = 7,
    CoefNotPositive = 8,
    Negative = 9,
    Zero = 10,
    PreEnvBelowPostEnv = 11,
    TooFewLines = 12,  // fewer than the highest order needs
};

struct ParamError {
    Findings finding;
    Params param = Params::None;
    Params other = Params::None;

    bool operator==(const ParamError&) const = default;
};

struct CheckSetup {
    std::vector<ParamError>* errors;  // gets the findings, may be null
    bool repair;                      // puts defaults in place of bad settings, which then count as good
    ImperialMetric system;
    Limits::Units sensors;  // the units of the sensors on the inputs that are used
    bool mA;                // DC inputs may have sensors with a current output
};

}  // namespace kovra
