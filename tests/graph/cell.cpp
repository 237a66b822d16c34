#include "graph/cell.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cfloat>
#include <cstdlib>
#include <gtest/gtest.h>
#include <malloc.h>
#include <mutex>
#include <new>
#include <thread>

#include "base/instrument.h"
#include "graph/place.h"
#include "graph/trendgraph.h"
#include "graphic/sheet.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"
#include "kovra/project/reference.h"

namespace {

using engine::Meas;
using kovra::DataType;
using kovra::DetectTypes;

/// While it lives, this thread gets no more memory than these bytes.
class Memory {
public:
    explicit Memory(int64_t bytes) { left = bytes; }
    ~Memory() { left = INT64_MAX; }

    static inline thread_local int64_t left = INT64_MAX;
};

}  // namespace

// These replace the operators of the library, so that memory can run out.
void* operator new(size_t size) {
    void* const block = Memory::left < static_cast<int64_t>(size) ? nullptr : std::malloc(size);
    if (!block) throw std::bad_alloc();
    if (Memory::left != INT64_MAX) Memory::left -= malloc_usable_size(block);
    return block;
}
void* operator new(size_t size, const std::nothrow_t&) noexcept try {
    return operator new(size);
} catch (const std::bad_alloc&) {
    return nullptr;
}
void operator delete(void* block) noexcept {
    if (Memory::left != INT64_MAX) Memory::left += malloc_usable_size(block);
    std::free(block);
}
void operator delete(void* block, size_t) noexcept {
    operator delete(block);
}

namespace {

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
    EXPECT_FALSE(cell.IsDeleted()) << "still stored";
    cell.ForgetLastData(At(5));
    EXPECT_EQ(item.preview.values[0], 3.5);
    cell.ForgetLastData(At(10));
    EXPECT_EQ(item.preview.values[0], 2.5);
    EXPECT_TRUE(cell.ClearLastData(At(10)));
    EXPECT_EQ(Length(place), first);
    EXPECT_EQ(item.preview.values[0], 2.5);
    place.ShowLast();
    EXPECT_EQ(place.Shown(), 2.5f);
    cell.RestoreSaveability();
    EXPECT_TRUE(cell.IsDeleted() && !cell.m_live.m_newData);

    cell.ForgetLastData(At(0));
    EXPECT_EQ(item.datacell_flags, 0);
    EXPECT_TRUE(cell.ClearLastData(At(0)));
    EXPECT_EQ(item.datacell_flags, 0);
    EXPECT_FALSE(cell.m_trend.HasRecords());
    cell.ShowActual();
    EXPECT_EQ(place.Shown(), 3.5f);
    EXPECT_TRUE(place.Save(20));
    EXPECT_EQ(Length(place), 0) << "deleted is deleted";
    cell.TakeBack();
    EXPECT_TRUE(place.Save(20));
    place.LoadTrend();
    EXPECT_EQ(place.to, At(20));
    place.MeasureValue(4.5);
    cell.RestoreSaveability();
    EXPECT_FALSE(cell.IsDeleted()) << "new";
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

/// The clock was set back after the first result, so the newest one lies at the beginning of the file. It
/// also has the definition that the others rely on.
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
    place.cell.ForgetLastData(At(30));
    const auto clear = [&] {
        return place.cell.ClearLastData(At(30)) || errno != EFBIG ||
               place.cell.m_item.data.datacell.preview.values[0] != 3;
    };
    EXPECT_EQ(WithFullDisk(100, clear), 0);
    const std::string backup = place.File() + kovra::_SFX_BCK;
    for (const auto& [minute, next] : {std::pair{30, 2}, {20, 1}, {10, -1}}) {
        std::ofstream(backup) << "of a save that failed";
        EXPECT_TRUE(place.cell.ClearLastData(At(minute)));
        place.ShowLast();
        EXPECT_EQ(place.Shown(), next);
        place.LoadTrend();
        EXPECT_EQ(place.Shown(), next) << "from the disk";
        EXPECT_FALSE(std::filesystem::exists(backup));
    }
    EXPECT_EQ(Length(place), 0);
}

