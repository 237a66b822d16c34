#include <algorithm>
#include <functional>
#include <sys/stat.h>

#include "analyser.h"
#include "kovra/core/replacefile.h"
#include "kovra/measure/records.h"
#include "kovra/project/itempaths.h"

using namespace kovra;

/// The project, with files of every sort for the cells 3 and 6, and notes for the place 2.
class ProjectAnalyserClear : public AnalyserTest {
protected:
    void SetUp() override {
        AnalyserTest::SetUp();
        for (const char id : {'3', '6'}) {
            Measure(id - '0', DataCellParam::FLAG_MEASURED | DataCellParam::FLAG_PROBLEM);
            const std::string number = std::string("0000") + id;
            folder.Write("Plant/records/Records_" + number + "/header", "x");
            folder.Write("Plant/images/Images_" + number + "/1.png", "x");
            folder.Write("Plant/ref/Ref_" + number + ".bin", "x");
            folder.Write("Plant/notices/Notices_" + number + ".txt", "x");
        }
        folder.Write("Plant/notices/Notices_00002.txt", "x");
        folder.Write("Plant/scriptex", R"({"borders": {"3": {"names": ["a"]}, "6": 1},
                                           "limits": {"3": {"type": "user"}, "6": {"type": "none"}}})");
        ASSERT_EQ(project.Save(), Ret_OK);
        ASSERT_EQ(Reopen(), Ret_OK);
        std::filesystem::remove(folder.Path("Plant/script.backup"));
    }

    /// The folders with files of items, and the last digits of their ids: "data:36 notices:236".
    std::string Files() {
        std::string text;
        for (const char* dir : {"data", "records", "images", "ref", "notices"}) {
            const std::filesystem::path path = folder.Path("Plant/") + dir;
            if (!std::filesystem::exists(path)) continue;
            std::string ids;
            for (const auto& entry : std::filesystem::directory_iterator(path))
                ids += entry.path().stem().string().back();
            std::ranges::sort(ids);
            text += (text.empty() ? "" : " ") + std::string(dir) + ":" + ids;
        }
        return text;
    }

    /// Whether the disk has the project as the user sees it now.
    bool IsSafe() {
        ProjectAnalyser stored;
        return stored.Open(folder.Path(), "Plant") == Ret_OK && stored.IsEqual(project);
    }
};

TEST_F(ProjectAnalyserClear, TakesWhatBelongsToTheItems) {
    EXPECT_EQ(Files(), "data:36 records:36 images:36 ref:36 notices:236");

    EXPECT_EQ(project.ClearChecksItem(1, 2), Ret_OK);
    EXPECT_TRUE(IsSafe());
    EXPECT_EQ(project.GetItem(3)->data.datacell.datacell_flags, 0);
    EXPECT_EQ(project.GetItem(3)->data.datacell.preview.state, DataPreview::Values);
    EXPECT_EQ(project.GetItem(6)->data.datacell.datacell_flags, 3);
    EXPECT_EQ(Files(), "data:36 records:36 images:36 ref:36 notices:236");

    EXPECT_TRUE(project.HasItemData(2, false));
    EXPECT_EQ(project.ClearItem(1, 2), Ret_OK);
    EXPECT_EQ(project.GetItem(3)->data.datacell.preview.state, DataPreview::Empty);
    EXPECT_FALSE(project.HasItemData(2, true));
    EXPECT_TRUE(project.HasItemData(1, true));
    EXPECT_EQ(Files(), "data:6 records:6 images:6 ref:36 notices:236");
    EXPECT_TRUE(IsSafe() && !project.IsModified() && !project.IsToSaveExtras());

    EXPECT_EQ(project.DeleteItem(1, 2), Ret_OK);
    EXPECT_EQ(Files(), "data:6 records:6 images:6 ref:6 notices:6");
    EXPECT_EQ(Outline(project), "Plant .Pump ..NDE ...rms .Fan");
    EXPECT_TRUE(IsSafe());
    EXPECT_EQ(project.SaveExtras(), Ret_OK);
    EXPECT_EQ(folder.Read("Plant/scriptex").find("\"3\""), std::string::npos);
    EXPECT_NE(folder.Read("Plant/scriptex").find("\"6\""), std::string::npos);

    EXPECT_EQ(project.DeleteItem(0, 1), Ret_OK);
    EXPECT_EQ(Files(), "") << "empty folders go too";
    EXPECT_EQ(Outline(project), "Plant .Fan");
}

