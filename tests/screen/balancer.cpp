#include <gtest/gtest.h>
#include <numbers>

#include "base/paths.h"
#include "device/simboard.h"
#include "dialog/user.h"
#include "engine/engine.h"
#include "events/events.h"
#include "graphic/fonts.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/stage.h"
#include "kovra/project/balancing.h"
#include "screen/balancer2.h"
#include "screen/balresult.h"
#include "screen/fan.h"
#include "screen/project.h"
#include "screen/session.h"
#include "text/strings.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;
using kovra::ProjectBalancer;

/// A board that fails when the test says so.
class Board : public device::SimBoard {
public:
    explicit Board(const Fan& fan) : m_fan(fan) { Play(std::make_unique<Running>(fan)); }

    int read(uint8_t* bytes, int count) override {
        Settings settings = Get();
        if (settings.openIcp[0] != m_fan.sensorBroken || m_fan.batteryEmpty) {
            settings.openIcp[0] = m_fan.sensorBroken;
            if (m_fan.batteryEmpty) settings.battery = 5;
            Set(settings);
        }
        return m_fan.unplugged ? -1 : SimBoard::read(bytes, count);
    }

private:
    const Fan& m_fan;
};

/// A kind of job, and the keys that make it in the settings with which a new job begins.
struct Arrangement {
    const char* name;
    Keys settings;
    const char* trialPlace = "60";  // degrees, or a component
    bool keepTemporarily = false;
    const char* instrument = "";  // the instrument's configuration file
};

Keys Rows(int count) {
    return Keys(count, key::Down);
}
Keys Choice(int down) {
    Keys keys(std::abs(down), down > 0 ? key::Down : key::Up);
    keys.insert(keys.begin(), key::Enter);
    keys.push_back(key::Enter);
    return keys;
}

const Keys twoPlanes = Choice(1);
const Arrangement arrangements[] = {
    {"AsItComes", {}},
    {"BetweenBearings", Rows(1) + Choice(-2) + Rows(2) + Choice(-2)},
    {"OverhungTrialKept", Rows(1) + Choice(-1) + Rows(2) + Choice(-1) + Rows(2) + Choice(1)},
    {"DrilledOnline", Rows(5) + Choice(1) + Rows(2) + Choice(-1)},
    {"SevenBlades", Rows(6) + Choice(1) + Typing("7"), "4"},
    {"AgainstRotationInPeaks", {}, "90", false, "[Global]\nangles counting=1\nval type=1\n"},
    {"TwoPlanesOneSensor", twoPlanes},
    {"TwoPlanes", twoPlanes + Rows(3) + Choice(1)},
    {"TwoPlanesTrialStaysForAWhile", twoPlanes + Rows(3) + Choice(1), "180", true},
    {"TwoPlanesTrialsKept", twoPlanes + Rows(3) + Choice(1) + Rows(1) + Choice(1) + Rows(1) + Choice(1),
     "150"},
};

/// A correction as its page draws it. Degrees count clockwise from the top.
struct Sight {
    double weight;
    int turns;  // above 0: clockwise, below 0: the other way, 0: the page doesn't say
};

/// Measures the place of the rotor on the page of a correction, which needs a display but no program.
int MeasureRotor(int (*measure)(const graphic::Region& region)) {
    return WithDisplay([&] {
        gui::desktop::init();
        gui::desktop::UseStatus2(true);
        return measure(screen::GetResultRegion(gui::desktop::Client()));
    });
}