/// Behind one wrong byte nothing can be read, but somebody may mend it.
TEST(Cell, RemovesOneResultInFrontOfDamage) {
    for (const DataType type : {DataType::Stat, DataType::Spec}) {
        SCOPED_TRACE(static_cast<int>(type));
        Place place(type);
        std::vector<int64_t> ends;
        for (const int minute : {1, 2, 3, 4}) {
            place.MeasureValue(minute);
            ASSERT_TRUE(place.Save(minute));
            ends.push_back(Length(place));
        }
        std::string file = place.folder.Read("Data_00007.bin");
        file[ends[1]] ^= 1;
        place.folder.Write("Data_00007.bin", file);
        place.LoadTrend();
        EXPECT_TRUE(place.cell.m_trend.IsWhole() && place.cell.m_trend.IsDamaged());
        ASSERT_EQ(place.Shown(), 2);
        EXPECT_TRUE(place.cell.ClearLastData(At(2)));
        place.ShowLast();
        EXPECT_EQ(place.Shown(), 1);
        EXPECT_EQ(place.folder.Read("Data_00007.bin"), file.erase(ends[0], ends[1] - ends[0]));
    }
}

/// There can be more results than the instrument has memory for.
TEST(Cell, LoadsWhatTheMemoryHolds) {
    Place place(DataType::Stat);
    constexpr int count = 20'000;
    for (const int minute : {0, 1}) {
        place.MeasureValue(2.5);
        ASSERT_TRUE(place.Save(minute));
    }
    const std::string two = place.folder.Read("Data_00007.bin");
    const std::string one = two.substr(two.size() / 2);
    std::string file;
    for (int minute = 0; minute < count; ++minute) {
        const uint64_t time = At(minute).Ticks();
        file.append(one).replace(file.size() - one.size() + 4, sizeof time,
                                 reinterpret_cast<const char*>(&time), sizeof time);
    }
    place.folder.Write("Data_00007.bin", file);

    for (const auto& [bytes, isWhole] : {std::pair{100, true}, {60, false}, {10, false}}) {
        SCOPED_TRACE(bytes);
        place.cell.ShowActual();
        {
            const Memory memory(bytes * count);
            place.LoadTrend();
        }
        const size_t loaded = place.cell.m_trend.GetRecords()->Items().size();
        EXPECT_EQ(place.cell.m_trend.IsWhole(), isWhole);
        EXPECT_EQ(loaded == count, isWhole) << loaded;
        EXPECT_GT(loaded, bytes * count / 400);
        EXPECT_EQ(place.cell.m_shown.m_history.m_times.Len(), loaded);
        EXPECT_EQ(place.Shown(), 2.5f);
    }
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
        if (kind.channels > 0) {
            EXPECT_EQ(history.m_channels.at(0).Element(1), 2);
        }

        place.cell.SetTrendActual(At(2));
        ASSERT_EQ(shown.m_status, Meas::Done);
        for (uint32_t signal = 0; signal < kind.values; ++signal) {
            const auto& samples = shown.m_sampleSignals.at(signal).signal;
            ASSERT_GT(samples.Len(), 0u);
            for (uint32_t i = 0; i < samples.Len(); ++i)
                ASSERT_EQ(samples.Element(i), value(2)(i, signal));
        }
        if (kind.type == DataType::Vesko) {
            EXPECT_EQ(shown.m_veskos.at(0).signal.temperature, 2);
        }
    }
}

constexpr graphic::Region REGION = {0, 0, 233, 92};

std::vector<uint32_t> Drawn(Place& place) {
    graphic::Sheet sheet(REGION.Width(), REGION.Height());
    place.cell.SetRegion(REGION);
    place.cell.Draw(sheet.painter);
    return sheet.Pixels();
}

int Count(const std::vector<uint32_t>& pixels, uint32_t color) {
    return static_cast<int>(std::ranges::count(pixels, color));
}

TEST(Cell, FollowsItsItem) {
    Place place(DataType::Stat);
    graph::Cell& cell = place.cell;
    place.MeasureValue(2.5);

    kovra::kovra_item item = cell.m_item;
    item.SetName({"Fan"});
    EXPECT_TRUE(cell.SetItem(item));
    EXPECT_STREQ(cell.m_item.name, "Fan");
    EXPECT_EQ(place.Shown(), 2.5f) << "a new name keeps the result";

    item.data.level = kovra::LVL_MACHINE;
    EXPECT_FALSE(cell.SetItem(item));
    item.data.level = kovra::LVL_DATA;
    item.data.datacell.definition.stat.stat_detect = kovra::DetectTypes::Crest;
    EXPECT_TRUE(cell.SetItem(item));
    EXPECT_EQ(place.Shown(), -1) << "another definition does not";
    EXPECT_FALSE(cell.m_live.m_newData);

    EXPECT_FALSE(cell.SetProperties({.unit = kovra::Unit::celsius}));
    EXPECT_TRUE(cell.m_item.data.datacell.graph.unit.IsNone());
}

