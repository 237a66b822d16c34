#include "kovra/measure/recordsettings.h"

#include <limits>

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(RecordSettings, ChannelCountsAreRightInEveryFile) {
    SignalSourceSettings settings;
    settings.acCount = 7;
    settings.acUsed[3] = 2;
    EXPECT_EQ(Written(settings), RecordBytes(65536, b(1), 4, 4, 1, b(1), b(0), b(0), b(2), 0, b(0), 0));
    EXPECT_EQ(settings.acCount, 4u);
    EXPECT_EQ(settings.GetUsedAcCnt(), 2u);
    EXPECT_EQ(settings.GetBytesPerSeconds(), 65536u / 8 + 3 * 65536 * 2 + (4 * 4 + 144) * 8);
}

TEST(RecordSettings, LengthsTypedInSeconds) {
    for (uint64_t seconds = 1; seconds <= 600; ++seconds)
        EXPECT_EQ(GetMinutesInterval(static_cast<float>(seconds) / 60), seconds * 10000000);
    EXPECT_EQ(GetMinutesInterval(0.01), 0u);
    EXPECT_EQ(GetMinutesInterval(1.5), 900000000u);
    EXPECT_EQ(GetMinutesInterval(-1), 0u);
    EXPECT_EQ(GetMinutesInterval(std::numeric_limits<double>::infinity()), 42949672950000000u);
}

}  // namespace
}  // namespace kovra
