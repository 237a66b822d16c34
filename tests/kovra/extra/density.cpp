#include "kovra/extra/density.h"

#include "kovra/extra/hwlimits.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(Density, CountsValuesInBands) {
    const DensityCodec codec(DensityContainer::def);
    EXPECT_NEAR(codec.BandIndexToValue(5), 2, 1e-12);
    EXPECT_NEAR(codec.BandIndexToValue(-5), 0.5, 1e-12);

    DensityContainer density;
    DensityCalculator calculator(density);
    for (const double value : {1., 1.1, 0.5, 2., -2.1, 1e-33, -1e-33, 0., std::nan("")})
        calculator.AddValue(value);
    EXPECT_EQ(density.positive, (DensityHistogram{{-5, 1}, {0, 2}, {4, 1}}));
    EXPECT_EQ(density.negative, (DensityHistogram{{5, 1}}));
    EXPECT_EQ(density.zeros, 3u);
    EXPECT_EQ(density.Total(), 8u);
    density.Reset();
    EXPECT_EQ(density.Total(), 0u);

    // An interval below an octave counts as an octave, and no bands as one.
    for (const uint32_t interval : {0, 1, 2})
        EXPECT_EQ(DensityCodec(DensityInterval(interval), 0).ValueToBandIndex(5), 2) << interval;
}

TEST(Density, Record) {
    DensityContainer density;
    density.zeros = 2;
    density.positive = {{0, 3}};
    density.negative = {{2, 1}};
    const FileBytes file = RecordBytes(2, 5, 2, 1, 0, 3, 1, 2, 1);
    EXPECT_EQ(file.size(), 40u);
    EXPECT_EQ(Written(density), file);

    DensityContainer read;
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(Written(read), file);
    ReadDamaged(density, [](DensityContainer& damaged) { DensityCalculator(damaged).AddValue(1e30); });

    // The file tells of more bands than it has, and has one of them twice.
    ASSERT_EQ(Read(read, RecordBytes(2, 5, 0, 1000000000, -1, 3, -1, 4)), Ret::NoError);
    EXPECT_EQ(read.positive, (DensityHistogram{{-1, 4}}));
    EXPECT_TRUE(read.negative.empty());
}

TEST(HwLimits, WhichAreSet) {
    HwLimits limits;
    EXPECT_FALSE(limits.IsAnyAbsLimitDefined());
    EXPECT_TRUE(limits.IsAnyRelLimitDefined());
    EXPECT_TRUE(limits.IsRelVeryLowDefined());
    EXPECT_FALSE(limits.IsRelLowDefined());

    limits.abs = {0, 0, 0, 0};
    EXPECT_FALSE(limits.IsAnyAbsLimitDefined());
    EXPECT_TRUE(limits.IsAbsHighDefined());
    limits.abs.high = 5;
    EXPECT_TRUE(limits.IsAnyAbsLimitDefined());
    EXPECT_FALSE(limits == HwLimits::def);
}

}  // namespace
}  // namespace kovra
