#include "kovra/measure/definitions.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

const FileBytes window = RecordBytes(0, 0, 0.f, 100.f);
const FileBytes orders = RecordBytes(b(0), b(10));
const FileBytes signal = RecordBytes(65536, b(1), 4, 4, 1, 1, 0, b(0), 0);
const FileBytes recording = RecordBytes(0.f, 0, 1.f, b(0), 0.f, 0, 0);

/// The file format: what each kind's default is written as. Sizes include the head of 12 bytes.
const struct {
    int type;
    uint32_t size;
    FileBytes record;
} kinds[] = {
    {1, 83, RecordBytes(0, 10.f, 1000.f, b(0), 4096, b(1), UnitBytes(5, 5), b(0), 4, 0, 1)},
    {2, 71, RecordBytes(10.f, 1000.f, b(0), 4096, b(1), UnitBytes(5, 5), b(0), 1)},
    {3, 72, RecordBytes(1000.f, b(0), b(1), 4096, b(1), UnitBytes(2, 6), b(0), 0.f, 1)},
    {4, 122,
     RecordBytes(10.f, 1600.f, b(0), 1600, b(1), b(0), window, UnitBytes(5, 5), 0, b(0), 6400.f, b(0), b(1),
                 window, 1)},
    {5, 92, RecordBytes(10.f, 6400.f, b(0), b(1), 1600, b(1), b(0), window, UnitBytes(8, 4), 1)},
    {6, 66, RecordBytes(b(0), b(1), UnitBytes(14, 4), 4, 0, 1)},
    {7, 69, RecordBytes(500.f, 1024.f, b(0), 4096, UnitBytes(8, 4), 0)},
    {8, 66, RecordBytes(500.f, 1024.f, b(0), b(1), 4096, UnitBytes(8, 4))},
    {9, 76, RecordBytes(3, b(0), b(1), orders, UnitBytes(8, 4), 0, 1, 4)},
    {10, 83, RecordBytes(3, b(0), b(1), UnitBytes(8, 4), b(0), 0, 1, 1.f, 4, 0.0)},
    {11, 76, RecordBytes(b(0), b(1), 800.f, 800, b(1), b(0), 0, window, window, 1)},
    {12, 82, RecordBytes(0, 500.f, 25600.f, b(0), 4096, UnitBytes(8, 4), b(1), 4, 0, 1)},
    {13, 103,
     RecordBytes(500.f, 25600.f, 0.f, 1600.f, b(0), 1600, window, UnitBytes(8, 4), b(1), b(0), 0, 1)},
    {14, 65, RecordBytes(500.f, 25600.f, b(0), 4096, UnitBytes(8, 4))},
    {15, 66, RecordBytes(b(0), b(1), UnitBytes(12, 5), 4, 0, 1)},
    {16, 59, RecordBytes(b(0), b(1), b(1), UnitBytes(2, 6), 1)},
    {17, 80, RecordBytes(1000.f, b(0), b(1), 4096, b(1), UnitBytes(2, 6), b(0), 4, 0, 0.f, 1)},
    {18, 17, RecordBytes(b(0))},
    {19, 74, RecordBytes(b(0), 0, 0, 0, 0, b(1), UnitBytes(20, 4), 1)},
    {20, 74, RecordBytes(b(0), 0, 0, 0, 0, b(1), UnitBytes(20, 4), 1)},
    {21, 74, RecordBytes(b(0), 0, 0, 0, b(1), 1, UnitBytes(20, 4), 1)},
    {22, 91, RecordBytes(10.f, 1600.f, b(0), 1600, b(1), b(0), window, UnitBytes(5, 5), 1)},
    {23, 37, RecordBytes(b(0), 5, 10.f, 1.f, 500.f, 1.f)},
    {24, 40, RecordBytes(b(0), b(1), b(1), b(0), 0.0, 1, 1.f, 4)},
    {25, 79, RecordBytes(signal, recording)},
    {26, 12, {}},
    {27, 12, {}},
    {28, 69, RecordBytes(b(0), b(1), b(1), orders, UnitBytes(8, 4), 0, 1)},
    {29, 96, RecordBytes(b(0), b(1), UnitBytes(8, 4), 0, 400, 25.f, 3200.f, b(0), b(1), 1, window)},
    {30, 16, RecordBytes()},
    {31, 16, RecordBytes()},
    {32, 32, RecordBytes(b(1), b(0), b(1), b(2), int16_t{1}, int16_t{0}, -1.f, -1.f)},
    {33, 80, RecordBytes(1000.f, b(0), b(1), 4096, b(1), UnitBytes(2, 6), b(0), 4, 0, 0.f, 1)},
    {34, 32 + 110,
     Bytes(4,
           RecordBytes(10.f, 1600.f, b(0), 1600, b(1), b(0), window, UnitBytes(5, 5), 0, b(0), 6400.f, b(0),
                       b(1), window, 1),
           RecordBytes(3600, 2, 5))},
    {35, 24 + 71,
     Bytes(1, RecordBytes(0, 10.f, 1000.f, b(0), 4096, b(1), UnitBytes(5, 5), b(0), 4, 0, 1),
           RecordBytes(3600))},
};

