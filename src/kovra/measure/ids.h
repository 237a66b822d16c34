#pragma once

#include <cstdint>

// The settings that the dialogs show, by record. The numbers stand in validation errors and name the rows. A
// setting that is shown in several ways has a number for each.
namespace pelta {

/// The settings of a measurement definition.
enum class ParamsMeas : int32_t {
    DataType = 0,
    ManualEntry = 1,
    Detect = 2,
    DornDetect = 3,
    ChannelAc = 4,
    Channel1Ac = 5,
    Channel2Ac = 6,
    ChannelDc = 7,
    Channel1Dc = 8,
    Channel2Dc = 9,
    Unit = 10,
    Fmin = 11,
    Fmax = 12,
    SpecFmax = 13,
    Samples = 14,
    Lines = 15,
    Avg = 16,
    Overlap = 17,
    PreEnvFmin = 18,
    PreEnvFmax = 19,
    PostEnvFmin = 20,
    PostEnvFmax = 21,
    DornFmin = 22,
    DornFs = 23,
    Orders = 24,
    RevolutionsBySpeed = 25,
    RevolutionsByFreq = 26,
    PhaseShiftFreq = 27,
    RecordFs = 28,
    Alarms = 29,
    RecordLengthMinutes = 30,
    RecordLengthSeconds = 31,
    RecordLengthOpen = 32,  // a recording lasts until it is stopped by hand
    RecordTrigger = 33,
    RecordTriggerChannel = 34,
    RecordTriggerLevel = 35,
    PretriggerMinutes = 36,
    PretriggerSeconds = 37,
    PretriggerNone = 38,
    SpecAvgType = 39,
    SpecAvgTypeEx = 40,
    StatAvgType = 41,
    StatAvgTypeMask = 42,
    VelFmin = 43,
    AccFmin = 44,
    VelLimitCoef = 45,
    AccLimitCoef = 46,
    Window = 47,
    WindowShift = 48,
    WindowLength = 49,
    InputUsed = 1000,  // one number for all inputs of a recording
};

enum class ParamsAc : int32_t {
    Name = 0,
    Flag = 1,
    Unit = 2,
    Sensitivity = 3,
    Icp = 4,
    Position = 5,
    GapChannel = 6,
};

enum class ParamsDc : int32_t { Name = 0, Flag = 1, Unit = 2, Sensitivity = 3, Offset = 4, Position = 5 };

enum class ParamsTacho : int32_t { Level = 0, PulsesPerRotation = 1, MinSpeed = 2 };

enum class ParamsTrigger : int32_t {
    Mode = 0,
    RunupMode = 1,
    SpeedChange = 2,
    TimeChange = 3,
    Source = 4,
    Pretrig = 5,
    AmplLevel = 6,
    AmplChannel = 7,
    ExternalEdge = 8,
    ExternalLevel = 9,
    UseAmplTacho = 10,
    AmplTachoHysteresis = 11,
};

/// The settings of a data cell's graph.
enum class ParamsGp : int32_t {
    CursorPosition = 0,
    Scale = 1,
    TimeCursor = 2,
    SpecCursor = 3,
    ScaleUser = 4,
    AxeX = 5,
    AxeY = 6,
    RangeDb = 7,
    ValueType = 8,
    View = 9,
    GraphLines = 10,
    PeaksList = 11,
};

/// The settings of a balancing job. Those with Plane1 or Plane2 are asked for with two planes only.
enum class ParamsBalancer : int32_t {
    Planes = 0,
    Rotation = 1,
    RotationPlane1 = 2,
    Image = 3,
    Look = 4,
    Channel = 5,
    ChannelPlane1 = 6,
    ChannelPlane2 = 7,
    RemoveTrial = 8,
    RemoveTrialPlane1 = 9,
    RemoveTrialPlane2 = 10,
    CorrectionWeights = 11,
    Components = 12,
    ComponentsPlane1 = 13,
    ComponentsPlane2 = 14,
    MeasMode = 15,
    Avg = 16,
    Resolution = 17,
};

enum class ParamsRotor : int32_t {
    RotorMass = 0,
    Radius = 1,
    RadiusPlane1 = 2,
    RadiusPlane2 = 3,
    QualityGrade = 4,
    OperatingSpeed = 5,
};

enum class ParamsBalancerUnits : int32_t {
    Amplitude = 0,
    ValueType = 1,
    Speed = 2,
    Mass = 3,
    RotorMass = 4,
    Radius = 5,
    Unbalance = 6,
};

}  // namespace pelta
