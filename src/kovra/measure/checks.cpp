#include "kovra/measure/checks.h"

#include <functional>

#include "kovra/measure/limits.h"

namespace pelta {

using namespace kovra;

namespace {

using Id = ParamsMeas;

/// Checks the fields of a record in turn. One that fails is reported and, when repairing, takes its default
/// at once, so that the checks behind it see the repaired value.
template <class R>
class Checks {
public:
    Checks(R& record, ErrorList& list, bool repair) : m_record(record), m_list(list), m_repair(repair) {}

    const R& Get() const { return m_record; }

    /// The checks of a record inside this one.
    template <class T>
    Checks<T> In(T R::*record) {
        return {m_record.*record, m_list, m_repair};
    }

    template <class Setting, class Checker, class T>
    void Field(Setting id, const Checker& checker, T R::*field) {
        if (!checker.Check(static_cast<int32_t>(id), m_record.*field, m_list)) Repair(field);
    }

    template <class Checker>
    void UnitType(Id id, const Checker& checker, Unit R::*unit) {
        if (!checker.Check(static_cast<int32_t>(id), (m_record.*unit).GetUnitType(), m_list)) Repair(unit);
    }

    /// Checks an enumeration. What is below 0 passes.
    template <class Setting, class T>
    void AtMost(Setting id, int32_t max, T R::*field) {
        const bool passed = static_cast<int32_t>(m_record.*field) <= max;
        if (!m_list.require(passed, static_cast<int32_t>(id), Errors::InvalidValue)) Repair(field);
    }

    template <class T>
    void Less(Id id, T R::*field, Id otherId, T R::*other) {
        Compare(std::less(), Errors::MustBeLess, id, field, otherId, other);
    }
    template <class T>
    void LessOrEq(Id id, T R::*field, Id otherId, T R::*other) {
        Compare(std::less_equal(), Errors::MustBeLessOrEq, id, field, otherId, other);
    }
    template <class T>
    void NotEq(Id id, T R::*field, Id otherId, T R::*other) {
        Compare(std::not_equal_to(), Errors::MustBeNotEq, id, field, otherId, other);
    }

private:
    template <class Passes, class T>
    void Compare(Passes passes, Errors code, Id id, T R::*field, Id otherId, T R::*other) {
        const auto holds = [&] { return passes(m_record.*field, m_record.*other); };
        const ErrorDetailOtherParam detail{static_cast<int32_t>(otherId)};
        if (m_list.require(holds(), static_cast<int32_t>(id), code, detail)) return;
        Repair(field);
        if (!holds()) Repair(other);  // the default does not go with every value of the other field
    }

    template <class T>
    void Repair(T R::*field) {
        if (m_repair) m_record.*field = R::def.*field;
    }

    R& m_record;
    ErrorList& m_list;
    bool m_repair;
};

void CheckFields(Checks<ACSensorParam> check) {
    check.Field(ParamsAc::Sensitivity, limits::sensitivity, &ACSensorParam::sensitivity);
    check.Field(ParamsAc::Position, limits::angle, &ACSensorParam::angle);
}

void CheckFields(Checks<DCSensorParam> check) {
    check.Field(ParamsDc::Sensitivity, limits::sensitivity, &DCSensorParam::sensitivity);
    check.Field(ParamsDc::Position, limits::angle, &DCSensorParam::angle);
}

void CheckFields(Checks<TachoSensorParam> check) {
    check.Field(ParamsTacho::Level, limits::thlevel, &TachoSensorParam::threshold);
    check.Field(ParamsTacho::PulsesPerRotation, limits::pulses, &TachoSensorParam::pulsesPerRotation);
    check.Field(ParamsTacho::MinSpeed, limits::minSpeed, &TachoSensorParam::minSpeed);
}

void CheckFields(Checks<TriggerParam> check) {
    using P = TriggerParam;
    check.AtMost(ParamsTrigger::Mode, 1, &P::mode);
    check.AtMost(ParamsTrigger::RunupMode, 5, &P::runupMode);
    check.Field(ParamsTrigger::SpeedChange, limits::speedChange, &P::speedChange);
    check.Field(ParamsTrigger::TimeChange, limits::timeChange, &P::timeChange);
    check.AtMost(ParamsTrigger::Source, 5, &P::source);
    check.Field(ParamsTrigger::Pretrig, limits::pretrig, &P::pretrig);
    check.Field(ParamsTrigger::AmplChannel, limits::channelAc, &P::amplChannel);
    check.AtMost(ParamsTrigger::ExternalEdge, 1, &P::externalEdge);
    check.Field(ParamsTrigger::ExternalLevel, limits::thlevel, &P::externalLevel);
    check.Field(ParamsTrigger::AmplTachoHysteresis, limits::greaterThanZero, &P::amplTachoHysteresis);
}

void CheckFields(Checks<SpecWindow> check) {
    check.Field(Id::Window, limits::specWindows, &SpecWindow::type);
    if (check.Get().GetLenMsAddr())
        check.Field(Id::WindowLength, limits::greaterThanZero, &SpecWindow::length);
}

void CheckFields(Checks<StatParam> check) {
    using P = StatParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::stat_channel);
    check.Field(Id::Detect, limits::detects, &P::stat_detect);
    check.Field(Id::Fmin, limits::fmin, &P::stat_highpass);
    check.Field(Id::Fmax, limits::fmax, &P::stat_lowpass);
    check.Less(Id::Fmin, &P::stat_highpass, Id::Fmax, &P::stat_lowpass);
    check.Field(Id::Samples, limits::ns, &P::stat_ns);
    check.Field(Id::StatAvgType, limits::statAvgTypes, &P::stat_avgType);
}

void CheckFields(Checks<TimeParam> check) {
    using P = TimeParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::time_channel);
    check.Field(Id::Fmin, limits::fmin, &P::time_highpass);
    check.Field(Id::Fmax, limits::fmax, &P::time_lowpass);
    check.Less(Id::Fmin, &P::time_highpass, Id::Fmax, &P::time_lowpass);
    check.Field(Id::Samples, limits::ns, &P::time_ns);
}

