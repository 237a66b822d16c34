#include "device/board.h"

#include <deque>

#include "base/instrument.h"

namespace {

using namespace device;

/// A bridge that hands over what the test has prepared, read by read.
class Script : public Bridge {
public:
    const char* open(const std::string& descriptor) override {
        opened = descriptor;
        return failedStep;
    }
    void close() override { ++closed; }
    int write(const uint8_t*, int count) override { return std::min(count, taken); }
    int read(uint8_t* bytes, int count) override {
        ++reads;
        if (parts.empty()) return 0;
        const int size = std::min(parts.front(), count);
        parts.pop_front();
        std::fill_n(bytes, std::max(size, 0), 0x55);
        return size;
    }
    void purge() override {}
    bool setChunk(int size) override {
        chunk = size;
        return true;
    }
    std::string errorText() override { return "reason"; }

    std::string opened;
    const char* failedStep = nullptr;
    int closed = 0;
    int taken = 62;         // bytes that each write takes
    std::deque<int> parts;  // bytes that each read gives; below 0 for an error
    int reads = 0;
    int chunk = 0;
};

class BoardLink : public Instrument {
protected:
    BoardLink() {
        bridge = &script;
        timeScale = 0.001;
    }
    ~BoardLink() override { timeScale = 1; }

    /// The failures logged since the last call.
    Lines Failures() {
        Lines lines = Logged();
        std::erase_if(lines, [](const std::string& line) { return line[0] != '3'; });
        return lines;
    }

    Script script;
    Board board;
};

TEST_F(BoardLink, OpensOnce) {
    board.Close();
    EXPECT_EQ(Logged(), Lines());
    board.SetDescriptor("RXC-and-more");
    script.failedStep = "ftdi not opened";
    EXPECT_FALSE(board.Open());
    EXPECT_EQ(script.closed, 1);
    EXPECT_EQ(Logged(),
              (Lines{"0 Board RXC-and- openning...", "3 Board RXC-and- error - ftdi not opened (reason)"}));

    script.failedStep = nullptr;
    EXPECT_TRUE(board.Open());
    EXPECT_EQ(script.opened, "RXC-and-");
    EXPECT_EQ(script.chunk, 65536);
    EXPECT_FALSE(board.Open());
    EXPECT_EQ(Failures(), Lines{"3 Board RXC-and- error - already allocated"});
    EXPECT_TRUE(board.IsOpen());

    for (const auto& [size, chunk] : {std::pair(99344, 99328), std::pair(10, 64)}) {
        EXPECT_TRUE(board.SetChunkSize(size));
        EXPECT_EQ(script.chunk, chunk);
    }
    board.Close();
    EXPECT_FALSE(board.IsOpen());
    EXPECT_FALSE(board.Purge() || board.SetChunkSize(64) || board.FinishStream() || board.StartTransfer());
}

TEST_F(BoardLink, GivesUpReading) {
    board.Open();
    std::atomic<bool> goOn = true;
    const struct {
        std::deque<int> parts;
        Patience patience;
        bool stop;
        int reads;
        Lines failures;
    } readings[] = {
        {{62}, {}, false, 1, {}},
        {{0, 0, 0, 0, 0, 30, 0, 0, 0, 0, 32}, {}, false, 11, {}},
        {{30}, {}, false, 11, {"3 Board RXC error - reading data timeout (30 returned)"}},
        {{30, -1}, {}, false, 2, {"3 Board RXC error - reading (reason)"}},
        {{}, {.emptyPolls = 20}, false, 20, {"3 Board RXC error - reading data timeout (0 returned)"}},
        {{}, {.goOn = &goOn}, true, 1, {"3 Board RXC error - reading data abort (0 returned)"}},
    };
    for (const auto& row : readings) {
        Logged();
        script.parts = row.parts;
        script.reads = 0;
        goOn = !row.stop;
        Message message;
        EXPECT_EQ(board.Read(message.data(), message.size(), row.patience), row.failures.empty());
        EXPECT_EQ(script.reads, row.reads);
        EXPECT_EQ(Failures(), row.failures);
    }

    script.taken = 10;
    EXPECT_FALSE(board.WriteCommand({}));
    script.taken = -1;
    EXPECT_FALSE(board.WriteCommand({}));
    EXPECT_EQ(Failures(), (Lines{"3 Board RXC error - writing data timeout (10 returned)",
                                 "3 Board RXC error - writing (reason)"}));
}

TEST_F(BoardLink, DrainsWhatIsLeft) {
    board.Open();
    const struct {
        std::deque<int> parts;
        bool done;
        int reads;
    } rests[] = {
        {{}, true, 2},
        {{0, 62, 5}, true, 4},
        {{62, -1}, false, 2},
        {std::deque<int>(20000, 62), true, 10000},
    };
    timeScale = 1;  // so that the count of reads ends the draining, not the time
    for (const auto& rest : rests) {
        script.parts = rest.parts;
        script.reads = 0;
        EXPECT_EQ(board.FinishStream(), rest.done);
        EXPECT_EQ(script.reads, rest.reads);
    }
}

TEST_F(BoardLink, RefusesAWrongSetup) {
    board.Open();
    StreamParam param;
    EXPECT_FALSE(board.Setup({.fsc = 44100}, param) || board.Setup({.th1 = 11}, param));
    EXPECT_EQ(Failures(), (Lines{"3 Board RXC error set fsc (44100)", "3 Board RXC error set th1 (11, 1)"}));
    script.parts = {62};
    EXPECT_FALSE(board.Setup({}, param));
    EXPECT_EQ(Failures(), Lines{"3 Board RXC response error: code=55, 05 expected"});
}

}  // namespace
