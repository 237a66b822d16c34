#include "kovra/measure/sensors.h"

#include "kovra/core/json.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

FileBytes Text(const std::string& text) {
    return FileBytes(text.begin(), text.end());
}

ACSensorParam Ac(const std::string& name, float sensitivity = 100) {
    ACSensorParam sensor;
    copy_string(sensor.name, sizeof sensor.name, name.c_str());
    sensor.sensitivity = sensitivity;
    return sensor;
}

TEST(Sensors, Records) {
    const FileBytes g = UnitBytes(8, 4);
    const FileBytes mV = UnitBytes(12, 5);

    EXPECT_EQ(Written(ACSensorParam::def), RecordBytes(0, b(1), 100.f, FLT_MAX, g, b(255), 0, 0));
    ACSensorParam ac = Ac("A1");
    ac.reserved = 9;
    ac.flags = SensorFlags::Z;
    const FileBytes file = RecordBytes(9, b(1), 100.f, FLT_MAX, g, b(255), 2, b('A'), b('1'), 5);
    EXPECT_EQ(Written(ac), file);
    ACSensorParam read;
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read, ac);
    EXPECT_EQ(read.reserved, 9u);

    DCSensorParam dc;
    dc.offset = 2.5f;
    EXPECT_EQ(Written(dc), RecordBytes(1.f, 2.5f, FLT_MAX, mV, 0, 0));

    TachoSensorParam tacho;
    tacho.reserved = 7;
    EXPECT_EQ(Written(tacho), RecordBytes(6.f, 1, 1., .5));
    EXPECT_EQ(tacho.reserved, 1u);

    // Older programs wrote less.
    ASSERT_EQ(Read(read, RecordBytes(0, b(0), 50.f)), Ret::NoError);
    ACSensorParam old = Ac("", 50);
    old.icp = false;
    EXPECT_EQ(read, old);

    ReadDamaged(ac, [](ACSensorParam& sensor) { sensor.NameAndTitle_Utf8(); });
    ReadDamaged(dc, [](DCSensorParam& sensor) { sensor.NameAndTitle_Utf8(); });
}

TEST(Sensors, LongNames) {
    const std::string name(128, 'n');
    DCSensorParam sensor;
    for (const std::string rest : {"", "too much"}) {
        ASSERT_EQ(Read(sensor, RecordBytes(1.f, 0.f, 0.f, Written(Unit::mV),
                                           uint32_t(name.size() + rest.size()), Text(name + rest), 2)),
                  Ret::NoError);
        EXPECT_EQ(sensor.name, name);
        EXPECT_EQ(sensor.flags, SensorFlags::B);
        EXPECT_EQ(Written(sensor).size(), 60u + 128);
    }
    EXPECT_EQ(sensor.NameAndTitle_Utf8(), name + " (1 mV / mV)");
    EXPECT_EQ(CommonSensorParam(sensor).name, name.substr(1));
}

TEST(Sensors, Comparing) {
    const struct {
        float ours, other;
        bool alike;
    } cases[] = {{100, 109.9f, true}, {100, 110.1f, false}, {100, 90.1f, true}, {100, 89.9f, false},
                 {0, 0, true},        {0, 0.01f, false},    {-10, -9.5f, true}, {-10, -10.5f, true},
                 {-10, -10, true},    {-10, -8.9f, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.other);
        EXPECT_EQ(Ac("A", c.ours).Eq(Ac("A", c.other)), c.alike);
        DCSensorParam dc, other;
        dc.offset = c.ours;
        other.offset = c.other;
        EXPECT_EQ(dc.Eq(other), c.alike);
        EXPECT_EQ(dc == other, c.ours == c.other);
    }

    ACSensorParam part = Ac("A");
    part.reserved = 3;
    EXPECT_EQ(part, Ac("A"));
    part.flags = SensorFlags::B;
    EXPECT_TRUE(part.EqName(Ac("A")));
    EXPECT_FALSE(part.EqNameAndFlag(Ac("A")));
    EXPECT_FALSE(part.Eq(Ac("A")));

    TachoSensorParam tacho;
    tacho.reserved = 7;
    EXPECT_EQ(tacho, TachoSensorParam::def);
    tacho.minSpeed = 1;
    EXPECT_FALSE(tacho == TachoSensorParam::def);

    for (const float angle : {-360.f, 0.f, 360.f})
        EXPECT_TRUE(IsSensorAngleDefined(angle));
    for (const float angle : {-360.5f, 360.5f, FLT_MAX})
        EXPECT_FALSE(IsSensorAngleDefined(angle));
}

