#include <functional>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <thread>

#include "device/bridge.h"
#include "engine/engine.h"
#include "gui/keys.h"
#include "kovra/project/projectrecorder.h"
#include "screen/notes.h"
#include "screen/project.h"
#include "screen/recorder2.h"
#include "screen/session.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;
using Keys = std::vector<uint16_t>;

/// The numbers of the samples, told by three channels together: a lost, doubled or changed sample shows.
class Counter : public device::Source {
public:
    static constexpr uint32_t mask = 0x3FFFF;

    static std::array<uint32_t, 3> Words(uint32_t index) {
        return {index & mask, index >> 9 & mask, index * 2654435761u >> 14};
    }

    double Speed(double) const override { return 0; }
    void Begin(double, int, int) override { m_index = 0; }
    std::array<Sample, 8> Next() override {
        std::array<Sample, 8> samples;
        for (Sample& sample : samples) {
            const std::array<uint32_t, 3> words = Words(m_index++);
            for (int i = 0; i < 3; ++i)
                sample.channels[i] = (static_cast<float>(words[i]) + 0.5f) * 1725 / (1 << 20);
        }
        return samples;
    }

private:
    uint32_t m_index = 0;
};

/// Answers how many samples of each channel a recording holds, or how many there are before the first wrong
/// one.
uint32_t CountRight(const std::string& folder, const std::string& name) {
    kovra::ProjectRecorder recording;
    if (recording.Open(folder, name) != kovra::Ret::NoError) return 0;
    std::ifstream file(folder + "/" + name + "/data", std::ios::binary);
    std::string frame(recording.GetDataFrameLen(), 0);
    uint32_t begin = 0;
    uint32_t count = 0;
    while (file.read(frame.data(), std::ssize(frame))) {
        const auto* byte = reinterpret_cast<const uint8_t*>(frame.data());
        for (uint32_t i = 0; i < recording.GetHeader().param.GetFrameSamplesLen(); ++i) {
            std::array<uint32_t, 3> words;
            for (uint32_t& word : words) {
                word = byte[0] | byte[1] << 8 | byte[2] << 16;
                byte += 3;
            }
            if (i % 8 == 7) ++byte;  // the tacho's marks
            if (count == 0) begin = words[0] | (words[1] >> 9) << 18;
            if (words != Counter::Words(begin + count)) return count;
            ++count;
        }
    }
    return count;
}

/// Plays the counter, in a part of the time that it would take.
device::SimBoard& Play(double timeScale) {
    device::timeScale = timeScale;
    auto& board = dynamic_cast<device::SimBoard&>(*device::bridge);
    board.Play(std::make_unique<Counter>());
    return board;
}

class Recorder : public testing::Test {
protected:
    /// Makes a recording of three channels, over the time that these keys choose.
    static void Record(Session& session, const Keys& length) {
        ASSERT_TRUE(session.HasStarted());
        session.Press({key::Down, key::Down, key::Enter});
        ASSERT_TRUE(session.Logs("Modul"));
        session.ChooseFromMenu(menu::NewProject);
        // Takes the offered name. The new recording opens with its settings.
        session.Press({key::F3, key::Enter});
        const Keys on = {key::Down, key::Enter, key::Up, key::Enter};
        session.Press({key::Down});
        session.Press(on);
        session.Press(on);
        session.Press(Keys(5, key::Down));
        session.Press(length);
        session.Press({key::F3, key::F3});
    }

    uintmax_t GetLength(const char* file) const {
        std::error_code none;
        const uintmax_t length = std::filesystem::file_size(folder + "/Recorder01/" + file, none);
        return none ? 0 : length;
    }

    Device device;
    const std::string folder = device.folder.Path("disk/rxb/recorder");
};

const Keys tenSeconds = {key::Enter, key::Down, key::Down, key::Enter, KEY_1, KEY_0, key::F3};

