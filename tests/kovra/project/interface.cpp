#include "kovra/project/interface.h"

#include <gtest/gtest.h>
#include <json/value.h>

#include "kovra/measure/records.h"
#include "kovra/project/itempaths.h"

using namespace kovra;

namespace {

kovra_item ItemOfLevel(uint32_t level) {
    kovra_item item;
    item.data.level = level;
    return item;
}

kovra_item DataCell(DataType type) {
    kovra_item item = ItemOfLevel(LVL_DATA);
    item.id = 7;
    item.data.datacell.definition.type = type;
    item.data.datacell.definition.ResetRecord();
    return item;
}

std::string DefaultName(const kovra_item& item) {
    char name[100] = "unchanged";
    item.GetDefaultName(name, sizeof name);
    return name;
}

FileBytes NameBytes(const char* name) {
    FileBytes bytes(50);
    std::strcpy(reinterpret_cast<char*>(bytes.data()), name);
    return bytes;
}

}  // namespace

TEST(Item, IsStoredAsListed) {
    kovra_item machine = ItemOfLevel(LVL_MACHINE);
    machine.id = 2;
    machine.SetName({"Pump", 1250});
    machine.parentId = 1;
    machine.originId1 = 3;
    machine.originId2 = 4;
    machine.originId3 = -5;
    machine.data.machine.variableSpeed = variableSpeed_Entered;
    EXPECT_EQ(Written(machine),
              RecordBytes(2, NameBytes("Pump"), 1, 3, 4, -5, RecordBytes(1, RecordBytes(b(2))), 1250, b(0)));
    EXPECT_EQ(Written(ItemOfLevel(LVL_ROOT)).size(), 91);

    kovra_item cell = ItemOfLevel(LVL_DATA);
    DataCellParam& param = cell.data.datacell;
    param.datacell_flags = 3;
    param.kept1 = 11;
    param.kept2 = 12;
    param.preview.Set(_FILETIME{13, 14}, 15, 16, 17, 18, 19);
    param.keptOptional = {.hasValue = true, .value = 20};
    param.kept3 = 21;
    param.regulator.emplace();
    param.regulator->lists[0] = {1, 2};
    param.regulator->lists[2] = {3, 4, 5};
    cell.relays.emplace();
    const FileBytes regulator = RecordBytes(b(0), b(0), 21600, 2, 1.0, 2.0, 0, 3, 3.0, 4.0, 5.0, b(0), 0);
    EXPECT_EQ(regulator.size(), 67);
    const FileBytes datacell = RecordBytes(b(1), b(3), Written(param.definition), Written(param.graph), 11,
                                           12, RecordBytes(b(3), 13, 14, 15.0, 16.0, 17.0, 18.0, 19),
                                           RecordBytes(b(1), 20), 21, b(1), regulator);
    EXPECT_EQ(Written(cell), RecordBytes(0, NameBytes(""), 0, 0, 0, 0, RecordBytes(3, datacell), 65001, b(1),
                                         Written(*cell.relays)));

    kovra_item read;
    EXPECT_EQ(Read(read, Written(cell)), Ret::NoError);
    EXPECT_EQ(read, cell);
}

TEST(Item, ReadsRecordsOfOtherPrograms) {
    kovra_item item = ItemOfLevel(LVL_MACHINE);
    EXPECT_EQ(Read(item, Bytes(4)), Ret::NoError);
    EXPECT_EQ(item, kovra_item::def) << "an empty record";

    const FileBytes root = RecordBytes(0, RecordBytes());
    EXPECT_EQ(Read(item, RecordBytes(1, NameBytes(""), 0, 0, 0, 0, root, 65001, b(0), 1, 2, 3)),
              Ret::NoError);
    EXPECT_EQ(item.id, 1) << "with fields of a newer program";
    EXPECT_EQ(Read(item, RecordBytes(1, NameBytes(""), 0, 0, 0, 0, root, 65001, b(1))), Ret::NoError);
    EXPECT_EQ(item.relays, RelayAlarmTable::def) << "a table that is announced and missing";

    DataCellParam cell;
    EXPECT_EQ(Read(cell, RecordBytes(b(0), b(1), Written(DataCellTypeParam::def))), Ret::NoError);
    EXPECT_FALSE(cell.valid);
    cell.valid = true;
    cell.datacell_flags = 0;
    EXPECT_EQ(cell, DataCellParam::def) << "an old cell, that ends with its definition";

    EXPECT_EQ(Read(item, RecordBytes(1, FileBytes(50, 'x'), 0, 0, 0, 0, root)), Ret::NoError);
    EXPECT_EQ(std::string(item.name), std::string(49, 'x')) << "a name without an end";
}

