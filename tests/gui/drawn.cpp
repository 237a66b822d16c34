#include <gtest/gtest.h>

#include "files.h"
#include "graphic/bmp.h"
#include "graphic/fonts.h"
#include "gui/animation.h"
#include "gui/hooks.h"
#include "gui/keys.h"
#include "gui/stage.h"
#include "gui/table.h"
#include "gui/temperaturebox.h"
#include "gui/texttable.h"

namespace {

namespace key = gui::key;

/// Screens place their pictures by counting the lines of the tables above.
TEST(TextTable, EndsWhereThePictureBegins) {
    const struct {
        int first, second;  // rows
        int lines;
    } cases[] = {{6, 0, 7}, {2, 4, 8}};
    graphic::Picture canvas;
    ASSERT_TRUE(canvas.Create(234, 276));
    graphic::Painter painter(canvas.GetSurface());
    for (const auto& test : cases) {
        int top = 0;
        for (const int rows : {test.first, test.second}) {
            if (!rows) break;
            gui::TextTable table;
            while (table.GetRows() < rows)
                table.Set("label", "value");
            table.Set(rows, 0, "no such row", 1, true);
            table.Set(-1, 1, "nor this one", 1, true);
            table.DrawEx(painter, {0, top, 233, 275});
            top = table.GetBottom();
        }
        EXPECT_EQ(top + 1, test.lines * graphic::fonts::getheight(1) + 1);
    }
}

TEST(Table, StaysInsideTheScreen) {
    graphic::Picture canvas;
    ASSERT_TRUE(canvas.Create(234, 290));
    graphic::Painter painter(canvas.GetSurface());
    const std::string words = "many words that take more than half a line";
    const std::pair<std::string, std::string> rows[] = {{words, "1"}, {words, words}, {"", words + words}};
    for (const auto& [name, value] : rows) {
        gui::Table table;
        table.Push(name, value);
        table.Draw(painter, graphic::fonts::get(1), graphic::fonts::get(1), 5, 5);
        EXPECT_LE(table.m_region.x2, 228) << name << ": " << value;
    }
}

TEST(Animation, ShowsItsFramesInTurn) {
    const TempFolder folder;
    folder.Write("c.txt", "no picture");
    const struct {
        const char* name;
        int width, height;
        graphic::Color color;
    } frames[] = {{"a.bmp", 4, 4, {0, 0, 255}}, {"b.bmp", 100, 40, {0, 255, 0}}};
    for (const auto& frame : frames) {
        graphic::Picture picture;
        ASSERT_TRUE(picture.Create(frame.width, frame.height));
        {
            graphic::Painter painter(picture.GetSurface());
            painter.SetColor(frame.color);
            painter.FillRectangle(0, 0, frame.width, frame.height);
        }
        graphic::Bmp bmp;
        ASSERT_TRUE(graphic::dump(picture.GetSurface(), bmp));
        std::ofstream file(folder.Path(frame.name), std::ios::binary);
        ASSERT_TRUE(graphic::save(file, bmp));
    }

    constexpr uint32_t black = 0, white = 0xFFFFFF, blue = 0xFF, green = 0xFF00;
    graphic::Picture canvas;
    const auto colors = [&canvas](const gui::Animation& animation) {
        EXPECT_TRUE(canvas.Create(50, 20));
        animation.refresh(canvas.GetSurface());
        const graphic::Filter pixels(canvas.GetSurface());
        return std::vector{pixels.GetColor(9, 10), pixels.GetColor(10, 10), pixels.GetColor(25, 10)};
    };
    const graphic::Region region = {10, 0, 39, 19};
    gui::Animation animation(region, folder.Path(), false);
    EXPECT_EQ(colors(animation), (std::vector{black, white, blue}));
    animation.next();
    EXPECT_EQ(colors(animation), (std::vector{black, green, green}));  // too wide, so it is shrunk
    animation.next();
    EXPECT_EQ(colors(animation), (std::vector{black, white, blue}));
    EXPECT_EQ(colors({region, folder.Path(), true}), (std::vector{black, green, green}));

    gui::Animation empty(region, folder.Path("none"), false);
    empty.next();
    EXPECT_EQ(colors(empty), (std::vector{black, black, black}));
}

TEST(Temperaturebox, KeepsWhatItShows) {
    const gui::Hooks hooks = gui::hooks;
    std::string switched;
    gui::hooks.switchThermometer = [&switched](bool on) { switched += on ? "on " : "off "; };
    const struct {
        std::vector<std::optional<float>> readings;
        uint16_t key;
        int result;
        float temperature;
    } cases[] = {
        {{20.0f, 21.5f}, key::F3, 1, 21.5f},
        {{20.0f}, key::Thermometer, 1, 20.0f},
        {{20.0f}, key::F1, 0, FLT_MAX},
        {{}, key::F3, 1, FLT_MAX},
        {{20.0f, std::nullopt}, key::F3, 1, FLT_MAX},
    };
    for (const auto& test : cases) {
        auto reading = test.readings.begin();
        gui::hooks.temperature = [&reading] { return *reading++; };
        gui::Temperaturebox box;
        Stage::Run([&] {
            send(std::vector<events::Event>(test.readings.size(), {events::SOURCE_TIMER_MAIN}));
            press({test.key});
            EXPECT_EQ(box.DoModal(), test.result);
        });
        EXPECT_EQ(box.m_temperature, test.temperature);
    }
    EXPECT_EQ(switched, "on off on off on off on off on off ");

    // Its key opens it once, also when another window lies above it.
    switched.clear();
    gui::hooks.temperature = [] {
        gui::keydown(key::Thermometer);
        return 20.0f;
    };
    Stage::Run([] {
        send({{events::SOURCE_TIMER_MAIN}});
        press({key::F3});
        gui::keydown(key::Thermometer);
    });
    EXPECT_EQ(switched, "on off ");
    gui::hooks = hooks;
}

}  // namespace
