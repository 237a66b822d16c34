#include <cstring>
#include <thread>

#include "analyser.h"
#include "kovra/measure/records.h"

using namespace kovra;

using ProjectAnalyserFiles = AnalyserTest;

constexpr size_t lastItemSize = 92;  // bytes of the last item's record in the file

TEST_F(ProjectAnalyserFiles, LiveThroughAWholeProject) {
    Measure(3);
    Measure(6);
    Json::Value limits;
    limits["alarm_ids"].append(2);
    project.SetLimits(3, limits, ProjectAnalyser::GetDefaultAlarms());
    ASSERT_EQ(project.Save(), Ret_OK);
    ASSERT_EQ(project.SaveExtras(), Ret_OK);
    EXPECT_EQ(folder.List(),
              "Plant Plant/data Plant/data/Data_00003.bin Plant/data/Data_00006.bin Plant/info Plant/script "
              "Plant/script.backup Plant/scriptex");

    ProjectAnalyser reopened;
    ASSERT_EQ(reopened.Open(folder.Path(), "Plant"), Ret_OK);
    EXPECT_TRUE(reopened.IsEqual(project));
    EXPECT_EQ(reopened.GetLimits(3), limits);
    EXPECT_TRUE(reopened.IsOpened() && !reopened.IsModified() && !reopened.IsSaved());

    ASSERT_EQ(ProjectAnalyser::Copy(folder.Path(), "Copy", "Plant"), Ret_OK);
    ASSERT_EQ(ProjectAnalyser::Clear(folder.Path(), "Plant"), Ret_OK);
    for (const char* name : {"Copy", "Plant"}) {
        ASSERT_EQ(reopened.Open(folder.Path(), name), Ret_OK);
        EXPECT_EQ(Outline(reopened), whole);
        EXPECT_EQ(reopened.GetDatacellFlag(0), 0);
        EXPECT_EQ(reopened.GetItem(3)->data.datacell.preview.state, DataPreview::Empty);
        EXPECT_EQ(reopened.GetLimits(3), limits);
        EXPECT_FALSE(ProjectAnalyser::HasData(folder.Path(), name));
    }
}

