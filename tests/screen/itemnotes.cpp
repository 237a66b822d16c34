#include "screen/itemnotes.h"

#include <gtest/gtest.h>

#include "base/lg.h"
#include "events/poller.h"
#include "gui/keys.h"
#include "gui/window.h"
#include "screen/session.h"

namespace {

using Notes = std::vector<kovra::Note>;

const kovra::Note hot = {{2024, 5, 6, 7, 8, 9}, "Bearing is hot"};
const kovra::Note loud = {{2024, 5, 6, 7, 8, 10}, "Loud"};

TEST(ItemNotes, KeepWhatTheUserConfirms) {
    const TempFolder folder;
    const screen::NotesPlace place = {folder.Path(), folder.Path("notices"), folder.Path("notices/1.txt")};
    const struct {
        Notes before;
        Notes after;
        bool confirmed;
        bool changes;
    } cases[] = {
        {{}, {}, true, false},         {{}, {hot}, false, false},        {{}, {hot}, true, true},
        {{hot}, {hot}, true, false},   {{hot}, {hot, loud}, true, true}, {{hot, loud}, {}, false, false},
        {{hot, loud}, {}, true, true},
    };
    for (const auto& step : cases) {
        const std::string file = folder.Read("notices/1.txt");
        const bool changed = screen::EditNotes(place, [&](Notes& notes) {
            EXPECT_EQ(notes, step.before);
            notes = step.after;
            return step.confirmed;
        });
        EXPECT_EQ(changed, step.changes);
        EXPECT_EQ(folder.Read("notices/1.txt") != file, step.changes);
    }
    EXPECT_EQ(folder.List(), "notices");  // without notes there is no file
}

// The first try has deleted the file, but the disk failed to keep that. Now the user tries again.
TEST(ItemNotes, AreDeletedAtTheSecondTry) {
    const TempFolder folder;
    const screen::NotesPlace place = {folder.Path(), folder.Path("notices"), folder.Path("notices/1.txt")};
    const auto deleteLast = [&place](const std::filesystem::path& gone) {
        kovra::NotesWriter().write(place.file, {hot});
        return screen::EditNotes(place, [&](Notes& notes) {
            std::filesystem::remove_all(gone);
            notes.clear();
            return true;
        });
    };
    std::filesystem::create_directory(place.folder);
    EXPECT_TRUE(deleteLast(place.file));
    EXPECT_FALSE(WithDisplay([&] {
        gui::Window::POWEROFF = true;     // so that nobody has to answer
        return deleteLast(place.folder);  // the disk was pulled
    }));
}

TEST(ItemNotes, SayWhyTheyAreNotSaved) {
    const TempFolder folder;
    folder.Write("file", "");
    std::filesystem::create_directories(folder.Path("notices/1.txt.tmp"));
    std::filesystem::create_directory(folder.Path("log"));
    const std::pair<std::string, const char*> cases[] = {
        {"file", "shown: Error while creating notes directory; File exists; "},
        {"notices", "shown: Error while writing notes; Is a directory; "},
    };
    for (const auto& [name, expected] : cases) {
        const screen::NotesPlace place = {folder.Path(), folder.Path(name), folder.Path(name) + "/1.txt"};
        WithDisplay([&] {
            base::lg::start(0, folder.Path("log"));
            gui::Window::POWEROFF = true;
            return screen::EditNotes(place, [&](Notes& notes) {
                notes = {hot};
                return true;
            });
        });
        std::string log;
        for (const auto& file : std::filesystem::directory_iterator(folder.Path("log")))
            log += folder.Read("log/" + file.path().filename().string());
        EXPECT_NE(log.find(expected), log.npos) << log;
    }
}

TEST(ItemNotes, KeepFileThatCannotBeRead) {
    const TempFolder folder;
    folder.Write("notes", "{");
    const screen::NotesPlace place = {folder.Path(), folder.Path(), folder.Path("notes")};
    for (const uint16_t answer : {gui::key::F1, gui::key::F3}) {
        const int shown = WithDisplay([&] {
            events::eventsBuf = {{.source = events::SOURCE_KEYBOARD, .code = answer, .value = 1}};
            bool isShown = false;
            screen::EditNotes(place, [&](Notes&) { return isShown = true; });
            return isShown;
        });
        EXPECT_EQ(shown, answer == gui::key::F3);
        EXPECT_EQ(folder.Read("notes"), "{");
    }
}

}  // namespace
