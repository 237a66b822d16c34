#include "kovra/project/trend.h"

#include <numeric>

#include "files.h"
#include "kovra/measure/definitions.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

constexpr uint32_t CELL = 7;

/// The times of these tests count from 1970.
constexpr uint64_t EPOCH = 116'444'736'000'000'000;

constexpr _FILETIME At(uint64_t time) {
    return _FILETIME::FromTicks(EPOCH + time);
}

/// A result as the engine appends it, with its definition and that many sensors.
FileBytes Result(uint64_t time, const FileBytes& values, const DataCellTypeParam* definition = nullptr,
                 int sensors = 0, uint32_t id = CELL) {
    DataHead head;
    head.id = id;
    head.time = At(time);
    head.hasDefinition = definition != nullptr;
    head.hasSensor1 = sensors > 0;
    head.hasSensor2 = sensors > 1;
    head.dataByteCount = values.size();
    FileBytes result(DataHead::PACKED_SIZE);
    head.CopyTo(result.data());
    if (definition) result = Bytes(result, Written(*definition));
    for (int i = 0; i < sensors; ++i) {
        const float sensitivity = 10.f + static_cast<float>(i);
        result = Bytes(result, definition->IsDc() ? Written(DCSensorParam{.sensitivity = sensitivity})
                                                  : Written(ACSensorParam{.sensitivity = sensitivity}));
    }
    return Bytes(result, values);
}

/// A file whose reading is stopped as soon as it has begun.
class StoppedFile : public Stream {
public:
    explicit StoppedFile(Stream& file) : m_file(file) {}

    bool ReadBuf(void* data, uint32_t count) override {
        Trend::stop = true;
        return m_file.ReadBuf(data, count);
    }
    bool WriteBuf(const void* data, uint32_t count) override { return m_file.WriteBuf(data, count); }
    int64_t Len() override { return m_file.Len(); }
    bool SeekFromSet(int64_t position) override { return m_file.SeekFromSet(position); }
    bool SeekFromCur(int64_t offset) override { return m_file.SeekFromCur(offset); }
    bool SeekFromEnd(int64_t offset) override { return m_file.SeekFromEnd(offset); }
    bool Rewind() override { return m_file.Rewind(); }
    int64_t Tell() override { return m_file.Tell(); }
    bool Truncate(int64_t length) override { return m_file.Truncate(length); }

private:
    Stream& m_file;
};

class TrendTest : public testing::Test {
protected:
    bool Read(const FileBytes& content) {
        folder.Write("data", std::string(content.begin(), content.end()));
        return Read();
    }

    bool Read() {
        return stream.OpenForReading(folder.Path("data").c_str()) &&
               trend.ReadTrend(stream, DataCellTypeParam::def, {}, CELL);
    }

    std::vector<uint64_t> Times() const {
        std::vector<uint64_t> times;
        for (const TrendItem& item : trend.Items())
            times.push_back(item.head.time.Ticks() - EPOCH);
        return times;
    }

    TempFolder folder;
    StreamFileBuffered stream;
    Trend trend;
};

