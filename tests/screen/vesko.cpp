#include "screen/vesko.h"

#include <cfloat>
#include <chrono>
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <thread>

#include "engine/engine.h"
#include "gui/keys.h"
#include "screen/session.h"
#include "shipped.h"
#include "text/strings.h"

namespace {

namespace color = graphic::color;
namespace key = gui::key;
namespace menu = screen::menu;
using graphic::Color;
using kovra::Alarms;
using screen::Judged;

// --- By keys ---

/// A picture that the program has in a file of 24 bits a pixel.
class Picture {
public:
    explicit Picture(const std::string& name)
        : m_bytes(TempFolder().Read(Shipped("pictures/vesko/" + name))) {
        m_first = Word(10);
        m_width = Word(18);
        m_height = Word(22);
    }

    /// How often the picture is on the screen.
    int Count(const Session& session) const {
        int found = 0;
        for (int y = 0; y + m_height <= 320; ++y)
            for (int x = 0; x + m_width <= 240; ++x)
                found += IsAt(session, x, y);
        return found;
    }

private:
    int Word(int at) const {
        int32_t word = 0;
        std::memcpy(&word, m_bytes.data() + at, sizeof word);
        return word;
    }
    bool IsAt(const Session& session, int left, int top) const {
        for (int y = 0; y < m_height; ++y) {
            for (int x = 0; x < m_width; ++x) {
                const int at = m_first + (m_height - 1 - y) * ((3 * m_width + 3) / 4 * 4) + 3 * x;
                const uint32_t pixel = Word(at) & 0xFFFFFF;
                if (session.Pixel(left + x, top + y) != pixel) return false;
            }
        }
        return true;
    }

    std::string m_bytes;
    int m_first;
    int m_width;
    int m_height;
};

device::SimBoard& GetBoard() {
    return static_cast<device::SimBoard&>(*device::bridge);
}

/// Opens a module by its place in the main menu and starts to measure.
void Begin(Session& session, int icon) {
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    ASSERT_TRUE(session.HasStarted());
    session.Press(std::vector<uint16_t>(icon, key::Right));
    session.Press({key::Enter});
    ASSERT_TRUE(session.Logs("Modul "));
    session.Press({key::F3});
}

int Count(const Session& session, const Color& color) {
    int count = 0;
    for (int y = 0; y < 320; ++y)
        for (int x = 0; x < 240; ++x)
            count += session.Pixel(x, y) == uint32_t(color.r << 16 | color.g << 8 | color.b);
    return count;
}

TEST(Vesko, NamesTheFault) {
    const struct {
        const char* picture;
        device::Machine::Settings machine;
        int usual = 0;  // how often the picture is there anyway: the bearing also stands beside its value
    } cases[] = {
        {"unbalance.bmp", {.unbalance = {0.05}, .misalignment = 0, .bearingFault = 0}},
        {"misalignment.bmp", {.unbalance = {0.01}, .misalignment = 0.1, .bearingFault = 0}},
        {"looseness.bmp", {.unbalance = {0.02}, .misalignment = 0, .looseness = 0.2, .bearingFault = 0}},
        {"bearing.bmp", {.unbalance = {0.01}, .misalignment = 0, .bearingFault = 3}, 1},
    };
    for (const auto& fault : cases) {
        SCOPED_TRACE(fault.picture);
        const Device device;
        Session session(device, [&fault] {
            device::timeScale = 0.2;
            device::SimBoard::Settings settings = GetBoard().Get();
            settings.machine = fault.machine;
            GetBoard().Set(settings);
        });
        Begin(session, 1);
        const Picture picture(fault.picture);
        EXPECT_TRUE(Session::Await([&] { return picture.Count(session) > fault.usual; }));
        for (const auto& other : cases)
            EXPECT_EQ(Picture(other.picture).Count(session), other.usual + (&other == &fault));
        EXPECT_EQ(Picture("other.bmp").Count(session), 0);

        session.Press({key::Tab});  // the spectrum
        EXPECT_TRUE(Session::Await([&] { return Count(session, color::graphSignal) > 100; }));
    }
}

TEST(Vesko, AsksForTheSpeed) {
    const Device device;
    Session session(device, [] {
        device::timeScale = 0.2;
        const auto shake = [](double time) {
            const double value = 10 * std::sin(2 * M_PI * 25 * time);  // mV
            return std::array{value, value, value, value};
        };
        GetBoard().Play(std::make_unique<device::Formula>(shake, [](double) { return 0.; }));  // no tacho
    });
    Begin(session, 1);
    ASSERT_TRUE(session.Logs("speed select"));
    session.Press({key::F1});
    ASSERT_TRUE(session.Logs("canceled"));
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("speed select"));
    session.Press({key::Enter});
    ASSERT_TRUE(session.Logs("speed selected (25"));
    const Picture unbalance("unbalance.bmp");
    EXPECT_TRUE(Session::Await([&] { return unbalance.Count(session) == 1; }));
}