TEST(Item, RefusesWhatItCannotHold) {
    kovra_item item;
    const FileBytes level4 = RecordBytes(4, 0);
    EXPECT_EQ(Read(item, RecordBytes(1, NameBytes(""), 0, 0, 0, 0, level4)), Ret::UnknownLevel);
    EXPECT_EQ(Read(item, RecordBytes(1, NameBytes(""), 0, 0, 0, 0, RecordBytes(4))), Ret::UnknownLevel);

    FileBytes buffer(200);
    StreamMem stream;
    stream.Open(buffer.data(), buffer.size());
    EXPECT_FALSE(ItemOfLevel(4).Serialize(stream));
    EXPECT_EQ(stream.Error(), Ret::UnknownLevel);

    RegulatorParam regulator;
    for (const uint32_t count : {3u, 0x20000001u, UINT32_MAX}) {
        EXPECT_EQ(Read(regulator, RecordBytes(b(0), b(0), 0, count, 1.0, 2.0)), Ret::StructSizeError)
            << count;
    }

    for (uint32_t level = LVL_ROOT; level <= LVL_DATA; ++level) {
        item = ItemOfLevel(level);
        item.data.datacell.regulator.emplace().lists[1] = {1};
        ReadDamaged(item, [](const kovra_item& read) {
            Written(read);
            DefaultName(read);
        });
    }
}

TEST(Item, IsEqualByWhatItsLevelUses) {
    kovra_item a = ItemOfLevel(LVL_MACHINE);
    kovra_item b = a;
    const Json::Value extras;
    b.extras = &extras;
    b.data.measplace->runup = 1;
    b.data.datacell.datacell_flags = 1;
    EXPECT_EQ(a, b);
    b.data.machine.variableSpeed = variableSpeed_Detected;
    EXPECT_NE(a, b);

    a.data.level = b.data.level = LVL_MEASPLACE;
    EXPECT_NE(a, b);
    a = b;
    EXPECT_EQ(a, b);
    a.data.measplace->runup = 0;
    EXPECT_NE(a, b) << "a copy has a place of its own";

    a.data.level = b.data.level = LVL_DATA;
    a.data.datacell.datacell_flags = 0;
    EXPECT_NE(a, b);
    a.data.datacell.datacell_flags = 1;
    EXPECT_EQ(a, b);
    b.data.datacell.keptOptional.value = 1;  // counts though it is marked as absent
    EXPECT_NE(a, b);
}

TEST(Item, IsNamedAfterWhatItMeasures) {
    EXPECT_EQ(DefaultName(ItemOfLevel(LVL_ROOT)), "000_root");
    kovra_item item = ItemOfLevel(LVL_MACHINE);
    item.id = 2048;
    EXPECT_EQ(DefaultName(item), "2048_machine");
    EXPECT_EQ(DefaultName(ItemOfLevel(LVL_MEASPLACE)), "000_measplace");
    EXPECT_EQ(DefaultName(ItemOfLevel(9)), "unchanged");

    const struct {
        DataType type;
        const char* name;
    } cases[] = {
        {DataType::Stat, "007_stat_ch:1_B:10-1000_NS:4096_mm/s"},
        {DataType::Time, "007_time_ch:1_B:10-1000_NS:4096_mm/s"},
        {DataType::Orbit, "007_orbit_ch:1;2_B:1000_NS:4096_µm"},
        {DataType::Spec, "007_spec_ch:1_B:10-1600_L:1600_mm/s"},
        {DataType::Spec2, "007_spec2_ch:1;2_B:10-6400_L:1600_g"},
        {DataType::Speed, "007_speed_ch:1_RPM"},
        {DataType::Dorn, "007_dorn_ch:1_FS:1024_NS:4096_g"},
        {DataType::Dorn2, "007_dorn2_ch:1;2_FS:1024_NS:4096_g"},
        {DataType::Orda, "007_orda_ch:1_g"},
        {DataType::Aps, "007_aps_ch:1_g"},
        {DataType::Fresp, "007_fresp_ch:1;2_B:800_L:800"},
        {DataType::EnvStat, "007_estat_ch:1_B:500-25600_NS:4096_g"},
        {DataType::EnvSpec, "007_espec_ch:1_B:500-25600_L:1600_g"},
        {DataType::EnvTime, "007_etime_ch:1_B:500-25600_NS:4096_g"},
        {DataType::Dc, "007_dc_ch:1_mV"},
        {DataType::Gaps, "007_centerline_ch:1;2_µm"},
        {DataType::Smax, "007_smax_ch:1;2_B:1000_NS:4096_µm"},
        {DataType::Binary, "007_binary_ch:1"},
        {DataType::Oct, "007_octave_1/1_ch:1_Pa"},
        {DataType::SoundLevel, "007_L_1/1_ch:1_Pa"},
        {DataType::EquivalentSoundLevel, "007_L_1/1_ch:1_Pa"},
        {DataType::Ceps, "007_ceps_ch:1_B:10-1600_L:1600_mm/s"},
        {DataType::Vesko, "007_vesko_ch:1"},
        {DataType::PhaseShift, "007_phaseshift_ch:1;2_f:speed"},
        {DataType::Record, "007_record"},
        {DataType::IrTemperature, "007_"},
        {DataType::Ultrasound, "007_ultrasound"},
        {DataType::FOrbit, "007_forbit_ch:1,2_g"},
        {DataType::OrdSpec, "007_ordspec_ch:1_g"},
        {DataType::Thermo, "007_"},
        {DataType::ComplexSmax, "007_complex_smax_ch:1;2_B:1000_NS:4096_µm"},
        {DataType::Density, "007_density_d:3600sec_i:2_bpi:5_stat_ch:1_B:10-1000_NS:4096_mm/s"},
        {DataType::MinMax, "007_minmax_d:3600sec_stat_ch:1_B:10-1000_NS:4096_mm/s"},
    };
    for (const auto& test : cases) {
        item = DataCell(test.type);
        if (test.type == DataType::MinMax) std::construct_at(&item.data.datacell.definition.minmax);
        EXPECT_EQ(DefaultName(item), test.name);
    }
}