/// The unit came with a copy of another measurement, or was left by a changed definition.
TEST(Cell, DropsAUnitThatItCannotShow) {
    for (const DataType type : {DataType::Stat, DataType::Spec}) {
        SCOPED_TRACE(static_cast<int>(type));
        Place place(type);
        kovra::kovra_item item = place.cell.m_item;
        kovra::GraphProperties& graph = item.data.datacell.graph;
        graph = {.scale = kovra::GraphScale::User, .scaleMax = 5, .unit = kovra::Unit::celsius};
        ASSERT_TRUE(place.cell.SetItem(item));
        graph.unit = kovra::Unit::no_unit;
        EXPECT_EQ(place.cell.m_item.data.datacell.graph, graph) << "the rest counts";
        kovra::GraphProperties changed = place.cell.m_item.data.datacell.graph;
        changed.scaleMax = 7;
        EXPECT_TRUE(place.cell.SetProperties(changed));
    }
}

/// The graph's unit suits the cell, but not a result from before the cell's definition changed. A look at
/// such a result doesn't change the unit.
TEST(Cell, KeepsItsGraphUnit) {
    for (const DataType type : {DataType::Stat, DataType::Spec}) {
        SCOPED_TRACE(static_cast<int>(type));
        Place place(type);
        place.MeasureValue(1);
        ASSERT_TRUE(place.Save(0));
        kovra::kovra_item item = place.cell.m_item;
        *item.data.datacell.definition.GetUnitAddr() = kovra::Unit::g;
        item.data.datacell.graph.unit = kovra::Unit::m_in_sec2;
        ASSERT_TRUE(place.cell.SetItem(item));
        place.MeasureValue(1);
        ASSERT_TRUE(place.Save(1));
        place.LoadTrend();
        const auto last = Drawn(place);
        place.cell.SetTrendActual(At(0));
        EXPECT_NE(Drawn(place), last);
        kovra::GraphProperties changed = place.cell.m_item.data.datacell.graph;
        changed.scaleMax = 7;
        EXPECT_TRUE(place.cell.SetProperties(changed));
        changed.unit = kovra::Unit::mm_in_sec;
        EXPECT_FALSE(place.cell.SetProperties(changed));
        Drawn(place);
        place.cell.SetTrendActual(At(1));
        EXPECT_TRUE(Drawn(place) == last);
    }
}

TEST(Cell, FollowsEditedLimits) {
    Place place(DataType::Stat);
    place.MeasureValue(3);
    Json::Value extras;
    place.cell.m_item.extras = &extras;
    constexpr uint32_t red = 0xFF0000;
    const auto countRed = [&] { return Count(Drawn(place), red); };
    EXPECT_EQ(countRed(), 0);

    Json::Value& alarms = extras["limits"]["alarms"];
    for (const auto& [id, color] : {std::pair{1, "#009900"}, {2, "#0000FF"}}) {
        Json::Value alarm;
        alarm["id"] = static_cast<unsigned>(id);
        alarm["color"] = color;
        alarms.append(alarm);
    }
    Json::Value& entry = extras["limits"]["7"];
    entry["type"] = "user";
    entry["lim_unit"] = place.cell.m_item.data.datacell.definition.GetUnit().ToJson();
    entry["alarm_ids"].append(1U);
    entry["alarm_ids"].append(2U);
    entry["lim_vals"].append(2.0);
    EXPECT_GT(countRed(), 20);
    entry["lim_vals"][0] = 4.0;
    EXPECT_EQ(countRed(), 0);
    extras["limits"] = "nonsense";
    EXPECT_EQ(countRed(), 0);
}

/// Limits by which a value is green below 5 mm/s (type "user") or below the maker's limit (type "lumbo").
Json::Value MakeLimits(const char* type) {
    Json::Value extras;
    extras["limits"]["alarms"] = kovra::ProjectAnalyser::GetDefaultAlarms();
    Json::Value& entry = extras["limits"]["7"];
    entry["type"] = type;
    entry["lim_unit"] = kovra::Unit::mm_in_sec.ToJson();
    entry["lim_vals"].append(5.0);
    for (const unsigned alarm : {1, 4})
        entry["alarm_ids"].append(alarm);
    return extras;
}

