#pragma once

#include <set>
#include <utility>
#include <vector>

#include "kovra/measure/kindparams.h"
#include "kovra/measure/kindparamsex.h"
#include "kovra/measure/limits.h"
#include "kovra/measure/triggerparam.h"

// What a data cell measures, and how. Each kind has a record of its own in kindparams.h or kindparamsex.h.
// Ready definitions are in subtypes.h and meastemplate.h, and what the user enters is checked in checks.h.
namespace kovra {

/// Stands for the record of a kind that has no parameters.
struct NoParam {
    uint32_t SizeOf() const { return 0; }
    bool Serialize(Stream&) const { return true; }
    bool Deserialize(Stream&) { return true; }
    bool operator==(const NoParam&) const { return true; }
    bool IsDataTolerable(const NoParam&) const { return true; }
    static bool IsTolerable(const NoParam&, const NoParam&) { return false; }
};

// KOVRA_ADDRESS declares the pointer to a parameter, KOVRA_FIELD also a setter and a getter.
#define KOVRA_ADDRESS(T, Name)                                         \
    const T* Get##Name##Addr() const;                                  \
    T* Get##Name##Addr() {                                             \
        return const_cast<T*>(std::as_const(*this).Get##Name##Addr()); \
    }
#define KOVRA_FIELD(T, Name)                         \
    KOVRA_ADDRESS(T, Name)                           \
    bool Set##Name(const T* value) {                 \
        return CopyField(value, Get##Name##Addr());  \
    }                                                \
    bool Get##Name(T& value) const {                 \
        return CopyField(Get##Name##Addr(), &value); \
    }

/// The measurement definition of a data cell: what is measured, and with which parameters. A density or
/// min/max definition holds the parameters of the kind that it wraps, its inner kind.
///
/// Parameters lie in the record of their kind. Code that works for many kinds reaches them through accessors,
/// which answer null or false for a kind without the parameter.
struct DataCellTypeParam {
    static const DataCellTypeParam def;
    constexpr DataCellTypeParam() : stat(), density() {}

    DataType type = DataType::Stat;
    RXC_Subtype subtype = RXC_Subtype::General;
    union {
        StatParam stat;
        TimeParam time;
        OrbitParam orbit;
        SpecParam spec;
        Spec2Param spec2;
        SpeedParam speed;
        DornParam dorn;
        Dorn2Param dorn2;
        OrdaParam orda;
        ApsParam aps;
        FrespParam fresp;
        EnvStatParam estat;
        EnvSpecParam espec;
        EnvTimeParam etime;
        DcParam dc;
        GapsParam gaps;
        SmaxParam smax;
        BinaryParam binary;
        OctParam oct;
        SoundLevelParam sound;
        EquivalentSoundLevelParam eqsound;
        CepsParam ceps;
        VeskoParam vesko;
        PhaseShiftParam pshift;
        RecordParam record;
        FOrbitParam forbit;
        OrdSpecParam ordspec;
        ThermoParam thermo;
        ImageParam image;
        McaParam mca;
        NoParam none;
    };
    DataType innerType = DataType::Stat;
    union {
        DensityParam density;
        MinMaxParam minmax;
    };

    // The record, in datacelltypeparam.cpp.

    uint32_t SizeOf() const;
    bool Serialize(Stream& stream);
    bool Serialize(Stream& stream) const { return DataCellTypeParam(*this).Serialize(stream); }
    bool Deserialize(Stream& stream);

    bool operator==(const DataCellTypeParam& other) const;
    bool IsDataTolerable(const DataCellTypeParam& other) const;  // see KindParam
    bool IsZebTolerable(const DataCellTypeParam& other) const;

    /// Whether results measured with either may stand in one trend; a data cell that holds results may only
    /// change its definition within this.
    static bool IsTolerable(const DataCellTypeParam& a, const DataCellTypeParam& b);

    bool IsMeta() const { return type == DataType::Density || type == DataType::MinMax; }

    /// The kind whose record is held.
    DataType GetActiveType() const { return IsMeta() ? innerType : type; }

    /// Calls `function` with the place of a kind's record, as a pointer to member: that of `none` for a kind
    /// without one.
    template <class Function>
    static auto WithRecord(DataType type, Function function);

    /// Puts the defaults of the active kind into its record.
    void ResetRecord();

    // Accessors, in datacelltypeaccess.cpp. A setter does nothing for null, so that a parameter can be
    // carried over from another definition: a.SetAvg(b.GetAvgAddr()).

