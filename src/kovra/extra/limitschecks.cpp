#include "kovra/extra/limitschecks.h"

#include <algorithm>
#include <cfloat>
#include <functional>
#include <initializer_list>
#include <utility>

#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

namespace {

using enum Findings;

bool Contains(const auto& list, auto value) {
    return std::ranges::find(list, value) != list.end();
}

/// Repairs a bad setting where that is wanted, and reports it otherwise. Answers whether it is good now.
template <class Repair>
bool Settle(CheckSetup& setup, const ParamError& error, Repair repair) {
    if (setup.repair)
        repair();
    else if (setup.errors)
        setup.errors->push_back(error);
    return setup.repair;
}

/// Whether all checks have passed. Unlike with &&, no check is skipped.
bool All(std::initializer_list<bool> passed) {
    return !Contains(passed, false);
}

/// False when a check lacks its setup or its limits.
bool IsReady(CheckSetup* setup, const Limits* limits) {
    if (setup && !limits && setup->errors) setup->errors->push_back({NoLimits});
    return setup && limits;
}

/// Checks the settings of a definition. A setting that the kind lacks passes.
class Checker {
public:
    Checker(DataCellTypeParam& param, CheckSetup& setup, const Limits& limits)
        : m_param(param), m_kind(param.GetActiveType()), m_setup(setup), m_limits(limits) {
        m_def.type = param.type;
        m_def.innerType = param.innerType;
        m_def.ResetRecord();
    }

    bool CheckSettings();
    bool CheckUnit();

private:
    /// A setting, its name in findings, and what it is repaired with.
    template <class T>
    struct Setting {
        Params id;
        T* value;
        const T* def;
    };

    template <class T>
    bool Require(bool passes, Findings finding, const Setting<T>& setting) {
        return passes || Settle(m_setup, {finding, setting.id}, [&] { *setting.value = *setting.def; });
    }

    template <class T>
    bool Range(const Setting<T>& setting, double min, double max) {
        return !setting.value || (Require(*setting.value >= min, BelowMin, setting) &&
                                  Require(*setting.value <= max, AboveMax, setting));
    }

    template <class T, class List>
    bool Listed(const Setting<T>& setting, const List* list) {
        return !setting.value || !list || Require(Contains(*list, *setting.value), NotAllowed, setting);
    }

    template <class T>
    bool Enumeration(const Setting<T>& setting, uint32_t max) {
        return !setting.value || Require(static_cast<uint32_t>(*setting.value) <= max, NotAllowed, setting);
    }

    bool Coefficient(const Setting<float>& setting) {
        return !setting.value || Require(*setting.value > 0, CoefNotPositive, setting);
    }

    /// Two settings that must go together.
    template <class A, class B, class Test>
    bool Pair(const Setting<A>& a, const Setting<B>& b, Findings finding, Test test) {
        return !a.value || !b.value || test(*a.value, *b.value) ||
               Settle(m_setup, {finding, a.id, b.id}, [&] {
                   *a.value = *a.def;
                   *b.value = *b.def;
               });
    }

    bool Highpass(const Setting<float>& setting) {
        return !setting.value || Contains(m_limits.integratingHipasses, *setting.value) ||
               Range(setting, m_limits.hipassMin, m_limits.hipassMax);
    }
    bool Lowpass(const Setting<float>& setting);
    bool Samples(const Setting<int32_t>& setting);
    bool Order(const Setting<float>& setting);
    bool FixedFrequency(const Setting<double>& setting) {
        return !setting.value || *setting.value == 0 ||
               Range(setting, m_limits.phaseShiftFreqMin, m_limits.phaseShiftFreqMax);
    }
    bool Channels();
    bool Window(SpecWindow* window, Params type, Params length);

