#include "kovra/project/notes.h"

#include <cerrno>
#include <gtest/gtest.h>

#include "files.h"

namespace kovra {
namespace {

using Notes = std::vector<Note>;

constexpr TimeInfo NO_TIME{2000, 1, 1, 0, 0, 0};

class NotesTest : public testing::Test {
protected:
    TempFolder folder;
    NotesReader reader;

    /// What the file holds; a note from the year 1 when it cannot be read.
    Notes Read(const std::string& content) {
        folder.Write("notes", content);
        Notes notes;
        return reader.read(folder.Path("notes"), notes) ? notes : Notes{{{1}, reader.getErrorDetail()}};
    }

    Notes ReadUtf16(std::u16string text) {
        text.insert(0, 1, u'\xFEFF');
        return Read(std::string(reinterpret_cast<const char*>(text.data()), 2 * text.size()));
    }
};

TEST_F(NotesTest, WhatIsWrittenIsReadAgain) {
    const Notes notes = {{{2019, 5, 6, 7, 8, 9}, "Lager heiß\nzweite Zeile"}, {{2020, 1, 1, 0, 0, 0}, ""}};
    NotesWriter writer;
    ASSERT_TRUE(writer.write(folder.Path("notes"), notes));
    Notes read = {{NO_TIME, "kept"}};
    ASSERT_TRUE(reader.read(folder.Path("notes"), read));
    EXPECT_EQ(read, (Notes{{NO_TIME, "kept"}, notes[0], notes[1]}));
    ASSERT_TRUE(writer.write(folder.Path("empty"), {}));
    EXPECT_EQ(Read(folder.Read("empty")), Notes());

    const std::string before = folder.Read("notes");
    EXPECT_FALSE(WithFullDisk(5, [&] { return writer.write(folder.Path("notes"), notes); }));
    EXPECT_EQ(folder.Read("notes"), before);
    EXPECT_FALSE(writer.write(folder.Path("missing/notes"), notes));
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(reader.read(folder.Path("missing"), read));
    EXPECT_EQ(reader.getErrorDetail(), "No such file or directory");
    EXPECT_TRUE(reader.read(folder.Path("notes"), read));
    EXPECT_EQ(reader.getErrorDetail(), "no error");
}

TEST_F(NotesTest, JsonOfOtherShapes) {
    EXPECT_EQ(Read(R"({"notes": [{"time": "2019-05-06-07-08-09"}, {"text": 3}, {"text": [1]},
                                 {"time": {}, "text": "lost"}, 5, "x"]})"),
              (Notes{{{2019, 5, 6, 7, 8, 9}, ""}, {NO_TIME, "3"}, {NO_TIME, "???"}}));
    for (const char* empty : {"{}", "null", R"({"notes": null})", R"({"notes": 7})"})
        EXPECT_EQ(Read(empty), Notes()) << empty;
    for (const char* bad : {"", "{", "[]", "\"notes\""}) {
        const Notes notes = Read(bad);
        ASSERT_EQ(notes.size(), 1u) << bad;
        EXPECT_EQ(notes[0].time.year, 1) << bad;
        EXPECT_FALSE(notes[0].text.empty() || notes[0].text == "no error") << bad;
    }
}

TEST_F(NotesTest, PlainTextOfThePcSoftware) {
    EXPECT_EQ(ReadUtf16(u""), Notes());
    EXPECT_EQ(ReadUtf16(u"Ölwechsel"), (Notes{{NO_TIME, "Ölwechsel"}}));
    EXPECT_EQ(ReadUtf16(u"12.05.2019 08:30:00\r\n3.5.2020 10:00:00 Pump\r\n\r\nnoisy\r\n\r\nhot\r\n"
                        u"2021/01/02 03:04:05\r\n\U0001F600"),
              (Notes{{{2020, 5, 3, 10, 0, 0}, "noisy\n\nhot"}, {{2021, 1, 2, 3, 4, 5}, "\U0001F600"}}));
}

TEST(Notes, DateTimeLines) {
    const struct {
        const char* line;
        TimeInfo time;  // year 0 for a line that is text
    } cases[] = {
        {"12.05.2019 08:30:00", {2019, 5, 12, 8, 30, 0}},
        {"12.05.1000 08:30:00", {1000, 5, 12, 8, 30, 0}},
        {"2019/05/12 08:30:00", {2019, 5, 12, 8, 30, 0}},
        {"1000/05/12 08:30:00", {}},
        {"05/12/2019 08:30:00", {}},
        {"05/12/2019 08:30:00 p.m.", {2019, 5, 12, 20, 30, 0}},
        {"05/12/2019 12:15:00 p.m.", {2019, 5, 12, 12, 15, 0}},
        {"05/12/2019 12:15:00 a.m.", {2019, 5, 12, 0, 15, 0}},
        {"05/12/2019 08:30:00 PM", {2019, 5, 12, 8, 30, 0}},
        {"12.05.2019 08:30", {}},
        {"bearing 3.5 mm", {}},
        {"", {}},
    };
    for (const auto& c : cases) {
        TimeInfo time;
        EXPECT_EQ(parseDateTime(c.line, time), c.time.year != 0) << c.line;
        EXPECT_TRUE(c.time.year == 0 || time == c.time) << c.line;
    }
}

TEST(Notes, TimesAsTexts) {
    EXPECT_EQ(tinfo2str({2019, 5, 6, 7, 8, 9}), "2019-05-06-07-08-09");
    EXPECT_EQ(str2tinfo("2019-05-06-07-08-09"), (TimeInfo{2019, 5, 6, 7, 8, 9}));
    EXPECT_EQ(str2tinfo("2019-13-40-25-61-61"), (TimeInfo{2019, 13, 40, 25, 61, 61}));
    EXPECT_EQ(str2tinfo("2019-05"), (TimeInfo{2019, 5, 1, 0, 0, 0}));
    EXPECT_EQ(str2tinfo("x"), (TimeInfo{0, 1, 1, 0, 0, 0}));
    EXPECT_EQ(str2tinfo(""), NO_TIME);
}

}  // namespace
}  // namespace kovra
