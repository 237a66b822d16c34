#include "engine/recorder.h"

#include "base/instrument.h"
#include "engine/frame.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/projectrecorder.h"

namespace engine {
namespace {

using kovra::RXC_RecorderTrigger;

constexpr int SAMPLES = 16;
constexpr uint32_t FS = 1600;  // 10 ms a frame
constexpr int64_t FRAME = 100'000;
constexpr uint64_t START = 10 * FRAME;

/// An engine's input of two AC channels, a DC channel and the speed, whose frames are numbered in the DC
/// value.
class Recording : public Instrument {
protected:
    Recording() {
        std::filesystem::create_directory(path);
        param.signalSettings.fs = FS;
        param.signalSettings.acUsed[1] = 1;
        param.signalSettings.dcUsed[2] = 1;
        param.signalSettings.tachoUsed = 1;
        stream.settings = param.signalSettings;
        stream.settings.dcUsed[3] = 1;  // a channel that the recording doesn't want
        stream.startTime = kovra::_FILETIME::FromTicks(START);
        stream.ac[0].sensitivity = 10;
        stream.dc[2].offset = 1;
        stream.dc[2].sensitivity = 2;
        stream.acOrder[0] = 3;
        stream.acFactors[0] = 2;

        frame.Set(SAMPLES);
        tacho.data = frame.tacho.Data();
        data.head = frame.head.data();
        data.tachos = &tacho;
        tacho.datalen = tacho.readylen = data.datalen = SAMPLES;
        for (int i : {0, 1}) {
            pins[i].data = frame.ac[i].Data();
            pins[i].datalen = pins[i].readylen = SAMPLES;
            data.acs[i] = &pins[i];
        }
        data.dcs[2] = &frame.dc[2];
        data.speeds = frame.speeds.Data();
    }

    void Start(RXC_RecorderTrigger trigger = RXC_RecorderTrigger::Freerun, int pretriggerFrames = 0) {
        param.recordSettings.trigger = trigger;
        param.recordSettings.pretrigger = static_cast<float>(pretriggerFrames) / 6000;
        recorder.init(path, param, data);
        recorder.start(stream);
    }

    /// The next frame, with `sample` among zeros and the number of the frame as its DC value.
    void Process(float sample = 0) {
        ++frame.dc[2];
        frame.ac[0].Element(5) = sample;
        frame.speeds.Element(0) = 25;
        recorder.process(frame);
    }

    /// The numbers of the recorded frames, from the preview: speed, DC, and the extremes of two AC channels.
    std::vector<int> Frames() {
        const std::string preview = folder.Read("rec/preview");
        EXPECT_EQ(preview.size() % 24, 0);
        EXPECT_EQ(folder.Read("rec/data").size(), preview.size() / 24 * (2 * 49 + 16));
        std::vector<int> frames;
        for (size_t i = 0; i < preview.size(); i += 24) {
            float values[6];
            std::memcpy(values, &preview[i], sizeof values);
            EXPECT_EQ(values[0], 25);
            frames.push_back(static_cast<int>(values[1]));
        }
        return frames;
    }

    uint64_t StartTime() {
        kovra::RecordHeader header;
        EXPECT_EQ(kovra::ProjectRecorder::ReadHeader(folder.Path(), "rec", header), kovra::Ret::NoError);
        return header.param.startTime.Ticks();
    }

    const std::string path = folder.Path("rec");
    kovra::RecordParam param;
    kovra::SignalSourceParam stream;
    Frame frame;
    PinSignal pins[2];
    PinTrig tacho;
    FrameData data;
    Recorder recorder;
};

TEST_F(Recording, HoldsEveryFrame) {
    folder.Write("rec/data", "old");
    param.recordSettings.length = 1;
    Start();
    EXPECT_EQ(recorder.GetReport().framesRequired, 6000);
    for (int i = 0; i < 10; ++i)
        Process(i == 4 ? -30.f : 20.f);
    const RecorderReport& report = recorder.GetReport();
    EXPECT_EQ(report.status, RecorderStat::Ok);
    ASSERT_EQ(report.framesWritten, 10);
    EXPECT_EQ(report.frameInterval, FRAME);
    EXPECT_EQ(report.ac[0][5], 2);
    EXPECT_EQ(report.dc[2], (std::vector<float>{4.5}));
    EXPECT_TRUE(report.ac[3].empty());
    tacho.merged = true;
    Process();
    recorder.stop();
    EXPECT_EQ(Frames(), (std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}));
    float extremes[2];
    std::memcpy(extremes, &folder.Read("rec/preview")[4 * 24 + 8], sizeof extremes);
    EXPECT_EQ(extremes[0], -3);
    EXPECT_EQ(extremes[1], 0);

