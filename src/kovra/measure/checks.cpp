#include "kovra/measure/checks.h"

#include <functional>

#include "kovra/measure/limits.h"

namespace pelta {

using namespace kovra;

namespace {

using Id = ParamsMeas;

/// Tests the fields of a record in turn. One that fails is reported and, when repairing, takes its default at
/// once, so that the tests behind it see the repaired value.
template <class Record>
class Tests {
public:
    Tests(Record& record, ErrorList& list, bool repair) : m_record(record), m_list(list), m_repair(repair) {}

    const Record& Get() const { return m_record; }

    /// The tests of a record inside this one.
    template <class T>
    Tests<T> In(T Record::*record) {
        return {m_record.*record, m_list, m_repair};
    }

    template <class Setting, class Checker, class T>
    void Field(Setting id, const Checker& checker, T Record::*field) {
        if (!checker.Check(static_cast<int32_t>(id), m_record.*field, m_list)) Repair(field);
    }

    template <class Checker>
    void UnitType(Id id, const Checker& checker, Unit Record::*unit) {
        if (!checker.Check(static_cast<int32_t>(id), (m_record.*unit).GetUnitType(), m_list)) Repair(unit);
    }

    /// For enumerations. What is below 0 passes.
    template <class Setting, class T>
    void AtMost(Setting id, int32_t max, T Record::*field) {
        const bool passed = static_cast<int32_t>(m_record.*field) <= max;
        if (!m_list.require(passed, static_cast<int32_t>(id), Errors::InvalidValue)) Repair(field);
    }

    template <class T>
    void Less(Id id, T Record::*field, Id otherId, T Record::*other) {
        Compare(std::less(), Errors::MustBeLess, id, field, otherId, other);
    }
    template <class T>
    void LessOrEq(Id id, T Record::*field, Id otherId, T Record::*other) {
        Compare(std::less_equal(), Errors::MustBeLessOrEq, id, field, otherId, other);
    }
    template <class T>
    void NotEq(Id id, T Record::*field, Id otherId, T Record::*other) {
        Compare(std::not_equal_to(), Errors::MustBeNotEq, id, field, otherId, other);
    }

private:
    template <class Passes, class T>
    void Compare(Passes passes, Errors code, Id id, T Record::*field, Id otherId, T Record::*other) {
        const auto test = [&] { return passes(m_record.*field, m_record.*other); };
        const ErrorDetailOtherParam detail{static_cast<int32_t>(otherId)};
        if (m_list.require(test(), static_cast<int32_t>(id), code, detail)) return;
        Repair(field);
        if (!test()) Repair(other);  // the default does not go with every value of the other field
    }

    template <class T>
    void Repair(T Record::*field) {
        if (m_repair) m_record.*field = Record::def.*field;
    }