Sight LookAtRotor(const Session& session) {
    static const int height = MeasureRotor([](const auto&) { return graphic::fonts::getheight(0); });
    static const int outer = MeasureRotor([](const auto& region) { return region.Height() / 2; });
    static const int y = MeasureRotor([](const auto& region) { return region.y1 + region.Height() / 2; });
    constexpr int x = 120;
    const auto isDrawn = [&](int dx, int dy) { return session.Pixel(x + dx, y + dy) != session.Pixel(x, y); };

    graphic::Region weight = {outer, outer, -outer, -outer};
    for (int dy = -outer; dy <= outer; ++dy) {
        for (int dx = -outer; dx <= outer; ++dx) {
            const double radius = std::hypot(dx, dy);
            if (radius < height || radius > outer - 2 * height - 2 || !isDrawn(dx, dy)) continue;
            weight = {std::min(weight.x1, dx), std::min(weight.y1, dy), std::max(weight.x2, dx),
                      std::max(weight.y2, dy)};
        }
    }

    // The arrow runs along the bottom. Its head is at the end that is drawn more broadly.
    constexpr double neck = 0.258;  // rad from the bottom to the broad end of the head, whose tip is at 17°
    const auto countDrawn = [&](int side) {
        int count = 0;
        const double radius = outer - height / 2.;
        for (int i = -4; i <= 4; ++i)
            count += isDrawn(std::lround(side * (radius + i) * std::sin(neck)),
                             std::lround((radius + i) * std::cos(neck)));
        return count;
    };
    const double degrees = std::atan2(weight.x1 + weight.x2, -weight.y1 - weight.y2) * 180 / std::numbers::pi;
    return {degrees, countDrawn(-1) - countDrawn(1)};
}

class Fans : public testing::Test {
protected:
    /// Puts a job on the disk.
    void Prepare(const char* name, const kovra::BalancerHead& head,
                 const std::function<void(kovra::Job&)>& fill) const {
        std::filesystem::create_directories(jobs);
        ASSERT_EQ(ProjectBalancer::New(jobs, name, head), kovra::Ret::NoError);
        kovra::Job made(head);
        ASSERT_EQ(made.Open(jobs, name), kovra::Ret::NoError);
        made.AddRun();
        fill(made);
        ASSERT_EQ(made.Save(), kovra::Ret::NoError);
    }

    /// Waits until the saved job is as it should be.
    bool Job(const std::function<bool(const ProjectBalancer&)>& test) {
        return Session::Await(
            [&] { return job.Open(jobs, "Balancer01") == kovra::Ret::NoError && test(job); });
    }

    /// Measures a run. A single sensor goes from point to point, and the next run begins where it is then.
    bool Measure(Session& session, int run) {
        const int planes = job.GetHead().GetPlanesCnt();
        const bool oneByOne = job.GetActivePlanesCnt() < planes;
        const bool online = job.GetHead().stopMode == kovra::BalancerStopMode::OnlineMeter;
        for (int i = 0; i < (oneByOne ? planes : 1); ++i) {
            fan->sensorMoved ^= i == 1;
            session.Press({key::F3});
            if (online) {
                std::this_thread::sleep_for(std::chrono::seconds(4));
                session.Press({key::F3});
            }
            if (!Job([&](const auto& job) {
                    return job.IsDefinedDataPlane(run, oneByOne ? fan->sensorMoved : planes - 1);
                }))
                return false;
        }
        return job.IsRunCompleted(run);
    }

    void Mount(int plane, double grams, double degrees) {
        const double angle = degrees * std::numbers::pi / 180;
        fan->unbalance[plane] +=
            0.02 * grams * std::polar(1., job.GetHead().againstRotation ? -angle : angle);
    }

    /// Puts a correction weight at its components, or where the picture shows it. The fan's angles count the
    /// way it turns.
    void MountCorrection(const Session& session, int run, int plane) {
        using Result = ProjectBalancer::Result;
        Result result;
        ASSERT_TRUE(job.GetResult(run, plane, result));
        if (result.kind == Result::Blades) {
            const double step = 360. / job.GetHead().GetBlades(plane);
            Mount(plane, result.firstMass, (result.firstBlade - 1) * step);
            Mount(plane, result.secondMass, (result.secondBlade - 1) * step);
        } else {
            Sight sight;
            ASSERT_TRUE(Session::Await([&] {
                sight = LookAtRotor(session);
                return sight.turns != 0 && std::abs(std::abs(sight.weight) - std::abs(result.angle)) < 3;
            })) << sight.weight
                << " in place of " << result.angle;
            const auto rotation = job.GetResultRotation(plane);
            const bool isKnown = rotation != kovra::BalancerRotation::Undefined;
            EXPECT_TRUE(!isKnown || (sight.turns > 0) == (rotation == kovra::BalancerRotation::Cw));
            const double place = std::copysign(result.angle, sight.weight);  // the number is more exact
            const double angle = (sight.turns > 0 ? 1 : -1) * place * std::numbers::pi / 180;
            fan->unbalance[plane] += std::polar(0.02, angle) * result.mass;
        }
    }