// What an interrupted save or a damaged disk may leave of the item tree. The project now has the machine
// "Mill" in place of "Fan", and the backup is the tree before.
TEST_F(ProjectAnalyserFiles, OpenWithTheBackupWhenTheTreeIsDamaged) {
    project.RenameItem(0, 7, {"Mill"}, true);
    ASSERT_EQ(project.Save(), Ret_OK);
    const std::string now = folder.Read("Plant/script");
    const std::string before = folder.Read("Plant/script.backup");

    std::string tooLong = now;
    tooLong[now.size() - lastItemSize + 1] = 1;
    std::string newer = now;
    newer[0] = 7;
    std::string older = now;
    older[0] = 4;
    std::string newKind = now;
    newKind[now.find("rms") + 50 + 16 + 4 + 4 + 4 + 2 + 4] = 77;

    const struct {
        const char* what;
        std::string script;  // "-" for none
        std::string backup;
        Ret ret;
        const char* last;  // the last machine in the tree; null when it cannot be opened
        bool movedAside;
    } cases[] = {
        {"whole", now, before, Ret_OK, ".Mill", false},
        {"no tree", "-", before, Ret_OK, ".Fan", false},
        {"empty", "", before, Ret_OK, ".Fan", true},
        {"no items", now.substr(0, 8), before, Ret_OK, ".Fan", true},
        {"cut off", now.substr(0, now.size() - 1), before, Ret_OK, ".Fan", true},
        {"a size beyond the end", tooLong, before, Ret_OK, ".Fan", true},
        {"both damaged", now.substr(0, 100), before.substr(0, 8), Ret::EmptyProject, nullptr, true},
        {"damaged without a backup", now.substr(0, 100), "-", Ret::StructSizeError, nullptr, true},
        {"nothing there", "-", "-", Ret::FileDescriptor, nullptr, false},
        {"an older version", older, before, Ret::BadVersionConvertable, nullptr, false},
        {"an unknown version", newer, before, Ret::BadVersion, nullptr, false},
        {"an unknown kind", newKind, before, Ret::UnknownDatacell, nullptr, false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        for (const char* name : {"script", "script.backup", "script.damaged"})
            std::filesystem::remove(folder.Path("Plant/") + name);
        if (test.script != "-") folder.Write("Plant/script", test.script);
        if (test.backup != "-") folder.Write("Plant/script.backup", test.backup);
        folder.Write("Plant/info", "of the script");

        EXPECT_EQ(Reopen(), test.ret);
        EXPECT_EQ(project.IsOpened(), test.last != nullptr);
        EXPECT_EQ(project.IsOlderTree(), test.last && !std::strcmp(test.last, ".Fan"));
        if (test.last) {
            EXPECT_EQ(Outline(project).substr(strlen(whole) - strlen(".Fan")), test.last);
        }
        EXPECT_EQ(folder.Read("Plant/script.damaged"), test.movedAside ? test.script : "-");
        EXPECT_EQ(folder.Read("Plant/info"),
                  folder.Read("Plant/script.backup") == test.backup ? "of the script" : "-");
        EXPECT_FALSE(project.IsModified());
        if (!test.last) {
            EXPECT_EQ(project.Save(), Ret::FileNotSpecified) << "over a tree that was not read";
            EXPECT_NE(Reopen(), Ret_OK);
            EXPECT_EQ(folder.Read("Plant/script.damaged"), test.movedAside ? test.script : "-");
        }
    }
}

// A save writes script.tmp, moves the old tree to the backup and then the new one to its place. Only between
// these moves is script.tmp known to be whole, and taken.
TEST_F(ProjectAnalyserFiles, OpenWithANewTreeThatWasNotMovedYet) {
    const std::string before = folder.Read("Plant/script");
    project.RenameItem(0, 7, {"Mill"}, true);
    ASSERT_EQ(project.Save(), Ret_OK);
    const std::string now = folder.Read("Plant/script");
    const std::string part = now.substr(0, now.size() - lastItemSize);  // a cut tree that reads as sound

    const struct {
        std::string script, backup, temporary;  // "-" for none
        const char* last;                       // the last machine; null when it cannot be opened
    } cases[] = {
        {"-", before, now, ".Mill"},    {before, "-", part, ".Fan"},
        {before, before, part, ".Fan"}, {before.substr(0, 50), now, part, ".Mill"},
        {"-", "-", part, nullptr},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        const std::pair<const char*, std::string> files[] = {
            {"script", test.script}, {"script.backup", test.backup}, {"script.tmp", test.temporary}};
        for (const auto& [name, content] : files) {
            std::filesystem::remove(folder.Path("Plant/") + name);
            if (content != "-") folder.Write(std::string("Plant/") + name, content);
        }
        EXPECT_EQ(Reopen() == Ret_OK, test.last != nullptr);
        if (test.last) {
            EXPECT_EQ(Outline(project).substr(strlen(whole) - strlen(".Fan")), test.last);
        }
    }
}

TEST_F(ProjectAnalyserFiles, TakeOverAFolderThatNeverHeldAProject) {
    const auto create = [&] { return ProjectAnalyser::New(folder.Path(), "New", kovra_item::def); };
    const auto copy = [&] { return ProjectAnalyser::Copy(folder.Path(), "New", "Plant"); };
    const struct {
        const char* file;  // a file that the folder has already; null for none
        Ret ret;
    } cases[] = {{nullptr, Ret_OK},
                 {"script.tmp", Ret_OK},
                 {"scriptex", Ret_OK},
                 {"script", Ret::ItemExists},
                 {"script.backup", Ret::ItemExists},
                 {"data/Data_00001.bin", Ret::ItemExists}};
    for (const auto& test : cases) {
        for (const std::function<Ret()>& make : {std::function<Ret()>(create), std::function<Ret()>(copy)}) {
            std::filesystem::remove_all(folder.Path("New"));
            std::filesystem::create_directory(folder.Path("New"));
            if (test.file) folder.Write(std::string("New/") + test.file, "x");
            EXPECT_EQ(make(), test.ret) << (test.file ? test.file : "empty");
            EXPECT_EQ(folder.Read("New/script.tmp"), "-");
        }
    }
    std::filesystem::remove_all(folder.Path("New"));
    folder.Write("New/script", "");  // the power failed when the file had its name only
    EXPECT_EQ(copy(), Ret_OK);
}

// Two saves: the first one failed between its two moves, and the second one finds the disk full.
TEST_F(ProjectAnalyserFiles, OpenWithTheWholeTreeAfterTwoUnfinishedSaves) {
    const std::string tree = folder.Read("Plant/script");
    for (const char* name : {"script", "script.backup"})
        std::filesystem::remove(folder.Path("Plant/") + name);
    folder.Write("Plant/script.backup", tree);
    folder.Write("Plant/script.tmp", tree);
    EXPECT_EQ(WithFullDisk(tree.size() - lastItemSize, [&] { return project.Save(); }),
              static_cast<int>(Ret::Write));
    EXPECT_TRUE(folder.Read("Plant/script") == tree);
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_EQ(Outline(project), whole);
}

TEST_F(ProjectAnalyserFiles, TellWhenTheyHadToGoBackToAnOlderTree) {
    const std::string root = folder.Path();
    const struct {
        const char* what;
        std::function<Ret(bool*)> change;
    } cases[] = {
        {"copy", [&](bool* older) { return ProjectAnalyser::Copy(root, "Copy", "Plant", older); }},
        {"clear", [&](bool* older) { return ProjectAnalyser::Clear(root, "Plant", older); }},
        {"clear checks", [&](bool* older) { return ProjectAnalyser::ClearChecks(root, "Plant", older); }},
    };
    const std::string tree = folder.Read("Plant/script");
    for (const auto& test : cases) {
        folder.Write("Plant/script", tree.substr(0, 100));
        folder.Write("Plant/script.backup", tree);
        for (const bool damaged : {true, false}) {
            bool older = !damaged;
            std::filesystem::remove_all(folder.Path("Copy"));
            EXPECT_EQ(test.change(&older), Ret_OK) << test.what;
            EXPECT_EQ(older, damaged) << test.what;
        }
    }
}

// A child saves without a pause, until it is killed: a little later each time, so that it is caught in every
// step.
TEST_F(ProjectAnalyserFiles, OpenAsTheyWereBeforeOrAfterAKilledSave) {
    Measure(3);
    ASSERT_EQ(project.Save(), Ret_OK);
    for (int round = 0; round < 60; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            const char* const names[] = {"Mill", "Gear"};
            for (int i = 0; project.RenameItem(0, 7, {names[i % 2]}, false) == Ret_OK; ++i) {
                if (project.Save() != Ret_OK) break;
            }
            _exit(1);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(5000 + 173 * round));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "the child could not save";

        ASSERT_EQ(Reopen(), Ret_OK) << folder.List();
        const std::string name = project.GetItem(7)->name;
        ASSERT_TRUE(name == "Fan" || name == "Mill" || name == "Gear") << name;
        ASSERT_EQ(project.GetSize(), 8);
        ASSERT_EQ(project.GetDatacellFlag(2), MeasuredState::SOME);
        ASSERT_EQ(folder.Read("Plant/data/Data_00003.bin"), "result");
    }
}