    Record& m_record;
    ErrorList& m_list;
    bool m_repair;
};

void Test(Tests<ACSensorParam> test) {
    test.Field(ParamsAc::Sensitivity, limits::sensitivity, &ACSensorParam::sensitivity);
    test.Field(ParamsAc::Position, limits::angle, &ACSensorParam::angle);
}

void Test(Tests<DCSensorParam> test) {
    test.Field(ParamsDc::Sensitivity, limits::sensitivity, &DCSensorParam::sensitivity);
    test.Field(ParamsDc::Position, limits::angle, &DCSensorParam::angle);
}

void Test(Tests<TachoSensorParam> test) {
    test.Field(ParamsTacho::Level, limits::thlevel, &TachoSensorParam::threshold);
    test.Field(ParamsTacho::PulsesPerRotation, limits::pulses, &TachoSensorParam::pulsesPerRotation);
    test.Field(ParamsTacho::MinSpeed, limits::minSpeed, &TachoSensorParam::minSpeed);
}

void Test(Tests<TriggerParam> test) {
    using P = TriggerParam;
    test.AtMost(ParamsTrigger::Mode, 1, &P::mode);
    test.AtMost(ParamsTrigger::RunupMode, 5, &P::runupMode);
    test.Field(ParamsTrigger::SpeedChange, limits::speedChange, &P::speedChange);
    test.Field(ParamsTrigger::TimeChange, limits::timeChange, &P::timeChange);
    test.AtMost(ParamsTrigger::Source, 5, &P::source);
    test.Field(ParamsTrigger::Pretrig, limits::pretrig, &P::pretrig);
    test.Field(ParamsTrigger::AmplChannel, limits::channelAc, &P::amplChannel);
    test.AtMost(ParamsTrigger::ExternalEdge, 1, &P::externalEdge);
    test.Field(ParamsTrigger::ExternalLevel, limits::thlevel, &P::externalLevel);
    test.Field(ParamsTrigger::AmplTachoHysteresis, limits::greaterThanZero, &P::amplTachoHysteresis);
}

void Test(Tests<SpecWindow> test) {
    test.Field(Id::Window, limits::specWindows, &SpecWindow::type);
    if (test.Get().GetLenMsAddr()) test.Field(Id::WindowLength, limits::greaterThanZero, &SpecWindow::length);
}

void Test(Tests<StatParam> test) {
    using P = StatParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::stat_channel);
    test.Field(Id::Detect, limits::detects, &P::stat_detect);
    test.Field(Id::Fmin, limits::fmin, &P::stat_highpass);
    test.Field(Id::Fmax, limits::fmax, &P::stat_lowpass);
    test.Less(Id::Fmin, &P::stat_highpass, Id::Fmax, &P::stat_lowpass);
    test.Field(Id::Samples, limits::ns, &P::stat_ns);
    test.Field(Id::StatAvgType, limits::statAvgTypes, &P::stat_avgType);
}

void Test(Tests<TimeParam> test) {
    using P = TimeParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::time_channel);
    test.Field(Id::Fmin, limits::fmin, &P::time_highpass);
    test.Field(Id::Fmax, limits::fmax, &P::time_lowpass);
    test.Less(Id::Fmin, &P::time_highpass, Id::Fmax, &P::time_lowpass);
    test.Field(Id::Samples, limits::ns, &P::time_ns);
}

void Test(Tests<OrbitParam> test) {
    using P = OrbitParam;
    test.Field(Id::Channel1Ac, limits::channelAc, &P::orbit_channel1);
    test.Field(Id::Channel2Ac, limits::channelAc, &P::orbit_channel2);
    test.NotEq(Id::Channel1Ac, &P::orbit_channel1, Id::Channel2Ac, &P::orbit_channel2);
    test.Field(Id::Fmin, limits::fmin, &P::orbit_highpass);
    test.Field(Id::Fmax, limits::fmax, &P::orbit_lowpass);
    test.Less(Id::Fmin, &P::orbit_highpass, Id::Fmax, &P::orbit_lowpass);
    test.Field(Id::Samples, limits::ns, &P::orbit_ns);
}

void Test(Tests<SpecParam> test) {
    using P = SpecParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::spec_channel);
    Test(test.In(&P::spec_window));
    test.Field(Id::Fmin, limits::fmin, &P::spec_highpass);
    test.Field(Id::SpecFmax, limits::fmaxSpec, &P::spec_lowpass);
    test.Less(Id::Fmin, &P::spec_highpass, Id::SpecFmax, &P::spec_lowpass);
    test.Field(Id::Lines, limits::lines, &P::spec_lines);
    test.Field(Id::Overlap, limits::overlap, &P::spec_overlap);
    test.Field(Id::SpecAvgTypeEx, limits::specAvgTypesEx, &P::spec_avgType);
}

void Test(Tests<SpeedParam> test) {
    test.UnitType(Id::Unit, limits::unitSpeed, &SpeedParam::speed_unit);
    test.Field(Id::StatAvgType, limits::statAvgTypes, &SpeedParam::speed_avgType);
}

void Test(Tests<DornParam> test) {
    test.Field(Id::ChannelAc, limits::channelAc, &DornParam::dorn_channel);
    test.Field(Id::DornFmin, limits::fminDorn, &DornParam::dorn_highpass);
    test.Field(Id::DornFs, limits::fdorn, &DornParam::dorn_fs);
    test.Field(Id::Samples, limits::ns, &DornParam::dorn_ns);
}

