#include <array>
#include <cfloat>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>

#include "base/config.h"
#include "gui/keys.h"
#include "kovra/project/projectbalancer.h"
#include "screen/session.h"
#include "screen/stroboscope.h"
#include "screen/ultrasound.h"
#include "screen/vesko.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;

TEST(Settings, TellWhenTheNextStartWillNotHaveThem) {
    const Device device;
    const std::string jobs = device.folder.Path("disk/rxb/balancer");
    std::filesystem::create_directories(jobs);
    ASSERT_EQ(kovra::ProjectBalancer::New(jobs, "Fan", kovra::BalancerHead::def), kovra::Ret::NoError);
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    const std::string inTheWay = device.folder.Path("data/rxb.cfg.tmp");  // where the new file is written
    std::filesystem::create_directory(inTheWay);
    const auto save = [&session] {
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("shown: Error while writing settings"));
        Answer(session, Session::error, key::F3);
    };
    const auto expectError = [&](int item) {
        SCOPED_TRACE(item);
        session.Choose(item);
        save();
    };
    for (const int item : {menu::Global, menu::Trigger}) {
        session.Press({key::F2});
        expectError(item);
    }
    session.ChooseFromMenu(menu::Sensors);
    for (const int item :
         {menu::SensorAc, menu::SensorAllAc, menu::SensorDc, menu::SensorAllDc, menu::SensorTacho})
        expectError(item);
    session.Choose(menu::SensorSettling);
    session.Press({key::Right});  // types a 6
    save();

    // Now the file can be written, also by a dialog that changes nothing.
    std::filesystem::remove(inTheWay);
    session.Choose(menu::SensorSettling);
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("menu:"));
    EXPECT_NE(device.folder.Read("data/rxb.cfg").find("settling prolongation=6\n"), std::string::npos);
    std::filesystem::create_directory(inTheWay);
    session.Press({key::F1});

    // A new job opens with its settings, whose units the next job begins with.
    session.Press({key::Down, key::Right, key::Right, key::Enter, key::Enter});
    save();
    session.Press({key::F1, key::F1, key::Left, key::Left, key::Up});

    session.Press({key::Right, key::Enter, key::F2});
    expectError(menu::VeskoSettings);
    session.Press({key::F1});

    // The stroboscope and the ultrasound write their settings when they are left, and tell of no failure.
    session.Press({key::Right, key::Enter});
    session.ChooseFromMenu(menu::StroboSettings);
    session.Press({key::F3, key::F1});
    session.Press(std::vector<uint16_t>(6, key::Right));
    session.Press({key::Enter});
    Answer(session, Session::question, key::F3);  // the message about its sensor
    session.ChooseFromMenu(menu::UltrasoundSettings);
    session.Press({key::F3, key::F1});
    EXPECT_TRUE(session.Logs("Modul ultrasound"));
    const size_t vesko = device.Log().rfind("Modul vesko");
    ASSERT_NE(vesko, std::string::npos);
    EXPECT_EQ(device.Log().find("shown:", vesko), std::string::npos);
}

TEST(Settings, GoToTheSensorsThatAreMeant) {
    const Device device;
    device.folder.Write("data/rxb.cfg", "[AC2]\nangle=45\n[DC2]\nangle=90\n");
    Session session(device);
    session.ChooseFromMenu(menu::Sensors);
    const struct {
        int item;
        std::vector<uint16_t> keys;
    } changes[] = {
        {menu::SensorAc + 1, {key::Down, key::Enter, key::Up, key::Enter, key::F3}},  // 10 mV/g
        {menu::SensorAllAc, {key::Enter, key::Down, key::Enter, key::F3}},            // without supply
        {menu::SensorDc + 1, {key::Enter, key::Down, key::Enter, key::F3}},           // 10 mV/mV
        {menu::SensorAllDc,                                                           // an offset of 5 mV
         {key::Down, key::Enter, key::Down, key::Enter, KEY_5, key::F3, key::F3}},
    };
    for (const auto& [item, keys] : changes) {
        session.Choose(item);
        session.Press(keys);
    }
    ASSERT_TRUE(session.Logs("menu:"));

    base::Config config;
    ASSERT_TRUE(config.Read(device.folder.Path("data/rxb.cfg")));
    using Values = std::array<float, 3>;
    const auto get = [&config](const std::string& kind, const char* key) {
        Values values = {};
        for (int i = 0; i < 3; ++i)
            config.GetFloat(kind + std::to_string(i + 1), key, values[i]);
        return values;
    };
    EXPECT_EQ(get("AC", "angle"), (Values{FLT_MAX, 45, FLT_MAX}));
    EXPECT_EQ(get("DC", "angle"), (Values{FLT_MAX, 90, FLT_MAX}));
    EXPECT_EQ(get("AC", "sensitivity"), (Values{100, 10, 100}));
    EXPECT_EQ(get("AC", "icp"), (Values{0, 0, 0}));
    EXPECT_EQ(get("DC", "sensitivity"), (Values{1, 10, 1}));
    EXPECT_EQ(get("DC", "offset"), (Values{5, 5, 5}));
}

}  // namespace