TEST_F(ProjectAnalyserFiles, StayWholeOnAFullDisk) {
    const std::string script = folder.Read("Plant/script");
    const std::string files = folder.List();
    project.RenameItem(0, 7, {"Mill"}, true);
    for (const size_t size : {size_t{0}, size_t{4}, script.size() / 2, script.size() - 1}) {
        const int ret = WithFullDisk(size, [&] {
            const Ret saved = project.Save();
            return project.IsModified() ? static_cast<int>(saved) : 255;
        });
        EXPECT_EQ(ret, static_cast<int>(Ret::Write)) << size;
        EXPECT_EQ(folder.List(), files);
        EXPECT_EQ(folder.Read("Plant/script"), script);
    }

    const auto create = [&] { return ProjectAnalyser::New(folder.Path(), "New", kovra_item::def); };
    const auto copy = [&] { return ProjectAnalyser::Copy(folder.Path(), "Copy", "Plant"); };
    EXPECT_EQ(WithFullDisk(50, create), static_cast<int>(Ret::Write));
    EXPECT_EQ(WithFullDisk(script.size() - 1, copy), static_cast<int>(Ret::Write));
    folder.Write("Plant/scriptex", "{\"limits\": \"" + std::string(2 * script.size(), 'x') + "\"}");
    EXPECT_EQ(WithFullDisk(script.size(), copy), static_cast<int>(Ret::Write)) << "without its limits";
    std::filesystem::remove(folder.Path("Plant/scriptex"));
    EXPECT_EQ(folder.List(), files);
}