kovra::DataCellTypeParam Velocity(const kovra::Unit& unit = kovra::Unit::mm_in_sec,
                                  DetectTypes detect = DetectTypes::Rms) {
    kovra::DataCellTypeParam definition = Definition(DataType::Stat);
    definition.SetUnit(&unit);
    definition.stat.stat_detect = detect;
    return definition;
}

/// A value is judged alike live and in the trend.
TEST(Cell, JudgesNothingThatItDoesNotKnow) {
    const struct {
        const char* limits;
        uint32_t status;
        double speed;
        double runningSpeed;
        bool judged;
    } cases[] = {
        {"user", 0, 0, 0, true},
        {"user", kovra::DataHead::ICP_ERROR[0], 50, 0, false},
        {"user", kovra::DataHead::OVERLOAD[0], 50, 0, false},
        {"lumbo", 0, 50, 0, true},
        {"lumbo", 0, 0, 50, true},
        {"lumbo", 0, 0, 0, false},
        {"lumbo", 0, DBL_MAX, 0, false},
    };
    constexpr uint32_t green = 0x009900;
    for (const auto& [limits, status, speed, runningSpeed, judged] : cases) {
        SCOPED_TRACE(std::string(limits) + " " + std::to_string(status) + " " + std::to_string(speed));
        Place place(Velocity());
        const Json::Value extras = MakeLimits(limits);
        place.cell.m_item.extras = &extras;
        place.cell.m_runningSpeed = runningSpeed;
        for (const int minute : {0, 1}) {
            place.MeasureValue(0.998);
            place.cell.m_live.m_head.status = status;
            place.cell.m_live.m_head.speed = speed;
            ASSERT_TRUE(place.Save(minute));
        }
        place.cell.m_live.m_refresh = true;
        place.cell.RefreshMeas();
        EXPECT_EQ(Count(Drawn(place), green) > 0, judged);
        place.LoadTrend();
        EXPECT_EQ(Count(Drawn(place), green) > 0, judged) << "value";
        place.cell.SetTrendActual(At(5));
        EXPECT_EQ(Count(Drawn(place), green) > 0, judged) << "dots";
    }
}

/// The PC changed the unit of the cell, and its results are from before and after.
TEST(Cell, TrendsHaveOneUnit) {
    Place place(Velocity());
    int minute = 0;
    for (const kovra::Unit& unit : {kovra::Unit::inch_in_sec, kovra::Unit::g, kovra::Unit::mm_in_sec}) {
        kovra::kovra_item item = place.cell.m_item;
        item.data.datacell.definition = Velocity(unit);
        ASSERT_TRUE(place.cell.SetItem(item));
        place.MeasureValue(0.7);
        ASSERT_TRUE(place.Save(minute++));
    }
    place.LoadTrend();
    const auto& values = place.cell.m_shown.m_history.m_channels.at(0);
    EXPECT_NEAR(values.Element(0), 17.78, 1e-4);
    EXPECT_EQ(values.Element(1), FLT_MAX) << "a gap";
    EXPECT_EQ(values.Element(2), 0.7f);
    EXPECT_GT(Count(Drawn(place), 0x00DC78), 40) << "points that nothing joins can be seen";
    place.cell.SetTrendActual(At(1));
    EXPECT_EQ(place.Shown(), 0.7f) << "can still be opened";
}

