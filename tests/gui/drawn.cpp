#include <gtest/gtest.h>

#include "device/device.h"
#include "files.h"
#include "graphic/bmp.h"
#include "graphic/fonts.h"
#include "gui/animation.h"
#include "gui/icon.h"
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

/// A word that is a little too long for a caption leaves no single letter on the second line.
TEST(Icon, BreaksLongWordsInTheirMiddle) {
    constexpr int SIZE = 78;
    std::string word = "n";
    while (graphic::fonts::getwidth(0, word.c_str()) < SIZE)
        word += 'n';
    graphic::Picture canvas;
    ASSERT_TRUE(canvas.Create(SIZE, SIZE));
    graphic::Painter painter(canvas.GetSurface());
    painter.SetColor({});
    painter.FillRegion(0, 0, SIZE, SIZE);
    gui::Icon icon;
    icon.Create("", "", {0, 0, SIZE - 1, SIZE - 1}, word, true);
    icon.Draw(painter, false);

    const graphic::Filter pixels(canvas.GetSurface());
    int columns = 0;  // how many have something on the last line
    for (int x = 0; x < SIZE; x++)
        columns += !pixels.IsSingleColor({x, SIZE - 10, 1, 8});
    EXPECT_GT(columns, SIZE / 3);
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

/// With each tick the thermometer gives the next reading, as long as there is one. The board measures while
/// the box is open.
struct Thermometer : gui::Temperaturebox {
    explicit Thermometer(std::vector<uint16_t> readings) : m_readings(std::move(readings)) {}
    bool ProcessEvent(const events::Event& event) override {
        EXPECT_FALSE(device::IsSleepEnabled());
        if (event.source == events::SOURCE_TIMER_MAIN && !m_readings.empty()) {
            device::SetTemp(0, m_readings.front());
            m_readings.erase(m_readings.begin());
        }
        return Temperaturebox::ProcessEvent(event);
    }
    std::vector<uint16_t> m_readings;
};

TEST(Temperaturebox, KeepsWhatItShows) {
    constexpr uint16_t none = 0, busError = 0xE12C, at20 = 14658, at21 = 14708;  // 20.01 and 21.01 °C
    const struct {
        std::vector<uint16_t> readings;
        uint16_t key;
        int result;
        float temperature;
    } cases[] = {
        {{at20, at21}, key::F3, 1, 21.01f},    {{at20}, key::Thermometer, 1, 20.01f},
        {{at20}, key::F1, 0, FLT_MAX},         {{}, key::F3, 1, FLT_MAX},
        {{at20, none}, key::F3, 1, FLT_MAX},   {{at20, busError}, key::F3, 1, FLT_MAX},
        {{at20, 0x8001}, key::F3, 1, FLT_MAX},
    };
    for (const auto& test : cases) {
        device::SetTemp(0, at20);  // the temperature of the last bearing
        Thermometer box(test.readings);
        Stage::Run([&] {
            Send(std::vector<events::Event>(test.readings.size() + 1, {events::SOURCE_TIMER_MAIN}));
            Press({test.key});
            EXPECT_EQ(box.DoModal(), test.result);
        });
        EXPECT_FLOAT_EQ(box.m_temperature, test.temperature);
        EXPECT_TRUE(device::IsSleepEnabled());
    }
    device::SetTemp(0, 0);
}

/// When the key that opens the box is pressed twice, the user hasn't aimed the thermometer yet: the second
/// press keeps no reading.
TEST(Temperaturebox, IsAnsweredByWhoHasSeenIt) {
    struct Place : gui::Window {
        bool ProcessEvent(const events::Event& event) override {
            // The half second in which a second press doesn't count is over.
            if (event.source == events::SOURCE_TIMER_MAIN) gui::EarlyKeys::unseen = {};
            if (!gui::IsPress(event)) return true;
            gui::EarlyKeys::unseen = std::chrono::hours(1);
            box.DoModal();
            Quit(1);
            return true;
        }
        Thermometer box{{14658}};  // 20.01 °C
    };
    for (const uint16_t code : {key::F3, key::Enter, key::Thermometer}) {
        Place place;
        Stage::Run([&] {
            Press({code, code});
            Send({{events::SOURCE_TIMER_MAIN}});
            Press({code});
            EXPECT_EQ(place.DoModal(), 1);
        });
        EXPECT_FLOAT_EQ(place.box.m_temperature, 20.01f) << code;
    }
    device::SetTemp(0, 0);
}

TEST(Temperaturebox, OpensOnce) {
    struct UnderAnotherWindow : gui::Temperaturebox {
        bool ProcessEvent(const events::Event& event) override {
            if (event.source == events::SOURCE_TIMER_MAIN) gui::keydown(key::Thermometer);
            return Temperaturebox::ProcessEvent(event);
        }
    };
    Stage::Run([] {
        Send({{events::SOURCE_TIMER_MAIN}});
        Press({key::F3});
        EXPECT_EQ(UnderAnotherWindow().DoModal(), 1);
        Press({key::F3});
        gui::keydown(key::Thermometer);
        EXPECT_EQ(events::eventsBuf.size(), 1);
    });
}

}  // namespace
