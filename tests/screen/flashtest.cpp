#include "screen/flashtest.h"

#include <gtest/gtest.h>

#include "base/lg.h"
#include "base/paths.h"
#include "graphic/canvas.h"
#include "gui/keys.h"
#include "gui/stage.h"
#include "screen/connect.h"
#include "screen/session.h"
#include "storage/flashtest.h"
#include "storage/storage.h"

namespace {

TEST(TestFlash, TellsHowItWent) {
    constexpr uint32_t passed = Session::question;
    constexpr uint32_t failed = Session::error;
    const struct {
        uint16_t key;
        bool hasFile;  // the first half of the test has written its file
        uint32_t color;
    } cases[] = {{gui::key::F2, false, passed}, {gui::key::F3, false, failed}, {gui::key::F3, true, passed}};
    const Device device;
    storage::second = 1;
    for (const auto& [key, hasFile, color] : cases) {
        const bool done = WithDisplay([=, key = key, hasFile = hasFile, color = color] {
            const pc::Instrument instrument;
            screen::Connect();
            storage::Mount();
            try {
                if (hasFile) storage::TestFlashWr(0);
            } catch (const std::exception&) {
                // The test always ends with an exception, whose text is its report.
            }
            gui::desktop::init();
            uint32_t shown = 0;
            const auto show = [key] {
                Press({key});
                screen::TestFlash().DoModal();
            };
            Stage::Run(show,
                       [&shown] { shown = graphic::Filter(graphic::canvas::getprimary()).GetColor(8, 159); });
            return shown == color;
        });
        EXPECT_TRUE(done) << key << hasFile;
    }
}

TEST(TestFlash, GoesOnUntilF1) {
    for (const bool isFull : {false, true}) {
        const Device device;
        const auto logs = [&device](const char* text) {
            return device.Log().find(text) != std::string::npos;
        };
        const auto test = [&] {
            const pc::Instrument instrument;
            std::signal(SIGXFSZ, SIG_IGN);
            base::lg::start(base::lg::trace, base::paths::logdir);
            storage::second = 1;
            storage::Mount();
            gui::desktop::init();
            gui::EarlyKeys::unseen = {};
            screen::TestFlash window;
            window.BeginModeless();
            const auto press = [&window](uint16_t key) {
                window.Event({.source = events::SOURCE_KEYBOARD, .code = key, .value = 1});
            };
            press(gui::key::Enter);
            EXPECT_TRUE(Session::Await([&] { return logs("TestFlash::TestLoop 1 1"); }));
            press(gui::key::Enter);  // doesn't begin the test anew
            EXPECT_TRUE(Session::Await([&] { return logs("TestFlash::TestLoop 1 2"); }));
            if (isFull) {
                const rlimit limit{1'000'000, RLIM_INFINITY};
                setrlimit(RLIMIT_FSIZE, &limit);
            } else {
                press(gui::key::F1);
            }

            events::eventsBuf = {{.source = events::SOURCE_KEYBOARD, .code = gui::key::F3, .value = 1}};
            bool isOk = false;
            const auto isTold = [&] {
                isOk = window.Event({events::SOURCE_TIMER_MAIN});
                return events::eventsBuf.empty();
            };
            EXPECT_TRUE(Session::Await(isTold));
            EXPECT_NE(isOk, isFull);
            EXPECT_EQ(logs("Test Flash Error"), isFull);
            return testing::Test::HasFailure();
        };
        EXPECT_EQ(WithDisplay(test), 0) << isFull;
        const std::string log = device.Log();
        EXPECT_NE(log.find("TestLoop 1 0"), log.npos);
        EXPECT_EQ(log.find("TestLoop 1 0"), log.rfind("TestLoop 1 0"));
        EXPECT_TRUE(std::filesystem::is_empty(device.folder.Path("disk/rxb")));
    }
}

}  // namespace
