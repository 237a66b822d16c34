#pragma once

#include <concepts>
#include <cstdint>

#include "kovra/core/values.h"

// The choices that a measurement definition, a trigger and a graph are made of, as files hold them.
namespace kovra {

/// What is measured. Density and MinMax wrap another kind, whose results they condense.
enum class DataType : int32_t {
    Stat = 1,
    Time = 2,
    Orbit = 3,
    Spec = 4,
    Spec2 = 5,
    Speed = 6,
    Dorn = 7,
    Dorn2 = 8,
    Orda = 9,
    Aps = 10,
    Fresp = 11,
    EnvStat = 12,
    EnvSpec = 13,
    EnvTime = 14,
    Dc = 15,
    Gaps = 16,
    Smax = 17,
    Binary = 18,
    Oct = 19,
    SoundLevel = 20,
    EquivalentSoundLevel = 21,
    Ceps = 22,
    Vesko = 23,
    PhaseShift = 24,
    Record = 25,
    IrTemperature = 26,
    Ultrasound = 27,
    FOrbit = 28,
    OrdSpec = 29,
    Thermo = 30,
    Image = 31,
    Mca = 32,
    ComplexSmax = 33,
    Density = 34,
    MinMax = 35,
};

constexpr bool IsOneOf(DataType type, std::same_as<DataType> auto... kinds) {
    return (... || (type == kinds));
}

/// A kind with results of its own, not a wrapper of another one.
constexpr bool IsPlain(DataType type) {
    return type >= DataType::Stat && type <= DataType::ComplexSmax;
}

/// Where a measurement definition came from.
enum class RXC_Subtype : uint32_t {
    General = 0,  // defined by the user and measured
    Speed = 1,    // 1 to 15: factory templates
    IsoRms = 2,
    BearingRms = 3,
    LBearingRms = 4,
    OverallRms = 5,
    Iso0P = 6,
    Bearing0P = 7,
    LBearing0P = 8,
    Overall0P = 9,
    IsoTime = 10,
    BearingTime = 11,
    LBearingTime = 12,
    OverallTime = 13,
    IsoSpec = 14,
    OverallSpec = 15,
    ManualEntry = 1000,  // the value is typed in by hand
};

/// How an overall value is computed from the signal.
enum class DetectTypes : int32_t {
    Rms = 0,
    TrueZeroPeak = 1,
    TruePeakPeak = 2,
    Crest = 3,
    Kurtosis = 4,
    Avg = 5,
    ScaledZeroPeak = 6,  // computed from the RMS value, as for a sine
    ScaledPeakPeak = 7,
};

enum class DornDetectType : int32_t { Rms = 0, Peak = 1 };

enum class StatAveragingTypes : int32_t { Linear = 0, Maximum = 1, Minimum = 2, Median = 3 };
enum class SpecAveragingTypes : int32_t { Linear = 0, PeakHold = 1, Exponential = 2 };
enum class SpecAveragingTypesEx : int32_t { Linear = 0, PeakHold = 1, Exponential = 2, TimeSynchro = 3 };

enum class SpecWindows : int32_t {
    Hanning = 0,
    Rectangular = 1,
    Transient = 2,
    Exponential = 3,
    FlatTop = 4
};

/// The alarm table of a condition diagnosis.
enum class Alarms : int32_t { Maker = 0, R13 = 1, F13 = 2, R24 = 3, F24 = 4, None = 5 };

enum class FrespResult : int32_t { H1 = 0, H2 = 1, H3 = 2 };

enum class OctResolutions : int32_t { One = 0, Three = 1, Twelve = 2, TwentyFour = 3 };  // bands in an octave
enum class OctRanges : int32_t { Fs65536 = 0, Fs4096 = 1, Fs8192 = 2 };
enum class OctWeightings : int32_t { None = 0 };  // files may hold numbers up to 4

enum class Autocorr : int32_t;  // no kind has it any more

/// The ratio between the highest and the lowest value of an interval, which is divided into density bands.
enum class DensityInterval : uint32_t { Octave = 2 };

enum class TrigModeEnum : uint32_t { Single = 0, Retrig = 1 };
enum class TrigEnum : uint32_t {
    Freerun = 0,
    External = 1,
    Manual = 2,
    Amplitude = 3,
    Tacho = 4,
    ManualSequential = 5,
};
enum class RunupModeEnum : uint32_t {
    Asap = 0,
    Manual = 1,
    Speed = 2,
    Time = 3,
    TimeOrSpeed = 4,
    AsapAll = 5
};
enum class Edges : uint32_t { Rising = 0, Falling = 1 };

/// How a recording starts.
enum class RXC_RecorderTrigger : uint32_t { Freerun = 0, External = 1, Amplitude = 2 };

enum class GraphScale : int32_t { Max = 0, Auto = 1, User = 2 };
enum class GraphLines : int32_t { Continuous = 0, Discrete = 1 };
enum class GraphViewOrbit : uint32_t { Orbit = 0, AB = 1, XY = 2 };
enum class GraphTimeCursor : int32_t { Single = 0, Periodic = 1, Delta = 2 };
enum class GraphSpecCursor : int32_t { Single = 0, Harmonic = 1, Sideband = 2, Delta = 3 };

/// The axis of its sensor that an input carries: X to Z for a triaxial sensor.
enum class SensorFlags : uint32_t { None = 0, A = 1, B = 2, X = 3, Y = 4, Z = 5 };

constexpr bool isTimeSynchro(SpecAveragingTypesEx type) {
    return type == SpecAveragingTypesEx::TimeSynchro;
}

/// Time-synchronous averaging is linear for all kinds but the spectrum; 3 for what is no averaging type.
constexpr SpecAveragingTypes toSpecAveragingTypes(SpecAveragingTypesEx type) {
    const auto value = static_cast<uint32_t>(type);
    return isTimeSynchro(type) ? SpecAveragingTypes::Linear : SpecAveragingTypes(value < 3 ? value : 3);
}

/// The spectrum's value for an averaging type; 4 for what is none.
constexpr SpecAveragingTypesEx toSpecAveragingTypesEx(SpecAveragingTypes type) {
    const auto value = static_cast<uint32_t>(type);
    return SpecAveragingTypesEx(value < 3 ? value : 4);
}

/// Whether a source waits for a new trigger before each average.
constexpr bool waitTrigBetweenAvgs(TrigEnum source) {
    return source > TrigEnum::Manual;
}

constexpr bool IsDefinedNotZero(double value) {
    return IsDefinedValue(value) && value > 0;
}

constexpr bool IsValueTypeDefined(ValueTypes type) {
    return type >= ValueTypes::ZeroPeak && type <= ValueTypes::Rms;
}

/// The factor between the detections that are computed from the RMS value; 1 where another one is involved.
constexpr double GetDetectTypeCoef(DetectTypes from, DetectTypes to) {
    constexpr auto valueType = [](DetectTypes type) {
        return type == DetectTypes::Rms              ? ValueTypes::Rms
               : type == DetectTypes::ScaledZeroPeak ? ValueTypes::ZeroPeak
               : type == DetectTypes::ScaledPeakPeak ? ValueTypes::PeakPeak
                                                     : ValueTypes::Undefined;
    };
    return GetValueTypeCoef(valueType(from), valueType(to));
}

}  // namespace kovra