    Device device;
    const std::string jobs = device.folder.Path("disk/rxb/balancer");
    ProjectBalancer job;
    const Shared<Fan> fan;
};

class Balancing : public Fans, public testing::WithParamInterface<Arrangement> {};

// The user does what the screen says, and presses keys.
TEST_P(Balancing, LeavesLittleVibration) {
    const Arrangement& arrangement = GetParam();
    device.folder.Write("data/rxb.cfg", arrangement.instrument);
    Session session(device, [&] { Turn(*fan); });
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter});
    session.ChooseFromMenu(menu::NewProject);
    session.Press({key::F3, key::F3});
    session.Press(arrangement.settings);
    session.Press({key::F3});
    ASSERT_TRUE(Job([](const auto& job) { return job.GetRuns() == 1; }));
    const int planes = job.GetHead().GetPlanesCnt();

    ASSERT_TRUE(Measure(session, 0));
    session.Press({key::Right});
    double mass, angle;
    for (int plane = 0; plane < planes; ++plane) {
        session.Press(Keys{key::F3, key::Enter} + Typing("15") + Rows(1) + Keys{key::Enter} +
                      Typing(arrangement.trialPlace) + Keys{key::F3});
        ASSERT_TRUE(Job([&](const auto& job) { return job.IsDefinedTrialByPlane(plane); }));
        job.GetTrial(plane, mass, angle);
        Mount(plane, mass, angle);
        ASSERT_TRUE(Measure(session, plane + 1));

        // Who comes back later is still told what becomes of the last weight.
        const bool last = plane + 1 == planes;
        if (last) session.Press(Keys{key::F1, key::Enter} + Keys(planes + 1, key::Right));
        fan->sensorMoved = false;  // back to point A
        Answer(session, Session::question, arrangement.keepTemporarily ? key::F1 : key::F3);
        if (!last) session.Press({key::Right});
        for (int mounted = 0; mounted <= plane; ++mounted) {
            const bool stays = job.KeepTrialFinally(mounted) || (arrangement.keepTemporarily && !last);
            const bool isStillOn = mounted == plane || (arrangement.keepTemporarily && mounted == 0);
            if (isStillOn && !stays && job.GetTrial(mounted, mass, angle)) Mount(mounted, -mass, angle);
        }
    }
    for (int plane = 0; plane < planes; ++plane) {
        MountCorrection(session, planes, plane);
        session.Press({key::Right});
    }
    ASSERT_TRUE(Measure(session, planes + 1));
    for (int point = 0; point < planes; ++point) {
        double before, effect;
        ASSERT_TRUE(job.GetEffect(planes + 1, point, before, effect));
        EXPECT_NEAR(before, point == 0 ? 15.4 : 7.4, 0.2);  // mm/s RMS
        EXPECT_GT(effect, 95) << "point " << point;
    }
    EXPECT_EQ(device.Log().find("{3}"), std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(Every, Balancing, testing::ValuesIn(arrangements),
                         [](const auto& info) { return std::string(info.param.name); });

// --- Runs that come to nothing ---

double GetAmplitude(const ProjectBalancer& job, int run) {
    double amplitude, phase, speed;
    job.GetAps(run, 0, amplitude, phase, speed);
    return amplitude;
}

// Without new values the old ones stay. The later runs are gone: their weights have come off.
TEST_F(Fans, KeepTheirOldValuesUntilThereAreNewOnes) {
    using enum kovra::BalancerStopMode;
    const struct {
        const char* name;
        kovra::BalancerStopMode mode = Single;
        bool Fan::*problem = nullptr;  // none: the user stops
        const char* shown = "";
    } cases[] = {
        {"stopped", Single},
        {"sensor", Single, &Fan::sensorBroken, "Error; ICP Error"},
        {"sensor at the online meter", OnlineMeter, &Fan::sensorBroken, "Error; ICP Error"},
        {"switched off", Single, &Fan::switchedOff, "Error; Unstable speed"},
        {"board", Single, &Fan::unplugged, "Measurement error; "},
        {"battery", Single, &Fan::batteryEmpty},
    };
    device.folder.Write("data/battery/table.btr", "6;0\n8;100\n");
    for (const auto& [name, mode, problem, shown] : cases) {
        SCOPED_TRACE(name);
        std::filesystem::remove_all(jobs);
        kovra::BalancerHead head = kovra::MakeHead(1);
        head.stopMode = mode;
        head.averages = 100;
        Prepare("Balancer01", head, [](kovra::Job& job) {
            job.Measure(0, 0, 10);
            job.SetTrial(0, 10, 0);
            job.Measure(1, 0, {10, 10});
            job.Measure(2, 0, 1);
        });
        ProjectBalancer old;
        ASSERT_EQ(old.Open(jobs, "Balancer01"), kovra::Ret::NoError);
        *fan = {};
        Session session(device, [&] {
            device::timeScale = 0.2;
            static Board board(*fan);
            device::bridge = &board;
        });
        ASSERT_TRUE(session.HasStarted());
        session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter, key::Right});
        for (const bool again : {false, true}) {
            session.Press({key::F3});
            if (!again) Answer(session, Session::question, key::Enter);  // about the next runs
            ASSERT_TRUE(session.Logs("Engine: chain started"));
            EXPECT_TRUE(Job([&](const auto& job) {
                return !job.HasRunData(2) && job.IsRunCompleted(1) &&
                       *job.GetData(1, 0) == *old.GetData(1, 0);
            }));
            if (mode == OnlineMeter)
                std::this_thread::sleep_for(std::chrono::seconds(4));  // until there are values
            if (problem) (*fan).*problem = true;
            if (problem == &Fan::batteryEmpty) break;
            if (problem)
                Answer(session, Session::error, key::F3);
            else
                session.Press({key::F3});
            ASSERT_TRUE(session.Logs(problem ? shown : "Engine: closed"));
            ASSERT_TRUE(session.IsReady());
            session.Press({key::Left, key::Right, key::Right});
            Answer(session, Session::question, key::F3);  // the trial weight comes off, each time
            session.Press({key::Left});
            *fan = {};
            if (problem == &Fan::unplugged) break;
        }
        EXPECT_TRUE(problem != &Fan::batteryEmpty || session.End() == 0);
        EXPECT_TRUE(Job([&](const auto& job) { return *job.GetData(1, 0) == *old.GetData(1, 0); }));
    }
}

