#include <cmath>
#include <limits>

#include "kovra/measure/kindparamsex.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

FileBytes Cut(FileBytes record, uint8_t size) {
    record.resize(size);
    record[0] = size;
    return record;
}

TEST(KindParams, AveragesOfOlderPrograms) {
    StatParam written;
    written.stat_lowpass = 500;
    written.stat_avg = 300;
    const FileBytes file = Written(written);
    EXPECT_EQ(written.stat_avgByte, 255);

    StatParam read;
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read.stat_avg, 300u);
    EXPECT_EQ(read.stat_avgByte, 255);

    // Where the count of averages is missing or below 2, the byte of older programs counts.
    FileBytes one = file;
    one[67] = 1;
    one[68] = 0;
    for (const FileBytes& old : {Cut(file, 63), one}) {
        ASSERT_EQ(Read(read, old), Ret::NoError);
        EXPECT_EQ(read.stat_lowpass, 500);
        EXPECT_EQ(read.stat_avg, 255u);
        EXPECT_EQ(read.stat_avgByte, 1);
    }

    FrespParam fresp;
    ASSERT_EQ(Read(fresp, {4, 0, 0, 0}), Ret::NoError);
    EXPECT_EQ(fresp.fresp_avg, 4u);
}

TEST(KindParams, RevolutionsOfOlderPrograms) {
    PhaseShiftParam pshift;
    pshift.pshift_revolutions = 32;
    const FileBytes file = Written(pshift);
    EXPECT_EQ(file[7], 3);  // the revolutions as an index
    ASSERT_EQ(Read(pshift, Cut(file, 24)), Ret::NoError);
    EXPECT_EQ(pshift.pshift_revolutions, 32u);

    ApsParam aps;
    aps.aps_revolutions = 8;
    ASSERT_EQ(Read(aps, Cut(Written(aps), 59)), Ret::NoError);
    EXPECT_EQ(aps.aps_revolutions, 8u);
    ASSERT_EQ(Read(aps, Cut(Written(aps), 46)), Ret::NoError);  // a record that ends before the index
    EXPECT_EQ(aps.aps_revolutions, 4u);
}

TEST(KindParams, ToleranceOfZoomsAndFixedFrequencies) {
    SpecParam a;
    a.spec_trueZoom = true;
    SpecParam b = a;
    b.spec_freqCenter = 100;
    EXPECT_FALSE(SpecParam::IsTolerable(a, b));
    a.spec_fullSpec = b.spec_fullSpec = true;
    EXPECT_TRUE(SpecParam::IsTolerable(a, b));
    b.spec_trueZoom = false;
    EXPECT_TRUE(SpecParam::IsTolerable(a, b));

    PhaseShiftParam fixed;
    fixed.pshift_freq = 50;
    PhaseShiftParam order = fixed;
    order.pshift_order = 2;
    EXPECT_FALSE(fixed == order);
    EXPECT_TRUE(fixed.IsDataTolerable(order));
    EXPECT_TRUE(PhaseShiftParam::IsTolerable(fixed, order));
}

TEST(KindParams, ZoomsStayWithinTheMeasuredBand) {
    constexpr float inf = std::numeric_limits<float>::infinity();
    const struct {
        float fmax, center;
        int lines;
        double f1, f2, repaired;
    } cases[] = {
        {400, 100, 1600, 0, 400, 200},
        {1600, 25000, 1600, 24000, 25600, 24800},
        {1600, 5000.4f, 1600, 4200, 5800, 5000},
        {1600, 5000, 25, 4160, 5760, 4992},  // 25 lines of 64 Hz: 13 of them below the centre
        {1600, 24900, 25, 23936, 25536, 24768},
        {90000, 25600, 1600, 0, 90000, 45000},
        {1600, 5000, 0, 0, 1600, 0},
        {1600, 5000, -5, 0, 1600, 0},
        {1600, std::nanf(""), 1600, 0, 1600, 800},
        {inf, 5000, 1600, 0, inf, 0},
    };
    for (const auto& c : cases) {
        SpecParam param;
        param.spec_lowpass = c.fmax;
        param.spec_freqCenter = c.center;
        param.spec_lines = c.lines;
        EXPECT_EQ(param.GetF2(), c.fmax);
        param.spec_trueZoom = true;
        EXPECT_EQ(param.GetF1(), c.f1) << c.fmax << " " << c.center << " " << c.lines;
        EXPECT_EQ(param.GetF2(), c.f2) << c.fmax << " " << c.center << " " << c.lines;
        EXPECT_EQ(param.GetRepairedCenterFreq(), c.repaired) << c.fmax << " " << c.center << " " << c.lines;
        param.spec_fullSpec = true;
        EXPECT_EQ(param.GetF1(), -c.fmax);
        EXPECT_EQ(param.GetF2(), c.fmax);
        EXPECT_EQ(param.GetRepairedCenterFreq(), 0);
    }
}

TEST(KindParams, Octaves) {
    OctParam oct;
    oct.oct_resolution = static_cast<OctResolutions>(7);
    oct.oct_range = OctRanges::Fs8192;
    EXPECT_EQ(oct.BandsPerOctave(), 1);
    EXPECT_EQ(oct.GetBaseTime(), 1);
    OctParam read;
    ASSERT_EQ(Read(read, Written(oct)), Ret::NoError);
    EXPECT_EQ(static_cast<int>(oct.oct_resolution), 7);
    EXPECT_EQ(read.oct_resolution, OctResolutions::One);
    EXPECT_EQ(read.oct_range, OctRanges::Fs8192);

    EquivalentSoundLevelParam eqsound;
    eqsound.eqsound_resolution = OctResolutions::Twelve;
    EXPECT_EQ(eqsound.BandsPerOctave(), 12);
    for (const int time : {10, 32767, 100000}) {
        eqsound.eqsound_time = time;
        EXPECT_EQ(eqsound.GetBaseTime(), time);
        EXPECT_EQ(eqsound.InputLen(), std::min(65536.0 * time, 2147483647.0));
    }
}

}  // namespace
}  // namespace kovra
