#include "screen/flashtest.h"

#include <gtest/gtest.h>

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
        bool hasFile;  // for the second half of the test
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
                // Its report.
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

}  // namespace