void CheckFields(Checks<OrbitParam> check) {
    using P = OrbitParam;
    check.Field(Id::Channel1Ac, limits::channelAc, &P::orbit_channel1);
    check.Field(Id::Channel2Ac, limits::channelAc, &P::orbit_channel2);
    check.NotEq(Id::Channel1Ac, &P::orbit_channel1, Id::Channel2Ac, &P::orbit_channel2);
    check.Field(Id::Fmin, limits::fmin, &P::orbit_highpass);
    check.Field(Id::Fmax, limits::fmax, &P::orbit_lowpass);
    check.Less(Id::Fmin, &P::orbit_highpass, Id::Fmax, &P::orbit_lowpass);
    check.Field(Id::Samples, limits::ns, &P::orbit_ns);
}

void CheckFields(Checks<SpecParam> check) {
    using P = SpecParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::spec_channel);
    CheckFields(check.In(&P::spec_window));
    check.Field(Id::Fmin, limits::fmin, &P::spec_highpass);
    check.Field(Id::SpecFmax, limits::fmaxSpec, &P::spec_lowpass);
    check.Less(Id::Fmin, &P::spec_highpass, Id::SpecFmax, &P::spec_lowpass);
    check.Field(Id::Lines, limits::lines, &P::spec_lines);
    check.Field(Id::Overlap, limits::overlap, &P::spec_overlap);
    check.Field(Id::SpecAvgTypeEx, limits::specAvgTypesEx, &P::spec_avgType);
}

void CheckFields(Checks<SpeedParam> check) {
    check.UnitType(Id::Unit, limits::unitSpeed, &SpeedParam::speed_unit);
    check.Field(Id::StatAvgType, limits::statAvgTypes, &SpeedParam::speed_avgType);
}

void CheckFields(Checks<DornParam> check) {
    check.Field(Id::ChannelAc, limits::channelAc, &DornParam::dorn_channel);
    check.Field(Id::DornFmin, limits::fminDorn, &DornParam::dorn_highpass);
    check.Field(Id::DornFs, limits::fdorn, &DornParam::dorn_fs);
    check.Field(Id::Samples, limits::ns, &DornParam::dorn_ns);
}

void CheckFields(Checks<OrdaParam> check) {
    check.Field(Id::ChannelAc, limits::channelAc, &OrdaParam::orda_channel);
    check.Field(Id::Orders, limits::ords, &OrdaParam::orda_orders);
    check.Field(Id::SpecAvgType, limits::specAvgTypes, &OrdaParam::orda_avgType);
}

void CheckFields(Checks<ApsParam> check) {
    check.Field(Id::ChannelAc, limits::channelAc, &ApsParam::aps_channel);
    check.Field(Id::RevolutionsBySpeed, limits::aps_revolutions, &ApsParam::aps_revolutions);
    check.Field(Id::SpecAvgType, limits::specAvgTypes, &ApsParam::aps_avgType);
}

