#include <gtest/gtest.h>

#include "fatdisk.h"
#include "files.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/project/projectbalancer.h"
#include "kovra/project/projectrecorder.h"
#include "screen/itemnotes.h"
#include "wrapper/run/deleteproc.h"
#include "wrapper/set/set.h"

using namespace kovra;

namespace {

/// A way to delete results of the project "Plant". It has the machine 1 with the places 2 and 5.
struct Way {
    const char* name;
    Ret (*remove)(ProjectAnalyser& project);
};

void PrintTo(const Way& way, std::ostream* out) {
    *out << way.name;
}

/// Loads the trend view of a place.
void Load(wrapper::Set& set, ProjectAnalyser& project, uint32_t place) {
    set.Load(&project, place);
    wrapper::DataLoader loader(set);
    loader.Start();
    loader.WaitForFinishNoStop();
}

const Way ways[] = {
    {"last result",
     [](ProjectAnalyser& project) {
         wrapper::Set set;
         Load(set, project, 2);
         set.ClearLastData();
         return Ret_OK;
     }},
    {"results of a place", [](ProjectAnalyser& project) { return project.ClearItem(1, 2); }},
    {"results of a project", [](ProjectAnalyser& project) { return project.ClearProject(); }},
    {"data cell", [](ProjectAnalyser& project) { return project.DeleteItem(2, 3); }},
    {"place", [](ProjectAnalyser& project) { return project.DeleteItem(1, 2); }},
    {"machine", [](ProjectAnalyser& project) { return project.DeleteItem(0, 1); }},
    {"project",
     [](ProjectAnalyser& project) { return ProjectAnalyser::Delete(project.GetRoot(), project.GetName()); }},
};

/// Saves a result for each data cell of a place, as the screen does.
void Measure(ProjectAnalyser& project, uint32_t place) {
    wrapper::Set set;
    ASSERT_TRUE(set.Load(&project, place));
    for (graph::Cell* const cell : set.GetCells()) {
        engine::Meas& result = cell->m_live;
        result.m_head.id = cell->m_item.id;
        result.m_sampleSignals.at(0).signal.push_back(1);
        result.m_status = engine::Meas::Done;
        result.m_newData = true;
    }
    set.SaveData();
}

void Make(const std::string& folder, ProjectAnalyser& project) {
    ASSERT_EQ(ProjectAnalyser::New(folder, "Plant", kovra_item::def), Ret_OK);
    ASSERT_EQ(project.Open(folder, "Plant"), Ret_OK);
    for (const uint32_t parent : {0, 1, 2, 2, 1, 5}) {
        kovra_item* item = nullptr;
        ASSERT_EQ(project.AddItem(item, parent, ProjectAnalyser::NO_ID, {}, false), Ret_OK);
    }
    Measure(project, 2);
    Measure(project, 5);
    ASSERT_EQ(project.GetDatacellFlag(0), MeasuredState::ALL);
}

/// The data cells of a project that are said to be measured, but have no result.
int CountLies(const std::string& folder) {
    ProjectAnalyser project;
    if (project.Open(folder, "Plant") != Ret_OK) return 0;
    return static_cast<int>(std::ranges::count_if(project.GetTree(), [&](const kovra_item* item) {
        return item->IsDataCell() && item->data.datacell.datacell_flags &&
               !project.HasDataCellData(item->id, true);
    }));
}

/// Something that the user deletes as a whole. Here it is called "Plant".
struct Whole {
    const char* name;
    Ret (*make)(const std::string& folder);
    Ret (*remove)(const std::string& folder, const std::string& name);
};

Ret MakeProject(const std::string& folder) {
    return ProjectAnalyser::New(folder, "Plant", kovra_item::def);
}

Ret WriteNotes(const std::string& folder, const std::string& name, const std::vector<Note>& notes) {
    const auto edit = [&notes](std::vector<Note>& edited) {
        edited = notes;
        return true;
    };
    return screen::EditNotes({folder, folder, AppendPath(folder, name)}, edit) ? Ret_OK : Ret::Write;
}

const Whole wholes[] = {
    {"project", MakeProject, ProjectAnalyser::Delete},
    {"results of a project",
     [](const std::string& folder) {
         const Ret ret = MakeProject(folder);
         return ret == Ret_OK ? CreateEmptyDirectory(folder + "/Plant/data") : ret;
     },
     [](const std::string& folder, const std::string& name) { return ProjectAnalyser::Clear(folder, name); }},
    {"run-up", MakeProject,
     [](const std::string& folder, const std::string& name) {
         wrapper::Deleter deleter("", {AppendPath(folder, name)});
         deleter.Start();
         deleter.WaitForFinishNoStop();
         return deleter.m_ok ? Ret_OK : Ret::Write;
     }},
    {"balancing job",
     [](const std::string& folder) { return ProjectBalancer::New(folder, "Plant", BalancerHead::def); },
     ProjectBalancer::Delete},
    {"recording", [](const std::string& folder) { return ProjectRecorder::New(folder, "Plant"); },
     ProjectRecorder::Delete},
    {"data of a recording",
     [](const std::string& folder) {
         const Ret ret = ProjectRecorder::New(folder, "Plant");
         return ret == Ret_OK ? ReplaceFile(folder + "/Plant/data", "x") : ret;
     },
     ProjectRecorder::Clear},
    {"last note", [](const std::string& folder) { return WriteNotes(folder, "Plant", {{}}); },
     [](const std::string& folder, const std::string& name) { return WriteNotes(folder, name, {}); }},
};

class PowerCutWhileDeleting : public testing::TestWithParam<Way> {};

}  // namespace

// A check tells the user that a place is measured. Without a result behind it, nobody would measure there.
TEST_P(PowerCutWhileDeleting, LeavesNoCheckWithoutAResult) {
    const TempFolder folder;
    FatDisk disk(folder.Path());
    ProjectAnalyser project;
    disk.DuringSave([&] { ASSERT_NO_FATAL_FAILURE(Make(folder.Path(), project)); });

    std::set<FatDisk::Files> states = disk.DuringSave([&] { ASSERT_EQ(GetParam().remove(project), Ret_OK); });
    EXPECT_GT(states.size(), 1);
    states.merge(disk.Now());
    for (const FatDisk::Files& files : states) {
        const TempFolder after;
        FatDisk::Put(files, after.Path());
        RestoreBackups(after.Path());
        EXPECT_EQ(CountLies(after.Path()), 0) << after.List();
    }
}

INSTANTIATE_TEST_SUITE_P(Deleting, PowerCutWhileDeleting, testing::ValuesIn(ways), [](const auto& test) {
    std::string name = test.param.name;
    std::ranges::replace(name, ' ', '_');
    return name;
});

TEST(PowerCutAfterDeleting, BringsNothingBack) {
    for (const Whole& whole : wholes) {
        SCOPED_TRACE(whole.name);
        const TempFolder folder;
        FatDisk disk(folder.Path());
        disk.DuringSave([&] { ASSERT_EQ(whole.make(folder.Path()), Ret_OK); });
        disk.DuringSave([&] { ASSERT_EQ(whole.remove(folder.Path(), "Plant"), Ret_OK); });
        for (const FatDisk::Files& files : disk.Now()) {
            const TempFolder after;
            FatDisk::Put(files, after.Path());
            RestoreBackups(after.Path());
            EXPECT_EQ(after.List(), folder.List());
        }
    }
}