/// The PC changed what the cell detects. Old results are converted where that is possible, and missing where
/// it is not.
TEST(Cell, TrendsAndLimitsHaveOneDetector) {
    constexpr uint32_t green = 0x009900;
    constexpr uint32_t red = 0xFF0000;
    const struct {
        DetectTypes before, now;
        float value;     // what the trend makes of a stored 4
        uint32_t color;  // how a limit of 5 judges the value, 0 for not at all
        kovra::Unit unit = kovra::Unit::mm_in_sec;
    } cases[] = {
        {DetectTypes::Rms, DetectTypes::Rms, 4, green},
        {DetectTypes::Rms, DetectTypes::ScaledZeroPeak, 5.656854F, red},
        {DetectTypes::ScaledPeakPeak, DetectTypes::Rms, 1.414214F, green},
        {DetectTypes::Rms, DetectTypes::TrueZeroPeak, FLT_MAX, 0},
        {DetectTypes::TruePeakPeak, DetectTypes::TrueZeroPeak, FLT_MAX, 0},
        {DetectTypes::Rms, DetectTypes::Crest, FLT_MAX, 0},
        {DetectTypes::Crest, DetectTypes::Kurtosis, FLT_MAX, 0},
        {DetectTypes::Kurtosis, DetectTypes::Kurtosis, 4, green},
        {DetectTypes::Crest, DetectTypes::Crest, 4, green, kovra::Unit::inch_in_sec},
        {DetectTypes::Crest, DetectTypes::Crest, FLT_MAX, 0, kovra::Unit::g},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(static_cast<int>(c.before)) + " " +
                     std::to_string(static_cast<int>(c.now)));
        Place place(Velocity(kovra::Unit::mm_in_sec, c.before));
        place.MeasureValue(4);
        ASSERT_TRUE(place.Save(0));
        kovra::kovra_item item = place.cell.m_item;
        const Json::Value extras = MakeLimits("user");
        item.extras = &extras;
        item.data.datacell.definition = Velocity(c.unit, c.now);
        ASSERT_TRUE(place.cell.SetItem(item));
        place.LoadTrend();
        EXPECT_FLOAT_EQ(place.cell.m_shown.m_history.m_channels.at(0).Element(0), c.value);
        EXPECT_EQ(place.Shown(), 4) << "as it was measured";
        for (const uint32_t color : {green, red})
            EXPECT_EQ(Count(Drawn(place), color) > 0, color == c.color) << std::hex << color;
    }
}

/// The trend is that of the order under the cursor, which the line above it names.
TEST(Cell, ShowsTheTrendOfTheOrderUnderTheCursor) {
    Place place(DataType::Orda);
    for (const int minute : {0, 1, 2}) {  // order 1 falls; order 2, the highest value, rises
        place.Measure([=](uint32_t order, uint32_t signal) {
            return signal > 0 || order > 2 ? 0 : order == 1 ? 3 - minute : 10 + minute * order;
        });
        ASSERT_TRUE(place.Save(minute));
    }
    place.LoadTrend();
    const int height = place.cell.GetMinHeight();
    const int top = height - graph::GetTrendMinHeight(DataType::Orda);
    const auto rises = [&] {
        graphic::Sheet sheet(REGION.Width(), height);
        place.cell.SetRegion({0, 0, REGION.x2, height - 1});
        place.cell.Draw(sheet.painter);
        const std::vector<uint32_t> pixels = sheet.Pixels();
        std::vector<int> rows;  // where the amplitude's curve runs, from left to right
        for (int x = 0; x < REGION.Width(); ++x) {
            for (int y = top; y < top + 40; ++y)
                if (pixels[y * REGION.Width() + x] == 0x00DC78) rows.push_back(y);
        }
        return rows.at(0) > rows.back();
    };
    EXPECT_TRUE(rises());
    place.cell.CursorLeft(1);
    EXPECT_FALSE(rises());
}

class LoggedCell : public Instrument {};

TEST_F(LoggedCell, NamesADamagedReference) {
    Place place(DataType::Stat);
    kovra::ProjectAnalyser project;
    project.PushItem(&place.cell.m_item, 0);
    std::filesystem::create_directories(folder.Path("plant"));
    ASSERT_EQ(project.Save(folder.Path(), "plant"), kovra::Ret::NoError);
    Logged();
    place.cell.LoadRef(&project);
    EXPECT_EQ(Logged(), Lines{}) << "most cells have none";

    folder.Write("plant/ref/Ref_00007.bin", "half");
    place.cell.LoadRef(&project);
    EXPECT_EQ(Logged(), Lines{"3 reference " + kovra::GetRefDest(project.GetPath(), 7) + " can't be read"});
}