TEST_F(Recorder, HoldsEverySample) {
    Session session(device, [] { Play(0.1); });
    Record(session, tenSeconds);
    ASSERT_TRUE(session.Logs("Recorder: verify ok"));
    EXPECT_EQ(CountRight(folder, "Recorder01"), 10 * 65536);

    // The third channel looks like noise, and fills its preview.
    ASSERT_TRUE(session.Logs("Recorder: preview reading finished"));
    session.Press({key::Down, key::Down});
    EXPECT_TRUE(Session::Await([&] {
        int filled = 0;
        for (int x = 10; x < 230; ++x)
            filled += session.Pixel(x, 250) != 0;
        return filled == 220;
    }));

    // The user is asked whether to record over the old recording, and says No.
    session.Press({key::F3});
    Answer(session, Session::question, key::F3);
    session.Press({key::F1});
    session.ChooseFromMenu(menu::ClearProject);
    ASSERT_TRUE(session.ShowsBox(Session::question));
    EXPECT_GT(GetLength("data"), 0);
    session.Press({key::F3});
    EXPECT_TRUE(Session::Await([&] { return GetLength("data") == 0; }));
    EXPECT_GT(GetLength("header"), 0);
}

/// A key that was to stop a recording doesn't ask for another recording while the user can't have seen the
/// end, also when he has stopped it himself.
TEST_F(Recorder, AKeyToStopItDoesNotStartIt) {
    for (const bool isStopped : {false, true}) {
        SCOPED_TRACE(isStopped);
        Session session(device, [] {
            StretchHalfSecond(engine::Engine::getInstance);
            Play(0.1);
        });
        Record(session, isStopped ? Keys() : tenSeconds);
        ASSERT_TRUE(Session::Await([&] { return GetLength("data") > 0; }));
        if (isStopped) session.Press({key::F3});
        ASSERT_TRUE(session.Logs("Recorder: verify ok"));
        for (const uint16_t code : {key::F3, key::Enter}) {
            session.Press({code});
            ASSERT_TRUE(session.IsReady());
            EXPECT_NE(session.Pixel(8, 159), Session::question) << code;
        }
        std::filesystem::remove_all(folder);
    }
}

/// Whatever ends a recording, the user is told, and what he has can be used.
TEST_F(Recorder, KeepsWhatItHas) {
    constexpr uintmax_t size = 3'000'000;
    const auto fillDisk = [] {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{size, size};
        setrlimit(RLIMIT_FSIZE, &limit);
        Play(0.1);
    };
    const auto unplug = [this] {
        std::thread([this, &board = Play(0.1)] {
            while (GetLength("data") < size)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            board.Plug(false);
        }).detach();
    };
    const struct {
        const char* text;
        std::function<void()> prepare;
    } cases[] = {{"shown: Error while recording; Writing error", fillDisk},
                 {"The measurement board has stopped sending", unplug}};
    for (const auto& [text, prepare] : cases) {
        SCOPED_TRACE(text);
        Session session(device, prepare);
        Record(session, {});
        EXPECT_TRUE(session.Logs(text));
        EXPECT_TRUE(session.ShowsBox(Session::error));
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("Recorder: preview reading finished"));

        const uint32_t frames = CountRight(folder, "Recorder01") / 8192;
        const uint32_t frameLen = 1024 * (3 * 24 + 1) + 16;
        EXPECT_GE(frames, size / frameLen);
        EXPECT_EQ(GetLength("data"), frames * frameLen);
        std::filesystem::remove_all(folder);
    }
}