TEST_F(ProjectAnalyserFiles, KeepDeletedCellsWhileTheyHaveResults) {
    const struct {
        const char* file;  // the file that is there when cell 3 is deleted
        bool kept;
    } cases[] = {
        {"data/Data_00003.bin", true},       {"records/Records_00003/header", true},
        {"images/Images_00003/1.png", true}, {"ref/Ref_00003.bin", false},
        {"data/Data_00004.bin", false},
    };
    const std::string script = folder.Read("Plant/script");
    for (const auto& test : cases) {
        folder.Write("Plant/script", script);
        folder.Write(std::string("Plant/") + test.file, "x");
        ASSERT_EQ(Reopen(), Ret_OK);
        kovra_item deleted = *project.GetItem(3);
        deleted.data.datacell.valid = false;
        ASSERT_EQ(project.EditItem(deleted, true), Ret_OK);
        ASSERT_EQ(project.Save(), Ret_OK);
        ASSERT_EQ(Reopen(), Ret_OK);
        EXPECT_EQ(project.ExistsItem(3), test.kept) << test.file;

        std::filesystem::remove_all(folder.Path("Plant/") + test.file);
        std::filesystem::remove_all(folder.Path("Plant/records"));
        std::filesystem::remove_all(folder.Path("Plant/images"));
        ASSERT_EQ(Reopen(), Ret_OK);
        EXPECT_FALSE(project.ExistsItem(3)) << "without its results";
    }
}

// The tree is an older one, without a cell that was added later and has results by now.
TEST_F(ProjectAnalyserFiles, DoNotBecomeThoseOfANewCell) {
    folder.Write("Plant/data/Data_00008.bin", "result");
    folder.Write("Plant/records/Records_00009/header", "");
    EXPECT_EQ(Add(2, "time")->id, 10);
    kovra_item* copy = nullptr;
    folder.Write("Plant/data/Data_00012.bin", "result");
    ASSERT_EQ(project.CopyItem(copy, 1, 5, {"Copy"}), Ret_OK);
    EXPECT_EQ(copy->id, 11);
    EXPECT_EQ(project.GetChildren(11)[0]->id, 13);
}

TEST_F(ProjectAnalyserFiles, AreNamedWithinTheirFolder) {
    const std::string files = folder.List();
    for (const char* name : {"", ".", "..", "a/b", "/a", "Plant/x", ".hidden", "a*"}) {
        EXPECT_EQ(ProjectAnalyser::New(folder.Path(), name, kovra_item::def), Ret::InvalidName) << name;
        EXPECT_EQ(ProjectAnalyser::Copy(folder.Path(), name, "Plant"), Ret::InvalidName) << name;
        EXPECT_EQ(Project::Rename(folder.Path(), name, "Plant"), Ret::InvalidName) << name;
        EXPECT_EQ(project.SaveAs(folder.Path(), name), Ret::InvalidName) << name;
    }
    EXPECT_EQ(ProjectAnalyser::New(folder.Path(), "Plant", kovra_item::def), Ret::ItemExists);
    EXPECT_EQ(ProjectAnalyser::Copy(folder.Path(), "Plant", "Plant"), Ret::ItemExists);
    EXPECT_EQ(Project::Rename(folder.Path(), "Plant", "Plant"), Ret::ItemExists);
    EXPECT_EQ(project.SaveAs(folder.Path(), "Plant"), Ret::ItemExists);
    EXPECT_EQ(Project::Rename(folder.Path(), "New", "missing"), Ret::Write);
    EXPECT_EQ(folder.List(), files);
    EXPECT_EQ(project.GetName(), "Plant");

    EXPECT_EQ(Project::Rename(folder.Path(), "Works", "Plant"), Ret_OK);
    EXPECT_EQ(project.Open(folder.Path(), "Works"), Ret_OK);
}