TEST_F(ProjectAnalyserClear, TakesTheCopiesOfDamagedResults) {
    const auto damage = [this] {
        for (const char* copy : {"3.bin.damaged01", "3.bin.damaged03", "6.bin.damaged01"})
            folder.Write(std::string("Plant/data/Data_0000") + copy, "x");
    };
    const auto count = [this] {
        const std::string files = folder.List();
        int copies = 0;
        for (size_t at = 0; (at = files.find(SFX_DAMAGED, at)) != files.npos; ++at)
            ++copies;
        return copies;
    };
    damage();
    EXPECT_EQ(project.ClearChecksItem(2, 3), Ret_OK);
    EXPECT_EQ(count(), 3);
    EXPECT_EQ(project.ClearItem(2, 3), Ret_OK);
    EXPECT_EQ(count(), 1);
    damage();
    EXPECT_EQ(project.DeleteItem(2, 3), Ret_OK);
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(project.DeleteItem(1, 5), Ret_OK);
    EXPECT_EQ(folder.Read("Plant/data"), "-");
}

// The tree can be written only where the images of cell 3 were, as on a full disk.
TEST_F(ProjectAnalyserClear, MakesRoomForTheTree) {
    const struct {
        const char* name;
        std::function<Ret()> clear;
    } cases[] = {
        {"place", [&] { return project.ClearItem(1, 2); }},
        {"deleted place", [&] { return project.DeleteItem(1, 2); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        folder.Write("Plant/images/Images_00003/1.png", "x");
        std::filesystem::create_symlink("images/Images_00003", folder.Path("Plant/script.tmp"));
        EXPECT_EQ(c.clear(), Ret_OK);
        EXPECT_TRUE(std::filesystem::is_symlink(folder.Path("Plant/script")));
        ProjectAnalyser stored;
        ASSERT_EQ(stored.Open(folder.Path(), "Plant"), Ret_OK);
        EXPECT_EQ(Outline(stored), Outline(project));
        EXPECT_EQ(stored.GetDatacellFlag(2), 0);
        std::filesystem::remove(folder.Path("Plant/script"));
        std::filesystem::remove_all(folder.Path("Plant/images/Images_00003"));
        ASSERT_EQ(project.Save(), Ret_OK);
    }
}

TEST_F(ProjectAnalyserClear, KeepsADeletedCellThatHasResults) {
    kovra_item* kept = nullptr;
    EXPECT_EQ(project.DeleteDataCellItem(5, 3, kept), Ret::ParentNotFound);
    EXPECT_EQ(project.DeleteDataCellItem(0, 7, kept), Ret::ItemBadLevel);
    EXPECT_EQ(project.DeleteDataCellItem(2, 99, kept), Ret::ItemNotFound);
    EXPECT_FALSE(project.IsModified());

    std::filesystem::remove_all(folder.Path("Plant/data"));
    std::filesystem::remove_all(folder.Path("Plant/images"));
    EXPECT_EQ(project.DeleteDataCellItem(2, 3, kept), Ret_OK);
    EXPECT_EQ(kept, project.GetItem(3)) << "there are recordings";
    EXPECT_FALSE(kept->data.datacell.valid);
    EXPECT_EQ(Files(), "records:36 ref:36 notices:236");

    EXPECT_EQ(project.DeleteDataCellItem(2, 4, kept), Ret_OK);
    EXPECT_EQ(kept, nullptr);
    EXPECT_FALSE(project.ExistsItem(4));

    EXPECT_EQ(project.ClearItem(1, 2), Ret_OK);
    EXPECT_EQ(project.GetDatacellFlag(0), 3) << "nothing is left to be measured";
    const std::string tree = folder.Read("Plant/script");
    EXPECT_EQ(project.Save(), Ret_OK);
    EXPECT_TRUE(folder.Read("Plant/script") == tree) << "it has gone with its results";
}

// A deleted cell that went with its results leaves these files behind.
TEST_F(ProjectAnalyserClear, LeavesNothingOfADeletedCellToTheNextOne) {
    const FileBytes references = Bytes(int64_t{8}, 8, int64_t{0});
    const struct {
        const char* file;
        std::string text;
    } cases[] = {
        {"references", {references.begin(), references.end()}},
        {"notices/Notices_00008.txt", "x"},
        {"ref/Ref_00008.bin", "x"},
        {"scriptex", R"({"limits": {"8": {"type": "user"}}})"},
        {"scriptex", R"({"borders": {"8": {"names": ["a"]}}})"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.file + test.text);
        folder.Write(std::string("Plant/") + test.file, test.text);
        ASSERT_EQ(Reopen(), Ret_OK);
        ASSERT_EQ(project.GetNewId(), 8);
        EXPECT_EQ(Add(2, "time")->id, 9);
        std::filesystem::remove(folder.Path("Plant/") + test.file);
    }
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_EQ(Add(2, "time")->id, 8);
}

// Where a save failed, the next start finds a backup, and puts it in the place of a file that is missing.
TEST_F(ProjectAnalyserClear, BringsNothingBackAtTheNextStart) {
    for (const char* file : {"data/Data_00003.bin.bck", "notices/Notices_00003.txt.bck"})
        folder.Write(std::string("Plant/") + file, "old");
    EXPECT_EQ(project.ClearItem(2, 3), Ret_OK);
    RestoreBackups(folder.Path());
    EXPECT_EQ(Files(), "data:6 records:6 images:6 ref:36 notices:236");
    folder.Write("Plant/notices/Notices_00003.txt.bck", "old");
    EXPECT_EQ(project.DeleteItem(2, 3), Ret_OK);
    RestoreBackups(folder.Path());
    EXPECT_EQ(Files(), "data:6 records:6 images:6 ref:6 notices:26");

    folder.Write("job", "new");
    folder.Write("job.bck", "old");
    EXPECT_EQ(Project::Rename(folder.Path(), "renamed", "job"), Ret_OK);
    RestoreBackups(folder.Path());
    EXPECT_EQ(folder.Read("job"), "-");
    EXPECT_EQ(folder.Read("renamed"), "new");
}

TEST_F(ProjectAnalyserClear, WorksOnWholeProjects) {
    const std::string root = folder.Path();
    const std::string trend = "Plant/2026_12_13_09_17_35/script";
    folder.Write(trend, "x");
    EXPECT_EQ(ProjectAnalyser::ClearChecks(root, "Plant"), Ret_OK);
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_EQ(project.GetDatacellFlag(0), 0);
    EXPECT_EQ(project.GetItem(3)->data.datacell.preview.values[0], 1.5);
    EXPECT_EQ(Files(), "data:36 records:36 images:36 ref:36 notices:236");

    EXPECT_EQ(ProjectAnalyser::Clear(root, "Plant"), Ret_OK);
    EXPECT_EQ(Files(), "ref:36 notices:236");
    EXPECT_EQ(folder.Read(trend), "-");
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_EQ(Outline(project), whole);
    EXPECT_EQ(project.GetItem(3)->data.datacell.preview.state, DataPreview::Empty);

    EXPECT_EQ(ProjectAnalyser::Clear(root, "missing"), Ret::FileDescriptor);
    EXPECT_EQ(ProjectAnalyser::ClearChecks(root, "missing"), Ret::FileDescriptor);
    EXPECT_EQ(ProjectAnalyser::Copy(root, "Copy", "missing"), Ret::FileDescriptor);
    folder.Write("._Plant", "of a PC");
    for (const char* name : {"Plant", "._Plant"})
        EXPECT_EQ(ProjectAnalyser::Delete(root, name), Ret_OK) << name;
    EXPECT_EQ(folder.List(), "");
}

TEST_F(ProjectAnalyserClear, NeedsNoFiles) {
    ProjectAnalyser set;
    set.OpenSet(project.GetSubtree(2));
    EXPECT_EQ(set.GetDatacellFlag(0), 6);
    EXPECT_EQ(set.ClearProject(), Ret_OK);
    EXPECT_EQ(set.GetDatacellFlag(0), 0);

    // A project without a name lies nowhere, and not in the folder of all projects.
    EXPECT_EQ(set.Save(folder.Path(), ""), Ret::FileNotSpecified);
    EXPECT_EQ(set.ClearProject(), Ret_OK);
    EXPECT_EQ(Files(), "data:36 records:36 images:36 ref:36 notices:236");
}

TEST_F(ProjectAnalyserClear, TellsWhenTheTreeCannotBeSaved) {
    const std::function<Ret()> cases[] = {
        [&] { return ProjectAnalyser::Clear(folder.Path(), "Plant"); },
        [&] { return ProjectAnalyser::ClearChecks(folder.Path(), "Plant"); },
        [&] { return project.ClearItem(1, 5); },
        [&] { return project.DeleteItem(1, 5); },
    };
    for (const auto& clear : cases)
        EXPECT_EQ(WithFullDisk(10, [&] { return static_cast<int>(clear()); }), static_cast<int>(Ret::Write));
}

TEST_F(ProjectAnalyserClear, KeepsTheChecksOfResultsThatCannotBeDeleted) {
    const std::function<Ret()> cases[] = {
        [&] { return project.ClearItem(0, 1); },
        [&] { return project.ClearProject(); },
        [&] { return ProjectAnalyser::Clear(folder.Path(), "Plant"); },
    };
    const std::string pipe = folder.Path("Plant/records/Records_00003/pipe");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);  // a pipe is no file, and so left alone
    for (const auto& clear : cases) {
        Measure(6);
        EXPECT_EQ(clear(), Ret::Write);
        ASSERT_EQ(Reopen(), Ret_OK);
        EXPECT_EQ(project.GetItem(3)->data.datacell.datacell_flags, 3);
        EXPECT_EQ(project.GetItem(6)->data.datacell.datacell_flags, 0) << "its results are gone";
    }
}

TEST_F(ProjectAnalyserClear, ListsProjects) {
    const std::string root = folder.Path();
    const auto flags = [&] {
        ProjectAnalyserInfo info;
        ProjectAnalyser::GetInfo(root, "Plant", info);
        EXPECT_EQ(info.rootLevel, LVL_ROOT);
        return info.flags;
    };
    EXPECT_EQ(flags(), 6) << "as saved";
    for (const char* text : {"", "INFO", "INFO\2\0\0\0"}) {
        folder.Write("Plant/info", text);
        EXPECT_EQ(flags(), 6) << "made anew";
        EXPECT_EQ(folder.Read("Plant/info").size(), 25);
    }
    std::filesystem::create_directory(folder.Path("Plant/info.tmp"));  // where a new info would be written
    EXPECT_EQ(project.DeleteItem(2, 4), Ret_OK);
    EXPECT_EQ(flags(), 3) << "and not those of the tree before";
    std::filesystem::remove(folder.Path("Plant/info.tmp"));
    EXPECT_EQ(project.Save(), Ret_OK);
    EXPECT_EQ(flags(), 7);
    std::filesystem::remove(folder.Path("Plant/info"));
    EXPECT_EQ(flags(), 3) << "which says the same";

    EXPECT_FALSE(ProjectAnalyser::ContainsRootNotices(root, "Plant"));
    folder.Write("Plant/notices/Notices_00000.txt", "x");
    EXPECT_TRUE(ProjectAnalyser::ContainsRootNotices(root, "Plant"));
    EXPECT_TRUE(ProjectAnalyser::IsStructured(root, "Plant"));
    EXPECT_EQ(ProjectAnalyser::GetRootLevel(root, "missing"), LVL_DATA);

    for (const char* dir : {"data", "records", "images"}) {
        EXPECT_TRUE(ProjectAnalyser::HasData(root, "Plant"));
        std::filesystem::remove_all(folder.Path("Plant/") + dir);
    }
    EXPECT_FALSE(ProjectAnalyser::HasData(root, "Plant"));
    std::filesystem::remove(folder.Path("Plant/info"));
    EXPECT_EQ(flags(), 0) << "without data the checks mean nothing";
    folder.Write("Plant/2026_12_13_09_17_35/script", "x");
    EXPECT_TRUE(ProjectAnalyser::HasData(root, "Plant"));
}

TEST_F(ProjectAnalyserClear, GoesOnWithAnEmptyCopy) {
    EXPECT_EQ(project.SaveAs(folder.Path(), "Copy"), Ret_OK);
    EXPECT_EQ(project.SaveExtras(), Ret_OK);
    EXPECT_EQ(Files(), "data:36 records:36 images:36 ref:36 notices:236");
    ASSERT_EQ(project.Open(folder.Path(), "Copy"), Ret_OK);
    EXPECT_EQ(Outline(project), whole);
    EXPECT_EQ(project.GetDatacellFlag(0), 0);
    EXPECT_EQ(project.GetLimits(3)["type"], "user");
}
