#include "screen/pictures.h"

#include <gtest/gtest.h>

#include "graphic/canvas.h"
#include "gui/keys.h"
#include "gui/stage.h"
#include "screen/session.h"

namespace {

TEST(Picture, IsShownUntilF1) {
    const auto look = [] {
        gui::desktop::init();
        const graphic::Region client = gui::desktop::Client();
        graphic::Picture picture;
        picture.Create(100, 50);
        graphic::Painter painter(picture.GetSurface());
        painter.SetColor({255, 0, 0});
        painter.FillRectangle(0, 0, 100, 50);
        screen::Picture screen(picture);

        const auto show = [&] {
            Press({gui::key::F2, gui::key::Right, gui::key::Enter});
            screen.DoModal();
        };
        Stage::Run(show, [&] {
            const graphic::Filter shown(graphic::canvas::getprimary());
            EXPECT_EQ(shown.GetColor(client.x1 + 99, client.y1 + 49), 0xFF0000);
            EXPECT_EQ(screen.GetRegion().Width(), 100) << "the screen below stays in sight around it";
        });
        Stage::Run([&] {
            Press({gui::key::F1});
            screen.DoModal();
            EXPECT_FALSE(gui::Window::POWEROFF) << "it was open to the end";
        });
        EXPECT_TRUE(screen.Event({.source = events::SOURCE_KEYBOARD, .code = gui::key::Down, .value = 2}))
            << "a list below would scroll";
        return testing::Test::HasFailure();
    };
    EXPECT_EQ(WithDisplay(look), 0);
}

}  // namespace