void Test(Tests<OrdaParam> test) {
    test.Field(Id::ChannelAc, limits::channelAc, &OrdaParam::orda_channel);
    test.Field(Id::Orders, limits::ords, &OrdaParam::orda_orders);
    test.Field(Id::SpecAvgType, limits::specAvgTypes, &OrdaParam::orda_avgType);
}

void Test(Tests<ApsParam> test) {
    test.Field(Id::ChannelAc, limits::channelAc, &ApsParam::aps_channel);
    test.Field(Id::RevolutionsBySpeed, limits::aps_revolutions, &ApsParam::aps_revolutions);
    test.Field(Id::SpecAvgType, limits::specAvgTypes, &ApsParam::aps_avgType);
}

void Test(Tests<EnvStatParam> test) {
    using P = EnvStatParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::estat_channel);
    test.UnitType(Id::Unit, limits::unitEnv, &P::estat_unit);
    test.Field(Id::Detect, limits::detects, &P::estat_detect);
    test.Field(Id::PreEnvFmin, limits::fminPreenv, &P::estat_preEnvHighpass);
    test.Field(Id::PreEnvFmax, limits::fmax, &P::estat_preEnvLowpass);
    test.Less(Id::PreEnvFmin, &P::estat_preEnvHighpass, Id::PreEnvFmax, &P::estat_preEnvLowpass);
    test.Field(Id::Samples, limits::ns, &P::estat_ns);
    test.Field(Id::StatAvgType, limits::statAvgTypes, &P::estat_avgType);
}

void Test(Tests<EnvSpecParam> test) {
    using P = EnvSpecParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::espec_channel);
    Test(test.In(&P::espec_window));
    test.UnitType(Id::Unit, limits::unitEnv, &P::espec_unit);
    test.Field(Id::PreEnvFmin, limits::fminPreenv, &P::espec_preEnvHighpass);
    test.Field(Id::PreEnvFmax, limits::fmax, &P::espec_preEnvLowpass);
    test.Less(Id::PreEnvFmin, &P::espec_preEnvHighpass, Id::PreEnvFmax, &P::espec_preEnvLowpass);
    test.LessOrEq(Id::PostEnvFmax, &P::espec_postEnvLowpass, Id::PreEnvFmax, &P::espec_preEnvLowpass);
    test.Field(Id::PostEnvFmax, limits::fmaxPostenv, &P::espec_postEnvLowpass);
    test.Field(Id::Lines, limits::lines, &P::espec_lines);
    test.Field(Id::Overlap, limits::overlap, &P::espec_overlap);
    test.Field(Id::SpecAvgType, limits::specAvgTypes, &P::espec_avgType);
}

void Test(Tests<EnvTimeParam> test) {
    using P = EnvTimeParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::etime_channel);
    test.UnitType(Id::Unit, limits::unitEnv, &P::etime_unit);
    test.Field(Id::PreEnvFmin, limits::fminPreenv, &P::etime_preEnvHighpass);
    test.Field(Id::PreEnvFmax, limits::fmax, &P::etime_preEnvLowpass);
    test.Less(Id::PreEnvFmin, &P::etime_preEnvHighpass, Id::PreEnvFmax, &P::etime_preEnvLowpass);
    test.Field(Id::Samples, limits::ns, &P::etime_ns);
}

void Test(Tests<DcParam> test) {
    test.Field(Id::ChannelDc, limits::channelDc, &DcParam::dc_channel);
    test.Field(Id::StatAvgType, limits::statAvgTypes, &DcParam::dc_avgType);
}

void Test(Tests<GapsParam> test) {
    using P = GapsParam;
    test.Field(Id::Channel1Dc, limits::channelDc, &P::gaps_channel1);
    test.Field(Id::Channel2Dc, limits::channelDc, &P::gaps_channel2);
    test.NotEq(Id::Channel1Dc, &P::gaps_channel1, Id::Channel2Dc, &P::gaps_channel2);
}

