#include "kovra/measure/datahead.h"

#include <cmath>

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(DataHead, IsPacked) {
    FileBytes packed(DataHead::PACKED_SIZE, 0xAA);
    DataHead().CopyTo(packed.data());
    EXPECT_EQ(packed, Bytes(FileBytes(127), 1));

    // Each field has its own place.
    DataHead head;
    head.id = 7;
    head.initial_time = {1, 2};
    head.zeroIndex = -3;
    head.speed = 1500.25;
    head.status = 0x10081;
    head.x0 = 0.5;
    head.layout = 4;
    head.SetAnglesAgainsRotation(true);
    head.reserved9[22] = 5;
    head.CopyTo(packed.data());
    EXPECT_EQ(packed, Bytes(7, 0, 0, 1, 2, 0, b(0), -3, b(0), b(0), b(0), 0, 0, b(0), 1500.25, 0, 0, 0,
                            0x10081, 0, 0, 0.5, b(0), 0, b(4), 0, 0, 0, 0, b(1), FileBytes(22), b(5), 1));

    for (size_t i = 0; i < packed.size(); ++i)
        packed[i] = static_cast<uint8_t>(i);
    FileBytes again(packed.size());
    head.CopyFrom(packed.data());
    head.CopyTo(again.data());
    EXPECT_EQ(again, packed);
    head.SetAnglesAgainsRotation(false);
    EXPECT_EQ(head.flags, 102);
}

TEST(DataHead, StatusBits) {
    EXPECT_TRUE(DataHead::IsOverload(2, 0x10));
    EXPECT_FALSE(DataHead::IsOverload(2, ~0x10u));
    EXPECT_TRUE(DataHead::IsIcpError(1, 0x8));
    EXPECT_FALSE(DataHead::IsOverload(3, ~0u) || DataHead::IsIcpError(3, ~0u));
    EXPECT_TRUE(DataHead::IsOverload(0x13) && DataHead::IsIcpError(0x2C));
    EXPECT_FALSE(DataHead::IsOverload(0x2C) || DataHead::IsIcpError(0x13));
    EXPECT_FALSE(DataHead::IsError(true, true, 0x3F));
    EXPECT_TRUE(DataHead::IsError(true, false, 0x3F));
    EXPECT_TRUE(DataHead::IsError(true, true, 0x80));
    EXPECT_FALSE(DataHead::IsError(false, false, 0));
}

TEST(Enums, Conversions) {
    for (const auto& [ex, plain] : {std::pair{0, 0}, {1, 1}, {2, 2}, {3, 0}, {7, 3}, {-1, 3}})
        EXPECT_EQ(static_cast<int>(toSpecAveragingTypes(SpecAveragingTypesEx(ex))), plain) << ex;
    for (const auto& [plain, ex] : {std::pair{0, 0}, {2, 2}, {3, 4}, {5, 4}, {-1, 4}})
        EXPECT_EQ(static_cast<int>(toSpecAveragingTypesEx(SpecAveragingTypes(plain))), ex) << plain;
    for (uint32_t source = 0; source < 6; ++source)
        EXPECT_EQ(waitTrigBetweenAvgs(TrigEnum(source)), source > 2);

    EXPECT_EQ(GetDetectTypeCoef(DetectTypes::ScaledPeakPeak, DetectTypes::ScaledZeroPeak), 0.5);
    EXPECT_EQ(GetDetectTypeCoef(DetectTypes::TruePeakPeak, DetectTypes::Rms), 1);
    EXPECT_FALSE(IsDefinedValue(std::nan("")) || IsUndefinedValue(std::nan("")));
    EXPECT_FALSE(IsDefinedNotZero(-1) || IsDefinedNotZero(GetUndefinedValue()));
}

}  // namespace
}  // namespace kovra
