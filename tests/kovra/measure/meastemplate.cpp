#include "kovra/measure/meastemplate.h"

#include "kovra/measure/records.h"
#include "kovra/measure/subtypes.h"

namespace kovra {
namespace {

MeasTemplates Factory() {
    MeasTemplates list;
    list.AddItem(MeasTemplate::def);  // the factory items must replace it
    list.InitWithFactoryItems();
    return list;
}

/// A list as the bytes of its file.
FileBytes File(const MeasTemplates& list) {
    FileBytes file = RecordBytes();
    for (const MeasTemplate& item : list.Items())
        file = Bytes(file, Written(item));
    return file;
}

/// Reads as the record functions do, from a stream that ends with the file.
Ret ReadFile(MeasTemplates& list, FileBytes file) {
    StreamMem stream;
    stream.Open(file.data(), file.size());
    const bool ok = list.Deserialize(stream);
    EXPECT_EQ(ok, stream.Error() == Ret::NoError);
    return stream.Error();
}

TEST(MeasTemplates, FactoryItems) {
    const MeasTemplates list = Factory();
    ASSERT_EQ(list.Count(), 15u);
    for (size_t i = 0; i < list.Count(); ++i) {
        EXPECT_EQ(static_cast<size_t>(list[i].param.subtype), i + 1);
        EXPECT_TRUE(list[i].IsFactory());
    }

    const auto wanted = [](DataType type, RXC_Subtype subtype) {
        DataCellTypeParam param;
        param.type = type;
        param.subtype = subtype;
        param.ResetRecord();
        return param;
    };
    DataCellTypeParam speed = wanted(DataType::Speed, RXC_Subtype::Speed);
    speed.speed.speed_unit = Unit::herz;
    EXPECT_EQ(list[0].name, "SPEED");
    EXPECT_EQ(list[0].param, speed);

    DataCellTypeParam bearing = wanted(DataType::Stat, RXC_Subtype::Bearing0P);
    bearing.stat.stat_detect = DetectTypes::TrueZeroPeak;
    bearing.stat.stat_highpass = 5000;
    bearing.stat.stat_lowpass = 25600;
    bearing.stat.stat_ns = 65536;
    bearing.stat.stat_unit = Unit::g;
    EXPECT_EQ(list[6].name, "BEARING 0P");
    EXPECT_EQ(list[6].param, bearing);

    DataCellTypeParam time = wanted(DataType::Time, RXC_Subtype::LBearingTime);
    time.time.time_highpass = 500;
    time.time.time_lowpass = 25600;
    time.time.time_ns = 32768;
    time.time.time_unit = Unit::g;
    EXPECT_EQ(list[11].name, "LBEARING TIME");
    EXPECT_EQ(list[11].param, time);

    DataCellTypeParam spec = wanted(DataType::Spec, RXC_Subtype::OverallSpec);
    spec.spec.spec_highpass = 0;
    spec.spec.spec_lowpass = 25600;
    spec.spec.spec_unit = Unit::g;
    spec.spec.spec_avg = 16;
    EXPECT_EQ(list[14].name, "OVERALL SPEC");
    EXPECT_EQ(list[14].param, spec);
}

TEST(MeasTemplates, UnitsOfTheUser) {
    const MeasTemplates list = Factory();
    EXPECT_EQ(list[0].GetParam(Unit::RPM, false).GetUnit(), Unit::RPM);
    EXPECT_EQ(list[1].GetParam(Unit::RPM, false).GetUnit(), Unit::mm_in_sec);
    EXPECT_EQ(list[1].GetParam(Unit::RPM, true).GetUnit(), Unit::inch_in_sec);
    EXPECT_EQ(list[2].GetParam(Unit::RPM, true).GetUnit(), Unit::g);
    EXPECT_EQ(MeasTemplate().GetParam(Unit::RPM, true).GetUnit(), Unit::mm_in_sec);

    for (uint32_t i = 1; i < GetSubtypesCount(); ++i) {
        DataCellTypeParam param;
        ASSERT_TRUE(GetSubtypeParam(RXC_Subtype(i), param, Unit::CPM, true));
        EXPECT_EQ(param, list[i - 1].GetParam(Unit::CPM, true)) << i;
    }
    DataCellTypeParam param = list[0].param;
    EXPECT_TRUE(GetSubtypeParam(RXC_Subtype::General, param, Unit::RPM, false));
    EXPECT_EQ(param, DataCellTypeParam::def);
    param = list[0].param;
    EXPECT_FALSE(GetSubtypeParam(RXC_Subtype::ManualEntry, param, Unit::RPM, false));
    EXPECT_TRUE(param.IsManualEntry());
    EXPECT_EQ(param.stat, StatParam::def);
}

TEST(MeasTemplates, Editing) {
    MeasTemplates list;
    MeasTemplate item;
    for (const auto& [name, index] : {std::pair{"b", 0}, {"a", 0}, {"d", 2}, {"c", 2}, {"e", 9}}) {
        item.name = name;
        list.InsertItem(item, index);
    }
    list.DeleteItem(1);
    std::string names;
    for (const MeasTemplate& each : list.Items())
        names += each.name;
    EXPECT_EQ(names, "acde");
}

TEST(MeasTemplates, File) {
    MeasTemplates list = Factory();
    MeasTemplate own;
    own.name = "Own";
    list.AddItem(own);
    FileBytes written(File(list).size());
    StreamMem stream;
    stream.Open(written.data(), written.size());
    ASSERT_TRUE(list.Serialize(stream));
    EXPECT_EQ(written, File(list));

    MeasTemplates read;
    EXPECT_EQ(ReadFile(read, written), Ret::NoError);
    EXPECT_TRUE(read.Items() == list.Items());
    EXPECT_TRUE(read[15].IsUser());
    ReadDamaged(list[14], [](MeasTemplate& damaged) { damaged.GetParam(Unit::RPM, true); });

    const struct {
        FileBytes file;
        Ret ret;
        size_t count;
    } cases[] = {
        {RecordBytes(), Ret::NoError, 0},
        {FileBytes(2), Ret::StructSizeError, 0},
        {Bytes(8, Written(own)), Ret::StructSizeError, 0},
        {Bytes(RecordBytes(), Written(own), Written(own), FileBytes(9, 9)), Ret::StructSizeError, 2},
        {Bytes(RecordBytes(), Written(own), 0), Ret::StructSizeError, 1},
    };
    for (const auto& c : cases) {
        MeasTemplates some;
        EXPECT_EQ(ReadFile(some, c.file), c.ret);
        EXPECT_EQ(some.Count(), c.count);
    }
}

}  // namespace
}  // namespace kovra