TEST_F(Fans, NeedNoPhaseOnceTheyHardlyVibrate) {
    kovra::BalancerHead head = kovra::MakeHead(1);
    head.averages = 3;
    head.radius1 = 100;
    Prepare("Balancer01", head, [](kovra::Job& job) {
        job.Measure(0, 0, 15);
        job.SetTrial(0, 10, 0);
        job.Measure(1, 0, {15, 10});
    });
    fan->unbalance = {};
    Session session(device, [&] { Turn(*fan); });
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter});
    session.Press(Keys(3, key::Right));
    Answer(session, Session::question, key::F3);  // the trial weight comes off
    session.Press({key::Right, key::F3});
    ASSERT_TRUE(Job([](const auto& job) { return job.IsRunCompleted(2); }));
    EXPECT_TRUE(job.GetData(2, 0)->IsStill());
    session.IsReady();

    // Typed values may lack the phase, too.
    session.ChooseFromMenu(menu::EnterValues);
    session.Press(Rows(1) + Keys{key::Enter} + Typing("1520") + Keys{key::F3});
    session.IsReady();
    EXPECT_TRUE(Job([](const auto& job) { return job.GetData(2, 0)->entered && job.IsRunCompleted(2); }));
    EXPECT_EQ(device.Log().find("shown: Error"), std::string::npos);
}

// --- What the user types and changes ---

/// The keys that choose the item below so many others in the menu.
Keys MenuItem(int row) {
    return Keys{key::F2} + Rows(row) + Keys{key::Enter};
}

/// The keys that type these numbers. The dialog leads from each missing one to the next.
Keys Typed(const std::vector<std::string>& numbers) {
    Keys keys;
    for (const std::string& digits : numbers)
        keys = keys + Keys{key::Enter} + Typing(digits);
    return keys;
}

using Result = ProjectBalancer::Result;

Result GetResult(const ProjectBalancer& job) {
    Result result;
    job.GetResult(1, 0, result);
    return result;
}