/// Ends the run, and waits until the keys have their labels again.
void Stop(Session& session) {
    session.Press({key::F3});
    EXPECT_TRUE(Session::Await([&] {  // F1 has a label
        for (int x = 10; x < 70; ++x)
            if (session.Pixel(x, 312) != session.Pixel(2, 312)) return true;
        return false;
    }));
}

TEST(Meter, ShowsItsPages) {
    const Device device;
    device.folder.Write("data/rxb.cfg", "[Vesko]\nchannel=200\nalarms=0\nacc multiplier=-1\n");
    Session session(device, [] { device::timeScale = 0.2; });
    const auto shows = [&session](const Color& color, bool is = true) {
        constexpr int most = 100;  // the sign of a run is red, too
        return Session::Await([&] { return (Count(session, color) > most) == is; });
    };
    Begin(session, 0);
    EXPECT_TRUE(shows(color::err)) << "the velocity is too high";
    const Color& cold = color::barsTemperature[0];
    session.Press({key::Left});
    EXPECT_TRUE(shows(cold));
    for (const bool isCurve : {false, true, true, false, false}) {
        session.Press({key::Right});
        EXPECT_TRUE(shows(cold, false));
        EXPECT_TRUE(shows(color::graphSignal, isCurve));
    }
    session.Press({key::Right, key::Right, key::Down});
    EXPECT_TRUE(shows(color::err)) << "again the first page, of the second channel";
    Stop(session);

    // Another standard, which needs no speed.
    session.ChooseFromMenu(menu::VeskoSettings);
    session.Press({key::Down, key::Down, key::Down, key::Enter, key::Down, key::Enter, key::F3, key::F3});
    EXPECT_TRUE(shows(color::err, false));
    EXPECT_TRUE(shows(color::err));
    Stop(session);

    // What all channels have measured can be looked at, also after a look into the settings.
    session.ChooseFromMenu(menu::VeskoSettings);
    session.Press({key::F3, key::Down});
    EXPECT_TRUE(session.IsReady() && shows(color::err));
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("Modul meter"));
    const std::string log = device.Log();
    EXPECT_NE(log.find("Speed Detection: starting"), log.npos);
    EXPECT_EQ(log.find("Speed Detection: starting"), log.rfind("Speed Detection: starting"));
    const std::string settings = device.folder.Read("data/rxb.cfg");
    const std::string section = settings.substr(settings.find("[Vesko]"), 100);
    EXPECT_NE(section.find("channel=2\n"), section.npos) << section;
    EXPECT_NE(section.find("alarms=1\n"), section.npos) << section;
    EXPECT_NE(section.find("acc multiplier=1\n"), section.npos) << section;
}

TEST(Meter, TellsThatTheBoardIsGone) {
    const Device device;
    Session session(device, [] {
        device::timeScale = 0.2;
        std::thread([] {
            while (!engine::Engine::getInstance() || engine::Engine::waiting)
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
            GetBoard().Plug(false);
        }).detach();
    });
    Begin(session, 0);
    EXPECT_TRUE(session.Logs("shown: Measurement error; " + text::Messages.BoardStopped));
}

// --- Limits ---