    KOVRA_FIELD(uint32_t, Duration);  // s; of densities and min/max
    KOVRA_FIELD(DensityInterval, DensityInterval);
    KOVRA_FIELD(uint32_t, BandsPerInterval);
    KOVRA_FIELD(bool, FullSpec);
    KOVRA_FIELD(DetectTypes, Detect);
    KOVRA_FIELD(Unit, Unit);
    KOVRA_FIELD(bool, SpeedControled);
    KOVRA_FIELD(SpecAveragingTypes, SpecAvgType);
    KOVRA_FIELD(SpecAveragingTypesEx, SpecAvgTypeEx);
    KOVRA_FIELD(StatAveragingTypes, StatAvgType);
    KOVRA_FIELD(uint32_t, Avg);
    KOVRA_FIELD(int32_t, Ns);
    KOVRA_FIELD(int32_t, Lines);
    KOVRA_ADDRESS(uint8_t, Mca3Ch);
    KOVRA_FIELD(uint8_t, Channel1);
    KOVRA_FIELD(uint8_t, Channel2);
    KOVRA_FIELD(uint8_t, Channel3);
    KOVRA_FIELD(bool, TrueZoom);
    KOVRA_FIELD(float, FreqCenter);
    KOVRA_FIELD(float, Highpass);
    KOVRA_FIELD(float, AccHighpass);
    KOVRA_FIELD(float, VelHighpass);
    KOVRA_FIELD(float, DornHighpass);
    KOVRA_FIELD(float, PreEnvHighpass);
    KOVRA_FIELD(float, PostEnvHighpass);
    KOVRA_FIELD(float, Lowpass);
    KOVRA_FIELD(float, PreEnvLowpass);
    KOVRA_FIELD(float, PostEnvLowpass);
    KOVRA_FIELD(uint8_t, Overlap);
    KOVRA_FIELD(SpecWindow, Window1);
    KOVRA_ADDRESS(SpecWindows, Window1Type);
    KOVRA_ADDRESS(float, Window1ShiftMs);
    KOVRA_ADDRESS(float, Window1LenMs);
    KOVRA_FIELD(SpecWindow, Window2);
    KOVRA_ADDRESS(SpecWindows, Window2Type);
    KOVRA_ADDRESS(float, Window2ShiftMs);
    KOVRA_ADDRESS(float, Window2LenMs);
    KOVRA_FIELD(float, DornFs);
    KOVRA_FIELD(OrdersParam, Orders);
    KOVRA_FIELD(FrespResult, FrespResult);
    KOVRA_FIELD(uint8_t, ApsResolutionIndex);  // null also for kinds that keep it for older programs
    KOVRA_FIELD(double, PhaseShiftFreq);
    KOVRA_FIELD(OctResolutions, OctResolution);
    KOVRA_FIELD(OctRanges, OctRange);
    KOVRA_FIELD(OctWeightings, OctWeighting);
    KOVRA_FIELD(int32_t, EqSoundLevelTime);
    KOVRA_FIELD(Autocorr, AutoCorr);  // no kind has it any more
    KOVRA_ADDRESS(float, Ords);
    KOVRA_ADDRESS(float, Order);
    KOVRA_ADDRESS(uint32_t, Revolutions);
    KOVRA_FIELD(uint8_t, Format);  // no kind has it any more
    KOVRA_FIELD(DornDetectType, DornDetect);
    KOVRA_ADDRESS(uint16_t, NumPolePairs);
    KOVRA_ADDRESS(uint16_t, NumRotorBars);
    KOVRA_ADDRESS(float, LineFreq);
    KOVRA_ADDRESS(float, SpeedFreq);
    KOVRA_ADDRESS(float, VelLimitCoef);
    KOVRA_ADDRESS(float, AccLimitCoef);
    bool SetVelLimitCoefAddr(const float* value) { return CopyField(value, GetVelLimitCoefAddr()); }
    bool SetAccLimitCoefAddr(const float* value) { return CopyField(value, GetAccLimitCoefAddr()); }
    bool GetVelLimitCoefAddr(float& value) const { return CopyField(GetVelLimitCoefAddr(), &value); }
    bool GetAccLimitCoefAddr(float& value) const { return CopyField(GetAccLimitCoefAddr(), &value); }