TEST_F(Recorder, KeepsTheOldOneWhenThereIsNoRoom) {
    constexpr uintmax_t size = 1'000'000;
    Session session(device, [this] {
        Play(0.1);
        std::thread([this] {
            while (GetLength("data") < size)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Session::diskUsed = 960;
        }).detach();
    });
    const std::string noRoom = "shown: Error while recording; Not enough space";
    Record(session, {});
    ASSERT_TRUE(session.Logs(noRoom));
    Answer(session, Session::error, key::F3);
    const uintmax_t recorded = GetLength("data");
    EXPECT_GE(recorded, size);
    session.Press({key::F3});
    Answer(session, Session::question, key::F1);  // yes, over the old one
    EXPECT_TRUE(session.Logs(noRoom));
    EXPECT_EQ(GetLength("data"), recorded);
}

/// What was typed stays with the user until there is room, or until he gives it up.
TEST_F(Recorder, LosesNoWordsOnAFullDisk) {
    constexpr rlim_t full = 10;
    Session session(device, [] { Play(0.1); });
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Down, key::Enter});
    ASSERT_TRUE(session.Logs("Modul"));
    session.ChooseFromMenu(menu::NewProject);
    session.Press({key::F3, key::Enter});
    ASSERT_TRUE(Session::Await([&] { return GetLength("header") > 0; }));
    session.FillDisk(full);
    session.Press({key::Down, key::Enter, key::Up, key::Enter, key::F3});  // without the first channel
    Answer(session, Session::error, key::F3);
    session.Press({key::F3});  // a recording cannot begin
    Answer(session, Session::error, key::F3);
    session.Press({key::F1});
    Answer(session, Session::question, key::F1);
    session.FillDisk(RLIM_INFINITY);
    session.Press({key::F1});
    EXPECT_TRUE(Session::Await([&] {
        kovra::RecordHeader header;
        return kovra::ProjectRecorder::ReadHeader(folder, "Recorder01", header) == kovra::Ret::NoError &&
               !header.settings.acUsed[0];
    }));

    session.ChooseFromMenu(menu::Notes);
    session.ChooseFromMenu(menu::AddNote);
    session.FillDisk(full);
    session.Press({key::Enter, KEY_H, KEY_O, KEY_T, key::F3, key::F3});
    Answer(session, Session::error, key::F3);
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F1});
    // The notes are still open.
    ASSERT_TRUE(Session::Await([&] { return session.Pixel(8, 50) == Session::question; }));
    session.FillDisk(RLIM_INFINITY);
    session.Press({key::F3});
    EXPECT_TRUE(Session::Await([&] {
        return device.folder.Read("disk/rxb/recorder/Recorder01/notices.txt").find("hot") !=
               std::string::npos;
    }));
}

/// When the disk fails for a moment, what is on it is not recorded over.
TEST_F(Recorder, OpensItAgain) {
    Session session(device, [] { Play(0.1); });
    Record(session, {});
    ASSERT_TRUE(Session::Await([&] { return GetLength("data") > 0; }));
    const std::string header = "disk/rxb/recorder/Recorder01/header";
    const std::string content = device.folder.Read(header);
    device.folder.Write(header, "");
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("shown: Error while opening the record"));
    ASSERT_TRUE(session.ShowsBox(Session::error));
    device.folder.Write(header, content);
    session.Press({key::F3});
    ASSERT_TRUE(session.ShowsBox(Session::error, false));
    session.Press({key::F3});
    EXPECT_TRUE(session.ShowsBox(Session::question));
    EXPECT_GT(GetLength("data"), 0);
}

/// The longest recording of three channels takes minutes and 1 GB, so this test is run by hand.
TEST_F(Recorder, DISABLED_HoldsTheLongest) {
    Session::diskUsed = -1000;
    Session session(device, [] { Play(0.1); });
    const Keys minutes = {key::Enter, key::Down, key::Enter, KEY_2, KEY_7, key::F3};
    Record(session, minutes);
    while (!session.Logs("Recorder: verify ok"))
        ASSERT_EQ(device.Log().find("{3}"), std::string::npos);
    EXPECT_EQ(CountRight(folder, "Recorder01"), 27 * 60 * 65536);
    EXPECT_TRUE(session.Logs("Recorder: preview reading finished"));
}

}  // namespace
