#include "analyser.h"

using namespace kovra;

using ProjectAnalyserTree = AnalyserTest;

namespace {

std::string Ids(const std::vector<kovra_item*>& items) {
    std::string text;
    for (const kovra_item* item : items)
        text += (text.empty() ? "" : " ") + std::to_string(item->id);
    return text;
}

}  // namespace

TEST_F(ProjectAnalyserTree, IsWalkedInEveryDirection) {
    EXPECT_EQ(Ids(project.GetChildren(0)), "1 7");
    EXPECT_EQ(Ids(project.GetChildren(2)), "3 4");
    EXPECT_EQ(Ids(project.GetChildren(7)), "");
    EXPECT_EQ(Ids(project.GetSubtree(1)), "1 2 3 4 5 6");
    EXPECT_EQ(Ids(project.GetSubtree(99)), "");
    EXPECT_EQ(project.GetEnd(1), 7);
    EXPECT_EQ(project.GetEnd(99), 99);

    EXPECT_EQ(project.GetParent(0), nullptr);
    EXPECT_EQ(project.GetParent(99), nullptr);
    EXPECT_EQ(project.GetParent(6)->id, 5);
    EXPECT_EQ(project.GetMachineItem(6)->id, 1);
    EXPECT_EQ(project.GetMachineItem(1)->id, 1);
    EXPECT_EQ(project.GetMachineItem(0), nullptr);
    EXPECT_EQ(project.GetChild(2, 4)->id, 4);
    EXPECT_EQ(project.GetChild(1, 4), nullptr);

    EXPECT_EQ(project.GetChildNextValid(2, 3)->id, 4);
    EXPECT_EQ(project.GetChildNextValid(1, 2)->id, 5);
    EXPECT_EQ(project.GetChildNextValid(1, 5), nullptr);
    project.GetItem(4)->data.datacell.valid = false;
    EXPECT_EQ(project.GetChildNextValid(2, 3), nullptr);

    EXPECT_EQ(project.GetIndex(99), project.GetSize());
    EXPECT_EQ(project.GetIndex(ProjectAnalyser::NO_ID), project.GetSize());
}

TEST_F(ProjectAnalyserTree, EndsWithDamagedParents) {
    ProjectAnalyser damaged;
    for (const uint32_t id : {1, 2, 3}) {
        kovra_item item;
        item.id = id;
        item.data.level = LVL_MEASPLACE;
        damaged.PushItem(&item, id % 3 + 1);  // 1 below 2, 2 below 3 and 3 below 1
    }
    for (const uint32_t id : {1, 2, 3}) {
        EXPECT_EQ(damaged.GetMachineItem(id), nullptr);
        EXPECT_LE(damaged.GetChildren(id).size(), 1);
    }
}

TEST_F(ProjectAnalyserTree, TakesNewItemsWhereTheyBelong) {
    kovra_item* item = nullptr;
    EXPECT_EQ(project.AddItem(item, 0, 1, {"Gear"}, true), Ret_OK);
    EXPECT_EQ(item->id, 8);
    EXPECT_EQ(item->data.level, LVL_MACHINE);
    EXPECT_EQ(project.AddItem(item, 2, 1, {"rms"}, false), Ret_OK);  // there is no child 1 to put it behind
    EXPECT_EQ(item->data.datacell.preview.state, DataPreview::Empty);
    EXPECT_EQ(project.AddItem(item, 2, 3, {}, true), Ret_OK);
    EXPECT_EQ(Outline(project),
              "Plant .Pump ..DE ...rms ...010_stat_ch:1_B:10-1000_NS:4096_mm/s ...spec ...rms ..NDE ...rms "
              ".Gear .Fan");

    project.DeleteItem(2, 10);
    EXPECT_EQ(project.GetItem(10), nullptr);
    EXPECT_STREQ(project.GetItem(7)->name, "Fan");
    EXPECT_EQ(Add(0, "Mill")->id, 10);
}