TEST(DataCellTypeParam, EachKindIsWrittenAndReadBack) {
    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind.type);
        DataCellTypeParam param =
            Define(DataType{kind.type}, kind.type == 34 ? DataType::Spec : DataType::Stat);
        param.subtype = RXC_Subtype::IsoRms;
        const FileBytes file = RecordBytes(kind.type, 2, kind.record);
        EXPECT_EQ(param.SizeOf(), kind.size);
        EXPECT_EQ(Written(param), file);

        DataCellTypeParam read;
        ASSERT_EQ(Read(read, file), Ret::NoError);
        EXPECT_TRUE(read == param);
        EXPECT_EQ(Written(read), file);
    }
}

TEST(DataCellTypeParam, ProgramsOfAnyAgeReadEachOther) {
    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind.type);
        DataCellTypeParam read;
        ASSERT_EQ(Read(read, RecordBytes(kind.type, 0, kind.record, 1, 2, 3)), Ret::NoError);
        EXPECT_EQ(Written(read), RecordBytes(kind.type, 0, kind.record));

        // Without its parameters a kind has its own defaults.
        ASSERT_EQ(Read(read, RecordBytes(kind.type, 0)), Ret::NoError);
        EXPECT_TRUE(read == Define(DataType{kind.type}));
    }
}

TEST(DataCellTypeParam, DamagedFilesDoNoHarm) {
    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind.type);
        ReadDamaged(Define(DataType{kind.type}), [](DataCellTypeParam& read) {
            // Whatever was taken can be used and written.
            EXPECT_EQ(Written(read).size(), read.SizeOf());
            DataCellTypeParam::IsTolerable(read, DataCellTypeParam::def);
        });
    }
}

TEST(DataCellTypeParam, UnknownKindsAreRefused) {
    for (const FileBytes& file : {RecordBytes(0, 0), RecordBytes(36, 0), RecordBytes(-1, 0),
                                  RecordBytes(34, 0, 34), RecordBytes(35, 0, 0)}) {
        DataCellTypeParam param;
        EXPECT_EQ(Read(param, file), Ret::UnknownDatacell);

        FileBytes bytes(100);
        StreamMem stream;
        stream.Open(bytes.data(), bytes.size());
        EXPECT_FALSE(param.Serialize(stream));
        EXPECT_EQ(stream.Error(), Ret::UnknownDatacell);
    }
}

/// Which comparisons of a definition with a changed one still say that they are alike.
struct Alike {
    bool equal, data, zeb, tolerable;
    bool operator==(const Alike&) const = default;
};

template <class Change>
Alike Compare(int type, Change change, DataType innerType = DataType::Stat) {
    const DataCellTypeParam a = Define(DataType{type}, innerType);
    DataCellTypeParam b = a;
    change(b);
    EXPECT_EQ(DataCellTypeParam::IsTolerable(b, a), DataCellTypeParam::IsTolerable(a, b));
    return {a == b, a.IsDataTolerable(b), a.IsZebTolerable(b), DataCellTypeParam::IsTolerable(a, b)};
}