TEST_F(ProjectAnalyserFiles, AreAllThereInAnotherProject) {
    project.SetAlarms(ProjectAnalyser::GetDefaultAlarms());
    EXPECT_EQ(project.SaveAs(folder.Path(), "Works"), Ret_OK);
    EXPECT_FALSE(project.IsToSaveExtras());
    ProjectAnalyser reopened;
    EXPECT_EQ(reopened.Open(folder.Path(), "Works"), Ret_OK);
    EXPECT_TRUE(reopened.HasAlarms());
}

TEST_F(ProjectAnalyserFiles, AreNotNeededByASet) {
    ProjectAnalyser set;
    EXPECT_EQ(set.OpenSet(project.GetSubtree(2)), Ret_OK);
    EXPECT_EQ(Outline(set), "..DE ...rms ...spec");
    EXPECT_EQ(set.GetChildren(0).size(), 2);
    EXPECT_EQ(set.Save(), Ret::FileNotSpecified);
    EXPECT_EQ(set.SaveExtras(), Ret::FileNotSpecified);
    EXPECT_EQ(set.OpenSet(project.GetSubtree(1)), Ret_OK);
    EXPECT_EQ(set.GetSize(), 0);
    EXPECT_TRUE(set.IsOpened());
    EXPECT_THROW(set.OpenSet({}), std::out_of_range);

    // A set leaves files alone that happen to lie where the program was started.
    set.Open(*project.GetItem(3));
    const std::filesystem::path here = std::filesystem::current_path();
    std::filesystem::current_path(folder.Path());
    folder.Write("data/Data_00003.bin", "result");
    EXPECT_EQ(set.DeleteItem(0, 3), Ret_OK);
    std::filesystem::current_path(here);
    EXPECT_EQ(folder.Read("data/Data_00003.bin"), "result");
}

TEST_F(ProjectAnalyserFiles, HandOutReferences) {
    const FileBytes references = Bytes(int64_t{12}, 4711, 3, int64_t{8});
    folder.Write("Plant/references", {references.begin(), references.end()});
    ASSERT_EQ(Reopen(), Ret_OK);
    Stream* stream = nullptr;
    EXPECT_FALSE(project.GetReferences(4, stream));
    ASSERT_TRUE(project.GetReferences(3, stream));
    int value = 0;
    EXPECT_TRUE(stream->ReadBuf(&value, sizeof value));
    EXPECT_EQ(value, 4711);
    project.Close();
    EXPECT_FALSE(project.GetReferences(3, stream));
}

TEST_F(ProjectAnalyserFiles, TellTheTreeToPeople) {
    project.RemoveFromTree(4);
    project.WriteCheckFile();
    EXPECT_EQ(folder.Read("Plant/script.txt"),
              " 0Plant, id:     0, parent:     0, valid: 1, flags: 0, 000_root\n"
              " 1     Pump, id:     1, parent:     0, valid: 1, flags: 0, 001_machine\n"
              " 2          DE, id:     2, parent:     1, valid: 1, flags: 0, 002_measplace\n"
              " 3               rms, id:     3, parent:     2, valid: 1, flags: 0, "
              "003_stat_ch:1_B:10-1000_NS:4096_mm/s\n"
              " 4          NDE, id:     5, parent:     1, valid: 1, flags: 0, 005_measplace\n"
              " 5               rms, id:     6, parent:     5, valid: 1, flags: 0, "
              "006_stat_ch:1_B:10-1000_NS:4096_mm/s\n"
              " 6     Fan, id:     7, parent:     0, valid: 1, flags: 0, 007_machine\n");
}
