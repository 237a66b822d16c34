#include "kovra/project/projectrecorder.h"

#include "files.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

class RecorderTest : public testing::Test {
protected:
    TempFolder folder;
    const std::string root = folder.Path("recorder");
    ProjectRecorder project;

    void SetUp() override {
        std::filesystem::create_directory(root);
        ASSERT_EQ(ProjectRecorder::New(root, "pump"), Ret::NoError);
    }
};

TEST_F(RecorderTest, KnowsWhatTheEngineRecorded) {
    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    EXPECT_TRUE(project.IsOpened());
    EXPECT_TRUE(project.GetHeader() == RecordHeader::def);
    EXPECT_EQ(project.GetInterval(), 0u);
    EXPECT_FALSE(project.RecordContainsData());

    folder.Write("recorder/pump/data", std::string(25616 * 5 / 2, 'd'));
    folder.Write("recorder/pump/preview", std::string(8 * 3, 'p'));
    const FileBytes tail = Written(RecordTail{.trigsLost = 1});
    folder.Write("recorder/pump/tail", std::string(tail.begin(), tail.begin() + 7));  // interrupted
    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    EXPECT_EQ(project.GetDataFrameCnt(), 2u);
    EXPECT_EQ(project.GetPreviewFrameCnt(), 3u);
    EXPECT_EQ(project.GetInterval(), 2500000u);
    EXPECT_EQ(project.GetFrameTime(2) - project.GetStartTime(), 2500000);
    EXPECT_EQ(project.GetTail().trigsLost, 1);

    RecordHeader silent;
    silent.param.settings.acUsed[0] = 0;
    EXPECT_TRUE(project.SetHeader(&silent));
    EXPECT_FALSE(project.SetHeader(nullptr));
    EXPECT_EQ(project.GetPreviewFrameCnt(), 0u);

    project.Close();
    EXPECT_EQ(project.GetDataFilelen(), 0);
    EXPECT_EQ(project.Save(), Ret::FileNotSpecified);
}

TEST_F(RecorderTest, RecordingsAreManagedByName) {
    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    const RecordSettings settings{.length = 3};
    project.SetRecordSettings(&settings);
    ASSERT_EQ(project.Save(), Ret::NoError);
    folder.Write("recorder/pump/data", "data");
    folder.Write("recorder/pump/notices.txt", "notes");
    EXPECT_TRUE(ProjectRecorder::RecordContainsData(root, "pump"));
    EXPECT_TRUE(ProjectRecorder::ContainsNotices(root, "pump"));

    EXPECT_EQ(ProjectRecorder::New(root, "pump"), Ret::ItemExists);
    EXPECT_EQ(ProjectRecorder::Copy(root, "pump", "pump"), Ret::ItemExists);
    EXPECT_EQ(ProjectRecorder::New(root, "../fan"), Ret::InvalidName);
    EXPECT_EQ(ProjectRecorder::Copy(root, "pump/fan", "pump"), Ret::InvalidName);
    EXPECT_EQ(ProjectRecorder::Copy(root, "fan", "missing"), Ret::FileDescriptor);
    EXPECT_EQ(folder.List(),
              "recorder recorder/pump recorder/pump/data recorder/pump/header "
              "recorder/pump/notices.txt");

    EXPECT_EQ(ProjectRecorder::Copy(root, "fan", "pump"), Ret::NoError);
    EXPECT_EQ(ProjectRecorder::Clear(root, "pump"), Ret::NoError);
    EXPECT_EQ(folder.List(), "recorder recorder/fan recorder/fan/header recorder/pump recorder/pump/header");
    ASSERT_EQ(project.Open(root, "fan"), Ret::NoError);
    EXPECT_EQ(project.GetHeader().recordSettings.length, 3);

    folder.Write("recorder/file", "");
    EXPECT_EQ(ProjectRecorder::Copy(root, "copy", "file"), Ret::BadVersionConvertable);
    for (const char* name : {"pump", "fan", "file"})
        EXPECT_EQ(ProjectRecorder::Delete(root, name), Ret::NoError) << name;
    EXPECT_EQ(ProjectRecorder::Delete(root, "pump"), Ret::Write);
    EXPECT_EQ(folder.List(), "recorder");
}

TEST_F(RecorderTest, RefusesWhatIsNoRecording) {
    const std::string good = folder.Read("recorder/pump/header");
    const struct {
        std::string header;
        Ret ret;
    } cases[] = {
        {"", Ret::Eof},
        {std::string("\4\0\0\0", 4) + good.substr(4), Ret::BadVersion},
        {std::string("\6\0\0\0", 4) + good.substr(4), Ret::BadVersion},
        {good.substr(0, 100), Ret::StructSizeError},
        {good.substr(0, 4), Ret::Eof},
    };
    for (const auto& c : cases) {
        ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
        folder.Write("recorder/pump/header", c.header);
        EXPECT_EQ(project.Open(root, "pump"), c.ret) << c.header.size();
        EXPECT_FALSE(project.IsOpened());
        folder.Write("recorder/pump/header", good);
    }
    folder.Write("recorder/file", "");
    EXPECT_EQ(project.Open(root, "file"), Ret::BadVersionConvertable);
    EXPECT_EQ(project.Open(root, "missing"), Ret::FileDescriptor);
}

TEST_F(RecorderTest, AFullDiskCostsNothing) {
    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    const std::string before = folder.Read("recorder/pump/header");
    EXPECT_EQ(WithFullDisk(500, [&] { return project.Save(); }), static_cast<int>(Ret::Write));
    EXPECT_EQ(WithFullDisk(500, [&] { return ProjectRecorder::New(root, "fan"); }),
              static_cast<int>(Ret::Write));
    EXPECT_EQ(folder.Read("recorder/pump/header"), before);
    EXPECT_EQ(folder.List(), "recorder recorder/pump recorder/pump/header");
}

}  // namespace
}  // namespace kovra