TEST_F(ProjectAnalyserTree, RefusesWhatDoesNotFitAndChangesNothing) {
    kovra_item* out = project.GetItem(1);
    kovra_item moved = *project.GetItem(3);
    moved.parentId = 5;
    kovra_item raised = *project.GetItem(3);
    raised.data.level = LVL_MEASPLACE;
    kovra_item unknown = *project.GetItem(3);
    unknown.id = 99;
    kovra_item invalid = *project.GetItem(6);
    invalid.data.datacell.valid = false;
    ASSERT_EQ(project.EditItem(invalid, true), Ret_OK);
    ASSERT_EQ(project.Save(), Ret_OK);

    const struct {
        const char* what;
        Ret got;
        Ret expected;
    } cases[] = {
        {"add below nothing", project.AddItem(out, 99, 0, {"x"}, true), Ret::ParentNotFound},
        {"add below a cell", project.AddItem(out, 3, 0, {"x"}, true), Ret::ParentBadLevel},
        {"add a second name", project.AddItem(out, 2, 0, {"rms", 1250}, true), Ret::ItemExists},
        {"copy below nothing", project.CopyItem(out, 99, 3, {"x"}), Ret::ParentNotFound},
        {"copy below a cell", project.CopyItem(out, 3, 3, {"x"}), Ret::ParentBadLevel},
        {"copy to a used name", project.CopyItem(out, 2, 3, {"spec"}), Ret::ItemExists},
        {"copy nothing", project.CopyItem(out, 2, 99, {"x"}), Ret::ItemNotFound},
        {"copy a deleted cell", project.CopyItem(out, 5, 6, {"x"}), Ret::InvalidItem},
        {"edit nothing", project.EditItem(unknown, true), Ret::ItemNotFound},
        {"edit the level", project.EditItem(raised, true), Ret::ItemBadLevel},
        {"edit the parent", project.EditItem(moved, true), Ret::ParentNotFound},
        {"rename nothing", project.RenameItem(2, 99, {"x"}, true), Ret::ItemNotFound},
        {"rename elsewhere", project.RenameItem(5, 3, {"x"}, true), Ret::ParentNotFound},
        {"rename to the own name", project.RenameItem(2, 3, {"rms"}, true), Ret::ItemExists},
        {"swap nothing", project.Swap(2, 3, 99), Ret::ItemNotFound},
        {"swap with elsewhere", project.Swap(2, 3, 6), Ret::ParentNotFound},
        {"delete nothing", project.DeleteItem(2, 99), Ret::ItemNotFound},
        {"clear elsewhere", project.ClearItem(5, 3), Ret::ParentNotFound},
    };
    for (const auto& test : cases)
        EXPECT_EQ(test.got, test.expected) << test.what;
    EXPECT_EQ(out, nullptr);
    EXPECT_FALSE(project.IsModified());
}

TEST_F(ProjectAnalyserTree, CopiesWithoutResults) {
    Measure(3);
    kovra_item deleted = *project.GetItem(4);
    deleted.data.datacell.valid = false;
    deleted.originId1 = 5;
    project.EditItem(deleted, true);
    project.GetItem(2)->originId3 = 5;
    Json::Value limits;
    limits["type"] = "user";
    project.SetLimits(3, limits, {});

    kovra_item* copy = nullptr;
    ASSERT_EQ(project.CopyItem(copy, 0, 1, {"Pump 2"}), Ret_OK);
    EXPECT_EQ(Outline(project),
              "Plant .Pump ..DE ...rms ...spec ..NDE ...rms .Pump 2 ..DE ...rms ..NDE ...rms .Fan");
    EXPECT_EQ(Ids(project.GetSubtree(copy->id)), "8 9 10 11 12");
    EXPECT_EQ(Ids(project.GetChildren(8)), "9 11");
    EXPECT_EQ(Ids(project.GetChildren(0)), "1 8 7");
    EXPECT_EQ(project.GetItem(9)->originId3, 0);
    EXPECT_EQ(project.GetItem(10)->data.datacell.datacell_flags, 0);
    EXPECT_EQ(project.GetItem(10)->data.datacell.preview.state, DataPreview::Empty);
    EXPECT_EQ(project.GetLimits(10), limits);
    EXPECT_EQ(project.GetItem(10)->Limits(), limits);
    EXPECT_TRUE(project.GetLimits(12).isNull());
}