// Each case begins with a job of so many measured runs, in one plane unless it is prepared otherwise. A
// message box throws away what was typed before it closes, so `then` answers the last one.
TEST(Balancer2, SavesWhatTheUserChanges) {
    constexpr uint16_t yes = key::F3, no = key::F1;
    const Keys trial = {key::Right};
    const Keys correction = {key::Right, key::Right};
    const auto plain = [](kovra::BalancerHead&) {};
    const auto twoPlanes = [](kovra::BalancerHead& head) { head = kovra::MakeHead(2); };
    using Job = const ProjectBalancer&;
    const struct {
        const char* name;
        void (*prepare)(kovra::BalancerHead&);
        int runs;
        Keys keys;
        bool (*test)(Job);
        Keys then = {};  // answers the box that comes up at last, if there is one
    } cases[] = {
        {"nothing", plain, 3, {}, [](Job job) { return job.GetRuns() == 4; }},
        {"values", plain, 1, MenuItem(3) + Keys{key::Enter} + Typing("20") + Keys{key::F3},
         [](Job job) { return GetAmplitude(job, 0) == 20 && job.GetData(0, 0)->entered; }},
        {"values, but not the next runs", plain, 3,
         MenuItem(3) + Keys{key::Enter} + Typing("20") + Keys{key::F3, no},
         [](Job job) { return GetAmplitude(job, 0) == 10 && job.GetRuns() == 4; }},
        {"measuring that cannot start",
         [](auto& head) { head.resolutionIndex = 40; },
         3,
         {key::F3, yes},
         [](Job job) { return job.GetRuns() == 4; },
         {yes}},
        {"angles counted otherwise",
         [](auto& head) { head.againstRotation = true; },
         1,
         {key::F3},
         [](Job job) { return GetAmplitude(job, 0) == 10; },
         {yes}},
        {"trial weight", plain, 1, trial + MenuItem(3) + Keys{key::Enter} + Typing("7") + Keys{key::F3},
         [](Job job) {
             double mass, angle;
             return job.GetTrial(0, mass, angle) && std::abs(mass - 7) < 1e-9;
         }},
        {"factors", plain, 1,
         trial + MenuItem(5) + Keys{key::Enter} + Typing("500") + Keys{key::Enter} + Typing("90") +
             Keys{key::F3},
         [](Job job) { return job.AllPlanesDefinedByDf(1) && std::abs(GetResult(job).mass - 20) < 1e-6; }},
        {"trial weight, but not without a mass", plain, 1,
         trial + MenuItem(3) + Typed({"0"}) + Keys{key::F3} + Typed({"7"}) + Keys{key::F3},
         [](Job job) { return job.IsDefinedTrialByPlane(0); }},
        {"factors as they are shown", plain, 3,
         trial + MenuItem(5) + Keys{key::Enter} + Typing("999") + Keys{key::F3},
         [](Job job) { return job.GetRuns() == 4 && job.IsDefinedDataRun(1); }},
        {"factors in place of a measured run",
         plain,
         2,
         trial + MenuItem(5) + Keys{key::Enter} + Typing("500") + Keys{key::F3},
         [](Job job) { return job.AllPlanesDefinedByDf(1) && !job.IsDefinedTrialByPlane(0); },
         {yes}},
        {"factors, but not the next runs", plain, 3,
         trial + MenuItem(5) + Keys{key::Enter} + Typing("500") + Keys{key::F3, no},
         [](Job job) { return job.GetRuns() == 4 && job.IsDefinedTrialByPlane(0); }},
        {"factors of two planes", twoPlanes, 1,
         trial + MenuItem(5) + Typed({"1000", "10", "200", "20"}) + Keys{key::F3} + trial + MenuItem(5) +
             Typed({"300", "30", "1500", "40"}) + Keys{key::F3},
         [](Job job) {
             const auto is = [&](int trial, int point, double amplitude, double phase) {
                 double a, p;
                 job.GetDynamicFactor_mm_per_sec_per_kg(trial, point, a, p);
                 return a == amplitude && p == phase;
             };
             return is(0, 0, 1000, 10) && is(0, 1, 200, 20) && is(1, 0, 300, 30) && is(1, 1, 1500, 40);
         }},
        {"values, but not with a weak trial weight",
         plain,
         1,
         trial + MenuItem(3) + Typed({"7"}) + Keys{key::F3} + MenuItem(4) + Typed({"11", "0", "1500"}) +
             Keys{key::F3},
         [](Job job) { return GetAmplitude(job, 1) == 11 && !job.IsRunCompleted(1); },
         {no}},
        {"split weight", plain, 3, correction + MenuItem(3) + Typing("90") + Typing("180"),
         [](Job job) {
             const Result result = GetResult(job);
             return result.kind == Result::Angles && result.firstAngle == 90 && result.secondAngle == 180;
         }},
        {"components", [](auto& head) { head.blades1 = 7; }, 3,
         correction + MenuItem(3) + Typing("8") + Typing("7") + Typing("0") + Typing("2"),
         [](Job job) {
             const Result result = GetResult(job);
             return result.kind == Result::Blades && result.firstBlade == 7 && result.secondBlade == 2;
         }},
        {"one weight again", plain, 3, correction + MenuItem(3) + Typing("90") + Typing("180") + MenuItem(3),
         [](Job job) { return GetResult(job).kind == Result::Mass; }},
        {"the nearest components again", [](auto& head) { head.blades1 = 7; }, 3,
         correction + MenuItem(3) + Typing("7") + Typing("2") + MenuItem(3),
         [](Job job) { return !job.IsResultBladesDefined(1, 0); }},
        {"sensor at point B", twoPlanes, 1, MenuItem(0) + Rows(3) + Choice(1) + Keys{key::F3},
         [](Job job) { return job.GetPlaneChannel(0) == 0 && job.GetPlaneChannel(1) == 2; }},
        {"units", plain, 1, MenuItem(1) + Rows(2) + Choice(1) + Keys{key::F3},
         [](Job job) { return job.GetHead().speedUnit == kovra::Unit::herz; }},
        {"rotor", plain, 1, MenuItem(2) + Rows(3) + Choice(1) + Keys{key::F3},
         [](Job job) { return job.GetHead().qualityGrade == 0.4; }},
        {"trial weight kept", plain, 3, MenuItem(0) + Rows(4) + Choice(1) + Keys{key::F3, yes},
         [](Job job) { return job.KeepTrialFinally(0) && !job.HasRunData(2) && job.IsRunCompleted(1); }},
        {"two planes", plain, 3, MenuItem(0) + Choice(1) + Keys{key::F3, key::Enter},
         [](Job job) { return job.GetRuns() == 1 && !job.HasData() && job.GetHead().GetPlanesCnt() == 2; }},
        {"two planes, but not without the runs", plain, 3, MenuItem(0) + Choice(1) + Keys{key::F3, no},
         [](Job job) { return job.GetRuns() == 4; }},
    };
    for (const auto& [name, prepare, runs, keys, test, then] : cases) {
        const TempFolder folder;
        kovra::BalancerHead head = kovra::MakeHead(1);
        prepare(head);
        ASSERT_EQ(ProjectBalancer::New(folder.Path(), "job", head), kovra::Ret::NoError);
        kovra::Job job(head);
        ASSERT_EQ(job.Open(folder.Path(), "job"), kovra::Ret::NoError);
        job.AddRun();
        for (int run = 0; run < runs; ++run) {
            if (run == 1) job.SetTrial(0, 10.01, 0);
            for (int point = 0; point < head.GetPlanesCnt(); ++point)
                job.Measure(run, point, std::array<kovra::Complex, 3>{10, {10, 10}, 1}[run]);
        }
        ASSERT_EQ(job.Save(), kovra::Ret::NoError);

        EXPECT_TRUE(WithDisplay([&] {
            gui::desktop::init();
            gui::EarlyKeys::unseen = {};  // the user reads fast
            base::paths::cfgfile = folder.Path("rxb.cfg");
            bool isOpen = false, hasBox = false;
            Stage::Run([&] {
                if (std::exchange(isOpen, true)) {
                    hasBox = dynamic_cast<const gui::Messagebox*>(gui::Window::focused);
                    return Press(then);
                }
                Press(keys);
                Send({{events::SOURCE_USB_PLUG}});  // leads here again
                screen::Balancer2(job).DoModal();
            });
            return test(job) && hasBox != then.empty();
        })) << name;
        ASSERT_EQ(job.Open(folder.Path(), "job"), kovra::Ret::NoError);
        EXPECT_TRUE(test(job)) << name << " (saved)";
    }
}

