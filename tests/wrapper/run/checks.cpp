#include "wrapper/run/checks.h"

#include "base/instrument.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"

namespace {

using instrument::GetAc;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::TrigEnum;
using kovra::Unit;

DataCellTypeParam Definition(DataType type) {
    DataCellTypeParam definition;
    definition.SetType(type, kovra::ImperialMetric::Both, true);
    return definition;
}

class Checks : public Instrument {
protected:
    Checks() {
        instrument::init();
        instrument::GlobalSettings settings;
        settings.speedUnit = Unit::RPM.id;
        SetGlobal(settings, false);
    }

    Lines lines = {"old"};
};

TEST_F(Checks, SayWhatIsWrongWithARecord) {
    EXPECT_TRUE(wrapper::CheckTrigger({}, lines));
    EXPECT_EQ(lines, Lines{});
    EXPECT_FALSE(wrapper::CheckStrobo({.source = instrument::StroboSources(2)}, lines));
    EXPECT_EQ(lines, Lines{"Source: invalid value"});
    EXPECT_FALSE(wrapper::CheckTrigger({.pretrig = 200, .speedChange = 0}, lines));
    EXPECT_EQ(lines, (Lines{"Speed Change [RPM]: must be greater than 0",
                            "Pretrig [%]: must be less or equal to 100"}));
    EXPECT_FALSE(wrapper::CheckTachoSensor({.threshold = 11, .minSpeed = 0}, lines));
    EXPECT_EQ(lines, (Lines{"Tacho Trig Level [V]: must be less or equal to 10",
                            "Min Speed [RPM]: must be greater or equal to 0.6"}));
    EXPECT_FALSE(wrapper::CheckVesko({.vesko_channel = 3, .vesko_accHighpass = -1}, lines));
    EXPECT_EQ(lines, (Lines{"Channel: must be less or equal to 3",
                            "Acc fmin [Hz]: must be greater or equal to none"}));

    DataCellTypeParam definition = Definition(DataType::Stat);
    definition.stat.stat_highpass = 2000;
    EXPECT_FALSE(wrapper::CheckDatacell(definition, lines));
    EXPECT_EQ(lines, (Lines{"Fmin [Hz]: must be less than Fmax [Hz]"}));
}

TEST_F(Checks, CoverTheSensorsOfAMeasurement) {
    const DataCellTypeParam orbit = Definition(DataType::Orbit);
    EXPECT_TRUE(wrapper::CheckSensors(orbit, lines));
    EXPECT_EQ(lines, Lines{});

    GetAc(2)->sensitivity = 0;  // no input of the orbit
    EXPECT_TRUE(wrapper::CheckSensors(orbit, lines));
    GetAc(0)->sensitivity = 0;
    EXPECT_FALSE(wrapper::CheckSensors(orbit, lines));
    const std::string error = "Sensitivity: must be not equal to 0";
    EXPECT_EQ(lines, Lines{error});
    GetAc(1)->sensitivity = 0;
    EXPECT_FALSE(wrapper::CheckSensors(orbit, lines));
    EXPECT_EQ(lines, (Lines{error, error}));

    EXPECT_TRUE(wrapper::CheckSensors(Definition(DataType::Gaps), lines));
    instrument::GetDc(1)->sensitivity = 0;
    EXPECT_FALSE(wrapper::CheckSensors(Definition(DataType::Gaps), lines));
    EXPECT_TRUE(wrapper::CheckSensors(Definition(DataType::Speed), lines));
}

TEST_F(Checks, WantSensorsAtRightAngles) {
    const struct {
        float first, second;
        bool good;
    } rows[] = {{0, 0, true},    {0, 90, true},   {0, 20, false},  {0, 30, true},    {60, 30, true},
                {-150, 0, true}, {0, 180, false}, {45, 45, false}, {-45, 270, true}, {FLT_MAX, 0, false}};
    const DataCellTypeParam orbit = Definition(DataType::Orbit);
    for (const auto& [first, second, good] : rows) {
        GetAc(0)->angle = first;
        GetAc(1)->angle = second;
        lines.clear();
        EXPECT_EQ(wrapper::CheckAngles(orbit, lines), good) << first << " " << second;
        EXPECT_EQ(lines, good ? Lines{} : Lines{"Invalid sensor position"});
    }
    EXPECT_TRUE(wrapper::CheckAngles(Definition(DataType::Spec), lines));
}

TEST_F(Checks, WantTheRightTrigger) {
    DataCellTypeParam averaged = Definition(DataType::Time);
    averaged.time.time_avg = 2;
    DataCellTypeParam controlled = Definition(DataType::Stat);
    controlled.stat.stat_speedControled = true;
    const DataCellTypeParam orders = Definition(DataType::Orda);
    const struct {
        const DataCellTypeParam& definition;
        TrigEnum source;
        std::string message;
    } rows[] = {
        {averaged, TrigEnum::Tacho, ""},
        {averaged, TrigEnum::External, "Measurement can be averaged only with tacho trigger"},
        {controlled, TrigEnum::Freerun, "Trigger required"},
        {controlled, TrigEnum::Manual, ""},
        {orders, TrigEnum::External, "Measurement is not allowed with external trigger"},
        {orders, TrigEnum::Freerun, ""},
        {Definition(DataType::Speed), TrigEnum::External, "Measurement is not allowed with external trigger"},
    };
    for (const auto& [definition, source, message] : rows) {
        lines.clear();
        EXPECT_EQ(wrapper::CheckTrig(definition, source, lines), message.empty());
        EXPECT_EQ(lines, message.empty() ? Lines{} : Lines{message});
    }

    EXPECT_TRUE(wrapper::CheckPpr(orders, 1, lines) && wrapper::CheckPpr(averaged, 2, lines));
    EXPECT_FALSE(wrapper::CheckPpr(orders, 2, lines));
    const kovra::TachoSensorParam twoPulses = {.pulsesPerRotation = 2};
    EXPECT_TRUE(wrapper::CheckTrigAndTacho({}, twoPulses, lines));
    EXPECT_TRUE(wrapper::CheckTrigAndTacho({.source = TrigEnum::Tacho}, {}, lines));
    EXPECT_FALSE(wrapper::CheckTrigAndTacho({.source = TrigEnum::Tacho}, twoPulses, lines));
}

TEST_F(Checks, KnowWhichUnitsTheSensorsGive) {
    DataCellTypeParam definition = Definition(DataType::Stat);
    lines.clear();
    const auto gives = [&](const Unit& unit) {
        return wrapper::CheckUnitMeasurability(definition, &unit, lines);
    };
    EXPECT_TRUE(gives(Unit::mm) && gives(Unit::V) && lines.empty());
    EXPECT_FALSE(gives(Unit::Pascal));
    EXPECT_EQ(lines, Lines{"Invalid sensor setting"});
    EXPECT_TRUE(wrapper::CheckUnitMeasurability(definition, nullptr, lines));
    definition.subtype = kovra::RXC_Subtype::ManualEntry;
    EXPECT_TRUE(gives(Unit::Pascal));
    definition = Definition(DataType::Speed);
    EXPECT_TRUE(gives(Unit::CPM) && !gives(Unit::g));

    Unit own;
    own.SetUser("bananas");
    Unit other;
    other.SetUser("pears");
    GetAc(1)->unit = own;
    GetAc(2)->unit = other;
    definition = Definition(DataType::Stat);
    EXPECT_EQ(wrapper::Units(definition).front(), Unit::g);
    definition.stat.stat_channel = 1;
    const std::vector<Unit> units = wrapper::Units(definition);
    EXPECT_EQ(units, (std::vector{own, Unit::mV, Unit::V}));

    wrapper::RepairUnit(definition);
    EXPECT_EQ(definition.GetUnit(), own);
    definition.stat.stat_unit = Unit::V;
    wrapper::RepairUnit(definition);
    EXPECT_EQ(definition.GetUnit(), Unit::V);

    // What is offered can be chosen, whatever the kind.
    const DataType kinds[] = {DataType::Stat,    DataType::Spec,    DataType::Time, DataType::Speed,
                              DataType::EnvStat, DataType::EnvSpec, DataType::Aps,  DataType::Orda};
    for (const Unit& sensor : {Unit::g, Unit::mm_in_sec, Unit::micron, Unit::mA}) {
        GetAc(0)->unit = sensor;
        for (const DataType kind : kinds) {
            for (const kovra::RXC_Subtype subtype : {definition.subtype, kovra::RXC_Subtype::ManualEntry}) {
                DataCellTypeParam chosen = Definition(kind);
                chosen.subtype = subtype;
                for (const Unit& unit : wrapper::Units(chosen)) {
                    *chosen.GetUnitAddr() = unit;
                    wrapper::CheckDatacell(chosen, lines);
                    EXPECT_TRUE(std::ranges::none_of(
                        lines, [](const std::string& line) { return line.starts_with("Unit"); }))
                        << int(kind) << " " << sensor.GetTextW() << ": " << unit.GetTextW();
                }
            }
        }
    }
    GetAc(0)->unit = Unit::micron;
    EXPECT_EQ(wrapper::Units(Definition(DataType::EnvStat)), (std::vector{Unit::mV, Unit::V}));
}

TEST_F(Checks, KeepTheSensorsWithAPlace) {
    *GetAc(1) = {.sensitivity = 50, .unit = Unit::mm_in_sec};
    instrument::GetDc(2)->offset = 5;
    const kovra::ACSensorParam old = {.sensitivity = 7, .name = "old"};
    kovra::MeasPlaceParam place;
    place.ac[0] = place.ac[1] = place.ac[3] = old;

    wrapper::StoreSensors(place, {1}, {2, 3});
    kovra::ACSensorParam none = old;
    none.unit = Unit::no_unit;
    EXPECT_EQ(place.ac[0], none);
    EXPECT_EQ(place.ac[1], *GetAc(1));
    EXPECT_EQ(place.ac[3], old) << "the instrument has no such input";
    EXPECT_TRUE(place.dc[0].unit.IsNone());
    EXPECT_EQ(place.dc[2], *instrument::GetDc(2));

    wrapper::StoreSensorsAc(place, 0);
    EXPECT_EQ(place.ac[0], *GetAc(0));
    EXPECT_TRUE(place.ac[1].unit.IsNone() && place.dc[2].unit.IsNone());
}

TEST_F(Checks, FitTheHighpassToIntegrations) {
    const struct {
        Unit sensor, unit;
        int integrations;
        float highpass;
    } rows[] = {{Unit::g, Unit::g, 0, 0.5},
                {Unit::g, Unit::mm_in_sec, 1, 1},
                {Unit::g, Unit::micron, 2, 1},
                {Unit::micron, Unit::mm_in_sec, 0, 0.5}};
    for (const auto& [sensor, unit, integrations, highpass] : rows) {
        GetAc(0)->unit = sensor;
        DataCellTypeParam definition;
        definition.stat.stat_unit = unit;
        definition.stat.stat_highpass = 0.5;
        EXPECT_EQ(wrapper::GetIntegrations(definition), integrations);
        wrapper::Fit(definition);
        EXPECT_EQ(definition.stat.stat_highpass, highpass);
        definition.stat.stat_highpass = 10;
        wrapper::Fit(definition);
        EXPECT_EQ(definition.stat.stat_highpass, 10);
    }
    EXPECT_EQ(wrapper::GetIntegrations(Definition(DataType::Vesko)), 0);
}

}  // namespace
