#pragma once

#include <array>
#include <complex>
#include <vector>

#include "kovra/core/fields.h"
#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"

// What the file of a balancing job consists of: the settings, the measuring channel of each plane, and one
// record for each run and plane. Speeds of the settings are in Hz, angles and phases in degrees.
namespace kovra {

/// The picture of the machine, which also says in how many planes it is balanced.
enum class BalancerMachine : int32_t {
    IntermediateRotor1 = 0,
    OverhungRotor1 = 1,
    IntermediateRotor2 = 2,
    OutsideRotors2 = 3,
    Undefined1 = 4,
    Undefined2 = 5,
    OverhungRotor2 = 6,
};

enum class BalancerRotation : int32_t { Cw = 0, Ccw = 1, Undefined = 2 };
enum class BalancerLook : int32_t { Right = 0, Left = 1 };  // the side that the machine is seen from
enum class BalancerStopMode : int32_t { OnlineMeter = 0, Single = 1 };
enum class BalancerDataType : int32_t { Balancing = 0, Trim = 1 };

/// What the checks found in a run, as bits. Only TrialEffect can also be a warning.
enum BalancerErrors : uint8_t {
    BalancerErrorValues = 0x01,       // something that the result needs is missing
    BalancerErrorSpeedChange = 0x02,  // the speed is too far from the balancing speed
    BalancerErrorTrial = 0x04,        // the trial mass is not known
    BalancerErrorTrialEffect = 0x08,  // the trial mass changes too little
    BalancerErrorSpeed = 0x10,
    BalancerErrorDynamicFactor = 0x20,  // the influences allow no solution
    BalancerErrorPhase = 0x40,
    BalancerErrorAmplitude = 0x80,
};

/// The settings of a balancing job.
struct BalancerHead : Record<BalancerHead> {
    static const BalancerHead def;

    /// The source is the instrument's value type, which is used while the job has none of its own.
    explicit constexpr BalancerHead(const ValueTypes* valueTypeSource = nullptr)
        : valueTypeSource(valueTypeSource) {}

    BalancerMachine machine = BalancerMachine::Undefined1;
    BalancerRotation rotation = BalancerRotation::Undefined;
    BalancerLook look = BalancerLook::Right;
    BalancerStopMode stopMode = BalancerStopMode::Single;
    ValueTypes valueType = ValueTypes::Undefined;
    uint8_t resolutionIndex = 0;  // see GetApsSpeedLineByIndex
    double balancingSpeed = 0;    // the speed of the initial run
    uint8_t blades1 = 0;          // components that take the corrections of plane 1, if 3 or more
    uint8_t oldAverages = 1;      // the averages for older programs, which know no more than 255
    Unit amplitudeUnit = Unit::mm_in_sec;
    Unit speedUnit = Unit::RPM;
    Unit massUnit = Unit::gram;  // the unit of trial and correction masses
    double rotorMass = 0;        // kg
    double radius1 = 0;          // mm; where the masses of plane 1 are placed
    uint8_t keepTrials = 0;   // bit 0: the trial mass of plane 1 stays on the rotor; bit 1: that of plane 2
    double qualityGrade = 0;  // mm/s
    bool removal = false;     // corrections are drilled instead of mounted
    _FILETIME saveTime;
    uint8_t blades2 = 0;  // the components of plane 2; 0: as many as on plane 1, 1: none
    double radius2 = 0;   // mm; the radius of plane 2; 0: as on plane 1
    Unit rotorMassUnit = Unit::kilo_gram;
    Unit radiusUnit = Unit::mm;
    bool againstRotation = false;  // angles are counted against the rotation
    double operatingSpeed = 0;     // the quality is judged at this speed; 0: at the measured one
    Unit unbalanceUnit = Unit::grammeter;
    bool keepTrialTemporarily = false;  // plane 1's trial mass stays on until that of plane 2 is measured
    uint32_t averages = 1;
    const ValueTypes* valueTypeSource;  // not in the file

    auto Fields() {
        return ListFields(machine, Clamped{rotation, 2}, Clamped{look, 1}, stopMode, valueType,
                          resolutionIndex, balancingSpeed, blades1, oldAverages, amplitudeUnit, speedUnit,
                          massUnit, rotorMass, radius1, keepTrials, qualityGrade, removal, saveTime, blades2,
                          radius2, rotorMassUnit, radiusUnit, againstRotation, operatingSpeed, unbalanceUnit,
                          keepTrialTemporarily, averages);
    }

    void BeforeWrite();
    void AfterRead();
    bool Deserialize(Stream& stream);  // keeps the value-type source

    static constexpr int GetPlanesCnt(BalancerMachine machine) {
        using enum BalancerMachine;
        return machine == IntermediateRotor1 || machine == OverhungRotor1 || machine == Undefined1 ? 1 : 2;
    }
    static constexpr bool HasLooks(BalancerMachine machine) {
        using enum BalancerMachine;
        return machine == IntermediateRotor1 || machine == OverhungRotor1 || machine == OverhungRotor2;
    }
    int GetPlanesCnt() const { return GetPlanesCnt(machine); }
    bool HasLooks() const { return HasLooks(machine); }
    bool HasPicture() const {
        return machine != BalancerMachine::Undefined1 && machine != BalancerMachine::Undefined2;
    }
    /// Whether a rotor of known rotation turns clockwise, as seen from the plane's side. The second plane is
    /// on the far side.
    bool IsCw(int plane) const { return (rotation == BalancerRotation::Cw) != (plane == 1); }