void CheckFields(Checks<EnvStatParam> check) {
    using P = EnvStatParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::estat_channel);
    check.UnitType(Id::Unit, limits::unitEnv, &P::estat_unit);
    check.Field(Id::Detect, limits::detects, &P::estat_detect);
    check.Field(Id::PreEnvFmin, limits::fminPreenv, &P::estat_preEnvHighpass);
    check.Field(Id::PreEnvFmax, limits::fmax, &P::estat_preEnvLowpass);
    check.Less(Id::PreEnvFmin, &P::estat_preEnvHighpass, Id::PreEnvFmax, &P::estat_preEnvLowpass);
    check.Field(Id::Samples, limits::ns, &P::estat_ns);
    check.Field(Id::StatAvgType, limits::statAvgTypes, &P::estat_avgType);
}

void CheckFields(Checks<EnvSpecParam> check) {
    using P = EnvSpecParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::espec_channel);
    CheckFields(check.In(&P::espec_window));
    check.UnitType(Id::Unit, limits::unitEnv, &P::espec_unit);
    check.Field(Id::PreEnvFmin, limits::fminPreenv, &P::espec_preEnvHighpass);
    check.Field(Id::PreEnvFmax, limits::fmax, &P::espec_preEnvLowpass);
    check.Less(Id::PreEnvFmin, &P::espec_preEnvHighpass, Id::PreEnvFmax, &P::espec_preEnvLowpass);
    check.LessOrEq(Id::PostEnvFmax, &P::espec_postEnvLowpass, Id::PreEnvFmax, &P::espec_preEnvLowpass);
    check.Field(Id::PostEnvFmax, limits::fmaxPostenv, &P::espec_postEnvLowpass);
    check.Field(Id::Lines, limits::lines, &P::espec_lines);
    check.Field(Id::Overlap, limits::overlap, &P::espec_overlap);
    check.Field(Id::SpecAvgType, limits::specAvgTypes, &P::espec_avgType);
}

void CheckFields(Checks<EnvTimeParam> check) {
    using P = EnvTimeParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::etime_channel);
    check.UnitType(Id::Unit, limits::unitEnv, &P::etime_unit);
    check.Field(Id::PreEnvFmin, limits::fminPreenv, &P::etime_preEnvHighpass);
    check.Field(Id::PreEnvFmax, limits::fmax, &P::etime_preEnvLowpass);
    check.Less(Id::PreEnvFmin, &P::etime_preEnvHighpass, Id::PreEnvFmax, &P::etime_preEnvLowpass);
    check.Field(Id::Samples, limits::ns, &P::etime_ns);
}

void CheckFields(Checks<DcParam> check) {
    check.Field(Id::ChannelDc, limits::channelDc, &DcParam::dc_channel);
    check.Field(Id::StatAvgType, limits::statAvgTypes, &DcParam::dc_avgType);
}

void CheckFields(Checks<GapsParam> check) {
    using P = GapsParam;
    check.Field(Id::Channel1Dc, limits::channelDc, &P::gaps_channel1);
    check.Field(Id::Channel2Dc, limits::channelDc, &P::gaps_channel2);
    check.NotEq(Id::Channel1Dc, &P::gaps_channel1, Id::Channel2Dc, &P::gaps_channel2);
}

void CheckFields(Checks<SmaxParam> check) {
    using P = SmaxParam;
    check.Field(Id::Channel1Ac, limits::channelAc, &P::smax_channel1);
    check.Field(Id::Channel2Ac, limits::channelAc, &P::smax_channel2);
    check.NotEq(Id::Channel1Ac, &P::smax_channel1, Id::Channel2Ac, &P::smax_channel2);
    check.Field(Id::Fmin, limits::fmin, &P::smax_highpass);
    check.Field(Id::Fmax, limits::fmax, &P::smax_lowpass);
    check.Less(Id::Fmin, &P::smax_highpass, Id::Fmax, &P::smax_lowpass);
    check.Field(Id::Samples, limits::ns, &P::smax_ns);
    check.Field(Id::StatAvgType, limits::statAvgTypesMask, &P::smax_avgTypeMask);
}