    DataCellTypeParam& m_param;
    const DataType m_kind;
    CheckSetup& m_setup;
    const Limits& m_limits;
    DataCellTypeParam m_def;
};

bool Checker::CheckSettings() {
    const Limits& limits = m_limits;
    const auto less = [](float low, float high) { return low < high; };
#define SETTING(Name)                                                                   \
    Setting {                                                                           \
        Params::Name, m_param.Get##Name##Addr(), std::as_const(m_def).Get##Name##Addr() \
    }
    return All({
        Range(SETTING(BandsPerInterval), limits.bandsPerIntervalMin, limits.bandsPerIntervalMax),
        Range(SETTING(Duration), limits.durationMin, limits.durationMax),
        Enumeration(SETTING(Detect), 7),
        Highpass(SETTING(Highpass)),
        Lowpass(SETTING(Lowpass)),
        m_param.IsTrueZoom() || Pair(SETTING(Highpass), SETTING(Lowpass), BandEmpty, less),
        !m_param.IsTrueZoom() || Range(SETTING(FreqCenter), limits.freqCenterMin, limits.freqCenterMax),
        Range(SETTING(DornHighpass), limits.dornHipassMin, limits.hipassMax),
        Listed(SETTING(DornFs), &limits.dorns),
        Range(SETTING(PreEnvHighpass), limits.preEnvHipassMin, limits.preEnvHipassMax),
        Range(SETTING(PreEnvLowpass), limits.preEnvLopassMin, limits.preEnvLopassMax),
        Pair(SETTING(PreEnvHighpass), SETTING(PreEnvLowpass), BandEmpty, less),
        Range(SETTING(PostEnvHighpass), limits.postEnvHipassMin, limits.postEnvHipassMax),
        Listed(SETTING(PostEnvLowpass), &limits.postEnvBands),
        Pair(SETTING(PostEnvHighpass), SETTING(PostEnvLowpass), BandEmpty, less),
        Pair(SETTING(PreEnvLowpass), SETTING(PostEnvLowpass), PreEnvBelowPostEnv, std::greater_equal()),
        Range(SETTING(VelHighpass), limits.velHipassMin, limits.velHipassMax),
        Coefficient(SETTING(VelLimitCoef)),
        Highpass(SETTING(AccHighpass)),
        Coefficient(SETTING(AccLimitCoef)),
        Channels(),
        Samples(SETTING(Ns)),
        Listed(SETTING(Lines), limits.GetLinesVals(m_kind)),
        Listed(SETTING(Ords), &limits.ords),
        Pair(SETTING(Ords), SETTING(Lines), TooFewLines,
             [](float ords, int32_t lines) { return lines >= 4 * ords; }),
        !limits.GetMaxOverlap(m_kind) || Range(SETTING(Overlap), 0, limits.overlapMax),
        Enumeration(SETTING(FrespResult), 3),
        CheckUnit(),
        Window(m_param.GetWindow1Addr(), Params::Window1Type, Params::Window1LenMs),
        Window(m_param.GetWindow2Addr(), Params::Window2Type, Params::Window2LenMs),
        FixedFrequency(SETTING(PhaseShiftFreq)),
        m_param.IsPhaseShiftFreqUser() || Order(SETTING(Order)),
        Range(SETTING(Revolutions), limits.revolutionsMin, limits.revolutionsMax),
        Range(SETTING(NumPolePairs), limits.polePairsMin, limits.polePairsMax),
        Range(SETTING(NumRotorBars), limits.rotorBarsMin, limits.rotorBarsMax),
        Range(SETTING(LineFreq), -FLT_MAX, limits.lineFreqMax),
        Range(SETTING(SpeedFreq), -FLT_MAX, limits.speedFreqMax),
    });
#undef SETTING
}

bool Checker::CheckUnit() {
    return m_limits.IsMeasUnitValid(m_kind, m_setup.mA, m_setup.sensors, m_param.GetUnitAddr()) ||
           Settle(m_setup, {NotAllowed, Params::Unit},
                  [&] { m_param.SetDefaultUnit(m_setup.sensors, m_setup.system); });
}

bool Checker::Lowpass(const Setting<float>& setting) {
    if (m_param.IsTrueZoom()) return Listed(setting, &m_limits.rangesZoom);
    const Limits::Floats* bands = m_limits.GetLopassVals(m_kind);
    if (!bands || Contains(*bands, *setting.value)) return true;
    if (m_limits.GetMinLopass(m_kind)) return Range(setting, m_limits.lopassMin, m_limits.lopassMax);
    // The highest band of a spectrum may end earlier.
    const bool isHighest =
        m_kind == DataType::Spec && *setting.value >= 76800 && *setting.value <= m_limits.lopassMax;
    return Require(isHighest, NotAllowed, setting);
}

bool Checker::Samples(const Setting<int32_t>& setting) {
    if (!m_param.IsSpeedControled()) {
        const Limits::Ints* samples = m_limits.GetNsVals(m_kind);
        return samples ? Listed(setting, samples) : Range(setting, 1, INT32_MAX);
    }
    const int32_t def = m_limits.speedControledNsDef;
    return Range(Setting{setting.id, setting.value, &def}, m_limits.speedControledNsMin,
                 m_limits.speedControledNsMax);
}

bool Checker::Order(const Setting<float>& setting) {
    return !setting.value || (Require(*setting.value > m_limits.orderMin, NotAboveMin, setting) &&
                              Require(*setting.value <= m_limits.orderMax, AboveMax, setting));
}

/// Reports at most one finding, whatever is wrong with the channels.
bool Checker::Channels() {
    const uint8_t* count = m_limits.GetChannelCnt(m_kind);
    uint8_t* const channels[] = {m_param.GetChannel1Addr(), m_param.GetChannel2Addr(),
                                 m_param.GetChannel3Addr()};
    constexpr Params ids[] = {Params::Channel1, Params::Channel2, Params::Channel3};
    ParamError error{NotAllowed};
    for (int i = 0; count && i < 3 && channels[i]; ++i) {
        if (*channels[i] >= *count) error = {NotAllowed, ids[i]};
        for (int k = 0; k < i; ++k) {
            if (*channels[i] == *channels[k]) error = {ChannelsEqual, ids[k], ids[i]};
        }
    }
    return error.param == Params::None || Settle(m_setup, error, [&] {
               for (uint8_t i = 0; i < 3 && channels[i]; ++i)
                   *channels[i] = i;
           });
}

bool Checker::Window(SpecWindow* window, Params type, Params length) {
    if (!window) return true;
    // The blocks of an order spectrum have no length in time.
    const bool hasLength = window->GetLenMsAddr();
    if (static_cast<uint32_t>(window->type) > 4 || (hasLength && m_param.IsOrdSpec()))
        return Settle(m_setup, {NotAllowed, type}, [&] { window->type = SpecWindows::Hanning; });
    return !hasLength || window->length > m_limits.windowLenMin ||
           Settle(m_setup, {NotAboveMin, length}, [&] {
               const double block = GetSpecInputBufLen(*m_param.GetLinesAddr()) * m_param.GetDeltaT_ms();
               window->length = static_cast<float>(block / 2);
               window->shift = window->length / 2;
           });
}

}  // namespace

