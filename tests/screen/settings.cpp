#include <gtest/gtest.h>

#include "gui/keys.h"
#include "screen/session.h"
#include "screen/stroboscope.h"
#include "screen/ultrasound.h"
#include "screen/vesko.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;

TEST(Settings, TellWhenTheNextStartWillNotHaveThem) {
    const Device device;
    Session session(device);
    ASSERT_TRUE(session.Logs("Process hidden icons"));
    // Where the new file would be written.
    std::filesystem::create_directory(device.folder.Path("data/rxb.cfg.tmp"));
    const auto expectError = [&session](int item) {
        session.Choose(item);
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("shown: Error while writing settings")) << item;
        Answer(session, Session::error, key::F3);
    };
    for (const int item : {menu::Global, menu::Trigger}) {
        session.Press({key::F2});
        expectError(item);
    }
    session.Press({key::F2});
    session.Choose(menu::Sensors);
    for (const int item : {menu::SensorAc, menu::SensorAllAc, menu::SensorDc, menu::SensorAllDc,
                           menu::SensorTacho, menu::SensorSettling})
        expectError(item);
    ASSERT_TRUE(session.Logs("menu:"));  // once more
    session.Press({key::F1});

    for (const int item : {menu::VeskoSettings, menu::StroboSettings, menu::UltrasoundSettings}) {
        const bool isLast = item == menu::UltrasoundSettings;
        session.Press(std::vector<uint16_t>(isLast ? 6 : 1, key::Right));
        session.Press({key::Enter});
        if (isLast) Answer(session, Session::question, key::F3);  // tells of its sensor
        session.Press({key::F2});
        expectError(item);
        session.Press({key::F1});
    }
}

}  // namespace