/// Who presses a key twice means it once: the second press measures, stops and deletes nothing.
TEST_F(Fans, TakeAKeyThatComesTwiceForOne) {
    const auto isAsking = [] {
        return dynamic_cast<const gui::Messagebox*>(gui::Window::focused) != nullptr;
    };
    const auto isAtJob = [] {
        return dynamic_cast<const screen::Balancer2*>(gui::Window::focused) != nullptr;
    };
    const auto isOver = [=, was = false]() mutable {
        const bool is = isAsking() || engine::Engine::getInstance();
        return std::exchange(was, was || is) && !is;
    };
    const auto isAskingTwice = [=, isOff = false]() mutable {
        if (isAsking() && !std::exchange(isOff, true)) events::signalPowerOffReq();
        return isAsking();
    };
    const Keys list = {key::Down, key::Right, key::Right, key::Enter};
    const Keys opened = list + Keys{key::Enter};
    const struct {
        const char* name;
        Keys way;                     // leads to where `code` is pressed
        std::function<bool()> since;  // from then on a key counts once
        const char* run = "";         // what a started run logs before the second press; empty: none starts
        int presses = 2;
        int jobsLeft = 2;
        uint16_t code = key::F3;
        int runs = 1;
    } cases[] = {
        {"a message about the sensor", {key::Left, key::Enter}, isAsking},
        {"a job is deleted, the next one opened", list + MenuItem(3), isAsking, "", 3, 1},
        {"another question below", list + MenuItem(3), isAskingTwice},
        {"all runs are deleted", opened + MenuItem(0) + Choice(1) + Keys{key::F3}, isOver},
        {"the end of a run", opened, isOver, "Engine: closed"},
        {"its begin", opened, isAtJob, "Engine: chain started"},
        {"the next runs", list + Keys{key::F3}, isAtJob, "", 2, 2, key::Enter, 2},
    };
    for (const auto& [name, way, since, run, presses, jobsLeft, code, runs] : cases) {
        SCOPED_TRACE(name);
        std::filesystem::remove_all(jobs);
        for (const char* job : {"Balancer01", "Balancer02"})
            Prepare(job, kovra::MakeHead(1), [&](kovra::Job& made) {
                made.Measure(0, 0, 10);
                if (runs == 1) return;
                made.SetTrial(0, 10, 0);
                made.Measure(1, 0, {10, 10});
            });
        Session session(device, [&] {
            Turn(*fan);
            StretchHalfSecond(since);
        });
        ASSERT_TRUE(session.HasStarted());
        const size_t begin = device.Log().size();
        session.Press(way);
        for (int i = 0; i < presses; ++i) {
            ASSERT_TRUE(session.IsReady());
            session.Press({code});
            ASSERT_TRUE(i > 0 || session.Logs(run));
        }
        ASSERT_TRUE(session.IsReady());
        const bool measures = *run;
        EXPECT_TRUE(!measures || Job([](const auto& job) { return GetAmplitude(job, 0) > 15; }));
        const std::string log = device.Log().substr(begin);
        const size_t start = log.find("Engine: create");
        EXPECT_EQ(start != log.npos, measures);
        EXPECT_EQ(log.rfind("Engine: create"), start);
        EXPECT_TRUE(Session::Await([&] {  // a save keeps a copy for a moment
            return std::distance(std::filesystem::directory_iterator(jobs), {}) == jobsLeft;
        }));
    }
}

