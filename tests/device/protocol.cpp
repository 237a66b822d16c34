#include "device/protocol.h"

#include <gtest/gtest.h>

#include "device/temperature.h"

namespace {

using namespace device;

TEST(Protocol, BuildsTheSetup) {
    Message message;
    SetCommand(message, CMD_SETUP, lastFull);
    EXPECT_TRUE(SetFsc(message, 65536));
    SetHp12(message, true);
    SetHp34(message, true);
    EXPECT_EQ(message[3], 0x4B);
    SetHp12(message, false);
    EXPECT_EQ(message[3], 0x49);
    EXPECT_FALSE(SetFsc(message, 44100));

    SetChannels(message, {true, false, true, false}, {true, true, false, false});
    EXPECT_EQ(message[4], 0xA8);

    const struct {
        double th1;
        uint8_t edge0, edge1;
    } thresholds[] = {{0, 0x03, 0x02}, {5, 0x7F, 0x7E}, {10, 0xFF, 0xFE}};
    for (const auto& [th1, edge0, edge1] : thresholds) {
        EXPECT_TRUE(SetTh1(message, th1, TH_EDGE_0));
        EXPECT_EQ(message[7], edge0) << th1;
        EXPECT_TRUE(SetTh1(message, th1, TH_EDGE_1));
        EXPECT_EQ(message[7], edge1) << th1;
    }
    EXPECT_FALSE(SetTh1(message, -0.1, TH_EDGE_0));
    EXPECT_FALSE(SetTh1(message, 10.1, TH_EDGE_0));
    EXPECT_FALSE(SetTh1(message, 5, TresholdEdges(2)));

    SetChSum(message);
    EXPECT_EQ(message[61], 0x05 ^ 0xFF ^ 61 ^ 0x49 ^ 0xA8 ^ 0xFE);
}

TEST(Protocol, KnowsTheStream) {
    EXPECT_EQ(GetFrameLen(1024, 4), 99344);
    EXPECT_EQ(GetFrameLen(1024, 1), 25616);
    EXPECT_EQ(GetDataBytesPerFrame(1024, 3), 74768);
    EXPECT_EQ(GetDataBytesPerFrame(BAD, 3), BAD);

    const struct {
        int fs, packets, framesPerSecond, trigDelay;
    } rates[] = {{32768, 1024, 4, 12}, {65536, 1024, 8, 9},  {196608, 1024, 24, 5}, {8192, 256, 4, 0},
                 {32, 1, 4, 0},        {16, 0, BAD, 0},      {1, 0, BAD, 0},        {0, BAD, BAD, 0},
                 {40000, BAD, BAD, 0}, {131072, BAD, BAD, 0}};
    for (const auto& [fs, packets, framesPerSecond, trigDelay] : rates) {
        EXPECT_EQ(GetPacketsPerFrame(fs), packets) << fs;
        EXPECT_EQ(GetFramesPerSecond(fs, packets), framesPerSecond) << fs;
        EXPECT_EQ(GetTrigDelay(fs), trigDelay) << fs;
    }
    EXPECT_EQ(GetFramesPerSecond(40000, 1024), BAD);
}

TEST(Protocol, ChecksAnswers) {
    const struct {
        Message answer;
        const char* fault;
    } answers[] = {
        {{0xBE, 0xBE, 3, 3}, ""},
        {{0xBE, 0x00, 3, 0xBD}, "ans field"},
        {{0xCA, 0xBE, 3, 3}, "code=ca, be expected"},
        {{0xBE, 0xBE, 62, 3}, "length field"},
        {{0xBE, 0xBE, 3, 4}, "xor1=04, xor2=03"},
    };
    for (const auto& [answer, fault] : answers)
        EXPECT_EQ(FindFault(0xBE, answer, true), fault);
    EXPECT_EQ(FindFault(0xBE, answers[1].answer, false), "") << "the loader check takes either answer";
}

TEST(Protocol, Temperatures) {
    const struct {
        uint16_t word;
        float celsius;
        bool valid, error, busError;
    } words[] = {{15000, 26.85F, true, false, false},
                 {0xE12C, 879.73F, true, true, true},
                 {0x8001, 382.23F, true, true, false},
                 {0, -273.15F, false, false, false}};
    for (const auto& row : words) {
        float celsius = 0;
        bool error = true;
        bool busError = true;
        EXPECT_EQ(engine::frame2temperature(row.word, celsius, error, busError), row.valid);
        EXPECT_NEAR(celsius, row.celsius, 0.001);
        EXPECT_EQ(error, row.error);
        EXPECT_EQ(busError, row.busError);
    }
}

}  // namespace
