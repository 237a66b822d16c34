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
    folder.Write("recorder/pump/tail", std::string(tail.begin(), tail.begin() + 7));  // cut off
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

TEST_F(RecorderTest, IsReadAndWrittenFrameByFrame) {
    std::string path;
    EXPECT_FALSE(project.GetDataFilePath(path = "older"));
    EXPECT_EQ(path, "");
    EXPECT_EQ(project.StartReading(), Ret::Undefined);
    EXPECT_EQ(project.StartWriting(&SignalSourceParam::def), Ret::Undefined);

    SignalSourceParam source;
    source.packets_in_frame = 1;  // a frame has 41 bytes
    source.startTime = {};
    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    EXPECT_TRUE(project.GetPreviewFilePath(path));
    EXPECT_EQ(path, root + "/pump/preview");
    EXPECT_EQ(project.StartReading(), Ret::FileDescriptor) << "there are no data";
    EXPECT_EQ(project.StartWriting(nullptr), Ret::InvalidArgument);
    folder.Write("recorder/pump/data", "older");
    const RecordSettings settings{.length = 3};
    project.SetRecordSettings(&settings);
    ASSERT_EQ(project.StartWriting(&source), Ret::NoError);
    for (const char* frame : {"a", "b", "c"}) {
        EXPECT_TRUE(project.WriteRawData(std::string(41, *frame).data(), 41));
        EXPECT_TRUE(project.WritePreview(std::string(8, *frame).data(), 8));
        EXPECT_TRUE(project.SeekDataFile(0)) << "a look at the first one";
    }
    EXPECT_TRUE(project.WriteRawData("half", 4));
    EXPECT_EQ(project.Commit(), 0);
    EXPECT_EQ(project.StopWritting({.trigsLost = 1}), Ret::NoError);
    EXPECT_EQ(project.StopWritting({}), Ret::Write) << "nothing is written any more";

    ASSERT_EQ(project.Open(root, "pump"), Ret::NoError);
    _FILETIME now;
    GetActualFiletime(now);
    EXPECT_LT(now - project.GetStartTime(), 60 * INTERVAL_SEC);
    EXPECT_EQ(project.GetHeader().usedRecordSettings.length, 3);
    EXPECT_EQ(project.GetTail().trigsLost, 1);
    EXPECT_EQ(project.GetDataFrameCnt(), 3);
    EXPECT_EQ(project.GetPreviewFrameCnt(), 3);

    char frame[41];
    ASSERT_EQ(project.StartReading(), Ret::NoError);
    ASSERT_EQ(project.StartReadingPreview(), Ret::NoError);
    EXPECT_TRUE(project.SeekDataFile(2) && project.SeekPreviewFile(1));
    EXPECT_EQ(project.ReadPreview(frame, 8), Ret::NoError);
    EXPECT_EQ(frame[7], 'b');
    EXPECT_EQ(project.ReadData(frame, 41), Ret::NoError);
    EXPECT_EQ(frame[40], 'c');
    EXPECT_EQ(project.GetActualFrame(), 3);
    EXPECT_EQ(project.GetActualFrameTime(), project.GetFrameTime(3));
    EXPECT_EQ(project.ReadData(frame, 41), Ret::Eof) << "a part of a frame";
    EXPECT_FALSE(project.SeekDataFile(-1));
    EXPECT_FALSE(project.SeekDataFile(INT64_MAX / 2)) << "beyond any file";
    EXPECT_FALSE(project.WriteRawData(frame, 41));

    source.packets_in_frame = source.headByteCount = 0;  // as in a damaged header
    project.SetSignalSourceParam(&source);
    EXPECT_EQ(project.GetActualFrame(), 0);
    project.StopReading();
    EXPECT_EQ(project.ReadData(frame, 41), Ret::Read);
    std::filesystem::remove_all(root + "/pump");
    EXPECT_EQ(project.StartWriting(&source), Ret::NoError) << "into a new folder";
    project.Close();
    EXPECT_EQ(project.ReadPreview(frame, 8), Ret::Read);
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

    // Older data are not left under a header that isn't theirs, and of a frame there is all or nothing.
    folder.Write("recorder/pump/data", "older");
    const SignalSourceParam source;
    EXPECT_EQ(WithFullDisk(500, [&] { return project.StartWriting(&source); }), static_cast<int>(Ret::Write));
    EXPECT_EQ(folder.Read("recorder/pump/header"), before);
    EXPECT_EQ(folder.Read("recorder/pump/data"), "");
    const std::string frame(700, 'a');
    EXPECT_EQ(WithFullDisk(3000,
                           [&] {
                               int written = project.StartWriting(&source) == Ret::NoError ? 0 : 99;
                               for (int i = 0; i < 6; ++i)
                                   written += project.WriteRawData(frame.data(), 700);
                               return written + project.WriteRawData(frame.data(), 100);
                           }),
              5);
    EXPECT_EQ(folder.Read("recorder/pump/data"), std::string(2900, 'a'));
}

}  // namespace
}  // namespace kovra