    uint32_t GetDurationSeconds() const;   // 0 but for densities and min/max
    uint64_t GetDurationInterval() const;  // 100 ns ticks
    const Unit& GetUnit() const;           // Unit::no_unit for a kind without one
    const Unit* GetXUnit() const;
    const Unit* GetYUnit() const;
    bool IsUnitHidden() const;         // true for a factor without a unit, such as the crest
    const Unit& GetValueUnit() const;  // the unit of what is shown and judged; none for a factor
    const uint8_t* GetChannelAddr(int index) const;
    void TakeSpecAvgType(const DataCellTypeParam* other);  // also between SpecAvgType and SpecAvgTypeEx
    bool IsLongTimeAvgUsed() const { return type == DataType::MinMax; }
    bool IsStatic() const;     // gives single values, not a signal or spectrum
    int GetStaticCnt() const;  // how many single values it gives
    bool IsManualEntryAble() const { return GetStaticCnt() == 1; }
    bool IsManualEntry() const { return subtype == RXC_Subtype::ManualEntry && IsManualEntryAble(); }

    // Rates, times and lengths that follow from the parameters, in datacelltypequeries.cpp. Frequencies in
    // Hz, times in seconds.

    int GetFsFromRow() const;   // the rate that the signal is needed at
    int GetMinimalFsc() const;  // the lowest rate of the signal that would do
    int GetCheckFs() const;     // the rate of the result's samples; 0 for a kind without one
    bool IsSpeedFscBetter() const;
    float GetFilterF1() const;
    float GetFilterF2() const;
    double GetDeltaT() const;
    double GetDeltaT_ms() const { return GetDeltaT() * 1000; }
    double GetDeltaX() const;  // the step of the result's x axis
    double GetX1() const;      // where the result's x axis begins
    double GetRepairedFreqCenter() const { return IsTrueZoom() ? spec.GetRepairedCenterFreq() : 0; }
    int GetApsL0() const;
    bool IsFast() const;  // needs the fast rate of the inputs
    // Not used here. Both give false for many measurements that work at the fast rate of the inputs.
    bool CanBeFast() const;
    bool CanBeFast(uint8_t channel, bool anyChannel) const;
    bool IsFastTolerable() const;
    int GetSpeedControledAllocLen(const Limits& limits) const;
    static int GetSpeedControledAllocLen(int count, int rate, const Limits& limits);
    int GetOutDataLen() const;
    double GetBaseTime() const;                       // how long the first average takes
    double GetSecondAvgTime(TrigEnum trigger) const;  // how long each further average takes
    double GetTotalTime(TrigEnum trigger) const;
    double GetTotalTime(const TriggerParam& trigger) const { return GetTotalTime(trigger.source); }
    uint8_t GetUsedOverlap(TrigEnum trigger) const;
    bool IsOverlapEnabled(TrigEnum trigger) const;
    bool IsTimeSynchro() const;
    SpecAveragingTypes GetUsedSpecAvgType() const;  // 3 for a kind without one
    bool IsAvgUsed() const;
    bool IsAveragged() const;
    bool NeedsTachoIfAveraged() const;
    bool IsNegAveragingSupported() const;
    double GetSpecWindowEnergyCoef() const;
    bool IsTurnOffCodecHighpassNeeded() const;
    bool GetNsEquivalent(int& samples) const;
    bool SetNsEquivalent(const DataCellTypeParam& other);
    bool SetLinesEquivalent(const DataCellTypeParam& other);
    float GetMinOrder() const;
    uint32_t GetRepairedRevolutions() const;

    // What a definition needs of the instrument and what may be changed, in datacelltypequeries.cpp too.

    int GetChCnt() const;
    std::vector<uint8_t> GetAcChannels() const;
    std::vector<uint8_t> GetDcChannels() const;
    std::vector<uint8_t> GetTachoChannels() const;
    void GetAcChannels(std::set<uint8_t>& channels) const;  // adds to `channels`
    void GetDcChannels(std::set<uint8_t>& channels) const;
    void GetTachoChannels(std::set<uint8_t>& channels) const;

    /// For a recording this lists each input once, by its place in the bank: 0 to 3.
    void GetUsedAcChannels(std::vector<uint8_t>& channels) const;

    bool IsSpeed() const { return Limits::IsSpeedType(GetActiveType()); }
    bool IsDc() const { return Limits::IsDcType(GetActiveType()); }
    bool IsBinary() const { return Limits::IsBinaryType(GetActiveType()); }
    bool IsIr() const { return Limits::IsIrType(GetActiveType()); }
    bool IsAc() const { return Limits::IsAcType(GetActiveType()); }
    bool IsIntegrable() const { return Limits::IsIntegrableType(GetActiveType()); }
    bool IsDeriveable() const { return Limits::IsDeriveableType(GetActiveType()); }
    bool IsRelayAble() const;
    bool IsGapsSaver() const;
    bool IsSpeedControled() const;
    bool IsTrueZoom() const;
    bool IsEnvelope() const;
    bool IsFullSpec() const;
    bool IsOrdSpec() const { return GetActiveType() == DataType::OrdSpec; }
    bool IsDbType() const { return GetActiveType() == DataType::Ceps; }
    bool IsDbType_unitHidden() const { return IsDbType(); }
    bool IsSpeedDetectNeeded() const { return GetActiveType() == DataType::Vesko; }
    bool IsSpeedTachoNeeded() const;
    bool IsLineDetectNeeded() const;
    bool IsPhaseShiftFreqUser() const;
    bool IsUserPhaseShiftFrequency() const { return IsPhaseShiftFreqUser(); }
    bool NeedsSensorAngles() const;
    bool NeedsOnePulsePerRotation() const { return NeedsTacho(); }
    bool NeedsTacho() const;

