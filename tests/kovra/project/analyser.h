#pragma once

#include <gtest/gtest.h>

#include "files.h"
#include "kovra/project/projectanalyser.h"

namespace kovra {

/// The names of all items in their order, behind a dot for each level: "Plant .Pump ..Bearing ...rms".
inline std::string Outline(const ProjectAnalyser& project) {
    std::string text;
    for (const kovra_item* item : project.GetTree())
        text += (text.empty() ? "" : " ") + std::string(item->data.level, '.') + item->name;
    return text;
}

/// An open project "Plant" in a folder of its own:
///
///     0 Plant
///     1   Pump
///     2     DE     3 rms, 4 spec
///     5     NDE    6 rms
///     7   Fan
class AnalyserTest : public ::testing::Test {
protected:
    void SetUp() override {
        kovra_item root;
        root.SetName({"Plant"});
        ASSERT_EQ(ProjectAnalyser::New(folder.Path(), "Plant", root), Ret_OK);
        ASSERT_EQ(project.Open(folder.Path(), "Plant"), Ret_OK);
        Add(0, "Pump");
        Add(1, "DE");
        Add(2, "rms");
        Add(2, "spec");
        Add(1, "NDE");
        Add(5, "rms");
        Add(0, "Fan");
        ASSERT_EQ(project.Save(), Ret_OK);
        ASSERT_EQ(Outline(project), whole);
    }

    kovra_item* Add(uint32_t parent, const char* name) {
        kovra_item* item = nullptr;
        EXPECT_EQ(project.AddItem(item, parent, 0, {name}, true), Ret_OK);
        return item;
    }

    /// Gives a data cell a result on the disk.
    void Measure(uint32_t id, uint8_t flags = DataCellParam::FLAG_MEASURED) {
        char name[40];
        std::snprintf(name, sizeof name, "Plant/data/Data_%05u.bin", id);
        folder.Write(name, "result");
        kovra_item item = *project.GetItem(id);
        item.data.datacell.datacell_flags = flags;
        item.data.datacell.preview.Set({1, 2}, 25, 1.5, 0, 0, 0);
        EXPECT_EQ(project.EditItem(item, false), Ret_OK);
    }

    Ret Reopen() { return project.Open(folder.Path(), "Plant"); }

    static constexpr char whole[] = "Plant .Pump ..DE ...rms ...spec ..NDE ...rms .Fan";
    TempFolder folder;
    ProjectAnalyser project;
};

}  // namespace kovra
