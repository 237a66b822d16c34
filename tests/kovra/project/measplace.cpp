#include <gtest/gtest.h>

#include "kovra/measure/records.h"
#include "kovra/project/measplaceparam.h"

using namespace kovra;

namespace {

BearParam Bearing(const wchar_t* name) {
    BearParam bearing;
    bearing.id = 5;
    std::wcscpy(bearing.name, name);
    bearing.elements = 9;
    bearing.elementDiameter = 7.94;
    bearing.pitchDiameter = 39.04;
    bearing.bpfo = 3.5;
    return bearing;
}

}  // namespace

TEST(MeasPlace, IsStoredAsListed) {
    MeasPlaceParam place;
    place.acCount = 0;  // the file tells 4 all the same
    place.iso[1] = {.group = 2, .foundation = 1};
    place.bearings[0].SetDatabase(std::make_unique<BearParam>(Bearing(L"6205")).get());
    place.defaultSpeed = 25;
    place.prolongation = 3;
    place.speedSource.words[1] = 4;
    place.runup = 1;
    place.kept2 = 6;

    const FileBytes ac = Written(ACSensorParam::def);
    const FileBytes dc = Written(DCSensorParam::def);
    const FileBytes none = Written(BearSettings::def);
    const FileBytes bearing = RecordBytes(
        b(0), b(0),
        RecordBytes(5, 16, '6' + 0, '2' + 0, '0' + 0, '5' + 0, 9.0, 7.94, 39.04, 0.0, 0.0, 0.0, 3.5, 0.0, 0));
    EXPECT_EQ(none.size(), 86);
    EXPECT_EQ(bearing.size(), 102);
    const FileBytes iso = RecordBytes(b(0), b(0));
    EXPECT_EQ(Written(place),
              RecordBytes(4, ac, ac, ac, ac, 4, dc, dc, dc, dc, 1, Written(TachoSensorParam::def),
                          Written(TriggerParam::def), iso, RecordBytes(b(2), b(1)), iso, iso, bearing, none,
                          none, none, 25.0, 3, RecordBytes(0, 4), b(1), b(1), 6));

    MeasPlaceParam read;
    EXPECT_EQ(Read(read, Written(place)), Ret::NoError);
    EXPECT_EQ(read, place);
    EXPECT_EQ(Read(read, Bytes(4)), Ret::NoError);
    EXPECT_EQ(read, MeasPlaceParam::def);
    read.acCount = 2;
    EXPECT_EQ(read, MeasPlaceParam::def) << "the counts mean nothing";
    read.bearings[3].outerRing = 1;
    EXPECT_NE(read, MeasPlaceParam::def);
}

TEST(Bearing, GivesItsFrequencies) {
    const BearParam definition = Bearing(L"6205");
    BearSettings settings;
    settings.SetDatabase(&definition);
    const double x = 7.94 / 39.04;
    EXPECT_DOUBLE_EQ(settings.GetFTF(), (1 - x) / 2);
    EXPECT_DOUBLE_EQ(settings.GetBSF(), (1 - x * x) / x / 2);
    EXPECT_DOUBLE_EQ(settings.GetBPFO(), 4.5 * (1 - x));
    EXPECT_DOUBLE_EQ(settings.GetBPFI(), 4.5 * (1 + x));

    settings.outerRing = 1;
    settings.bearing.contactAngle = 60;
    EXPECT_DOUBLE_EQ(settings.GetFTF(), (1 + x / 2) / 2);

    settings.bearing.flags = BearParam::FLAG_FACTORS;
    EXPECT_EQ(settings.GetBPFO(), 3.5);
    EXPECT_EQ(settings.GetFTF(), 0);
}

TEST(Bearing, IsChosenFromTheDatabaseOrByTheUser) {
    const BearParam definition = Bearing(L"6205");
    const BearParam nameless = Bearing(L"");
    BearSettings settings;
    settings.SetDatabase(&definition);
    EXPECT_EQ(settings.bearing, definition);

    BearSettings user = settings;
    user.SetUser(&nameless);
    EXPECT_EQ(user.type, BearType::User);
    EXPECT_TRUE(streqW(user.bearing.name, L"6205")) << "the name stays";
    EXPECT_EQ(user.bearing.pitchDiameter, 39.04);
    EXPECT_EQ(user.bearing.id, 0);
    EXPECT_EQ(user.bearing.bpfo, 0);
    EXPECT_FALSE(user.CompareType(settings));

    settings.SetDatabase(&nameless);
    EXPECT_EQ(settings, BearSettings::def);
    user.SetUser(nullptr);
    EXPECT_EQ(user, BearSettings::def);
}