bool DataCellTypeParam::Check(CheckSetup* setup, const Limits* limits) {
    if (IsManualEntry()) return true;
    if (!IsReady(setup, limits)) return false;
    const bool isInnerAllowed =
        !IsMeta() || IsPermissibleType2(innerType) || Settle(*setup, {NotAllowed, Params::InnerType}, [&] {
            SetType(type == DataType::Density ? DataType::Stat : DataType::Spec, setup->system, false);
        });
    if (!IsPlain(GetActiveType())) return Settle(*setup, {NotAllowed, Params::Type}, [&] { *this = def; });
    if (type == DataType::Record)
        return All({record.signalSettings.Check(*setup, LimitsRecorder::def),
                    record.recordSettings.Check(*setup, LimitsRecorder::def)});
    return All({isInnerAllowed, Checker(*this, *setup, *limits).CheckSettings()});
}

bool DataCellTypeParam::CheckUnit(CheckSetup* setup, const Limits* limits) {
    return !GetUnitAddr() || (IsReady(setup, limits) && Checker(*this, *setup, *limits).CheckUnit());
}

bool SignalSourceSettings::Check(CheckSetup& setup, const LimitsRecorder&) {
    return GetBandByFsc(static_cast<int>(fs)) != 0 ||
           Settle(setup, {NotAllowed, Params::RecordingFs}, [&] { fs = def.fs; });
}

bool RecordSettings::Check(CheckSetup& setup, const LimitsRecorder& limits) {
    const auto require = [&](bool passes, Findings finding, Params id, auto RecordSettings::*field) {
        return passes || Settle(setup, {finding, id}, [&] { this->*field = def.*field; });
    };
    const bool passed = All({
        require(!(length < 0), Negative, Params::RecordingLength, &RecordSettings::length),
        require(trigger <= RXC_RecorderTrigger::Amplitude, NotAllowed, Params::RecordingTrigger,
                &RecordSettings::trigger),
        require(!(pretrigger < 0), Negative, Params::RecordingPretrigger, &RecordSettings::pretrigger),
        require(!(pretrigger > limits.pretriggerMax), AboveMax, Params::RecordingPretrigger,
                &RecordSettings::pretrigger),
    });
    if (trigger != RXC_RecorderTrigger::Amplitude) return passed;
    return All(
        {passed,
         require(triggerLevel != 0, Zero, Params::RecordingTriggerLevel, &RecordSettings::triggerLevel),
         require(triggerChannel < 4, NotAllowed, Params::RecordingTriggerChannel,
                 &RecordSettings::triggerChannel)});
}

}  // namespace kovra
