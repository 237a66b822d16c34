#include "engine/input.h"

#include <cstring>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace engine;

constexpr int length = 32;

/// An input whose frames are numbered from 1.
class Numbers : public Input {
public:
    Numbers(int count, bool waits) : Input({}), m_count(count), m_waits(waits) {}
    ~Numbers() override { WaitForFinish(); }

    int Next() {
        int number[length / sizeof(int)] = {};
        return GetFrame(reinterpret_cast<uint8_t*>(number), length) ? number[0] : 0;
    }
    void AwaitLevel(int level) const {
        for (int i = 0; i < 1000 && GetStatus().level != level; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(GetStatus().level, level);
    }

private:
    bool OnSetup() override {
        m_param.frameLen = length;
        return m_count > 0;
    }
    bool ReadStream(uint8_t* bytes, int) override {
        if (m_number == m_count) return false;
        std::memcpy(bytes, &++m_number, sizeof m_number);
        return true;
    }
    bool WaitIfFul() const override { return m_waits; }

    const int m_count;
    const bool m_waits;
    int m_number = 0;
};

TEST(InputTest, KeepsWhatWasReadBeforeAFailure) {
    Numbers input(3, false);
    EXPECT_TRUE(input.Start());
    input.WaitForFinishNoStop();
    EXPECT_TRUE(input.GetStatus().notSetUp);

    ASSERT_TRUE(input.DoSetup() && input.Start());
    uint8_t byte;
    EXPECT_FALSE(input.GetFrame(&byte, 1));
    for (const int expected : {1, 2, 3, 0})
        EXPECT_EQ(input.Next(), expected);
    EXPECT_TRUE(input.GetStatus().error);
    EXPECT_FALSE(input.GetStatus().reading);
    EXPECT_FALSE(Numbers(0, false).DoSetup());
}

TEST(InputTest, IsFullWith511Frames) {
    Numbers board(10000, false);
    ASSERT_TRUE(board.DoSetup() && board.Start());
    board.WaitForFinishNoStop();
    EXPECT_TRUE(board.GetStatus().error);
    for (int i = 1; i <= 511; ++i)
        ASSERT_EQ(board.Next(), i);
    EXPECT_EQ(board.Next(), 0);

    Numbers generator(10000, true);
    ASSERT_TRUE(generator.DoSetup() && generator.Start());
    generator.AwaitLevel(511);
    EXPECT_EQ(generator.Next(), 1);
    generator.AwaitLevel(511);
    generator.Erase();
    EXPECT_EQ(generator.Next(), 513);
    generator.AwaitLevel(511);
    EXPECT_FALSE(generator.DoSetup()) << "it is running";
    generator.WaitForFinish();
    EXPECT_FALSE(generator.GetStatus().error) << "it was waiting, and heard the stop";
}

}  // namespace