TEST_F(TrendTest, ReadsEveryKindAndLeavesOutWhatWasSavedInPart) {
    const struct {
        DataType type;
        int sensors;
        size_t size;  // bytes of the values
    } cases[] = {
        {DataType::Stat, 1, 8},   {DataType::Speed, 0, 8},  {DataType::PhaseShift, 2, 24},
        {DataType::Gaps, 2, 16},  {DataType::Binary, 0, 1}, {DataType::Spec, 1, 80},
        {DataType::Vesko, 1, 79}, {DataType::Orbit, 2, 33},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.type));
        const DataCellTypeParam definition = Define(c.type);
        FileBytes values(c.size);
        std::iota(values.begin(), values.end(), 1);
        const FileBytes numbers = Bytes(1.5, 2.5, 3.5);
        if (definition.GetStaticCnt()) values.assign(numbers.begin(), numbers.begin() + c.size);
        const FileBytes results[] = {Result(10, values, &definition, c.sensors), Result(20, values),
                                     Result(30, values)};
        ASSERT_TRUE(Read(Bytes(results[0], results[1], results[2])));
        EXPECT_EQ(trend.GetProceed(), 100);
        ASSERT_EQ(Times(), (std::vector<uint64_t>{10, 20, 30}));

        const TrendItem& last = trend.Items()[2];
        EXPECT_EQ(last.recordPosition, std::ssize(results[0]) + std::ssize(results[1]));
        EXPECT_EQ(Written(last.setup->definition), Written(definition));
        EXPECT_EQ(last.setup, trend.Items()[0].setup);
        const Sensors& sensors = last.setup->sensors;
        const bool dc = definition.IsDc();
        EXPECT_EQ(dc ? sensors.dc[0].sensitivity : sensors.ac[0].sensitivity, c.sensors > 0 ? 10 : 100);
        EXPECT_EQ(dc ? sensors.dc[1].sensitivity : sensors.ac[1].sensitivity, c.sensors > 1 ? 11 : 100);
        TrendData data;
        if (definition.IsBinary()) {
            EXPECT_EQ(last.binary, 1);
        } else if (definition.GetStaticCnt()) {
            for (int i = 0; i < definition.GetStaticCnt(); ++i)
                EXPECT_EQ(last.values[i], i + 1.5f);
        } else {
            ASSERT_TRUE(data.Load(&last, stream));
            EXPECT_EQ(data.bytes, values);
        }

        // The disk ran full while a result was saved.
        size_t end = results[0].size() + results[1].size() + results[2].size();
        size_t whole = 3;
        for (size_t size = end; size > 0; --size) {
            if (size < end) end -= results[--whole].size();
            std::filesystem::resize_file(folder.Path("data"), size);
            ASSERT_EQ(Read(), whole > 0) << size;
            ASSERT_EQ(trend.Items().size(), whole) << size;

            // The next result can be read only without that part.
            if (size % 31) continue;
            const std::string part = folder.Read("data");
            ASSERT_TRUE(CutUnfinished(folder.Path("data"), definition, CELL));
            ASSERT_EQ(folder.Read("data"), part.substr(0, end)) << size;
            folder.Write("data", part);
        }
    }
}

TEST_F(TrendTest, DamagedFilesKeepWhatWasReadBefore) {
    const FileBytes value = Bytes(1.5);
    DataCellTypeParam unknown = Define(DataType::Stat);
    FileBytes damaged = Result(3, value, &unknown);
    damaged[DataHead::PACKED_SIZE + 4] = 99;  // the kind

    const FileBytes before = Bytes(Result(10, value), Result(5, value));
    for (const FileBytes& bad : {damaged, Result(3, value, nullptr, 0, CELL ^ 8)}) {
        EXPECT_FALSE(Read(Bytes(before, bad, Result(20, value))));
        EXPECT_EQ(Times(), (std::vector<uint64_t>{10, 5}));
    }
}

