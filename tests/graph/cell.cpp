#include "graph/cell.h"

#include <fstream>
#include <gtest/gtest.h>
#include <thread>

#include "graph/place.h"
#include "graphic/sheet.h"
#include "kovra/core/Kovra_Fileutils.h"

namespace {

using engine::Meas;
using kovra::DataType;

int64_t Length(const Place& place) {
    return static_cast<int64_t>(kovra::GetFileLen(place.File()));
}

TEST(Cell, KeepsItsResults) {
    Place place(DataType::Stat);
    graph::Cell& cell = place.cell;
    const kovra::DataCellParam& item = cell.m_item.data.datacell;

    EXPECT_TRUE(place.Save(0)) << "nothing to save";
    EXPECT_EQ(Length(place), 0);

    place.MeasureValue(2.5);
    cell.InvalidatePreview();
    EXPECT_EQ(item.preview.state, kovra::DataPreview::Unknown);
    EXPECT_TRUE(place.Save(0));
    EXPECT_EQ(item.preview.values[0], 2.5);
    EXPECT_EQ(item.datacell_flags, 1);
    const int64_t first = Length(place);
    place.MeasureValue(3.5);
    EXPECT_TRUE(place.Save(10));
    cell.InvalidatePreview();
    EXPECT_EQ(item.preview.values[0], 3.5) << "a saved result keeps its preview";

    place.LoadTrend();
    EXPECT_TRUE(cell.m_trend.HasRecords());
    EXPECT_EQ(place.Shown(), 3.5f);
    kovra::_FILETIME earlier = place.from;
    cell.GetTrendPrevious(place.to, earlier, 0);
    EXPECT_EQ(earlier, At(0));
    cell.SetTrendActual(earlier);
    EXPECT_EQ(place.Shown(), 2.5f);
    kovra::_FILETIME later = place.to;
    cell.GetTrendNext(earlier, later, 0);
    EXPECT_EQ(later, At(10));
    cell.SetTrendActual(At(5));
    EXPECT_EQ(cell.m_shown.m_status, Meas::NotStored);
    EXPECT_EQ(cell.m_shown.m_history.m_times.Len(), 2u);

    EXPECT_TRUE(cell.ClearLastData(At(5))) << "not the last one";
    cell.RestoreSaveability();
    EXPECT_FALSE(cell.m_live.m_newData) << "still stored";
    EXPECT_TRUE(cell.ClearLastData(At(10)));
    EXPECT_EQ(Length(place), first);
    EXPECT_EQ(item.preview.values[0], 2.5);
    place.ShowLast();
    EXPECT_EQ(place.Shown(), 2.5f);
    cell.RestoreSaveability();
    EXPECT_TRUE(cell.m_live.m_newData);

    EXPECT_TRUE(cell.ClearLastData(At(0)));
    EXPECT_EQ(item.datacell_flags, 0);
    EXPECT_FALSE(cell.m_trend.HasRecords());
    cell.ShowActual();
    EXPECT_EQ(place.Shown(), 3.5f);
    EXPECT_TRUE(place.Save(20));
    place.LoadTrend();
    EXPECT_EQ(place.to, At(20));
}

TEST(Cell, AFullDiskLosesNothing) {
    Place place(DataType::Spec);
    place.MeasureValue(1);
    ASSERT_TRUE(place.Save(0));
    const int64_t length = Length(place);

    place.MeasureValue(2);
    for (const int64_t more : {0, 50, 400, 5000}) {
        EXPECT_EQ(
            WithFullDisk(
                length + more,
                [&] { return !place.Save(1) && place.cell.m_live.m_newData && Length(place) == length; }),
            1);
    }
    EXPECT_TRUE(place.Save(1));
    place.LoadTrend();
    EXPECT_EQ(place.cell.m_trend.GetRecords()->Items().size(), 2u);
    EXPECT_EQ(place.Shown(), 2);
}

/// The clock was set back between the results, so the newest one lies in the middle of the file. It also
/// brought the definition that the next one relies on.
TEST(Cell, RemovesTheNewestResultFromTheMiddleOfTheFile) {
    Place place(DataType::Stat);
    kovra::StreamFileBuffered file;
    ASSERT_TRUE(file.OpenForWritingTrunc(place.File().c_str()));
    for (const auto& [minute, value] : {std::pair{30, 3}, {10, 1}, {20, 2}}) {
        place.MeasureValue(value);
        uint32_t size = 0;
        ASSERT_TRUE(place.cell.m_live.PrepareSaveData(size, minute == 30));
        ASSERT_TRUE(place.cell.m_live.SaveData(file, At(minute)));
    }
    ASSERT_TRUE(file.Close());

    place.LoadTrend();
    EXPECT_EQ(place.Shown(), 3);
    EXPECT_EQ(WithFullDisk(100, [&] { return place.cell.ClearLastData(At(30)); }), 0);
    for (const auto& [minute, next] : {std::pair{30, 2}, {20, 1}, {10, -1}}) {
        EXPECT_TRUE(place.cell.ClearLastData(At(minute)));
        place.ShowLast();
        EXPECT_EQ(place.Shown(), next);
        place.LoadTrend();
        EXPECT_EQ(place.Shown(), next) << "from the disk";
    }
    EXPECT_EQ(Length(place), 0);
}

TEST(Cell, TrendsOfAllKinds) {
    const struct {
        DataType type;
        uint32_t channels;
        uint32_t values;  // signals that are stored
    } kinds[] = {
        {DataType::Stat, 1, 1},       {DataType::Time, 0, 1},          {DataType::Orbit, 0, 2},
        {DataType::Spec, 0, 2},       {DataType::Speed, 1, 1},         {DataType::Dorn, 0, 1},
        {DataType::Orda, 23, 2},      {DataType::Aps, 3, 2},           {DataType::EnvStat, 1, 1},
        {DataType::EnvSpec, 0, 2},    {DataType::EnvTime, 0, 1},       {DataType::Dc, 1, 1},
        {DataType::Gaps, 4, 2},       {DataType::Smax, 1, 1},          {DataType::Vesko, 0, 0},
        {DataType::PhaseShift, 3, 3}, {DataType::IrTemperature, 2, 1}, {DataType::Ultrasound, 2, 2},
    };
    for (const auto& kind : kinds) {
        SCOPED_TRACE(static_cast<int>(kind.type));
        Place place(kind.type);
        const auto value = [](int minute) {
            return [minute](uint32_t i, uint32_t signal) { return minute + 10 * signal + i % 7; };
        };
        for (const int minute : {1, 2, 3}) {
            place.Measure(value(minute));
            if (kind.type == DataType::Dorn) place.cell.m_live.m_head.layout = 1;
            if (kind.type == DataType::Vesko) place.cell.m_live.m_veskos.at(0).signal.temperature = minute;
            ASSERT_TRUE(place.Save(minute));
        }

        place.LoadTrend();
        const Meas& shown = place.cell.m_shown;
        const engine::History& history = shown.m_history;
        ASSERT_EQ(history.m_channels.Len(), kind.channels);
        ASSERT_EQ(history.m_times.Len(), 3u);
        for (const auto& channel : history.m_channels)
            ASSERT_EQ(channel.Len(), 3u);
        if (kind.channels > 0) EXPECT_EQ(history.m_channels.at(0).Element(1), 2);

        place.cell.SetTrendActual(At(2));
        ASSERT_EQ(shown.m_status, Meas::Done);
        for (uint32_t signal = 0; signal < kind.values; ++signal) {
            const auto& samples = shown.m_sampleSignals.at(signal).signal;
            ASSERT_GT(samples.Len(), 0u);
            for (uint32_t i = 0; i < samples.Len(); ++i)
                ASSERT_EQ(samples.Element(i), value(2)(i, signal));
        }
        if (kind.type == DataType::Vesko) EXPECT_EQ(shown.m_veskos.at(0).signal.temperature, 2);
    }
}

}  // namespace