TEST(Sensors, Titles) {
    EXPECT_EQ(ACSensorParam::def.NameAndTitle_Utf8(), "100 mV / g");
    EXPECT_EQ(Ac("Left", 10.25f).NameAndTitle_Utf8(), "Left (10.25 mV / g)");
    DCSensorParam dc;
    dc.offset = 2.5f;
    EXPECT_EQ(dc.Title(), "1 mV / mV, 2.5 mV");
}

SensorsList FromText(const std::string& text) {
    Json::Value json;
    EXPECT_TRUE(JsonReaderEx().Parse(text.data(), text.data() + text.size(), json));
    SensorsList list;
    list.FromJson(json);
    return list;
}

TEST(SensorsList, StoredAndReadBack) {
    SensorsList list;
    EXPECT_TRUE(list.ToJson().isMember("sensors"));
    EXPECT_TRUE(list.ToJson()["sensors"].isNull());
    SensorsList read;
    read.FromJson(list.ToJson());
    EXPECT_TRUE(read.sensors.empty());

    DCSensorParam dc;
    dc.offset = -3;
    dc.unit = Unit::mm;
    copy_string(dc.name, sizeof dc.name, "gap");
    ACSensorParam acc = Ac("acc", 50);
    acc.unit = Unit::m_in_sec2;
    list.sensors["gap"] = CommonSensorParam(dc);
    list.sensors["acc"] = CommonSensorParam(acc);
    read.FromJson(list.ToJson());
    EXPECT_EQ(read.sensors, list.sensors);
    EXPECT_EQ(list.ToJson()["sensors"][0]["name"], "acc");
    EXPECT_FALSE(SensorsList::HasTextForNumber(list.ToJson()));

    ACSensorParam ac;
    ac.gapChannel = 2;
    ac.FromCommon(read.sensors["acc"]);
    acc.gapChannel = 2;
    EXPECT_EQ(ac, acc);
    DCSensorParam dcRead;
    dcRead.FromCommon(read.sensors["gap"]);
    EXPECT_EQ(dcRead, dc);

    EXPECT_FALSE(ac.ToJson().isMember("offset"));
    ACSensorParam fromJson;
    fromJson.FromJson(ac.ToJson());
    fromJson.gapChannel = 2;
    EXPECT_EQ(fromJson, ac);
}

TEST(SensorsList, TakesWhatIsRight) {
    const SensorsList list = FromText(
        R"({"sensors":[{"name":"A","sensitivity":50},{"name":"","icp":true},{"name":"A","sensitivity":60}]})");
    ASSERT_EQ(list.sensors.size(), 1u);
    CommonSensorParam wanted;
    copy_string(wanted.name, sizeof wanted.name, "A");
    wanted.sensitivity = 60;
    EXPECT_EQ(list.sensors.at("A"), wanted);

    wanted.sensitivity = 1;
    EXPECT_EQ(
        FromText(R"({"sensors":[7,"A",null,{"name":"A","icp":1,"sensitivity":"2","offset":[],"unit":3}]})")
            .sensors.at("A"),
        wanted);
    for (const char* other :
         {"[]", "7", "null", R"("sensors")", R"({"sensors":{"1":{"name":"A"}}})", R"({"sensors":7})"})
        EXPECT_TRUE(FromText(other).sensors.empty()) << other;
}

}  // namespace
}  // namespace kovra