// Each case is a cell's file as a power cut or a fault left it. Only what can be read of it is kept before
// the next result is added.
TEST_F(TrendTest, WhatIsAddedCanAlwaysBeRead) {
    const DataCellTypeParam definition = Define(DataType::Spec);
    const FileBytes values(800, 7);
    const FileBytes first = Result(10, values, &definition, 1), second = Result(20, values);
    const FileBytes whole = Bytes(first, second);
    const FileBytes zeros(3000, 0);
    const auto begin = [](const FileBytes& bytes, size_t size) {
        return FileBytes(bytes.begin(), bytes.begin() + static_cast<int64_t>(size));
    };
    const size_t sector = whole.size() / 512 * 512;  // the last sector begins in the second result
    FileBytes unwritten = whole;
    std::fill(unwritten.begin() + static_cast<int64_t>(sector), unwritten.end(), 0);
    FileBytes marked = Result(10, Bytes(FileBytes(8000, 7), FileBytes(1000, 0)), &definition, 1);
    marked[53] = 1000 & 0xFF;  // 1000 samples, with a mark for each
    marked[54] = 1000 >> 8;
    FileBytes tooLong = second;
    tooLong[60] = 1;  // the highest byte of its length
    FileBytes unknownKind = first;
    unknownKind[DataHead::PACKED_SIZE + 4] = 99;
    const FileBytes oldContent(3000, 'x');
    FileBytes halfOld = Bytes(first, Result(20, FileBytes(900, 7)));
    std::fill(halfOld.begin() + static_cast<int64_t>(halfOld.size() / 512 * 512), halfOld.end(), 'x');

    const struct {
        const char* what;
        FileBytes content;
        size_t kept;
        bool copied;
        size_t results;  // how many are read once the next one is added
    } cases[] = {
        {"zeros", Bytes(whole, zeros), whole.size(), false, 3},
        {"nothing but zeros", zeros, 0, false, 1},
        {"zeros from within a result on", Bytes(unwritten, zeros), first.size(), false, 2},
        {"zeros behind a signal without marks", Bytes(marked, zeros), marked.size(), false, 2},
        {"a part of a result", Bytes(whole, begin(second, 500)), whole.size(), false, 3},
        {"a part of a head, then zeros", Bytes(whole, begin(second, 4), zeros),
         whole.size() + DataHead::PACKED_SIZE, true, 3},
        {"something else", Bytes(whole, FileBytes(5000, 'x'), second), whole.size(), true, 3},
        {"a wrong bit in the next result's id", Bytes(first, Result(5, values, nullptr, 0, CELL ^ 8), second),
         first.size(), true, 2},
        {"old results of another cell", Bytes(first, Result(5, values, nullptr, 0, CELL + 1), second), 0,
         true, 1},
        {"an old signal", Bytes(first, FileBytes(8, 0), oldContent), 0, true, 1},
        {"the end of a good result", Bytes(whole, FileBytes(100, 7)), whole.size(), true, 3},
        {"a wrong length", Bytes(first, tooLong, second, second), first.size(), true, 2},
        {"a wrong length at the end", Bytes(first, tooLong), first.size(), true, 2},
        {"an unknown kind", Bytes(first, unknownKind, second), first.size(), true, 2},
        {"a head, then old content", Bytes(whole, begin(first, DataHead::PACKED_SIZE + 2), oldContent),
         whole.size(), true, 3},
        {"old content from within a result on", Bytes(halfOld, oldContent), first.size(), true, 2},
        {"a part of the first result", begin(first, 500), 0, true, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const std::string before(c.content.begin(), c.content.end());
        EXPECT_EQ(Read(c.content), !c.copied);
        EXPECT_EQ(trend.Items().size(), c.results - 1) << "shown before";
        const TempFolder fresh;
        fresh.Write("data", before);
        bool isDamaged = false;
        ASSERT_TRUE(CutUnfinished(fresh.Path("data"), definition, CELL, &isDamaged));
        EXPECT_EQ(isDamaged, c.copied);
        EXPECT_EQ(fresh.Read("data").size(), c.kept);
        EXPECT_TRUE(before.starts_with(fresh.Read("data")));
        EXPECT_EQ(fresh.List(), c.copied ? "data data.damaged01" : "data");
        if (c.copied) {
            EXPECT_TRUE(fresh.Read("data.damaged01") == before);
            fresh.Write("data", before);
            EXPECT_EQ(WithFullDisk(before.size() - 1,
                                   [&] { return CutUnfinished(fresh.Path("data"), definition, CELL); }),
                      0);
            EXPECT_TRUE(fresh.Read("data") == before) << "no room for the copy";
            ASSERT_TRUE(CutUnfinished(fresh.Path("data"), definition, CELL));
            EXPECT_EQ(fresh.List(), "data data.damaged01 data.damaged02");
        }
        const std::string next = fresh.Read("data");
        EXPECT_TRUE(Read(Bytes(FileBytes(next.begin(), next.end()), first)));
        EXPECT_EQ(trend.Items().size(), c.results);
    }
}

TEST_F(TrendTest, LeavesOutWhatNobodyCanHaveMeasured) {
    const FileBytes value = Bytes(1.5);
    FileBytes withoutTime = Result(3, value);
    std::fill_n(withoutTime.begin() + 4, 8, 0);
    const DataCellTypeParam definition = Define(DataType::Stat);
    ASSERT_TRUE(
        Read(Bytes(Result(10, value, &definition), withoutTime, Result(-1, value), Result(20, value))));
    EXPECT_EQ(Times(), (std::vector<uint64_t>{10, 20}));
    const std::string before = folder.Read("data");
    ASSERT_TRUE(CutUnfinished(folder.Path("data"), definition, CELL));
    EXPECT_TRUE(folder.Read("data") == before) << "they stay in the file";

    // A result that a power cut has filled with zeros is left out, too.
    const DataCellTypeParam spectrum = Define(DataType::Spec);
    FileBytes unwritten = Result(30, FileBytes(2000, 7), &spectrum);
    std::fill(unwritten.begin() + 1536, unwritten.end(), 0);
    ASSERT_TRUE(Read(Bytes(unwritten, FileBytes(100, 0))));
    EXPECT_TRUE(Times().empty());
}

TEST_F(TrendTest, DamagedBytesDoNoHarm) {
    const DataCellTypeParam definition = Define(DataType::Gaps);
    const FileBytes result = Result(10, FileBytes(16), &definition, 2);
    FileBytes content = Bytes(result, result);
    StreamMem memory;
    for (size_t bit = 0; bit < result.size() * 8; ++bit) {
        content[bit / 8] ^= 1 << bit % 8;
        memory.Open(content.data(), content.size());
        trend.ReadTrend(memory, definition, {}, CELL);
        EXPECT_LE(trend.Items().size(), 2u);
        content[bit / 8] ^= 1 << bit % 8;
    }
}

TEST_F(TrendTest, EveryTimeNamesOneResult) {
    EXPECT_TRUE(Read(Bytes(Result(10, Bytes(1.)), Result(10, Bytes(2.)), Result(5, Bytes(3.)))));
    EXPECT_EQ(Times(), (std::vector<uint64_t>{5, 10, 11}));
    EXPECT_EQ(trend.Items()[0].values[0], 3);
    EXPECT_EQ(trend.Items()[2].values[0], 2);
}

TEST_F(TrendTest, CanBeStopped) {
    Trend::stop = true;
    EXPECT_TRUE(Read(Bytes(Result(10, Bytes(1.)), Result(20, Bytes(2.)))));
    EXPECT_TRUE(Times().empty());
    EXPECT_EQ(trend.GetProceed(), 0);
    Trend::stop = false;
    EXPECT_TRUE(Read());
    EXPECT_EQ(Times().size(), 2u);

    StoppedFile stopped(stream);
    ASSERT_TRUE(stream.Rewind());
    EXPECT_TRUE(trend.ReadTrend(stopped, DataCellTypeParam::def, {}, CELL));
    EXPECT_EQ(Times().size(), 1u);
    Trend::stop = false;
}

TEST_F(TrendTest, OldFilesCountAveragesInOneByte) {
    FileBytes result = Result(10, Bytes(1.));
    result[24] = 7;
    DataHead head;
    EXPECT_TRUE(Read(result) && trend.Items()[0].ReadHead(stream, head));
    EXPECT_EQ(head.avg, 7u);
    result[24] = 255;
    result[88] = 1;
    EXPECT_TRUE(Read(result) && trend.Items()[0].ReadHead(stream, head));
    EXPECT_EQ(head.avg, 256u);
}

TEST_F(TrendTest, FindsTimes) {
    EXPECT_TRUE(Read(Bytes(Result(10, Bytes(1.)), Result(20, Bytes(2.)), Result(30, Bytes(3.)))));
    const struct {
        uint64_t time;
        bool valid;
        int lower, upper;
    } cases[] = {{5, false, -1, 0}, {15, false, 0, 1}, {35, false, 2, 3}};
    for (const auto& c : cases) {
        const Trend::Index& index = trend.SetIndex(At(c.time));
        EXPECT_EQ(index.valid, c.valid) << c.time;
        EXPECT_EQ(index.lower, c.lower) << c.time;
        EXPECT_EQ(index.upper, c.upper) << c.time;
    }
    EXPECT_TRUE(trend.SetIndex(At(20)).valid);
    EXPECT_EQ(trend.GetIndex().current, 1);

    _FILETIME start = At(15);
    _FILETIME end = At(40);
    trend.GetHistoryInterval(start, end);
    EXPECT_EQ(start, At(10));
    EXPECT_EQ(end, At(40));
}

TEST_F(TrendTest, StepsGrowWhileTheKeyIsHeld) {
    FileBytes content;
    for (uint64_t time = 1; time <= 1000; ++time) {
        const FileBytes result = Result(time, Bytes(1.));
        content.insert(content.end(), result.begin(), result.end());
    }
    ASSERT_TRUE(Read(content));

    const struct {
        int repeat;
        uint64_t from, next, previous;
    } cases[] = {
        {0, 500, 501, 499},   {10, 500, 511, 489}, {11, 500, 512, 488},  {150, 500, 651, 349},
        {195, 500, 701, 299}, {300, 500, 1000, 0}, {5, 1000, 2000, 994},  // no result is later
        {5, 3, 9, 0},         {0, 1, 2, 0},
    };
    for (const auto& c : cases) {
        _FILETIME next = At(2000);
        _FILETIME previous = At(0);
        trend.GetHistoryNext(At(c.from), next, c.repeat);
        trend.GetHistoryPrevious(At(c.from), previous, c.repeat);
        EXPECT_EQ(next, At(c.next)) << c.repeat;
        EXPECT_EQ(previous, At(c.previous)) << c.repeat;
    }
    _FILETIME nearer = At(502);  // found in another trend
    trend.GetHistoryNext(At(500), nearer, 10);
    EXPECT_EQ(nearer, At(502));
}

TEST_F(TrendTest, WritesOnlyWhatChanged) {
    const DataCellTypeParam definition = Define(DataType::Orbit);
    Sensors sensors;
    StreamFileBuffered out;
    ASSERT_TRUE(out.OpenForWritingTrunc(folder.Path("data").c_str()));
    DataHead head;
    head.id = CELL;
    head.time = At(1);

    TrendItem previous{.setup = std::make_shared<TrendSetup>(TrendSetup{definition, sensors})};
    const uint32_t whole = Trend::WriteTrendHead(out, head, definition, sensors, nullptr);
    EXPECT_EQ(whole, DataHead::PACKED_SIZE + definition.SizeOf() + 2 * sensors.ac[0].SizeOf());
    EXPECT_EQ(Trend::WriteTrendHead(out, head, definition, sensors, &previous), DataHead::PACKED_SIZE);
    sensors.ac[1].sensitivity = 33;
    EXPECT_EQ(Trend::WriteTrendHead(out, head, definition, sensors, &previous),
              DataHead::PACKED_SIZE + sensors.ac[1].SizeOf());
    ASSERT_TRUE(out.Close());

    ASSERT_TRUE(Read());
    ASSERT_EQ(trend.Items().size(), 3u);
    EXPECT_EQ(trend.Items()[1].setup->sensors.ac[1].sensitivity, 100);
    EXPECT_EQ(trend.Items()[2].setup->sensors.ac[1].sensitivity, 33);
    EXPECT_TRUE(trend.Items()[2].setup->definition == definition);
}

}  // namespace
}  // namespace kovra
