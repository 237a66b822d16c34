#include "analyser.h"
#include "parsejson.h"

using namespace kovra;

using ProjectAnalyserExtras = AnalyserTest;

TEST_F(ProjectAnalyserExtras, TakeTheAlarmsThatLimitsName) {
    const Json::Value first = ParseJson(R"({"alarm_ids": [1, 2], "type": "user"})");
    EXPECT_FALSE(project.HasAlarms());
    EXPECT_TRUE(project.GetAlarms().isNull());
    project.SetLimits(99, first, ProjectAnalyser::GetDefaultAlarms());
    EXPECT_FALSE(project.IsToSaveExtras()) << "no such cell";

    project.SetLimits(3, first, ProjectAnalyser::GetDefaultAlarms());
    std::string alarms;
    for (const Json::Value& alarm : project.GetAlarms())
        alarms += alarm["id"].asString() + alarm["severity"].asString() + alarm["color"].asString() +
                  alarm["name"].asString() + ' ';
    EXPECT_EQ(alarms, "11#009900Ok 22#00F0FFWarning 33#0099FFAlert 44#0000FFDanger ");
    EXPECT_TRUE(project.IsToSaveExtras());
    EXPECT_EQ(project.SaveExtras(), Ret_OK);
    EXPECT_FALSE(project.IsToSaveExtras());
    project.SetLimits(3, first, {});
    EXPECT_FALSE(project.IsToSaveExtras()) << "the same limits";

    project.SetLimits(4, ParseJson(R"({"alarm_ids": [5, 1, 5, 6, "x"]})"),
                      ParseJson(R"([{"id": 1, "name": "Other"}, {"id": 5, "name": "Stop"}, {"id": 7}])"));
    EXPECT_EQ(project.GetAlarms().size(), 5);
    EXPECT_EQ(project.GetAlarms()[4]["name"], "Stop");
    EXPECT_EQ(project.GetLimits(3), first);

    const std::string before = folder.Read("Plant/scriptex");
    EXPECT_EQ(WithFullDisk(5, [&] { return project.SaveExtras(); }), static_cast<int>(Ret::Write));
    EXPECT_EQ(folder.Read("Plant/scriptex"), before);
    std::filesystem::remove_all(folder.Path("Plant"));
    EXPECT_EQ(project.SaveExtras(), Ret::FileDescriptor);
    EXPECT_TRUE(project.IsToSaveExtras());
}

TEST_F(ProjectAnalyserExtras, MayHaveAnyShape) {
    const Json::Value limits = ParseJson(R"({"type": "none"})");
    for (const char* text : {"[1, 2]", "7", "{}", R"({"limits": "x", "borders": 3})",
                             R"({"limits": {"alarms": {"id": 1}, "3": 5}, "borders": {"3": [1]}})",
                             R"({"borders": {"3": {"names": "x"}}})"}) {
        SCOPED_TRACE(text);
        folder.Write("Plant/scriptex", text);
        ASSERT_EQ(Reopen(), Ret_OK);
        EXPECT_FALSE(project.HasAlarms());
        EXPECT_TRUE(project.GetBordersPaths(3).empty());
        project.GetItem(3)->Limits();
        EXPECT_EQ(project.DeleteItem(2, Add(2, "time")->id), Ret_OK);
        project.SetLimits(3, limits, ProjectAnalyser::GetDefaultAlarms());
        EXPECT_EQ(project.GetLimits(3), limits);
        EXPECT_EQ(project.GetAlarms().size(), 4);
    }
}

TEST_F(ProjectAnalyserExtras, AreNotLostWhenTheyCannotBeRead) {
    folder.Write("Plant/scriptex", R"({"limits": {"3": )");
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_TRUE(project.AreExtrasLost());
    EXPECT_TRUE(project.GetLimits(3).isNull());
    project.SetLimits(3, ParseJson(R"({"type": "none"})"), {});
    ASSERT_EQ(project.SaveExtras(), Ret_OK);
    EXPECT_EQ(folder.Read("Plant/scriptex.damaged"), R"({"limits": {"3": )");
    ASSERT_EQ(Reopen(), Ret_OK);
    EXPECT_FALSE(project.AreExtrasLost());
}

TEST_F(ProjectAnalyserExtras, NameTheBordersOfACell) {
    folder.Write("Plant/scriptex", R"({"borders": {"3": {"names": ["a.bor", "b.bor"]}}})");
    ASSERT_EQ(Reopen(), Ret_OK);
    const std::string borders = folder.Path() + "/Plant/borders/";
    EXPECT_EQ(project.GetBordersPaths(3), (std::vector{borders + "a.bor", borders + "b.bor"}));
    EXPECT_TRUE(project.GetBordersPaths(4).empty());
}