// --- What the user is told ---

TEST_F(Fans, AreSpokenOfByPointAndSpeed) {
    Prepare("Balancer01", kovra::MakeHead(2), [](kovra::Job& job) {
        for (int run = 0; run <= 2; ++run) {
            if (run > 0) job.SetTrial(run - 1, 10, 0);
            const double speed = run == 2 ? 1000 : 1500;
            job.Measure(run, 0, run == 1 ? 20 : 10, speed);  // point A doesn't feel the weight in plane 2
            job.Measure(run, 1, 10 + 5 * run, speed);
        }
    });
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter, key::Right, key::Right});
    const std::string speeds = "Unacceptable speed change; Initial Run = 1500 RPM; Trial Run 2 = 1000 RPM; ";
    EXPECT_TRUE(
        session.Logs("shown: Error; Point A: " + speeds +
                     "Point A: The effect of trial weight is low.; ampl vector change = 0%; Point B: " +
                     speeds.substr(0, speeds.size() - 2)));
}

// A job that was cleared leaves its trial weight on the rotor. So the page says to begin without one, also
// where it has a picture of the machine.
TEST_F(Fans, BeginWithoutATrialWeight) {
    kovra::BalancerHead head = kovra::MakeHead(1);
    head.machine = kovra::BalancerMachine::IntermediateRotor1;
    Prepare("Balancer01", head, [](kovra::Job&) {});
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter, key::F1});
    ASSERT_TRUE(session.IsReady());
    int lit = 0;  // between the values and the picture
    for (int y = 92; y < 122; ++y) {
        for (int x = 8; x < 232; ++x)
            lit += session.Pixel(x, y) != session.Pixel(8, 92);
    }
    EXPECT_GT(lit, 500);
    EXPECT_LT(lit, 3000);  // words, and no picture
}