    kovra::ProjectRecorder project;
    ASSERT_EQ(project.Open(folder.Path(), "rec"), kovra::Ret::NoError);
    const kovra::RecordHeader& header = project.GetHeader();
    EXPECT_EQ(header.param.startTime.Ticks(), START);
    EXPECT_EQ(header.param.packets_in_frame, 2);
    EXPECT_EQ(header.param.acOrder[0], 0);
    EXPECT_EQ(header.param.acFactors[0], 1);
    EXPECT_EQ(header.param.ac[0].sensitivity, 10);
    EXPECT_EQ(folder.Read("rec/tail")[4], 1) << "a pulse of the speed was lost";
}

/// A recording that is copied frame by frame is equal to the first one.
TEST_F(Recording, IsReadFrameByFrame) {
    Start();
    for (int i = 0; i < 5; ++i)
        Process(static_cast<float>(i));
    recorder.stop();

    kovra::ProjectRecorder from, to;
    ASSERT_EQ(kovra::ProjectRecorder::New(folder.Path(), "copy"), kovra::Ret::NoError);
    ASSERT_EQ(from.Open(folder.Path(), "rec"), kovra::Ret::NoError);
    ASSERT_EQ(to.Open(folder.Path(), "copy"), kovra::Ret::NoError);
    ASSERT_TRUE(to.SetHeader(&from.GetHeader()));
    ASSERT_EQ(from.StartReading(), kovra::Ret::NoError);
    ASSERT_EQ(from.StartReadingPreview(), kovra::Ret::NoError);
    ASSERT_EQ(to.StartWriting(&from.GetHeader().param, from.GetStartTime(), 0), kovra::Ret::NoError);
    std::string data(from.GetDataFrameLen(), 0);
    std::vector<float> preview(from.GetPreviewFrameDataLen());
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(from.GetActualFrame(), i);
        EXPECT_EQ(from.GetActualFrameTime().Ticks(), START + i * FRAME);
        ASSERT_EQ(from.ReadData(data.data(), data.size()), kovra::Ret::NoError);
        ASSERT_EQ(from.ReadPreview(preview.data(), from.GetPreviewFrameLen()), kovra::Ret::NoError);
        EXPECT_EQ(preview, (std::vector<float>{25, i + 1.f, 0, i / 10.f, 0, 0}));
        ASSERT_TRUE(to.WriteRawData(data.data(), data.size()));
        ASSERT_TRUE(to.WritePreview(preview.data(), to.GetPreviewFrameLen()));
    }
    EXPECT_EQ(from.ReadData(data.data(), data.size()), kovra::Ret::Eof);
    ASSERT_EQ(to.StopWritting(from.GetTail()), kovra::Ret::NoError);
    for (const char* file : {"header", "data", "preview", "tail"})
        EXPECT_TRUE(folder.Read(std::string("copy/") + file) == folder.Read(std::string("rec/") + file))
            << file;
}

TEST_F(Recording, EndsAtItsLength) {
    param.recordSettings.length = 1 / 60.f;
    Start();
    for (int i = 0; i < 105; ++i)
        Process();
    EXPECT_TRUE(recorder.GetReport().finished);
    EXPECT_FALSE(recorder.IsRecording());
    recorder.stop();
    EXPECT_EQ(Frames().size(), 100);
}