/// The reference is in the cell's own file, or in that of the project, which goes first.
TEST(Cell, ShowsItsReference) {
    for (const DataType type : {DataType::Stat, DataType::Spec}) {
        SCOPED_TRACE(static_cast<int>(type));
        Place place(type);
        place.MeasureValue(3);
        const kovra::DataCellTypeParam& definition = place.cell.m_item.data.datacell.definition;
        kovra::ProjectAnalyser project;
        place.folder.Write("plant/ref/Ref_00007.bin", "");
        project.PushItem(&place.cell.m_item, 0);
        ASSERT_EQ(project.Save(place.folder.Path(), "plant"), kovra::Ret::NoError);
        const auto without = Drawn(place);
        place.cell.LoadRef(&project);
        EXPECT_EQ(Drawn(place), without);

        const auto save = [&](kovra::Stream& file, double value, bool own) {
            const size_t count = definition.GetOutDataLen();
            if (type == DataType::Stat)
                return kovra::ReferenceValue::Save(file, value, At(0), 0, &definition);
            return own ? kovra::ReferenceSpectrum::Save(file, std::vector<double>(count, value), At(0), 0,
                                                        &definition)
                       : kovra::ReferenceSpectrum::SaveFloat(
                             file, std::vector<float>(count, static_cast<float>(value)), At(0), 0,
                             &definition);
        };
        kovra::StreamFileBuffered own;
        ASSERT_TRUE(own.OpenForWritingTrunc(place.folder.Path("plant/ref/Ref_00007.bin").c_str()));
        ASSERT_TRUE(save(own, 1, true) && own.Close());
        place.cell.LoadRef(&project);
        const auto withOwn = Drawn(place);
        EXPECT_NE(withOwn, without);

        kovra::ReferenceFile shared;
        kovra::Stream* stream = nullptr;
        ASSERT_TRUE(shared.Create(place.folder.Path("plant/references")));
        ASSERT_TRUE(shared.Stream_PushRef(7, stream) && save(*stream, 2, false) && shared.Finish());
        ASSERT_EQ(project.Open(place.folder.Path(), "plant"), kovra::Ret::NoError);
        place.cell.LoadRef(&project);
        const auto withShared = Drawn(place);
        EXPECT_NE(withShared, without);
        EXPECT_NE(withShared, withOwn);
    }
}

TEST(Cell, TellsTheProjectOfARecording) {
    Place place(DataType::Record);
    engine::RecorderReport& report = place.cell.m_live.m_recorderReports.at(0);
    const kovra::DataCellParam& item = place.cell.m_item.data.datacell;
    bool changed = false;
    place.cell.PostMeas(changed);
    EXPECT_FALSE(changed);

    report.framesWritten = 12;
    const TempFolder recording;
    place.cell.m_live.m_recordPath = recording.Path();
    place.cell.PostMeas(changed);
    EXPECT_TRUE(changed);
    EXPECT_EQ(item.datacell_flags, 1);
    report.overloads[2] = true;
    place.cell.PostMeas(changed);
    EXPECT_EQ(item.datacell_flags, 3);
}

/// As in a measurement set, the loader holds the lock except while it reads.
TEST(Cell, TrendsLoadWhileTheScreenIsInUse) {
    constexpr int count = 10;
    std::vector<std::unique_ptr<Place>> places;
    for (int i = 0; i < count; ++i) {
        Place& place = *places.emplace_back(std::make_unique<Place>(i % 2 ? DataType::Stat : DataType::Orda));
        for (int minute = 0; minute < 20; ++minute) {
            place.MeasureValue(minute);
            ASSERT_TRUE(place.Save(minute));
        }
        place.cell.SetWaitingLoading();
    }
    std::mutex mutex;
    std::atomic<int> loaded = 0;
    std::thread loader([&] {
        for (const auto& place : places) {
            std::unique_lock lock(mutex);
            place->cell.SetLoading();
            lock.unlock();
            place->cell.LoadTrend(place->folder.Path());
            lock.lock();
            place->cell.SetLoaded();
            for (const auto& other : places)
                other->ShowLast();
            ++loaded;
        }
    });
    graphic::Sheet sheet(REGION.Width(), REGION.Height());
    kovra::_FILETIME shown = At(19);
    while (loaded < count) {
        const std::lock_guard lock(mutex);
        kovra::_FILETIME next = At(0);
        for (const auto& place : places)
            place->cell.GetTrendPrevious(shown, next, 0);
        shown = next == At(0) ? At(19) : next;
        for (const auto& place : places) {
            place->cell.SetTrendActual(shown);
            place->cell.SetRegion(REGION);
            place->cell.Draw(sheet.painter);
        }
    }
    loader.join();
    for (const auto& place : places) {
        place->ShowLast();
        EXPECT_EQ(place->Shown(), 19);
    }
}

}  // namespace
