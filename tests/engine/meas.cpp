#include "engine/meas.h"

#include "base/instrument.h"
#include "kovra/measure/definitions.h"
#include "kovra/project/interface.h"
#include "kovra/project/trend.h"

namespace engine {
namespace {

using kovra::DataType;
using kovra::Define;

constexpr uint32_t CELL = 7;
constexpr kovra::_FILETIME At(uint64_t second) {  // since 1970
    return kovra::_FILETIME::FromTicks((11'644'473'600 + second) * 10'000'000);
}

/// A new result whose signals hold 1, 2, 3, ...
void Measure(Meas& meas, uint32_t length) {
    float value = 0;
    for (auto& samples : meas.m_sampleSignals) {
        samples.signal.SetLen(length);
        for (float& sample : samples.signal)
            sample = ++value;
    }
    for (auto& trigs : meas.m_trigs) {
        trigs.signal.SetLen(length);
        for (uint8_t& trig : trigs.signal)
            trig = 1;
    }
    for (auto& vesko : meas.m_veskos)
        vesko.signal.vel = ++value;
    meas.m_head.id = CELL;
    meas.m_status = Meas::Done;
    meas.m_newData = true;
}

std::vector<float> Values(const Meas& meas, uint32_t signal) {
    const auto& samples = meas.m_sampleSignals.at(signal).signal;
    return {samples.begin(), samples.end()};
}

std::vector<float> Channel(const Meas& meas, uint32_t channel) {
    const auto& values = meas.m_history.m_channels.at(channel);
    return {values.begin(), values.end()};
}

class Results : public Instrument {
protected:
    const std::string path = folder.Path("Data_00007.bin");
};

TEST_F(Results, HaveTheShapeOfTheirKind) {
    const struct {
        DataType type;
        const char* samples;  // a character for each signal, v for a valid one
        const char* trigs;
        uint32_t ac, dc;
        std::vector<std::string> names;  // what the first channels of the trend are called
        uint32_t channels;
    } cases[] = {
        {DataType::Stat, "v", "", 1, 0, {"Y [mm/s]"}, 1},
        {DataType::Orbit, "vv", "v", 2, 0, {}, 0},
        {DataType::Spec, "vv-", "", 1, 0, {}, 0},
        {DataType::Orda, "vv---", "-", 1, 0, {"A (1/2) [g]", "P (1/2) [°]", "A (1) [g]"}, 23},
        {DataType::Gaps, "vv", "", 0, 2, {"A [µm]", "B [µm]", "X [µm]", "Y [µm]"}, 4},
        {DataType::Vesko, "-", "", 1, 0, {}, 0},
        {DataType::IrTemperature, "v", "", 0, 0, {"Y [°C]", "Y [°F]"}, 2},
        {DataType::Ultrasound, "vv", "", 1, 0, {"dB", "SF"}, 2},
        {DataType::Record, "", "", 0, 0, {}, 0},
        {DataType::Oct, "", "", 0, 0, {}, 0},
    };
    Meas meas;
    const auto valid = [](const auto& list) {
        std::string text;
        for (const auto& item : list)
            text += item.valid ? 'v' : '-';
        return text;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.type));
        meas.SetParam(Define(c.type));
        EXPECT_EQ(valid(meas.m_sampleSignals), c.samples);
        EXPECT_EQ(valid(meas.m_trigs), c.trigs);
        EXPECT_EQ(meas.m_acsensors.Len(), c.ac);
        EXPECT_EQ(meas.m_dcsensors.Len(), c.dc);
        EXPECT_EQ(meas.GetVeskoSize(), c.type == DataType::Vesko ? 1 : 0);
        EXPECT_EQ(meas.m_recorderReports.size(), c.type == DataType::Record ? 1 : 0);
        EXPECT_EQ(meas.m_history.m_channels.Len(), c.channels);
        ASSERT_EQ(meas.m_history.m_names.Len(), c.channels);
        for (size_t i = 0; i < c.names.size(); ++i)
            EXPECT_EQ(meas.m_history.m_names.at(i), c.names[i]);
    }

    kovra::DataCellTypeParam factor = Define(DataType::Stat);
    factor.stat.stat_detect = kovra::DetectTypes::Crest;
    EXPECT_EQ(Meas(factor).m_history.m_names.at(0), "Y") << "has no unit";
}

TEST_F(Results, StayWhileTheKindDoes) {
    Meas meas(Define(DataType::Stat));
    Measure(meas, 1);
    meas.m_head.status = 5;
    meas.insertToTrend();
    kovra::DataCellTypeParam param = Define(DataType::Stat);
    param.stat.stat_ns = 8192;
    meas.SetParam(param);
    EXPECT_EQ(Values(meas, 0), (std::vector<float>{1}));
    EXPECT_TRUE(meas.isCsvTrendAble());
    EXPECT_EQ(meas.m_param.stat.stat_ns, 8192);
    EXPECT_EQ(meas.m_status, Meas::Nothing);
    EXPECT_EQ(meas.m_head.status, 0);
    EXPECT_FALSE(meas.m_newData);

    meas.setUnknown();
    EXPECT_EQ(meas.GetSampleSignalsSize(), 0);
    EXPECT_FALSE(meas.isCsvTrendAble());
}

TEST_F(Results, GiveThePreviewOfTheItem) {
    kovra::DataPreview preview;
    uint8_t flag = 0;
    Meas meas(Define(DataType::Stat));
    Measure(meas, 2);
    meas.m_head.status = 0x10;
    EXPECT_TRUE(meas.SetPreview(preview) && meas.SetDatacellFlag(flag));
    EXPECT_EQ(preview.values[1], 2);
    EXPECT_FALSE(kovra::IsDefinedValue(preview.values[2]));
    EXPECT_EQ(flag, 3);
    EXPECT_TRUE(meas.isCsvAble());

    meas.resetData();
    EXPECT_EQ(Values(meas, 0), (std::vector<float>{FLT_MAX, FLT_MAX}));
    EXPECT_FALSE(kovra::IsDefinedValue(meas.m_head.speed));

    meas.SetParam(Define(DataType::Spec));
    Measure(meas, 5);
    meas.m_status = Meas::Settling;
    EXPECT_TRUE(meas.SetPreview(preview) && meas.SetDatacellFlag(flag));
    EXPECT_FALSE(kovra::IsDefinedValue(preview.values[0]));
    EXPECT_EQ(flag, 1);
    EXPECT_FALSE(meas.isCsvAble());

    // A diagnosis keeps a spectrum for the screen, which is none of its values.
    meas.SetParam(Define(DataType::Vesko));
    Measure(meas, 1024);
    EXPECT_TRUE(meas.SetPreview(preview));
    EXPECT_FALSE(kovra::IsDefinedValue(preview.values[0]));
    EXPECT_FALSE(meas.isCsvAble());
}

/// The reader of trends gets every kind of result back from the file.
TEST_F(Results, ComeBackFromTheFile) {
    const DataType types[] = {DataType::Stat,       DataType::Time,          DataType::Orbit,
                              DataType::Spec,       DataType::Speed,         DataType::Dorn,
                              DataType::Orda,       DataType::Aps,           DataType::EnvStat,
                              DataType::EnvSpec,    DataType::EnvTime,       DataType::Dc,
                              DataType::Gaps,       DataType::Smax,          DataType::Vesko,
                              DataType::PhaseShift, DataType::IrTemperature, DataType::Ultrasound};
    for (const DataType type : types) {
        SCOPED_TRACE(static_cast<int>(type));
        std::filesystem::remove(path);
        Meas meas(Define(type));
        kovra::Sensors sensors;
        sensors.ac[0].sensitivity = sensors.dc[0].sensitivity = 33;
        sensors.ac[1].sensitivity = sensors.dc[1].sensitivity = 44;
        meas.SetSensors(sensors);
        const uint32_t length = meas.m_param.GetStaticCnt() ? 1 : 11;
        for (uint64_t second : {1, 2}) {
            Measure(meas, length);
            if (meas.m_sampleSignals.at(0).valid) meas.m_sampleSignals.at(0).signal.Element(0) = FLT_MAX;
            meas.m_head.layout = type == DataType::Dorn;
            meas.m_head.avg = 300;
            ASSERT_TRUE(meas.AppendTo(path, At(second)));
            EXPECT_FALSE(meas.m_newData);
        }
        ASSERT_TRUE(meas.AppendTo(path, At(3))) << "nothing new, nothing written";

        kovra::StreamFileBuffered file;
        kovra::Trend trend;
        ASSERT_TRUE(file.OpenForReading(path.c_str()));
        ASSERT_TRUE(trend.ReadTrend(file, kovra::DataCellTypeParam::def, {}, CELL));
        ASSERT_EQ(trend.Items().size(), 2);
        const kovra::TrendItem& item = trend.Items()[1];
        EXPECT_EQ(item.head.time, At(2));
        EXPECT_EQ(item.head.initial_time, At(2));
        kovra::DataHead head;
        ASSERT_TRUE(item.ReadHead(file, head));
        EXPECT_EQ(head.avgByte, 255);
        EXPECT_EQ(item.setup->sensors.ac[0].sensitivity, meas.m_acsensors.Len() > 0 ? 33 : 100);
        EXPECT_EQ(item.setup->sensors.dc[1].sensitivity, meas.m_dcsensors.Len() > 1 ? 44 : 1);
        if (const int count = item.setup->definition.GetStaticCnt(); count > 0) {
            EXPECT_FALSE(kovra::IsDefinedValue(item.values[0]));
            for (int i = 1; i < count; ++i)
                EXPECT_EQ(item.values[i], i + 1);
            continue;
        }
        Meas loaded(item.setup->definition);
        loaded.m_head = head;
        ASSERT_TRUE(file.SeekFromSet(item.dataPosition));
        ASSERT_TRUE(loaded.LoadData(file, static_cast<int>(head.valueCount)));
        EXPECT_EQ(file.Tell(), file.Len());
        for (uint32_t i = 0; i < meas.GetSampleSignalsSize(); ++i) {
            const bool valid = meas.m_sampleSignals.at(i).valid;
            EXPECT_EQ(Values(loaded, i), valid ? Values(meas, i) : std::vector<float>(head.valueCount, 0.f));
        }
        if (meas.GetTrigSignalsSize() && meas.m_trigs.at(0).valid) {
            EXPECT_EQ(loaded.m_trigs.at(0).signal.Element(10), 1);
        }
        for (const auto& vesko : loaded.m_veskos)
            EXPECT_EQ(vesko.signal.vel, 12);
    }
}

TEST_F(Results, TakeTheBytesThatTheyTell) {
    Meas meas(Define(DataType::Spec));
    Measure(meas, 10);
    kovra::StreamFileBuffered file;
    ASSERT_TRUE(file.OpenForWritingTrunc(path.c_str()));
    EXPECT_FALSE(meas.SaveData(file, At(1))) << "not prepared";
    uint32_t size = 0;
    for (const bool withDefinition : {false, true}) {
        meas.m_newData = true;
        const int64_t before = file.Tell();
        ASSERT_TRUE(meas.PrepareSaveData(size, withDefinition));
        ASSERT_TRUE(meas.SaveData(file, At(1)));
        EXPECT_EQ(size,
                  131 + 160 + (withDefinition ? meas.m_param.SizeOf() + meas.m_acsensors.at(0).SizeOf() : 0));
        EXPECT_EQ(file.Tell() - before, size);
    }
    EXPECT_TRUE(meas.PrepareSaveData(size, true));
    EXPECT_EQ(size, 0);

    meas.SetParam(kovra::DefineManualEntry(DataType::Stat));
    Measure(meas, 1);
    ASSERT_TRUE(meas.PrepareSaveData(size, true));
    EXPECT_EQ(size, 131 + meas.m_param.SizeOf() + 8) << "nobody needs the sensor of a typed value";
    EXPECT_EQ(meas.GetBufLen(), 139);

    kovra::DataCellTypeParam damaged = Define(DataType::Orbit);
    *damaged.GetNsAddr() = INT32_MAX;
    meas.SetParam(damaged);
    EXPECT_EQ(meas.GetBufLen(), 131 + int64_t{INT32_MAX} * 17);
}

TEST_F(Results, OfOlderProgramsAlternateTheirExtremes) {
    const struct {
        double min, max;
        std::vector<float> samples;
    } cases[] = {{-5, 3, {-5, 4, -7}}, {-2, 3, {3, -6, 5}}};
    for (const auto& c : cases) {
        const double values[] = {c.min, -6, -7, c.max, 4, 5};
        kovra::StreamFileBuffered file;
        ASSERT_TRUE(file.OpenForWritingTrunc(path.c_str()));
        ASSERT_TRUE(file.WriteItem(values) && file.WriteBuf("\0\1\0", 3) && file.Close());
        ASSERT_TRUE(file.OpenForReading(path.c_str()));
        Meas meas(Define(DataType::Dorn));
        ASSERT_TRUE(meas.LoadData(file, 3));
        EXPECT_EQ(Values(meas, 0), c.samples);
        EXPECT_EQ(meas.m_trigs.at(0).signal.Element(1), 1);
    }
}

TEST_F(Results, RefuseDamagedLengths) {
    folder.Write("Data_00007.bin", std::string(100, '\0'));
    kovra::StreamFileBuffered file;
    ASSERT_TRUE(file.OpenForReading(path.c_str()));
    for (const DataType type : {DataType::Time, DataType::Dorn, DataType::Vesko}) {
        Meas meas(Define(type));
        meas.m_head.dataByteCount = UINT32_MAX;
        for (const int count : {-1, 101, 0x20000001, INT32_MAX})
            EXPECT_FALSE(meas.LoadData(file, count)) << count;
    }
    Meas meas(Define(DataType::Time));
    meas.m_head.layout = 1;
    EXPECT_FALSE(meas.LoadData(file, 1)) << "no layout of this kind";
    meas.m_head.layout = 0;
    meas.m_head.dataByteCount = 15;
    EXPECT_TRUE(meas.LoadData(file, 2));
    EXPECT_EQ(Values(meas, 0), (std::vector<float>{0, 0})) << "fewer bytes than values";
}

TEST_F(Results, SurviveAFullDisk) {
    Meas meas(Define(DataType::Time));
    Measure(meas, 100);
    ASSERT_TRUE(meas.AppendTo(path, At(1)));
    const std::string before = folder.Read("Data_00007.bin");
    for (rlim_t free = 0; free < before.size(); free += 97) {
        const int notSaved = WithFullDisk(before.size() + free, [&] {
            Measure(meas, 100);
            return !meas.AppendTo(path, At(2)) && meas.m_newData;
        });
        ASSERT_EQ(notSaved, 1) << free;
        ASSERT_EQ(folder.Read("Data_00007.bin"), before) << free;
    }
}

/// The power failed while the second result was saved.
TEST_F(Results, FollowAnUnfinishedOne) {
    Meas meas(Define(DataType::Time));
    Measure(meas, 3);
    ASSERT_TRUE(meas.AppendTo(path, At(1)));
    const std::string whole = folder.Read("Data_00007.bin");
    for (size_t part = 0; part < whole.size(); part += 3) {
        folder.Write("Data_00007.bin", whole + whole.substr(0, part));
        meas.m_newData = true;
        ASSERT_TRUE(meas.AppendTo(path, At(1)));
        ASSERT_EQ(folder.Read("Data_00007.bin"), whole + whole) << part;
    }
}

TEST_F(Results, MakeATrend) {
    Meas orders(Define(DataType::Orda));
    Measure(orders, 11);
    orders.m_head.time = At(5);
    kovra::SetUndefinedValue(orders.m_head.speed);
    orders.insertToTrend();
    EXPECT_EQ(Channel(orders, 2), (std::vector<float>{2}));
    EXPECT_EQ(Channel(orders, 3), (std::vector<float>{13}));
    EXPECT_EQ(Channel(orders, 22), (std::vector<float>{FLT_MAX}));

    Meas temperature(Define(DataType::IrTemperature));
    temperature.insertToTrend();  // there is no value yet
    Measure(temperature, 1);
    temperature.m_sampleSignals.at(0).signal.Element(0) = 100;
    temperature.insertToTrend();
    EXPECT_EQ(Channel(temperature, 0), (std::vector<float>{FLT_MAX, 100}));
    EXPECT_EQ(Channel(temperature, 1), (std::vector<float>{FLT_MAX, 212}));

    const struct {
        float angle1, angle2;
        float x, y;
    } shafts[] = {{0, 0, FLT_MAX, FLT_MAX},
                  {45, -45, 0.7071068f, -2.1213203f},
                  {10, 20, FLT_MAX, FLT_MAX},
                  {FLT_MAX, 90, FLT_MAX, FLT_MAX},
                  {30, 0, 1.4641016f, -2},  // 30 degrees between the sensors are just enough
                  {60, 30, 0.26794919f, -2.4641016f},
                  {90, 0, -1, -2}};
    for (const auto& c : shafts) {
        Meas shaft(Define(DataType::Gaps));
        Measure(shaft, 1);  // the gaps are 1 and 2
        shaft.m_dcsensors.at(0).angle = c.angle1;
        shaft.m_dcsensors.at(1).angle = c.angle2;
        shaft.insertToTrend();
        EXPECT_FLOAT_EQ(Channel(shaft, 2)[0], c.x) << c.angle1;
        EXPECT_FLOAT_EQ(Channel(shaft, 3)[0], c.y) << c.angle1;
    }
}

TEST_F(Results, OfATrendStandOnOneAxis) {
    Meas meas(Define(DataType::Stat));
    Measure(meas, 1);
    for (uint64_t second : {10, 20, 30}) {
        meas.m_head.time = At(second);
        meas.insertToTrend();
    }
    History& history = meas.m_history;
    history.setRef(At(20));
    EXPECT_EQ(history.m_seconds.Element(0), -10);
    EXPECT_EQ(history.m_seconds.Element(2), 10);
    history.setMinMax(At(10), At(10));
    EXPECT_FALSE(history.isTrend());
    history.setMinMax(At(10), At(30));
    EXPECT_TRUE(history.isTrend());
    history.reduceLen(2);
    EXPECT_EQ(Channel(meas, 0).size(), 2);
    EXPECT_EQ(history.m_times.Element(1), At(20));
    EXPECT_EQ(history.m_seconds.Len(), 2);
}

}  // namespace
}  // namespace engine