    bool IsDetectTypeChangeAllowed() const { return true; }
    bool IsUserUnitAllowed() const;
    bool IsUserHipassAllowed() const;
    bool IsUserLopassAllowed() const;
    bool IsOctWeightingAllowed() const;
    bool IsIntegrableHipass(const Limits* limits) const;
    bool IsPermissibleType2(DataType innerType) const;  // whether this density or min/max may wrap the kind

    // Lists of frequencies. The dialogs offer others: see choices.h.
    void GetMenuFmin(int integrations, const float*& values, uint32_t& count) const;
    void GetMenuFmax(const float*& values, uint32_t& count) const;

    // Which sorts of alarm limits suit the value.
    bool LimitsEnabled() const;
    bool IsoLimitsEnabled() const;
    bool LumboLimitsEnabled() const;  // the maker's limits, which depend on the speed

    // Changing the kind, in datacelltypesettype.cpp.

    /// Changes the kind, or the inner one when `outer` is false, and keeps the settings that old and new kind
    /// have in common.
    void SetType(DataType type, ImperialMetric system, bool outer);
    void SetDefaultUnit(const std::vector<const Unit*>& sensors, ImperialMetric system);

    // Checks against limits of any instrument, defined in kovra/extra/limitschecks.cpp. The program itself
    // uses pelta::CheckDatacell, in checks.h.

    bool Check(CheckSetup* setup, const Limits* limits);
    bool CheckUnit(CheckSetup* setup, const Limits* limits);

private:
    template <class T>
    static bool CopyField(const T* from, T* to) {
        if (from && to) *to = *from;
        return from && to;
    }
};
inline constexpr DataCellTypeParam DataCellTypeParam::def{};

#undef KOVRA_FIELD
#undef KOVRA_ADDRESS

template <class Function>
auto DataCellTypeParam::WithRecord(DataType type, Function function) {
    using Param = DataCellTypeParam;
    switch (type) {
        case DataType::Stat:
            return function(&Param::stat);
        case DataType::Time:
            return function(&Param::time);
        case DataType::Orbit:
            return function(&Param::orbit);
        case DataType::Spec:
            return function(&Param::spec);
        case DataType::Spec2:
            return function(&Param::spec2);
        case DataType::Speed:
            return function(&Param::speed);
        case DataType::Dorn:
            return function(&Param::dorn);
        case DataType::Dorn2:
            return function(&Param::dorn2);
        case DataType::Orda:
            return function(&Param::orda);
        case DataType::Aps:
            return function(&Param::aps);
        case DataType::Fresp:
            return function(&Param::fresp);
        case DataType::EnvStat:
            return function(&Param::estat);
        case DataType::EnvSpec:
            return function(&Param::espec);
        case DataType::EnvTime:
            return function(&Param::etime);
        case DataType::Dc:
            return function(&Param::dc);
        case DataType::Gaps:
            return function(&Param::gaps);
        case DataType::Smax:
            return function(&Param::smax);
        case DataType::Binary:
            return function(&Param::binary);
        case DataType::Oct:
            return function(&Param::oct);
        case DataType::SoundLevel:
            return function(&Param::sound);
        case DataType::EquivalentSoundLevel:
            return function(&Param::eqsound);
        case DataType::Ceps:
            return function(&Param::ceps);
        case DataType::Vesko:
            return function(&Param::vesko);
        case DataType::PhaseShift:
            return function(&Param::pshift);
        case DataType::Record:
            return function(&Param::record);
        case DataType::FOrbit:
            return function(&Param::forbit);
        case DataType::OrdSpec:
            return function(&Param::ordspec);
        case DataType::Thermo:
            return function(&Param::thermo);
        case DataType::Image:
            return function(&Param::image);
        case DataType::Mca:
            return function(&Param::mca);
        case DataType::ComplexSmax:
            return function(&Param::smax);
        default:
            return function(&Param::none);
    }
}

}  // namespace kovra
