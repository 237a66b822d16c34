#include "base/instrument.h"
#include "events/loop.h"
#include "graphic/fonts.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/stage.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "wrapper/run/item.h"
#include "wrapper/run/mp.h"

namespace {

using kovra::ACSensorParam;
using kovra::MeasPlaceParam;

class Places : public Instrument {
protected:
    Places() { instrument::init(); }
    ~Places() override { instrument::resetSensorsNames(); }

    /// Loads sensors, and answers whether the user was told.
    bool Load(const MeasPlaceParam& place, const std::set<uint8_t>& acs, const std::set<uint8_t>& dcs = {}) {
        bool told = false;
        Stage::Run([&] {
            Press({gui::key::F3});
            told = wrapper::mp::loadSensors(place, acs, dcs);
        });
        return told;
    }
};

TEST_F(Places, BringTheirSensors) {
    MeasPlaceParam place;
    wrapper::mp::SetDefaults(place);
    place.prolongation = 3;
    place.ac[1].unit.id = 0;
    EXPECT_FALSE(Load(place, {1})) << "the place does not care";
    EXPECT_EQ(instrument::GetSettlingProlongation(), 3);

    EXPECT_TRUE(Load(place, {0, 1}, {2})) << "not compared yet";
    EXPECT_FALSE(Load(place, {0, 1}, {2}));
    instrument::GetAc(0)->sensitivity = 95.3f;
    EXPECT_FALSE(Load(place, {0})) << "nobody is stopped by so little";
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 95.3f) << "typed from the certificate";
    for (const float angle : {45.f, FLT_MAX}) {
        place.ac[0].angle = angle;
        EXPECT_FALSE(Load(place, {0}));
        EXPECT_EQ(instrument::GetAc(0)->angle, 45) << "a place that doesn't know leaves it";
    }
    place.ac[0].sensitivity = 130;
    EXPECT_TRUE(Load(place, {0}));
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 130);
    EXPECT_NE(folder.Read("data/rxb.cfg").find("130"), std::string::npos);

    // A named sensor that the instrument has already keeps its settings.
    std::strcpy(place.ac[0].name, "ACC1");
    EXPECT_TRUE(Load(place, {0}));
    place.ac[0].sensitivity = 10;
    EXPECT_FALSE(Load(place, {0}));
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 130);
    place.ac[0].angle = 90;
    EXPECT_FALSE(Load(place, {0}));
    EXPECT_EQ(instrument::GetAc(0)->angle, 90) << "where it sits, the place knows";
    place.ac[0].angle = FLT_MAX;
    EXPECT_FALSE(Load(place, {0}));
    EXPECT_EQ(instrument::GetAc(0)->angle, 90);
    place.dc[2].sensitivity = 8;
    EXPECT_TRUE(Load(place, {0}, {2}));
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 130);
    EXPECT_EQ(instrument::GetDc(2)->sensitivity, 8);
    EXPECT_FALSE(Load(place, {3}, {3})) << "the instrument has no such inputs";

    Stage::Run([] {
        Press({gui::key::F3});
        EXPECT_TRUE(wrapper::mp::loadSensor(2, {.sensitivity = 200, .unit = kovra::Unit::Pascal}));
    });
    EXPECT_EQ(instrument::GetAc(2)->unit, kovra::Unit::Pascal);
}

TEST_F(Places, TellOfTheirPulsesPerRotation) {
    MeasPlaceParam place;
    wrapper::mp::SetDefaults(place);
    const auto isTold = [&](double pulses) {
        bool told = false;
        Stage::Run([&] {
            Press({gui::key::F3});
            told = wrapper::mp::loadSensors(place, {0}, {}, pulses);
        });
        return told;
    };
    isTold(1);
    instrument::GetAc(0)->sensitivity = 95.3f;
    EXPECT_TRUE(isTold(2));
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 95.3f) << "the sensor is the same";
    EXPECT_FALSE(isTold(2));
    EXPECT_FALSE(isTold(1));
    EXPECT_TRUE(isTold(2)) << "of another machine";
    EXPECT_TRUE(isTold(0.5)) << "of a slower shaft";

    const auto isToldAlone = [](double pulses) {
        size_t left = 0;
        Stage::Run([&] {
            Press({gui::key::F3});
            wrapper::mp::TellPulses(pulses);
            left = events::eventsBuf.size();
        });
        return left == 1;
    };
    EXPECT_FALSE(isToldAlone(0.5));
    EXPECT_TRUE(isToldAlone(2));
    EXPECT_FALSE(isToldAlone(1));
}

TEST_F(Places, AreItemsLikeTheirDataCells) {
    instrument::SetAc(0, {.sensitivity = 50, .unit = kovra::Unit::micron});
    kovra::kovra_item root, machine, place, cell;
    wrapper::item::SetDefaults(root, kovra::LVL_ROOT);
    wrapper::item::SetDefaults(machine, kovra::LVL_MACHINE);
    wrapper::item::SetDefaults(place, kovra::LVL_MEASPLACE);
    wrapper::item::SetDefaults(cell, kovra::LVL_DATA);
    EXPECT_EQ(*place.data.measplace, instrument::GetMp());
    EXPECT_EQ(cell.data.datacell.definition.GetUnit(), kovra::Unit::micron) << "no velocity from this sensor";
    EXPECT_TRUE(wrapper::item::IsSameDataType(root, machine));
    EXPECT_FALSE(wrapper::item::IsSameDataType(root, cell));

    for (kovra::kovra_item* item : {&machine, &place, &cell}) {
        const kovra::kovra_item before = *item;
        wrapper::item::SetNoneSensors(*item);
        EXPECT_EQ(*item == before, item != &place);
    }
    EXPECT_TRUE(place.data.measplace->ac[3].unit.IsNone() && place.data.measplace->dc[0].unit.IsNone());
}

}  // namespace
