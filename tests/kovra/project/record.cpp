#include "kovra/project/record.h"

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(Record, HeaderFormat) {
    RecordHeader header;
    header.param.startTime = {5, 6};
    header.recordSettings.length = 2;
    const FileBytes inputs[] = {RecordBytes(65536, b(1), 4, 4, 1, b(1), b(0), b(0), b(0), 0, b(1), 0),
                                RecordBytes(65536, b(1), 4, 4, 1, b(1), b(0), b(0), b(0), 0, b(0), 0)};
    const auto settings = [](float minutes) { return RecordBytes(minutes, 0, 1.f, b(0), 0.f, 0, 0); };
    const FileBytes ac = Written(ACSensorParam::def);
    const FileBytes dc = Written(DCSensorParam::def);
    const FileBytes sensors = Bytes(ac, ac, ac, ac, dc, dc, dc, dc, Written(TachoSensorParam::def));
    const FileBytes param =
        RecordBytes(inputs[1], 2, 1024, 16, 0, 5, 6, 0, 1, 2, 3, sensors, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 0);
    EXPECT_EQ(param.size(), 106 + sensors.size());
    EXPECT_EQ(Written(header), RecordBytes(inputs[0], param, settings(2), settings(0)));
    EXPECT_EQ(header.SizeOf(), 202 + sensors.size());

    RecordHeader read;
    EXPECT_EQ(Read(read, Written(header)), Ret::NoError);
    EXPECT_TRUE(read == header);
    read.param.startTimeWord = 1;
    EXPECT_FALSE(read == header);

    // An older header ends before the settings in force.
    EXPECT_EQ(Read(read, RecordBytes(inputs[0], param, settings(2))), Ret::NoError);
    EXPECT_TRUE(read == header);

    EXPECT_EQ(Written(RecordTail{.trigsLost = 1}), RecordBytes(b(1), FileBytes(24)));
}

TEST(Record, DamagedHeadersDoNoHarm) {
    ReadDamaged(RecordHeader::def, [](RecordHeader& header) {
        header.param.GetFrameInterval();
        header.param.GetFramesCnt(10);
    });
}

TEST(Record, FrameArithmetic) {
    SignalSourceParam param;
    EXPECT_EQ(param.GetPacketDataBytesCnt(), 25u);
    EXPECT_EQ(param.GetFrameBytesCnt(), 25616u);
    EXPECT_EQ(param.GetFramePreviewBytesCnt(), 8u);
    EXPECT_EQ(param.GetFrameSamplesLen(), 8192u);
    EXPECT_EQ(param.GetFramesCnt(10), 80u);
    for (const auto& [fs, interval] :
         {std::pair{32768u, 2500000u}, {65536, 1250000}, {196608, 416666}, {0, 0}}) {
        param.settings.fs = fs;
        EXPECT_EQ(param.GetFrameInterval(), interval) << fs;
    }
    param.settings.fs = 8;
    param.packets_in_frame = 1u << 31;
    EXPECT_EQ(param.GetFrameInterval(), INTERVAL_SEC << 31);
    param.packets_in_frame = 1024;

    param.settings = {.acUsed = {0, 1, 0, 1}, .dcUsed = {0, 0, 1, 0}, .tachoUsed = 1};
    EXPECT_EQ(param.GetFramePreviewDataCnt(), 6u);
    EXPECT_TRUE(param.IsAcUsed(3) && param.IsDcUsed(2) && param.IsTachoUsed(0));
    EXPECT_FALSE(param.IsAcUsed(0) || param.IsAcUsed(4) || param.IsDcUsed(4) || param.IsTachoUsed(1));
    param.settings = {.acUsed = {}};
    EXPECT_EQ(param.GetFramePreviewBytesCnt(), 0u);
    EXPECT_EQ(param.GetFrameBytesCnt(), 1040u);
}

}  // namespace
}  // namespace kovra