TEST_F(Recording, WaitsForItsTrigger) {
    const struct {
        const char* name;
        float level;
        int pretrigger;
        std::vector<float> samples;
        std::vector<int> frames;
    } cases[] = {
        {"upwards", 2, 0, {0, 19, 0, 20, 0}, {4, 5}},
        {"above the level from the start", 2, 0, {30, 0, 30}, {1, 2, 3}},
        {"downwards", -2, 0, {10, 0, -30, 0}, {3, 4}},
        {"with the frames before it", 2, 4, {0, 0, 0, 0, 0, 0, 0, 20, 0}, {4, 5, 6, 7, 8, 9}},
        {"with fewer frames before it", 2, 5, {0, 0, 20}, {1, 2, 3}},
        {"never", 2, 5, {0, 0, 0}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        frame.dc[2] = 0;
        param.recordSettings.triggerLevel = c.level;
        Start(RXC_RecorderTrigger::Amplitude, c.pretrigger);
        EXPECT_EQ(StartTime(), 0);
        for (float sample : c.samples) {
            frame.overloads[1] = frame.dc[2] == 3;  // so frame 4 is overloaded
            Process(sample);
        }
        EXPECT_EQ(recorder.GetReport().waiting, c.frames.empty());
        recorder.stop();
        EXPECT_EQ(Frames(), c.frames);
        EXPECT_EQ(recorder.GetReport().overloads[1], std::ranges::find(c.frames, 4) != c.frames.end());
        EXPECT_EQ(StartTime(), c.frames.empty() ? 0 : START + (c.frames[0] - 1) * FRAME);
    }
}

TEST_F(Recording, CanWaitForAChannelThatItLeavesOut) {
    param.recordSettings.triggerChannel = 3;
    param.recordSettings.triggerLevel = 1;
    Start(RXC_RecorderTrigger::Amplitude);
    Process();
    EXPECT_TRUE(recorder.GetReport().waiting);
    frame.ac[3].Element(7) = 200;
    Process();
    recorder.stop();
    EXPECT_EQ(Frames(), (std::vector<int>{2}));

    frame.dc[2] = 0;
    Start(RXC_RecorderTrigger::External);
    Process();
    frame.rawTacho.Element(3) = 1;
    Process();
    recorder.stop();
    EXPECT_EQ(Frames(), (std::vector<int>{2}));
}

TEST_F(Recording, SurvivesAFullDisk) {
    constexpr rlim_t bytes = 2 * 49 + 16;  // the size of a frame in the data file
    constexpr rlim_t head = 3000;          // more than any other file takes
    const int whole = head / bytes;
    for (rlim_t free = 0; free < bytes * 2; free += 19) {
        frame.dc[2] = 0;
        const int counted = WithFullDisk(head + free, [&] {
            Start();
            while (recorder.IsRecording())
                Process();
            // Nothing is closed, as when the process is killed.
            return recorder.GetReport().status == RecorderStat::File ? recorder.GetReport().framesWritten : 0;
        });
        ASSERT_GE(counted, whole);
        ASSERT_EQ(std::ssize(Frames()), counted);
        ASSERT_EQ(StartTime(), START);
    }
}

TEST_F(Recording, ReportsWhatItCannotWrite) {
    Start();
    tacho.merged = true;
    Process();
    tacho.readylen = 0;
    Process();
    recorder.stop();
    EXPECT_EQ(recorder.GetReport().status, RecorderStat::Coding);
    EXPECT_EQ(folder.Read("rec/tail")[4], 1) << "a pulse of the speed was lost before that";

    param.recordSettings.pretrigger = 1e30f;
    param.recordSettings.trigger = RXC_RecorderTrigger::External;
    recorder.init(path, param, data);
    recorder.start(stream);
    EXPECT_EQ(recorder.GetReport().status, RecorderStat::Pretrigger);

    std::filesystem::create_symlink("/dev/full", path + "/" + kovra::REC_TAIL + ".tmp");
    Start();
    EXPECT_EQ(recorder.GetReport().status, RecorderStat::NoSpace);
    recorder.stop();

    std::filesystem::remove_all(path);
    Start();
    EXPECT_EQ(recorder.GetReport().status, RecorderStat::File);
    recorder.stop();
}

TEST(RecorderSpace, KeepsAPartOfTheDiskFree) {
    struct statvfs disk = {};
    disk.f_blocks = 1000;
    disk.f_frsize = 4096;
    const struct {
        fsblkcnt_t free;
        uint64_t used, needed, available;
    } cases[] = {
        {49, 0, 0, 0},
        {50, 0, 0, 0},
        {51, 0, 0, 4096},
        {51, 0, 4096, 0},
        {51, 0, 96, 4000},
        {1'000'000, 0, 0, 1'000'000'000},
        {51, 999'999'000, 0, 1000},
        {51, 1'000'000'001, 0, 0},
    };
    for (const auto& c : cases) {
        disk.f_bavail = c.free;
        EXPECT_EQ(Recorder::getAvailBytes(disk, c.used, c.needed), c.available) << c.free << " " << c.used;
    }
    EXPECT_EQ(Recorder::getAvailInterval(999, 100, 7), 63);
    EXPECT_EQ(Recorder::getAvailInterval(999, 0, 7), -7);
}

}  // namespace
}  // namespace engine