TEST_F(ProjectAnalyserTree, EditsWithinWhatTheResultsAllow) {
    kovra_item item = *project.GetItem(3);
    EXPECT_EQ(project.EditItem(item, true), Ret_OK);
    EXPECT_FALSE(project.IsModified()) << "nothing was changed";
    item.data.datacell.graph.scaleMax = 2;
    EXPECT_EQ(project.EditItem(item, false), Ret_OK);
    EXPECT_TRUE(project.IsDataModified() && !project.IsStructureModified());

    item.data.datacell.definition.stat.stat_lowpass = 500;
    EXPECT_EQ(project.EditItem(item, true), Ret_OK);
    EXPECT_TRUE(project.IsStructureModified());

    Measure(3);
    item = *project.GetItem(3);
    item.data.datacell.definition.stat.stat_lowpass = 800;
    EXPECT_EQ(project.EditItem(item, true), Ret::BadArg);
    EXPECT_EQ(project.GetItem(3)->data.datacell.definition.stat.stat_lowpass, 500);
    item.data.datacell.definition.stat.stat_lowpass = 500;
    item.data.datacell.definition.stat.stat_avg = 4;
    EXPECT_EQ(project.EditItem(item, true), Ret_OK);
}

TEST_F(ProjectAnalyserTree, SwapsAndRenames) {
    EXPECT_EQ(project.Swap(2, 3, 4), Ret_OK);
    EXPECT_EQ(project.RenameItem(1, 5, {"Far end", 1250}, true), Ret_OK);
    EXPECT_EQ(Outline(project), "Plant .Pump ..DE ...spec ...rms ..Far end ...rms .Fan");
    EXPECT_EQ(project.GetIndex(3), 4);
    EXPECT_EQ(project.GetItem(5)->codepage, 1250);

    const std::string longName(60, 'n');  // only its beginning is stored
    EXPECT_EQ(project.RenameItem(1, 5, {longName}, true), Ret_OK);
    EXPECT_EQ(project.RenameItem(1, 2, {longName}, true), Ret::ItemExists);
    EXPECT_TRUE(project.ExistsName(1, {longName + "and more"}));
}

TEST_F(ProjectAnalyserTree, SumsUpTheStateOfItsCells) {
    const struct {
        uint8_t flags[3];  // the states of the cells 3, 4 and 6
        uint8_t place;     // the state of the cells 3 and 4 together
        uint8_t machine;
        uint8_t saved;  // what the summary of the project says
    } cases[] = {
        {{0, 0, 0}, 0, 0, 0}, {{1, 0, 0}, 4, 4, 4}, {{1, 1, 0}, 1, 4, 4}, {{1, 1, 1}, 1, 1, 5},
        {{3, 1, 1}, 3, 3, 7}, {{3, 0, 0}, 6, 6, 6}, {{2, 0, 0}, 2, 2, 2}, {{0, 0, 3}, 0, 6, 6},
    };
    for (const auto& test : cases) {
        const uint32_t cells[] = {3, 4, 6};
        for (int i = 0; i < 3; ++i)
            project.GetItem(cells[i])->data.datacell.datacell_flags = test.flags[i];
        EXPECT_EQ(project.GetDatacellFlag(2), test.place);
        EXPECT_EQ(project.GetDatacellFlag(1), test.machine);
        EXPECT_EQ(project.GetDatacellFlag(7), 0);
        EXPECT_EQ(project.Save(), Ret_OK);
        ProjectAnalyserInfo info;
        EXPECT_TRUE(ProjectAnalyser::ReadInfo(folder.Path("Plant"), info));
        EXPECT_EQ(info.flags, test.saved);
    }
}