TEST(Item, NamesFollowTheParameters) {
    kovra_item item = DataCell(DataType::Stat);
    item.data.datacell.definition.stat.stat_speedControled = true;
    item.data.datacell.definition.stat.stat_lowpass = 0.5f;
    item.data.datacell.definition.subtype = RXC_Subtype::ManualEntry;
    EXPECT_EQ(DefaultName(item), "007_stat_ch:1_B:10-0.5_R:4096_mm/s");

    for (const DataType type : {DataType::Aps, DataType::PhaseShift}) {
        item = DataCell(type);
        *item.data.datacell.definition.GetPhaseShiftFreqAddr() = 49.5;
        EXPECT_TRUE(DefaultName(item).ends_with("_f:49.5"));
    }

    // A density of densities, from a damaged file.
    item = DataCell(DataType::Density);
    item.data.datacell.definition.innerType = DataType::Density;
    EXPECT_EQ(DefaultName(item), "007_density_d:3600sec_i:2_bpi:5_");

    // A default name that is too long is cut off.
    item = DataCell(DataType::Density);
    item.data.datacell.definition.stat.stat_unit.SetUser("a text of 19 bytes.");
    item.GenerateDefaultName(1250);
    EXPECT_EQ(std::string(item.name), "007_density_d:3600sec_i:2_bpi:5_stat_ch:1_B:10-1");
    EXPECT_EQ(item.codepage, 1250);

    item.SetName({std::string(60, 'n'), 65001});
    EXPECT_EQ(std::string(item.name), std::string(49, 'n'));
}

TEST(Item, NamesEndWithAWholeCharacter) {
    const std::string start = "007_stat_ch:1_B:10-1000_NS:4096_";
    kovra_item item = DataCell(DataType::Stat);
    item.data.datacell.definition.stat.stat_unit.SetUser("fifteen bytes, µm");
    item.GenerateDefaultName(65001);
    EXPECT_EQ(item.name, start + "fifteen bytes, ");

    item.SetName({std::string(48, 'n') + "µ", 65001});
    EXPECT_EQ(std::string(item.name), std::string(48, 'n'));
    item.SetName({std::string(47, 'n') + "µ", 65001});
    EXPECT_EQ(std::string(item.name), std::string(47, 'n') + "µ");
    item.SetName({"Pump\xB5", 1252});
    EXPECT_EQ(std::string(item.name), "Pump\xB5") << "which is whole in its code page";
}

TEST(ItemPaths, LieInTheFoldersOfTheProject) {
    EXPECT_EQ(GetDataDest("root/proj", 7), "root/proj/data/Data_00007.bin");
    EXPECT_EQ(GetRecordsDest("proj", 1234567), "proj/records/Records_1234567");
    EXPECT_EQ(GetImagesDest("proj", 7), "proj/images/Images_00007");
    EXPECT_EQ(GetRefDest("proj", 7), "proj/ref/Ref_00007.bin");
    EXPECT_EQ(GetNoticesDest("", 7), "notices/Notices_00007.txt");
    EXPECT_EQ(GetBordersDest("proj"), "proj/borders");
    EXPECT_EQ(GetRecDirPath(12, ""), "Records_00012");
    EXPECT_EQ(GetRefFilePath(12, "ref"), "ref/Ref_00012.bin");
}