TEST(DataCellTypeParam, ChangesThatResultsTolerate) {
    using Param = DataCellTypeParam;
    constexpr Alike same{true, true, true, true};
    constexpr Alike window{false, true, true, true};
    constexpr Alike windows{false, true, false, true};
    constexpr Alike channel{false, false, true, true};
    constexpr Alike setting{false, false, false, true};
    constexpr Alike other{false, false, false, false};

    EXPECT_EQ(Compare(1, [](Param&) {}), same);
    EXPECT_EQ(Compare(1, [](Param& p) { p.stat.stat_deleted = 9; }), same);
    EXPECT_EQ(Compare(1, [](Param& p) { p.stat.stat_avgByte = 9; }), setting);
    EXPECT_EQ(Compare(1, [](Param& p) { p.stat.stat_avg = 9; }), setting);
    EXPECT_EQ(Compare(1, [](Param& p) { p.stat.stat_detect = DetectTypes::Crest; }), other);
    EXPECT_EQ(Compare(1, [](Param& p) { p.stat.stat_unit = Unit::g; }), other);
    EXPECT_EQ(Compare(1, [](Param& p) { p.subtype = RXC_Subtype::ManualEntry; }), setting);
    EXPECT_EQ(Compare(27, [](Param& p) { p.subtype = RXC_Subtype::ManualEntry; }), other);
    EXPECT_EQ(Compare(27, [](Param& p) { p.type = DataType::IrTemperature; }), other);
    EXPECT_EQ(Compare(27, [](Param& p) { p.stat.stat_ns = 1; }), same);

    EXPECT_EQ(Compare(4, [](Param& p) { p.spec.spec_window.type = SpecWindows::FlatTop; }), window);
    EXPECT_EQ(Compare(4, [](Param& p) { p.spec.spec_window2.type = SpecWindows::FlatTop; }), setting);
    EXPECT_EQ(Compare(4, [](Param& p) { p.spec.spec_freqCenter = 100; }), setting);
    EXPECT_EQ(Compare(4, [](Param& p) { p.spec.spec_trueZoom = true; }), other);
    EXPECT_EQ(Compare(11, [](Param& p) { p.fresp.fresp_window2.shift = 1; }), windows);

    EXPECT_EQ(Compare(9, [](Param& p) { p.orda.orda_word = 1; }), same);
    EXPECT_EQ(Compare(9, [](Param& p) { p.orda.orda_channel = 1; }), channel);
    EXPECT_EQ(Compare(10, [](Param& p) { p.aps.aps_channel = 1; }), channel);
    EXPECT_EQ(Compare(10, [](Param& p) { p.aps.aps_resolutionIndex = 1; }), same);
    EXPECT_EQ(Compare(10, [](Param& p) { p.aps.aps_order = 2; }), other);
    EXPECT_EQ(Compare(24, [](Param& p) { p.pshift.pshift_order = 2; }), other);
    EXPECT_EQ(Compare(28, [](Param& p) { p.forbit.forbit_channel2 = 3; }), setting);
    EXPECT_EQ(Compare(28, [](Param& p) { p.forbit.forbit_orders.half = true; }), other);

    EXPECT_EQ(Compare(20, [](Param& p) { p.sound.sound_range = OctRanges::Fs4096; }), same);
    EXPECT_EQ(Compare(23, [](Param& p) { p.vesko.vesko_accLimitCoef = 2; }), other);
    EXPECT_EQ(Compare(25, [](Param& p) { p.record.signalSettings.fs = 4096; }), setting);
    EXPECT_EQ(Compare(32, [](Param& p) { p.mca.mca_numPolePairs = 2; }), setting);

    const auto spec = DataType::Spec;
    EXPECT_EQ(Compare(
                  34, [](Param& p) { p.density.density_duration = 1; }, spec),
              setting);
    EXPECT_EQ(Compare(
                  34, [](Param& p) { p.density.density_bands = 1; }, spec),
              other);
    EXPECT_EQ(Compare(
                  34, [](Param& p) { p.innerType = DataType::Ceps; }, spec),
              other);
    EXPECT_EQ(Compare(
                  34, [](Param& p) { p.type = DataType::MinMax; }, spec),
              other);
    EXPECT_EQ(Compare(
                  35, [](Param& p) { p.minmax.minmax_duration = 1; }, spec),
              setting);
}

}  // namespace
}  // namespace kovra