void CheckFields(Checks<VeskoParam> check) {
    using P = VeskoParam;
    check.Field(Id::ChannelAc, limits::channelAc, &P::vesko_channel);
    check.AtMost(Id::Alarms, 5, &P::vesko_alarms);
    check.Field(Id::VelFmin, limits::fminVel, &P::vesko_velHighpass);
    check.Field(Id::VelLimitCoef, limits::greaterThanZero, &P::vesko_velLimitCoef);
    check.Field(Id::AccFmin, limits::fmin, &P::vesko_accHighpass);
    check.Field(Id::AccLimitCoef, limits::greaterThanZero, &P::vesko_accLimitCoef);
}

void CheckFields(Checks<PhaseShiftParam> check) {
    using P = PhaseShiftParam;
    check.Field(Id::Channel1Ac, limits::channelAc, &P::pshift_channel1);
    check.Field(Id::Channel2Ac, limits::channelAc, &P::pshift_channel2);
    check.NotEq(Id::Channel1Ac, &P::pshift_channel1, Id::Channel2Ac, &P::pshift_channel2);
    check.Field(Id::PhaseShiftFreq, limits::fpshift, &P::pshift_freq);
    check.Field(check.Get().pshift_freq == 0 ? Id::RevolutionsBySpeed : Id::RevolutionsByFreq,
                limits::aps_revolutions, &P::pshift_revolutions);
}

void CheckFields(Checks<RecordParam> check) {
    auto settings = check.In(&RecordParam::recordSettings);
    check.In(&RecordParam::signalSettings).Field(Id::RecordFs, limits::fsc, &SignalSourceSettings::fs);
    settings.Field(Id::RecordLengthMinutes, limits::reclength, &RecordSettings::length);
    settings.AtMost(Id::RecordTrigger, 2, &RecordSettings::trigger);
    settings.Field(Id::PretriggerMinutes, limits::recpretrig, &RecordSettings::pretrigger);
    settings.Field(Id::RecordTriggerChannel, limits::channelAc, &RecordSettings::triggerChannel);
}

/// The other kinds have nothing to check, or are not measured.
template <class R>
void CheckFields(Checks<R>) {}

void CheckKind(DataCellTypeParam& definition, ErrorList& list, bool repair) {
    list.clear();
    if (!limits::type.Check(static_cast<int32_t>(Id::DataType), definition.type, list)) return;
    DataCellTypeParam::WithRecord(
        definition.type, [&](auto record) { CheckFields(Checks(definition.*record, list, repair)); });
}

template <class R>
bool Check(R record, ErrorList& list) {
    CheckFields(Checks(record, list, false));
    return list.empty();
}

template <class R>
void Repair(R& record) {
    ErrorList dropped;
    CheckFields(Checks(record, dropped, true));
}

}  // namespace

bool CheckAcSensor(const ACSensorParam& sensor, ErrorList& list) {
    return Check(sensor, list);
}

bool CheckDcSensor(const DCSensorParam& sensor, ErrorList& list) {
    return Check(sensor, list);
}

bool CheckTachoSensor(const TachoSensorParam& sensor, ErrorList& list) {
    return Check(sensor, list);
}

bool CheckTrigger(const TriggerParam& trigger, ErrorList& list) {
    return Check(trigger, list);
}

bool CheckRecord(const RecordParam& record, ErrorList& list) {
    return Check(record, list);
}

bool CheckVesko(const VeskoParam& vesko, ErrorList& list) {
    return Check(vesko, list);
}

bool CheckDatacell(const DataCellTypeParam& definition, ErrorList& list) {
    DataCellTypeParam copy = definition;
    CheckKind(copy, list, false);
    return list.empty();
}

void RepairAcSensor(ACSensorParam& sensor) {
    Repair(sensor);
}

void RepairDcSensor(DCSensorParam& sensor) {
    Repair(sensor);
}

void RepairTachoSensor(TachoSensorParam& sensor) {
    Repair(sensor);
}

void RepairTrigger(TriggerParam& trigger) {
    Repair(trigger);
}

void RepairRecord(RecordParam& record) {
    Repair(record);
}

void RepairVesko(VeskoParam& vesko) {
    Repair(vesko);
}

void RepairDatacell(DataCellTypeParam& definition) {
    ErrorList dropped;
    // A default may upset a comparison that was made before it; the second round mends that.
    for (int round = 0; round < 2; ++round)
        CheckKind(definition, dropped, true);
}

bool CheckUnitMeasurability(const Unit* from, const Unit* to, DataType kind) {
    return Unit::AreRelated(from, to, Limits::IsIntegrableType(kind), Limits::IsDeriveableType(kind));
}

}  // namespace pelta