TEST(Meter, JudgesByTheStandard) {
    using enum screen::Condition;
    constexpr double unknown = DBL_MAX;
    const struct {
        Alarms alarms;
        Judged kind;
        double speed;
        float value;
        screen::Condition condition;
    } cases[] = {
        {Alarms::R13, Judged::Velocity, unknown, 4.4f, Ok},
        {Alarms::R13, Judged::Velocity, unknown, 4.5f, Warning},
        {Alarms::R13, Judged::Velocity, unknown, 7.1f, Danger},
        {Alarms::F13, Judged::Velocity, unknown, 7.1f, Warning},
        {Alarms::R24, Judged::Velocity, unknown, 2.8f, Warning},
        {Alarms::F24, Judged::Velocity, unknown, 7.0f, Warning},
        {Alarms::F13, Judged::Acceleration, 25, 99, Unknown},
        {Alarms::F13, Judged::Not, 25, 99, Unknown},
        {Alarms::None, Judged::Velocity, 25, 99, Unknown},
        {Alarms::Maker, Judged::Velocity, unknown, 99, Unknown},
        {Alarms::R13, Judged::Velocity, unknown, FLT_MAX, Unknown},
        // The limits at 3000 1/min are 2.5 mm/s, here multiplied by two, and 0.68 g.
        {Alarms::Maker, Judged::Velocity, 50, 4.9f, Ok},
        {Alarms::Maker, Judged::Velocity, 50, 5, Warning},
        {Alarms::Maker, Judged::Velocity, 50, 10, Danger},
        {Alarms::Maker, Judged::Acceleration, 50, 0.67f, Ok},
        {Alarms::Maker, Judged::Acceleration, 50, 0.69f, Warning},
        // A velocity begins at 10 Hz, so at a lower speed, or at none, a small one proves nothing.
        {Alarms::R13, Judged::Velocity, 5, 4.4f, Unknown},
        {Alarms::R13, Judged::Velocity, 5, 4.5f, Warning},
        {Alarms::R13, Judged::Velocity, 0, 0.1f, Unknown},
        {Alarms::Maker, Judged::Velocity, 5, 0.1f, Unknown},
        {Alarms::Maker, Judged::Velocity, 5, 99, Danger},
        {Alarms::Maker, Judged::Acceleration, 5, 0.1f, Ok},
        {Alarms::Maker, Judged::Acceleration, 0, 99, Unknown},
    };
    engine::Meas meas(kovra::DataCellTypeParam::def);
    meas.m_sampleSignals.at(0).signal.SetLen(1);
    for (const auto& [alarms, kind, speed, value, condition] : cases) {
        const kovra::VeskoParam settings = {.vesko_alarms = alarms, .vesko_velLimitCoef = 2};
        meas.m_sampleSignals.at(0).signal.Element(0) = value;
        meas.m_status = engine::Meas::Done;
        EXPECT_EQ(screen::Judge(meas, kind, settings, speed), condition) << &value - &cases[0].value;
        meas.m_head.status = kovra::DataHead::ICP_ERROR[0];
        EXPECT_EQ(screen::Judge(meas, kind, settings, speed), Unknown);
        meas.m_head.status = 0;
        meas.m_status = engine::Meas::Settling;
        EXPECT_EQ(screen::Judge(meas, kind, settings, speed), Unknown);
    }
}

TEST(Meter, CallsNoMachineSoundByHalf) {
    using enum screen::Condition;
    constexpr float missing = FLT_MAX;
    const struct {
        Alarms alarms;
        double speed;
        float velocity, acceleration;
        screen::Condition condition;
    } cases[] = {
        {Alarms::Maker, 50, 1, 0.1f, Ok},
        {Alarms::Maker, 50, 1, missing, Unknown},
        {Alarms::Maker, 50, missing, 0.1f, Unknown},
        {Alarms::Maker, 50, 99, missing, Danger},
        {Alarms::Maker, 50, missing, 99, Danger},
        {Alarms::Maker, 5, 0.1f, 0.1f, Unknown},
        {Alarms::Maker, 5, 0.1f, 99, Danger},
        {Alarms::R13, DBL_MAX, 1, missing, Ok},
        {Alarms::R13, 0, 1, missing, Unknown},
        {Alarms::None, 50, 1, 0.1f, Unknown},
    };
    engine::Meas meases[] = {engine::Meas(kovra::DataCellTypeParam::def),
                             engine::Meas(kovra::DataCellTypeParam::def)};
    auto& [velocity, acceleration] = meases;
    for (engine::Meas& meas : meases) {
        meas.m_sampleSignals.at(0).signal.SetLen(1);
        meas.m_status = engine::Meas::Done;
    }
    for (const auto& c : cases) {
        velocity.m_sampleSignals.at(0).signal.Element(0) = c.velocity;
        acceleration.m_sampleSignals.at(0).signal.Element(0) = c.acceleration;
        EXPECT_EQ(screen::Judge(velocity, acceleration, {.vesko_alarms = c.alarms}, c.speed), c.condition)
            << &c - cases;
    }
}

}  // namespace
