#include "base/lg.h"

#include <cerrno>
#include <fnmatch.h>
#include <set>
#include <thread>

#include "base/application.h"
#include "instrument.h"

namespace {

using namespace base;

bool Matches(const char* pattern, const std::string& text) {
    return fnmatch(pattern, text.c_str(), 0) == 0;
}

class Log : public Instrument {
protected:
    std::string Restart() {
        lg::start(0, logs);
        std::string path;
        lg::GetOpenedPath(path);
        return std::filesystem::path(path).filename();
    }

    size_t CountFiles() const {
        return std::distance(std::filesystem::directory_iterator(logs),
                             std::filesystem::directory_iterator());
    }

    const std::string logs = folder.Path("logs");
};

TEST_F(Log, NumbersRunsAndDeletesTheOldest) {
    application::startTime = {
        .tm_sec = 35, .tm_min = 17, .tm_hour = 9, .tm_mday = 13, .tm_mon = 11, .tm_year = 126};
    EXPECT_FALSE(lg::start(0, logs)) << "no such folder";
    std::filesystem::create_directory(logs);
    EXPECT_TRUE(Matches("0000000001_2026_12_13_09_17_35_[ab].txt", Restart()));

    for (const char* other : {"notes.txt", "555", "99999999999_a.txt", "0000000007_x_a.txt"})
        folder.Write(std::string("logs/") + other, "");
    EXPECT_EQ(Restart().substr(0, 11), "0000000008_");

    for (int i = 0; i < 600; ++i)
        folder.Write("logs/0000001" + std::to_string(100 + i) + "_a.txt", "");
    EXPECT_EQ(Restart().substr(0, 11), "0000001700_");
    EXPECT_EQ(CountFiles(), 3 + 500 + 1u);
    EXPECT_FALSE(std::filesystem::exists(folder.Path("logs/0000001199_a.txt")));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("logs/0000001200_a.txt")));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("logs/notes.txt")));
}

TEST_F(Log, AlternatesBetweenTwoFiles) {
    std::filesystem::create_directory(logs);
    std::string first, second;
    lg::start(0, logs);
    lg::GetOpenedPath(first);
    const auto write = [](int from, int to) {
        for (int i = from; i <= to; ++i)
            lg::text(0, "line %d.", i);
    };
    write(1, 9999);
    EXPECT_NE(folder.Read(first).find(": line 9999.\n"), std::string::npos);
    write(10000, 10000);
    lg::GetOpenedPath(second);
    EXPECT_NE(first, second);
    EXPECT_NE(folder.Read(second).find(": line 10000.\n"), std::string::npos);

    write(10001, 19999);
    EXPECT_NE(folder.Read(first).find(": line 1.\n"), std::string::npos);
    write(20000, 20000);
    EXPECT_NE(folder.Read(second).find(": line 19999.\n"), std::string::npos);
    const std::string last = folder.Read(first);
    EXPECT_EQ(last.find(": line 20000.\n"), last.find(": ")) << "the first file begins anew";
}

TEST_F(Log, WritesLines) {
    const uint8_t data[] = {0x00, 0xff};
    errno = EIO;
    lg::text(0, "%s", "100 %d");
    lg::bytes(3, data, 2, "%d bytes", 2);
    lg::bytes(3, data, 0, "none");
    EXPECT_EQ(errno, EIO);
    EXPECT_EQ(Logged(), (Lines{"0 100 %d", "3 2 bytes 00 ff", "3 none"}));

    std::string path;
    lg::GetOpenedPath(path);
    EXPECT_TRUE(
        Matches("{0} 2[0-9][0-9][0-9]/[01][0-9]/[0-3][0-9] [0-2][0-9]:[0-5][0-9]:[0-6][0-9];"
                "[0-9][0-9][0-9][0-9][0-9][0-9]: 100 %d\n*",
                folder.Read(path)));

    const std::string before = folder.Read(path);
    lg::stop();
    lg::text(3, "after the end");
    lg::printtitle(3);
    EXPECT_EQ(folder.Read(path), before);

    lg::start(1, paths::logdir);
    lg::text(0, "below the level");
    lg::text(1, "at the level");
    EXPECT_EQ(Logged().back(), "1 at the level");
}

TEST_F(Log, TellsWhatFailedAndWhere) {
    errno = ENOENT;
    EXPECT_FALSE(lg::FailedCall("ns > 0", {"Set", "/a/src/engine/buffer.cpp", 7}));
    EXPECT_FALSE(lg::FailedCall("start()", EIO, {"Set", "engine/buffer", 8}));
    EXPECT_FALSE(lg::FailedValue("fd", -1, {"Set", "engine/buffer", 9}));
    EXPECT_FALSE(lg::NullPointer("raw", {"Set", "engine/buffer", 10}));
    EXPECT_EQ(
        Logged(),
        (Lines{"3 ERROR IN FUNCCALL ns > 0 ret = false errno = 2 (No such file or directory) function: Set "
               "file: engine/buffer line: 7",
               "3 ERROR IN FUNCCALL start() ret = 5 (Input/output error) errno = 2 (No such file or "
               "directory) function: Set file: engine/buffer line: 8",
               "3 ERROR RETVAL fd = -1 errno = 2 (No such file or directory) - function: Set file: "
               "engine/buffer line: 9",
               "3 ERROR NULLPTR raw - function: Set file: engine/buffer line: 10"}));

    lg::NullPointer("pin");
    EXPECT_NE(Logged().at(0).find("function: TestBody"), std::string::npos) << "the caller's place";
}

TEST_F(Log, KeepsLinesOfThreadsWhole) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([i] {
            for (int n = 0; n < 500; ++n)
                lg::text(0, "%s", std::string(40, static_cast<char>('a' + i)).c_str());
        });
    for (std::thread& thread : threads)
        thread.join();
    const Lines lines = Logged();
    EXPECT_EQ(lines.size(), 2000u);
    EXPECT_EQ(std::set<std::string>(lines.begin(), lines.end()).size(), 4u);
}

}  // namespace
