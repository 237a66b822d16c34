#include "kovra/project/balancerrecords.h"

#include "kovra/measure/records.h"

namespace kovra {
namespace {

const FileBytes undefined = Bytes(DBL_MAX);

TEST(BalancerRecords, Head) {
    BalancerHead head;
    head.machine = BalancerMachine::OutsideRotors2;
    head.resolutionIndex = 2;
    head.balancingSpeed = 25;
    head.blades1 = 6;
    head.rotorMass = 100;
    head.radius1 = 200;
    head.keepTrials = 2;
    head.qualityGrade = 6.3;
    head.blades2 = 1;
    head.radius2 = 150;
    head.againstRotation = true;
    head.operatingSpeed = 50;
    head.averages = 300;
    const FileBytes written = Written(head);
    const FileBytes file =
        RecordBytes(3, 2, 0, 1, 0, b(2), 25., b(6), b(255), UnitBytes(5, 5), UnitBytes(14, 4),
                    UnitBytes(18, 4), 100., 200., b(2), 6.3, b(0), head.saveTime, b(1), 150.,
                    UnitBytes(18, 3), UnitBytes(2, 5), b(1), 50., UnitBytes(110, 4), b(0), 300);
    EXPECT_EQ(file.size(), 308u);
    EXPECT_EQ(written, file);
    EXPECT_NE(head.saveTime, _FILETIME());

    const ValueTypes instrument = ValueTypes::PeakPeak;
    BalancerHead read(&instrument);
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read, head);
    EXPECT_EQ(read.averages, 300u);
    EXPECT_EQ(read.GetValueType(), ValueTypes::PeakPeak);
    ReadDamaged(head, [](BalancerHead&) {});
}

TEST(BalancerRecords, HeadsOfOlderFiles) {
    BalancerHead head;
    head.averages = 20;
    FileBytes file = Written(head);
    const uint32_t size = 304;  // without the averages
    std::memcpy(file.data(), &size, sizeof size);
    file.resize(size);
    BalancerHead read;
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read.averages, 20u);
    EXPECT_EQ(read.oldAverages, 1);
}

TEST(BalancerRecords, HeadWithUnknownChoices) {
    BalancerHead head;
    head.rotation = BalancerRotation(7);
    head.look = BalancerLook(5);
    FileBytes file = Written(head);
    EXPECT_EQ(FileBytes(&file[8], &file[16]), Bytes(0, 0));
    file[8] = 7;
    file[15] = 255;
    ASSERT_EQ(Read(head, file), Ret::NoError);
    EXPECT_EQ(head.rotation, BalancerRotation::Cw);
    EXPECT_EQ(head.look, BalancerLook::Right);
}

TEST(BalancerRecords, HeadAnswers) {
    // machine, planes, can be seen from two sides, has a picture
    const int machines[][4] = {{0, 1, 1, 1}, {1, 1, 1, 1}, {2, 2, 0, 1}, {3, 2, 0, 1},
                               {4, 1, 0, 0}, {5, 2, 0, 0}, {6, 2, 1, 1}};
    BalancerHead head;
    for (const auto& [machine, planes, looks, picture] : machines) {
        head.machine = BalancerMachine(machine);
        EXPECT_EQ(head.GetPlanesCnt(), planes) << machine;
        EXPECT_EQ(head.HasLooks(), looks != 0) << machine;
        EXPECT_EQ(head.HasPicture(), picture != 0) << machine;
    }

    EXPECT_EQ(head.GetValueType(), ValueTypes::Rms);
    ValueTypes instrument = ValueTypes::ZeroPeak;
    head.valueTypeSource = &instrument;
    EXPECT_EQ(head.GetValueType(), ValueTypes::ZeroPeak);
    instrument = ValueTypes::Undefined;
    EXPECT_EQ(head.GetValueType(), ValueTypes::Rms);
    head.valueType = ValueTypes::PeakPeak;
    EXPECT_EQ(head.GetValueType(), ValueTypes::PeakPeak);

    head.blades1 = 5;
    head.radius1 = 100;
    EXPECT_EQ(head.GetBlades(1), 5);
    EXPECT_EQ(head.GetRadius(1), 100);
    head.blades2 = 1;
    head.radius2 = 50;
    EXPECT_EQ(head.GetBlades(1), 0);
    EXPECT_EQ(head.GetBlades(0), 5);
    EXPECT_EQ(head.GetRadius(1), 50);

    head.SetDefaultUnits(true);
    EXPECT_EQ(head.unbalanceUnit, Unit::ouncemeter);
    head.ResetUnits();
    EXPECT_EQ(head.radiusUnit, Unit::no_unit);
    EXPECT_EQ(head.unbalanceUnit, Unit::ouncemeter);
}

TEST(BalancerRecords, Plane) {
    BalancerPlane plane{.index = 1, .channel = 3};
    EXPECT_EQ(Written(plane), RecordBytes(b(3)));
    EXPECT_EQ(plane, (BalancerPlane{.index = 0, .channel = 3}));
    ASSERT_EQ(Read(plane, RecordBytes()), Ret::NoError);
    EXPECT_EQ(plane.channel, 0);
}

TEST(BalancerRecords, Data) {
    BalancerData data;
    data.errors = 1;
    data.warnings = 8;
    data.time = _FILETIME::FromTicks(5);
    data.runType = BalancerDataType::Trim;
    data.runNumber = 2;
    data.plane = 1;
    data.channel = 3;
    data.amplitude = 4.5;
    data.reserved[1] = 7;
    data.SetDF(100, -30);
    data.splitAngles[0] = 90;
    data.splitBlades[1] = 2;
    const FileBytes file =
        RecordBytes(b(1), b(8), b(0), data.time, 1, 2, 3, b(1), b(3), UnitBytes(5, 5), UnitBytes(14, 4),
                    UnitBytes(18, 4), 4.5, undefined, undefined, undefined, undefined, undefined, 7.,
                    RecordBytes(100., -30., UnitBytes(5, 5), 3), 90., undefined, b(0), b(2));
    EXPECT_EQ(file.size(), 271u);
    EXPECT_EQ(Written(data), file);

    BalancerData read;
    read.trend[0] = {1};
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read, data);
    EXPECT_TRUE(read.trend[0].empty());
    read.reserved[0] = 1;
    read.dynamicFactor.unit = Unit::micron;
    EXPECT_EQ(read, data);
    read.splitBlades[1] = 3;
    EXPECT_NE(read, data);
    ReadDamaged(data, [](BalancerData&) {});

    data.mass = 1;
    data.angle = 1;
    data.WarningsToError();
    EXPECT_EQ(data.errors, 9);
    EXPECT_EQ(data.warnings, 0);
    EXPECT_EQ(data.mass, DBL_MAX);
    EXPECT_EQ(data.amplitude, 4.5);
    data.Clear(true);
    EXPECT_EQ(data.errors, 0);
    EXPECT_FALSE(data.IsDefinedAnyVal());
    EXPECT_FALSE(data.dynamicFactor.IsValid());
    EXPECT_EQ(data.runNumber, 2u);
}

TEST(BalancerRecords, Vector) {
    BalancingVector vector;
    vector.Init(1, Unit::mm_in_sec, ValueTypes::Rms);
    EXPECT_EQ(vector.GetAmplMax(), 0);
    vector.Push(0, {3, 4});
    vector.Push(1, {30, 40});
    vector.Push(-1, {30, 40});
    EXPECT_EQ(vector.planes.size(), 1u);
    EXPECT_EQ(vector.GetAmplMax(), 5);
}

}  // namespace
}  // namespace kovra