TEST_F(Fans, KeepARunThatCannotBeSaved) {
    Prepare("Balancer01", kovra::MakeHead(1), [](kovra::Job& job) { job.Measure(0, 0, 10); });
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter});
    session.ChooseFromMenu(menu::EnterValues);
    const std::string elsewhere = device.folder.Path("elsewhere");
    std::filesystem::rename(jobs, elsewhere);
    session.Press(Keys{key::Enter} + Typing("20") + Keys{key::F3});
    Answer(session, Session::error, key::F3);

    session.Press({key::F1});
    Answer(session, Session::question, key::F1);  // No, don't leave without saving
    std::filesystem::rename(elsewhere, jobs);
    session.Press({key::F1});
    EXPECT_TRUE(Job([](const auto& job) { return GetAmplitude(job, 0) == 20; }));
}

TEST_F(Fans, AreMeasuredOnAFullDisk) {
    Prepare("Balancer01", kovra::MakeHead(1), [](kovra::Job& job) { job.Measure(0, 0, 10); });
    Session session(device, [&] { Turn(*fan); });
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter});
    session.FillDisk(10);
    session.Press({key::F3});
    Answer(session, Session::error, key::F3);
    session.Press({key::F1});
    Answer(session, Session::question, key::F1);  // No, don't leave without saving
    session.FillDisk(RLIM_INFINITY);
    session.Press({key::F1});
    EXPECT_TRUE(Job([](const auto& job) { return std::abs(GetAmplitude(job, 0) - 15.4) < 0.2; }));
}

// The first trial weight stays on, or has come off before the second one is mounted.
TEST(Advice, NamesTheWeightsThatArentOnThePage) {
    const char* const next =
        "Put the sensor at Point A. If the trial weight isn't mounted yet, stop the machine and mount it. "
        "Let it run again. Then press Start.";
    for (const bool stays : {false, true}) {
        kovra::BalancerHead head = kovra::MakeHead(2);
        head.keepTrialTemporarily = stays;
        kovra::Job job(head);
        for (int run = 0; run < 2; ++run) {
            if (run == 1) job.SetTrial(0, 10, 0);
            for (int point = 0; point < 2; ++point)
                job.Measure(run, point, kovra::Polar(10, run * 40));
        }
        EXPECT_TRUE(screen::GetAdvice(job, 2, 0).starts_with("Put the sensor at Point A. A trial weight"));
        job.SetTrial(1, 10, 0);
        const std::string first =
            stays ? "Keep trial weight in plane 1! " : "Remove trial weight from plane 1! ";
        EXPECT_EQ(screen::GetAdvice(job, 2, 0), first + next);
        job.Measure(2, 0, 20);
        EXPECT_EQ(screen::GetAdvice(job, 2, 1), "Put the sensor at Point B. Then press Start.");
    }
}

TEST(Advice, NamesNoWeightOnceNothingIsLeft) {
    kovra::Job job(1);
    job.Measure(0, 0, 10);
    job.SetTrial(0, 10, 0);
    job.Measure(1, 0, {10, 10});
    EXPECT_TRUE(screen::GetAdvice(job, 2, -1).starts_with("If the correction weight isn't applied yet"));
    job.SetAps(2, 0, {}, false, 0.1, kovra::GetUndefinedValue(), kovra::rpm);
    EXPECT_EQ(screen::GetAdvice(job, 3, -1), "");
    EXPECT_EQ(screen::GetAdvice(job, 3, 0), "Put the sensor at Point A. Then press Start.");
}

}  // namespace
