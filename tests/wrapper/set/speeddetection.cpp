#include "wrapper/set/speeddetection.h"

#include <fstream>

#include "graphic/picture.h"
#include "wrapper/set/place.h"

namespace {

using engine::Engine;
using engine::SpeedSource;
using kovra::DataCellTypeParam;
using kovra::DataType;
namespace key = gui::key;
namespace speeddetection = wrapper::speeddetection;

class SpeedDetection : public Place {
protected:
    /// The user closes each message as it comes, presses these keys where he may choose a speed, and types
    /// this digit where he is asked for one.
    bool Answer(const std::vector<uint16_t>& choice, int speed, const std::function<bool()>& action) {
        std::string path;
        base::lg::GetOpenedPath(path);
        std::ifstream log(path);
        log.seekg(0, std::ios::end);
        std::jthread user([&](const std::stop_token& stop) {
            const auto press = [this](const std::vector<uint16_t>& codes) {
                for (const uint16_t code : codes)
                    Type({{code, 1}, {code, 0}});
            };
            const auto digit = static_cast<uint16_t>(KEY_1 + speed - 1);
            for (std::string line; !stop.stop_requested();) {
                log.clear();
                for (int c = log.get(); c != EOF; c = log.get()) {
                    line += static_cast<char>(c);
                    if (c != '\n') continue;
                    if (line.ends_with("speed select\n")) press(choice);
                    if (line.ends_with("speed entry\n")) press({digit, key::F3});
                    if (line.find("shown: ") != line.npos) press({key::F3});
                    line.clear();
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }
        });
        return action();
    }

    /// Whether the header has more than the selected cell and what the arrow keys do.
    bool IsSpeedShown() {
        graphic::Picture picture;
        picture.Create(234, 300);
        graphic::Painter painter(picture.GetSurface());
        set.Draw(painter);
        return !graphic::Filter(picture.GetSurface()).IsSingleColor({70, 0, 140, 10});
    }
};

TEST_F(SpeedDetection, LetsTheUserChoose) {
    Load({Definition(DataType::Vesko)});
    PlaySine(false);
    StartBoard();
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    ASSERT_TRUE(speeddetection::isRunning());
    ASSERT_TRUE(Await([] { return !Engine::getInstance()->m_exec; }));
    Press({key::F3});
    set.RefreshMeas(nullptr);
    EXPECT_FALSE(speeddetection::isRunning());
    ASSERT_TRUE(Engine::getInstance()) << "now it measures" << Shown();
    EXPECT_NEAR(Engine::getInstance()->m_defaultSpeed, 25, 0.5);
    EXPECT_FALSE(Engine::getInstance()->m_useVeskoSpeed);
    Finish();
    EXPECT_EQ(set.GetSelCell()->m_live.m_status, engine::Meas::Done);

    ASSERT_TRUE(set.StartMeas(nullptr));
    EXPECT_TRUE(speeddetection::isRunning()) << "another start, another speed";
    set.StopMeas();
    Finish();

    // The speed of the place needs no question.
    project.GetItem(id)->data.measplace->defaultSpeed = 25;
    ASSERT_TRUE(set.StartMeas(nullptr));
    EXPECT_FALSE(speeddetection::isRunning());
    EXPECT_EQ(Engine::getInstance()->m_defaultSpeed, 25);
    EXPECT_TRUE(Engine::getInstance()->m_useVeskoSpeed);
}

TEST_F(SpeedDetection, KnowsEachWayToASpeed) {
    PlaySine(false);
    StartBoard();
    const struct {
        const char* what;
        DataType type;
        kovra::Unit sensor;
        bool isCableBroken;
        std::vector<uint16_t> choice;
        double speed;  // Hz
        std::string shown;
        uint8_t channel = 0;
    } cases[] = {
        {"undefined", DataType::Stat, kovra::Unit::g, false, {key::Down, key::F3}, 0, ""},
        {"typed", DataType::Vesko, kovra::Unit::g, false, {key::Down, key::F3}, 5, ""},
        {"displacement sensor", DataType::Stat, kovra::Unit::micron, false, {key::F3}, 25, ""},
        {"broken cable",
         DataType::Stat,
         kovra::Unit::g,
         true,
         {key::F3},
         5,
         "Speed could not be detected; ICP Error 1\n"},
        {"the other cable", DataType::Stat, kovra::Unit::g, true, {key::F3}, 25, "", 1},
        {"the lower input of two",
         DataType::Orbit,
         kovra::Unit::g,
         true,
         {key::F3},
         5,
         "Speed could not be detected; ICP Error 1\n",
         1},
    };
    for (const auto& [what, type, sensor, isCableBroken, choice, speed, shown, channel] : cases) {
        SCOPED_TRACE(what);
        DataCellTypeParam definition = Definition(type);
        *definition.GetChannel1Addr() = channel;
        if (uint8_t* const second = definition.GetChannel2Addr()) *second = 0;
        instrument::GetAc(0)->unit = sensor;
        sim.Set({.openIcp = {isCableBroken}});
        engine::Speed found;
        EXPECT_TRUE(Answer(choice, 5, [&] {
            return speeddetection::start({definition}, found) && speeddetection::isRunning() &&
                   Await([] { return !Engine::getInstance()->m_exec; }) && speeddetection::process(found);
        }));
        EXPECT_NEAR(found.value, speed, 0.5);
        EXPECT_EQ(Shown(), shown);
    }
}

/// A speed that is typed because the detection can't start counts for one measurement only, even for one that
/// doesn't start.
TEST_F(SpeedDetection, AsksAgainForEachStart) {
    DataCellTypeParam first = Definition(DataType::Vesko), second = first;
    *second.GetChannel1Addr() = 1;
    Load({first, second});
    PlaySine(false);
    StartBoard();
    const struct {
        const char* wrong;
        int sensors;
        int pretrigger;
        bool starts;
    } cases[] = {
        {"one sensor", 1, 0, true},
        {"both sensors", 2, 0, false},
        {"the trigger", 0, 200, false},
    };
    for (const auto& [wrong, sensors, pretrigger, starts] : cases) {
        SCOPED_TRACE(wrong);
        for (int i = 0; i < sensors; ++i)
            instrument::GetAc(i)->sensitivity = 0;
        instrument::GetTrig()->pretrig = pretrigger;
        for (const int speed : {5, 6}) {
            ASSERT_EQ(Answer({}, speed, [this] { return set.StartMeas(nullptr); }), starts) << Shown();
            EXPECT_FALSE(speeddetection::isRunning());
            EXPECT_EQ(IsSpeedShown(), starts) << "as long as it is in use";
            if (!starts) continue;
            EXPECT_EQ(Engine::getInstance()->m_defaultSpeed, speed);
            Finish();
            EXPECT_EQ(set.GetCells()[1]->m_live.m_head.speed, speed);
            EXPECT_FALSE(IsSpeedShown());
        }

        for (int i = 0; i < sensors; ++i)
            instrument::GetAc(i)->sensitivity = 100;
        instrument::GetTrig()->pretrig = 0;
        EXPECT_TRUE(set.StartMeas(nullptr)) << Shown();
        EXPECT_TRUE(speeddetection::isRunning());
        set.StopMeas();
        Finish();
    }
}

TEST_F(SpeedDetection, TrustsTheTacho) {
    StartBoard();
    engine::Speed speed;
    ASSERT_TRUE(speeddetection::start({DataCellTypeParam::def}, speed));
    ASSERT_TRUE(Await([] { return !Engine::getInstance()->m_exec; }));
    EXPECT_TRUE(speeddetection::process(speed));
    EXPECT_EQ(speed.source, SpeedSource::Tacho);
    EXPECT_EQ(speed.value, 0);
    EXPECT_FALSE(Engine::getInstance());
}

TEST_F(SpeedDetection, GoesWithWhoeverStartedIt) {
    StartBoard();
    {
        wrapper::Set left;
        engine::Speed speed;
        ASSERT_TRUE(speeddetection::start({DataCellTypeParam::def}, speed));
    }
    EXPECT_FALSE(speeddetection::isRunning());
    EXPECT_FALSE(Engine::getInstance());
}

TEST_F(SpeedDetection, AsksWhenNoSensorFits) {
    DataCellTypeParam definition = DataCellTypeParam::def;
    definition.stat.stat_channel = 7;  // an input that only another instrument has
    engine::Speed speed;
    EXPECT_EQ(Agree([&] { EXPECT_FALSE(speeddetection::start({definition}, speed)); }, key::F1),
              "Speed could not be detected; Improper sensor\n");
}

TEST_F(SpeedDetection, TakesOnlyWhatIsASpeed) {
    const struct {
        bool mayBeUnknown;
        uint16_t digit;
        int count;
        std::string shown;
        double hertz;  // -1: none
    } cases[] = {
        {true, KEY_DOT, 1, "invalid value\n", -1},
        {true, KEY_0, 1, "", 0},
        {false, KEY_0, 1, "invalid value\n", -1},
        {false, KEY_5, 1, "", 5},
        {false, KEY_9, 3, "", 999},
    };
    for (const auto& [mayBeUnknown, digit, count, shown, hertz] : cases) {
        speeddetection::enableUnknown = mayBeUnknown;
        engine::Speed speed;
        Press(std::vector(count, digit));
        Press({key::F3});
        EXPECT_EQ(Agree([&] { speeddetection::speedEntry(speed); }, key::F1), shown);
        EXPECT_EQ(speed.source == SpeedSource::None ? -1 : speed.value, hertz);
    }
}

TEST_F(SpeedDetection, AsksForTheSpeedOfAVariableMachine) {
    Load({DataCellTypeParam::def});
    StartBoard();
    speeddetection::variableSpeedType = kovra::variableSpeed_Entered;
    Press({key::F1});
    EXPECT_FALSE(set.StartMeas(nullptr)) << "the user doesn't know it";
    Press({KEY_5, key::F3});
    ASSERT_TRUE(set.StartMeas(nullptr));
    EXPECT_EQ(speeddetection::variableSpeedVal.source, SpeedSource::Entered);
    EXPECT_EQ(Engine::getInstance()->m_defaultSpeed, speeddetection::variableSpeedVal.value);
    Finish();
    ASSERT_TRUE(set.StartMeas(nullptr)) << "it is known now";
}

TEST_F(SpeedDetection, AsksAgainWhereTheSpeedIsNeeded) {
    Load({Definition(DataType::Vesko)});
    StartBoard();
    speeddetection::variableSpeedType = kovra::variableSpeed_Entered;
    speeddetection::variableSpeedVal = {0, SpeedSource::Entered};  // typed at a place that needs no speed
    Press({KEY_5, key::F3});
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    EXPECT_EQ(Engine::getInstance()->m_defaultSpeed, 5);
}

}  // namespace