void Test(Tests<SmaxParam> test) {
    using P = SmaxParam;
    test.Field(Id::Channel1Ac, limits::channelAc, &P::smax_channel1);
    test.Field(Id::Channel2Ac, limits::channelAc, &P::smax_channel2);
    test.NotEq(Id::Channel1Ac, &P::smax_channel1, Id::Channel2Ac, &P::smax_channel2);
    test.Field(Id::Fmin, limits::fmin, &P::smax_highpass);
    test.Field(Id::Fmax, limits::fmax, &P::smax_lowpass);
    test.Less(Id::Fmin, &P::smax_highpass, Id::Fmax, &P::smax_lowpass);
    test.Field(Id::Samples, limits::ns, &P::smax_ns);
    test.Field(Id::StatAvgType, limits::statAvgTypesMask, &P::smax_avgTypeMask);
}

void Test(Tests<VeskoParam> test) {
    using P = VeskoParam;
    test.Field(Id::ChannelAc, limits::channelAc, &P::vesko_channel);
    test.AtMost(Id::Alarms, 5, &P::vesko_alarms);
    test.Field(Id::VelFmin, limits::fminVel, &P::vesko_velHighpass);
    test.Field(Id::VelLimitCoef, limits::greaterThanZero, &P::vesko_velLimitCoef);
    test.Field(Id::AccFmin, limits::fmin, &P::vesko_accHighpass);
    test.Field(Id::AccLimitCoef, limits::greaterThanZero, &P::vesko_accLimitCoef);
}

void Test(Tests<PhaseShiftParam> test) {
    using P = PhaseShiftParam;
    test.Field(Id::Channel1Ac, limits::channelAc, &P::pshift_channel1);
    test.Field(Id::Channel2Ac, limits::channelAc, &P::pshift_channel2);
    test.NotEq(Id::Channel1Ac, &P::pshift_channel1, Id::Channel2Ac, &P::pshift_channel2);
    test.Field(Id::PhaseShiftFreq, limits::fpshift, &P::pshift_freq);
    test.Field(test.Get().pshift_freq == 0 ? Id::RevolutionsBySpeed : Id::RevolutionsByFreq,
               limits::aps_revolutions, &P::pshift_revolutions);
}

void Test(Tests<RecordParam> test) {
    auto settings = test.In(&RecordParam::recordSettings);
    test.In(&RecordParam::signalSettings).Field(Id::RecordFs, limits::fsc, &SignalSourceSettings::fs);
    settings.Field(Id::RecordLengthMinutes, limits::reclength, &RecordSettings::length);
    settings.AtMost(Id::RecordTrigger, 2, &RecordSettings::trigger);
    settings.Field(Id::PretriggerMinutes, limits::recpretrig, &RecordSettings::pretrigger);
    settings.Field(Id::RecordTriggerChannel, limits::channelAc, &RecordSettings::triggerChannel);
}

/// The other kinds have nothing to test, or are not measured.
template <class Record>
void Test(Tests<Record>) {}

void TestDatacell(DataCellTypeParam& definition, ErrorList& list, bool repair) {
    list.clear();
    if (!limits::type.Check(static_cast<int32_t>(Id::DataType), definition.type, list)) return;
    DataCellTypeParam::WithRecord(definition.type,
                                  [&](auto record) { Test(Tests(definition.*record, list, repair)); });
}

template <class Record>
bool Check(Record record, ErrorList& list) {
    Test(Tests(record, list, false));
    return list.empty();
}

template <class Record>
void Repair(Record& record) {
    ErrorList dropped;
    Test(Tests(record, dropped, true));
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
    TestDatacell(copy, list, false);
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
        TestDatacell(definition, dropped, true);
}

bool CheckUnitMeasurability(const Unit* from, const Unit* to, DataType kind) {
    return Unit::AreRelated(from, to, Limits::IsIntegrableType(kind), Limits::IsDeriveableType(kind));
}

}  // namespace pelta