    ValueTypes GetValueType() const;     // amplitudes are shown as this type
    uint8_t GetBlades(int plane) const;  // components that take the plane's corrections; below 3: none
    double GetRadius(int plane) const;   // mm
    void ResetUnits();
    void SetDefaultUnits(bool imperial);
};
inline constexpr BalancerHead BalancerHead::def{};

/// Where the vibration of a plane is measured.
struct BalancerPlane : Record<BalancerPlane> {
    static const BalancerPlane def;

    int32_t index = 0;  // the number of the plane, which is not in the file
    uint8_t channel = 0;

    auto Fields() { return std::tie(channel); }
};
inline constexpr BalancerPlane BalancerPlane::def{};

/// How much a mass of one kilogram changes the vibration: an influence coefficient.
struct BalancerDynamicFactor : Record<BalancerDynamicFactor> {
    static const BalancerDynamicFactor def;

    double amplitude = GetUndefinedValue();
    double phase = GetUndefinedValue();
    Unit unit = Unit::mm_in_sec;  // the factor is always in mm/s RMS per kilogram
    ValueTypes valueType = ValueTypes::Rms;

    auto Fields() { return std::tie(amplitude, phase, unit, valueType); }
    bool operator==(const BalancerDynamicFactor& other) const {
        return amplitude == other.amplitude && phase == other.phase;
    }

    void Reset() { *this = def; }
    bool IsValid() const { return IsDefinedNotZero(amplitude) && IsDefinedValue(phase); }
};
inline constexpr BalancerDynamicFactor BalancerDynamicFactor::def{};

/// The course of a run's values. Nothing records it yet.
using BalancerTrend = std::array<std::vector<double>, 5>;

/// One run at one plane.
struct BalancerData : Record<BalancerData> {
    static const BalancerData def;

    uint8_t errors = 0;  // BalancerErrors
    uint8_t warnings = 0;
    bool entered = false;  // typed in, not measured
    _FILETIME time;
    BalancerDataType runType = BalancerDataType::Balancing;
    uint32_t runNumber = 0;
    ValueTypes valueType = ValueTypes::Rms;
    uint8_t plane = 0;
    uint8_t channel = 0;
    Unit amplitudeUnit = Unit::mm_in_sec;
    Unit speedUnit = Unit::RPM;
    Unit massUnit = Unit::gram;
    double amplitude = GetUndefinedValue();
    double phase = GetUndefinedValue();
    double speed = GetUndefinedValue();
    double mass = GetUndefinedValue();  // the trial mass in the initial run, the correction in later ones
    double angle = GetUndefinedValue();
    double reserved[2] = {GetUndefinedValue(), GetUndefinedValue()};
    BalancerDynamicFactor dynamicFactor;  // says in a trial run how its mass acts on this plane
    // Where the user wants the correction to be split: at two angles, or onto two components, which count
    // from 0. When both are equal or not set, it goes onto the two components next to its angle; a rotor
    // without components takes it in one place.
    double splitAngles[2] = {GetUndefinedValue(), GetUndefinedValue()};
    uint8_t splitBlades[2] = {};
    BalancerTrend trend;  // not in the file

    auto Fields() {
        return std::tie(errors, warnings, entered, time, runType, runNumber, valueType, plane, channel,
                        amplitudeUnit, speedUnit, massUnit, amplitude, phase, speed, mass, angle, reserved,
                        dynamicFactor, splitAngles, splitBlades);
    }
    bool operator==(const BalancerData& other) const;  // without regard to the reserved values

    void Clear(bool withTrend);
    void ResetResult();
    void ResetVals();
    void ResetWarnings() { warnings = 0; }
    void ResetSplit();
    void WarningsToError();

    void SetDF(double amplitude, double phase) { dynamicFactor = {.amplitude = amplitude, .phase = phase}; }
    void GetDF(double& amplitude, double& phase) const;
    void ResetDF() { dynamicFactor.Reset(); }

    bool IsDefinedAnyVal() const;
    bool IsMeasured() const;  // has the values that the run needs, without errors
    bool IsInitial() const;   // belongs to the initial run
    bool IsStill() const;     // measured without a phase, since it hardly vibrates any more
    bool HasDF() const { return errors == 0 && dynamicFactor.IsValid(); }
    bool HasResult() const { return errors == 0 && IsDefinedValue(mass) && IsDefinedValue(angle); }
};
inline constinit const BalancerData BalancerData::def{};

/// The vibration of each run as vectors, by plane.
struct BalancingVector {
    std::vector<std::vector<std::complex<double>>> planes;
    Unit unit;
    ValueTypes valueType = ValueTypes::Undefined;

    void Init(int count, const Unit& amplitudeUnit, ValueTypes type);
    void Push(int plane, std::complex<double> value);
    void Clear() { planes.clear(); }
    double GetAmplMax() const;
};

}  // namespace kovra
