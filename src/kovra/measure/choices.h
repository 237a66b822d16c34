#pragma once

#include <cfloat>
#include <initializer_list>

#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"
#include "kovra/measure/speclines.h"

/// What the dialogs offer for each setting, in the order shown. Frequencies are in Hz.
namespace pelta::menu {

using kovra::DataType;
using kovra::DetectTypes;
using kovra::OrdersParam;
using kovra::RunupModeEnum;
using kovra::RXC_Subtype;
using kovra::SpecAveragingTypes;
using kovra::SpecAveragingTypesEx;
using kovra::SpecWindows;
using kovra::StatAveragingTypes;
using kovra::TrigEnum;
using kovra::Unit;
using kovra::UnitIdEnum;
using kovra::ValueTypes;

template <class T>
using Table = std::initializer_list<T>;  // a list whose size is no part of its type

inline constexpr Table<bool> bools = {true, false};

// Measurement definitions.

inline constexpr Table<DataType> types = {
    DataType::Vesko,   DataType::Stat,    DataType::Spec,       DataType::Time,   DataType::EnvSpec,
    DataType::EnvTime, DataType::EnvStat, DataType::Aps,        DataType::Orbit,  DataType::Speed,
    DataType::Dorn,    DataType::Orda,    DataType::PhaseShift, DataType::Dc,     DataType::IrTemperature,
    DataType::Gaps,    DataType::Smax,    DataType::Ultrasound, DataType::Record,
};
inline constexpr Table<RXC_Subtype> manual_entry = {RXC_Subtype::General, RXC_Subtype::ManualEntry};
inline constexpr Table<DetectTypes> detects = {
    DetectTypes::Rms,          DetectTypes::ScaledZeroPeak, DetectTypes::ScaledPeakPeak,
    DetectTypes::TrueZeroPeak, DetectTypes::TruePeakPeak,   DetectTypes::Avg,
    DetectTypes::Crest,        DetectTypes::Kurtosis,
};
inline constexpr Table<uint8_t> channelsAc = {0, 1, 2};
inline constexpr Table<uint8_t> channelsDc = {0, 1, 2};
inline constexpr Table<uint8_t> channelsGaps = {255, 0, 1, 2};  // not used; 255 for none

inline constexpr Table<float> fmins = {0, 1, 2, 10};
inline constexpr Table<float> fmins_with_integration = {1, 2, 10};
inline constexpr Table<float> fmins_acc = {500, 5000};
inline constexpr Table<float> fmaxs = {25, 50, 100, 200, 400, 800, 1600, 3200, 6400, 12800, 25600, 90000};
inline constexpr Table<float> ranges = fmaxs;  // the highest frequencies of spectra
inline constexpr Table<float> pre_env_fmins = {500, 5000};
inline constexpr Table<float> pre_env_fmaxs = {16000, 25600, 90000};
inline constexpr Table<float> post_env_ranges = {25, 50, 100, 200, 400, 800, 1600, 3200, 6400};
inline constexpr Table<float> dorn_fmins = {500};
inline constexpr Table<float> dorn_freqs = {64, 128, 256, 512, 1024, 2048, 4096, 8192};
inline constexpr Table<double> psfreqs = {0};  // 0: follows the speed

inline constexpr Table<int32_t> ns = {64, 128, 256, 512, 1024, 2048, 4096, 8192, 16384, 32768, 65536};
inline constexpr Table<int32_t> lines = {25, 50, 100, 200, 400, 800, 1600, 3200, 6400, 12800, 25600};
inline constexpr Table<uint32_t> avgs = {1};
inline constexpr Table<uint8_t> overlaps = {0, 25, 50, 75};  // percent
inline constexpr Table<SpecAveragingTypes> specAvgTypes = {SpecAveragingTypes::Linear,
                                                           SpecAveragingTypes::PeakHold};
inline constexpr Table<SpecAveragingTypesEx> specAvgTypesEx = {
    SpecAveragingTypesEx::Linear, SpecAveragingTypesEx::PeakHold, SpecAveragingTypesEx::TimeSynchro};
inline constexpr Table<StatAveragingTypes> statAvgTypes = {
    StatAveragingTypes::Linear, StatAveragingTypes::Maximum, StatAveragingTypes::Minimum,
    StatAveragingTypes::Median};
inline constexpr Table<uint32_t> statAvgTypesMask = {0, 1, 2, 3};  // statAvgTypes as numbers
inline constexpr Table<SpecWindows> specWindows = {SpecWindows::Hanning, SpecWindows::Rectangular,
                                                   SpecWindows::Transient, SpecWindows::Exponential,
                                                   SpecWindows::FlatTop};
inline constexpr Table<OrdersParam> orders = {
    {.half = true, .highest = 5}, {.highest = 5}, {.half = true, .highest = 10}, {.highest = 10}};
inline constexpr Table<uint32_t> aps_revolutions = {4, 8, 16, 32, 64, 128, 256, 512, 1024};
inline constexpr Table<uint8_t> aps_resolutions = {0, 1, 2, 3, 4, 5, 6, 7, 8};  // aps_revolutions as indexes

inline constexpr Table<Unit> units_meas = {
    Unit::RPM,       Unit::herz,       Unit::CPM,         Unit::CPS,    Unit::g,      Unit::m_in_sec2,
    Unit::mm_in_sec, Unit::m_in_sec,   Unit::inch_in_sec, Unit::micron, Unit::mm,     Unit::mil,
    Unit::celsius,   Unit::fahrenheit, Unit::kelvin,      Unit::newton, Unit::Pascal, Unit::watt,
    Unit::mA,        Unit::A,          Unit::mV,          Unit::V,
};

// Recordings. The rates are shown from the last to the first.

inline constexpr Table<int32_t> fsc = {64,   128,  256,   512,   1024,  2048,
                                       4096, 8192, 16384, 32768, 65536, 196608};
inline constexpr Table<float> reclengths = {0};   // not used; 0: until stopped by hand
inline constexpr Table<float> recpretrigs = {0};  // not used

// Sensors.

inline constexpr Table<Unit> units_ac = {
    Unit::g,   Unit::m_in_sec2, Unit::mm_in_sec, Unit::m_in_sec, Unit::inch_in_sec, Unit::micron, Unit::mm,
    Unit::mil, Unit::newton,    Unit::Pascal,    Unit::mA,       Unit::A,           Unit::mV,     Unit::V,
};
inline constexpr Table<Unit> units_dc = {
    Unit::g,      Unit::m_in_sec2, Unit::mm_in_sec, Unit::m_in_sec,   Unit::inch_in_sec, Unit::micron,
    Unit::mm,     Unit::mil,       Unit::celsius,   Unit::fahrenheit, Unit::kelvin,      Unit::newton,
    Unit::Pascal, Unit::watt,      Unit::mA,        Unit::A,          Unit::RPM,         Unit::herz,
    Unit::CPM,    Unit::CPS,       Unit::mV,        Unit::V,
};
inline constexpr Table<float> sensitivities = {1, 10, 100};
inline constexpr Table<float> offsets = {0};
inline constexpr Table<float> angles = {FLT_MAX, 0, 45, 90, 180, -90, -45};  // FLT_MAX for not set
inline constexpr Table<float> th_level = {6};                                // V
inline constexpr Table<double> pprs = {1};                                   // pulses per rotation
inline constexpr Table<double> minSpeeds = {0.5};

// Triggers.

inline constexpr Table<TrigEnum> trigs = {
    TrigEnum::Freerun,          TrigEnum::External,  TrigEnum::Manual,
    TrigEnum::ManualSequential, TrigEnum::Amplitude, TrigEnum::Tacho,
};
inline constexpr Table<RunupModeEnum> runupmodes = {RunupModeEnum::Asap, RunupModeEnum::Manual,
                                                    RunupModeEnum::Speed, RunupModeEnum::Time,
                                                    RunupModeEnum::TimeOrSpeed};
inline constexpr Table<int32_t> pretrigs = {100, 50, 25, 10, 0, -10, -25, -50, -100};  // percent

// The instrument and its graphs.

inline constexpr Table<UnitIdEnum> speedIds = {Unit::herz.id, Unit::RPM.id, Unit::CPS.id, Unit::CPM.id};
inline constexpr Table<ValueTypes> valTypes = {ValueTypes::Rms, ValueTypes::ZeroPeak, ValueTypes::PeakPeak};

// The balancer.

inline constexpr Table<bool> bal_masses = {false, true};  // whether mass is removed to correct
inline constexpr Table<uint8_t> bal_blades = {0};         // shown as "not used"
inline constexpr Table<uint8_t> bal_blades2 = {0, 1};     // shown as "as plane 1" and "not used"
inline constexpr Table<Unit> bal_ampl_units = {
    Unit::g, Unit::m_in_sec2, Unit::mm_in_sec, Unit::inch_in_sec, Unit::micron, Unit::mm, Unit::mil};
inline constexpr Table<Unit> bal_mass_units = {Unit::gram, Unit::ounce};
inline constexpr Table<Unit> bal_speed_units = {Unit::RPM, Unit::herz, Unit::CPM, Unit::CPS};
inline constexpr Table<Unit> bal_rotor_mass_units = {Unit::gram, Unit::kilo_gram, Unit::ounce, Unit::pound};
inline constexpr Table<Unit> bal_radius_units = {Unit::mm, Unit::meter, Unit::inch, Unit::foot};
inline constexpr Table<Unit> bal_unbalance_units = {Unit::grammeter, Unit::ouncemeter};
inline constexpr Table<double> rotor_grade = {0,  0.4, 1,   2.5, 6.3,  16,
                                              40, 100, 250, 630, 1600, 4000};  // ISO 1940-1; 0 for none

}  // namespace pelta::menu
