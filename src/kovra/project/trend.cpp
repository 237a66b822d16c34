#include "kovra/project/trend.h"

#include <algorithm>
#include <bit>
#include <cfloat>
#include <cmath>
#include <type_traits>
#include <utility>

#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/time.h"
#include "kovra/measure/upgrades.h"
#include "kovra/project/itempaths.h"

namespace kovra {

namespace {

constexpr int SENSOR_COUNT = 2;  // the most sensors that a result keeps

int GetSensorCnt(const DataCellTypeParam& definition) {
    if (definition.IsSpeed() || definition.IsBinary() || definition.IsIr()) return 0;
    return std::min(definition.GetChCnt(), SENSOR_COUNT);
}

bool IsSame(const TrendSetup& a, const TrendSetup& b) {
    return a.definition == b.definition && std::ranges::equal(a.sensors.ac, b.sensors.ac) &&
           std::ranges::equal(a.sensors.dc, b.sensors.dc);
}

/// The definition and the sensors that a result brings replace those before it.
bool ReadSetup(Stream& stream, TrendItem& item) {
    const uint8_t hasSensor[] = {item.head.hasSensor1, item.head.hasSensor2};
    if (!item.head.hasDefinition && !hasSensor[0] && !hasSensor[1]) return true;

    const std::shared_ptr<const TrendSetup> before = item.setup;
    const auto setup = std::make_shared<TrendSetup>(*before);
    item.setup = setup;
    if (item.head.hasDefinition && !setup->definition.Deserialize(stream)) return false;
    for (int i = 0; i < GetSensorCnt(setup->definition); ++i) {
        if (!hasSensor[i]) continue;
        const bool ok = setup->definition.IsDc() ? setup->sensors.dc[i].Deserialize(stream)
                                                 : setup->sensors.ac[i].Deserialize(stream);
        if (!ok) return false;
    }
    // Results that were saved one by one bring the same setup each time: they share one.
    if (IsSame(*setup, *before)) item.setup = before;
    return true;
}

float Shorten(double value) {
    return std::abs(value) < FLT_MAX ? static_cast<float>(value) : FLT_MAX;
}

bool ReadValues(Stream& stream, uint32_t byteCount, TrendItem& item) {
    const int64_t position = stream.Tell();
    if (position < 0) return false;
    item.dataPosition = static_cast<uint32_t>(position);

    const DataCellTypeParam& definition = item.setup->definition;
    if (definition.IsBinary()) return stream.ReadBuf(&item.binary, sizeof item.binary);
    if (const int count = definition.GetStaticCnt()) {
        double values[std::extent_v<decltype(item.values)>];
        const bool ok = stream.ReadBuf(values, static_cast<uint32_t>(count * sizeof(double)));
        if (ok) std::transform(values, values + count, item.values, Shorten);
        return ok;
    }
    return stream.SeekFromCur(byteCount);
}

enum class Reading { Whole, Partial, Damaged };

/// Reads the result that begins here. A result that was saved only in part can only be the last.
Reading ReadItem(Stream& stream, int64_t length, uint32_t id, TrendItem& item) {
    DataHead head;
    bool ok = ReadHead(stream, head);
    if (ok && head.id != id) return Reading::Damaged;
    item.head = TrendHead(head);
    ok = ok && ReadSetup(stream, item) && ReadValues(stream, head.dataByteCount, item);
    const int64_t end = stream.Tell();
    if (!ok && end < length) return Reading::Damaged;
    return ok && end <= length ? Reading::Whole : Reading::Partial;
}

bool HasOnlyZeros(Stream& stream, int64_t from, int64_t to) {
    std::vector<char> bytes(64 * 1024);
    if (!stream.SeekFromSet(from)) return false;
    for (; from < to; from += std::ssize(bytes)) {
        bytes.resize(std::min<int64_t>(bytes.size(), to - from));
        if (!stream.ReadBuf(bytes.data(), bytes.size()) || std::ranges::count(bytes, 0) != std::ssize(bytes))
            return false;
    }
    return true;
}

// A power cut can leave a file at its full length, with its last sectors unwritten. They hold zeros or, on a
// used disk, old content. The last result can end in such a sector.
constexpr int64_t sectorSize = 512;

/// Where the results end when only zeros follow the last one.
int64_t FindEndBeforeZeros(Stream& stream, int64_t lastBegin, int64_t lastEnd) {
    DataHead head;
    if (lastEnd == 0 || !stream.SeekFromSet(lastBegin) || !ReadHead(stream, head)) return lastEnd;
    // Behind the samples of a signal stands a mark for each, one byte that is mostly zero anyway.
    const int64_t sampleBytes = head.valueCount * int64_t{sizeof(double)};
    const int64_t markBytes = sampleBytes > 0 ? head.dataByteCount % sampleBytes : 0;
    const int64_t sector = (lastEnd - markBytes - 1) / sectorSize * sectorSize;
    return sector > lastBegin && HasOnlyZeros(stream, sector, lastEnd) ? lastBegin : lastEnd;
}

/// The id that a result has here; the cell's own where the file ends within it.
uint32_t ReadId(Stream& stream, int64_t position, uint32_t own) {
    uint32_t id = 0;
    return stream.SeekFromSet(position) && stream.ReadBuf(&id, sizeof id) ? id : own;
}

/// Whether the sector in which a result ends was never written. Then old content follows the result there,
/// maybe another cell's results, and neither zeros nor the cell's next result.
bool IsBeforeOldContent(Stream& stream, int64_t end, int64_t length, uint32_t id) {
    const int64_t sectorEnd = std::min((end + sectorSize - 1) / sectorSize * sectorSize, length);
    if (sectorEnd - end < int64_t{sizeof id}) return false;
    const uint32_t next = ReadId(stream, end, id);
    const bool isNext = next != 0 && std::popcount(next ^ id) <= 1;  // maybe with one wrong bit
    return !isNext && !HasOnlyZeros(stream, end, sectorEnd);
}

/// Goes through the results of a file, up to where they end.
class ResultReader {
public:
    ResultReader(Stream& stream, const TrendSetup& setup, uint32_t id)
        : item{.setup = std::make_shared<TrendSetup>(setup)},
          m_stream(stream),
          m_length(stream.Len()),
          m_id(id) {}

    bool Next();  // false when no whole result follows

    struct End {
        int64_t position;
        bool isDamaged;  // more results may lie behind it
    };
    End FindEnd();

    TrendItem item;

private:
    Stream& m_stream;
    const int64_t m_length;
    const uint32_t m_id;
    Reading m_reading = Reading::Whole;
    int64_t m_position = 0;  // behind the last whole result
    int64_t m_longest = 0;   // bytes of the longest result
    int64_t m_last = 0;      // where the last result with a time begins; one without may be zeros
    int64_t m_end = 0;       // where the last result with a time ends
};

bool ResultReader::Next() {
    if (m_position >= m_length) return false;
    item.recordPosition = static_cast<uint32_t>(m_position);
    m_reading = ReadItem(m_stream, m_length, m_id, item);
    if (m_reading != Reading::Whole) return false;
    const int64_t begin = std::exchange(m_position, m_stream.Tell());
    m_longest = std::max(m_longest, m_position - begin);
    if (IsZeroTime(item.head.time)) return true;
    m_last = begin;
    m_end = m_position;
    return true;
}

ResultReader::End ResultReader::FindEnd() {
    if (m_end == m_length) return {m_length, false};
    // A part is no longer than the longest result, and begins with the cell's id. Else one wrong bit in a
    // length has led past good results, or into the middle of one.
    const bool isPart = m_reading == Reading::Partial && m_stream.Tell() - m_position <= m_longest &&
                        ReadId(m_stream, m_position, m_id) == m_id;
    if (HasOnlyZeros(m_stream, m_end, m_length)) return {FindEndBeforeZeros(m_stream, m_last, m_end), false};
    if (m_reading == Reading::Whole) return {m_length, false};
    if (IsBeforeOldContent(m_stream, m_end, m_length, m_id)) return {m_last, true};
    return {m_position, !isPart};
}

/// Keeps a damaged file for whoever can make use of it.
bool SetAside(const std::string& path) {
    const std::string copy = GetValidPath("", path + SFX_DAMAGED);
    return CopyFile(path, copy) == Ret::NoError && Synchronise(copy);
}

/// Whether a result can have been measured then.
bool IsPlausible(const _FILETIME& time) {
    constexpr int64_t year2100 = 4'102'444'800;
    _FILETIME begin, end;
    t2ft(0, begin);
    t2ft(year2100, end);
    return begin <= time && time < end;
}

_FILETIME TimeOf(const TrendItem& item) {
    return item.head.time;
}

}  // namespace

std::atomic<bool> Trend::stop = false;

bool ReadHead(Stream& stream, DataHead& head) {
    uint8_t packed[DataHead::PACKED_SIZE];
    if (!stream.ReadBuf(packed, sizeof packed)) return false;
    head.CopyFrom(packed);
    head.avg = std::max<uint32_t>(head.avg, head.avgByte);
    return true;
}

TrendHead::TrendHead(const DataHead& head)
    : time(head.time),
      initial_time(head.initial_time),
      speed(Shorten(head.speed)),
      status(head.status),
      hasDefinition(head.hasDefinition),
      hasSensor1(head.hasSensor1),
      hasSensor2(head.hasSensor2) {}

TrendHead::operator DataHead() const {
    DataHead head;
    head.time = time;
    head.initial_time = initial_time;
    head.speed = speed;
    head.status = status;
    return head;
}

bool TrendItem::ReadHead(Stream& stream, DataHead& whole) const {
    if (!stream.SeekFromSet(recordPosition) || !kovra::ReadHead(stream, whole)) return false;
    whole.time = head.time;
    return true;
}

bool WriteHead(Stream& stream, const DataHead& head) {
    uint8_t packed[DataHead::PACKED_SIZE];
    head.CopyTo(packed);
    return stream.WriteBuf(packed, sizeof packed);
}

bool CutUnfinished(const std::string& path, const DataCellTypeParam& definition, uint32_t id,
                   bool* isDamaged) {
    StreamFileBuffered file;
    if (!ExistsPath(path)) return true;
    if (!file.OpenForReadingWriting(path.c_str())) return false;

    ResultReader reader(file, {definition, {}}, id);
    while (reader.Next()) {
    }
    const ResultReader::End end = reader.FindEnd();
    if (end.position == file.Len()) return true;
    if (end.isDamaged && !SetAside(path)) return false;
    if (isDamaged && end.isDamaged) *isDamaged = true;
    return file.Truncate(end.position);
}

bool Trend::ReadTrend(Stream& stream, const DataCellTypeParam& definition, const Sensors& sensors,
                      uint32_t id) {
    Close();
    const int64_t length = stream.Len();
    SetProgress(0, std::max<int64_t>(length, 1));

    ResultReader reader(stream, {definition, sensors}, id);
    bool sorted = true;
    while (!stop && reader.Next()) {
        const TrendItem& item = reader.item;
        if (IsPlausible(item.head.time)) {
            sorted = sorted && (m_items.empty() || TimeOf(m_items.back()) < TimeOf(item));
            m_items.push_back(item);
        }
        SetProgress(stream.Tell(), length);
    }
    if (!stop) {
        const ResultReader::End end = reader.FindEnd();
        if (!m_items.empty() && m_items.back().recordPosition >= end.position) m_items.pop_back();
        if (end.isDamaged) return false;
    }
    if (!sorted) Sort();
    return true;
}

void Trend::Close() {
    m_items.clear();
    m_index = {};
    SetProgress(0, 1);
}

void Trend::SetProgress(int64_t done, int64_t total) {
    const std::lock_guard lock(m_mutex);
    m_done = done;
    m_total = total;
}

int Trend::GetProceed() const {
    const std::lock_guard lock(m_mutex);
    return static_cast<int>(m_done * 100 / m_total);
}

void Trend::Sort() {
    std::ranges::stable_sort(m_items, {}, TimeOf);
    for (size_t i = 1; i < m_items.size(); ++i) {
        const _FILETIME earliest = TimeOf(m_items[i - 1]) + 1;
        m_items[i].head.time = std::max(TimeOf(m_items[i]), earliest);
    }
}

const Trend::Index& Trend::SetIndex(const _FILETIME& time) {
    const int next = static_cast<int>(std::ranges::lower_bound(m_items, time, {}, TimeOf) - m_items.begin());
    m_index.valid = next < std::ssize(m_items) && TimeOf(m_items[next]) == time;
    if (m_index.valid) {
        m_index.current = next;
    } else {
        m_index.lower = next - 1;
        m_index.upper = next;
    }
    return m_index;
}

void Trend::GetHistoryInterval(_FILETIME& start, _FILETIME& end) const {
    if (m_items.empty()) return;
    start = std::min(start, TimeOf(m_items.front()));
    end = std::max(end, TimeOf(m_items.back()));
}

/// The step grows with the repeats of a held key. From the eleventh on it is at least a part of the trend,
/// which grows until the 199th repeat crosses all of it.
int Trend::GetStep(int repeat) const {
    return repeat > 10 ? std::max<int>(repeat, std::ssize(m_items) / std::max(1, 200 - repeat)) : repeat;
}

void Trend::GetHistoryNext(const _FILETIME& time, _FILETIME& bound, int repeat) const {
    const int next = GetHistoryNextIndex(time);
    if (next < 0) return;
    const auto target = std::min<int64_t>(int64_t{next} + GetStep(repeat), std::ssize(m_items) - 1);
    bound = std::min(bound, TimeOf(m_items[target]));
}

void Trend::GetHistoryPrevious(const _FILETIME& time, _FILETIME& bound, int repeat) const {
    const int target = GetHistoryPreviousIndex(time) - GetStep(repeat);
    if (target >= 0) bound = std::max(bound, TimeOf(m_items[target]));
}

int Trend::GetHistoryNextIndex(const _FILETIME& time) const {
    const auto next = std::ranges::upper_bound(m_items, time, {}, TimeOf);
    return next == m_items.end() ? -1 : static_cast<int>(next - m_items.begin());
}

int Trend::GetHistoryPreviousIndex(const _FILETIME& time) const {
    return static_cast<int>(std::ranges::lower_bound(m_items, time, {}, TimeOf) - m_items.begin()) - 1;
}

uint32_t Trend::WriteTrendHead(Stream& stream, DataHead head, const DataCellTypeParam& definition,
                               const Sensors& sensors, const TrendItem* previous) {
    const int count = GetSensorCnt(definition);
    const bool dc = definition.IsDc();
    const TrendSetup* known = previous ? previous->setup.get() : nullptr;
    const auto isNew = [&](int i) {
        return i < count && !(known && (dc ? sensors.dc[i] == known->sensors.dc[i]
                                           : sensors.ac[i] == known->sensors.ac[i]));
    };
    head.avgByte = convertAvgTypeToByte(head.avg);
    head.hasDefinition = !(known && definition == known->definition);
    head.hasSensor1 = isNew(0);
    head.hasSensor2 = isNew(1);

    const int64_t start = stream.Tell();
    if (!WriteHead(stream, head) || (head.hasDefinition && !definition.Serialize(stream))) return 0;
    for (int i = 0; i < count; ++i) {
        if (isNew(i) && !(dc ? sensors.dc[i].Serialize(stream) : sensors.ac[i].Serialize(stream))) return 0;
    }
    return static_cast<uint32_t>(stream.Tell() - start);
}

bool TrendData::Load(const TrendItem* newItem, Stream& stream) {
    item = newItem;
    DataHead head;
    if (!item || !item->ReadHead(stream, head) || !stream.SeekFromSet(item->dataPosition)) return false;
    const uint32_t size = head.dataByteCount;
    if (stream.Len() - stream.Tell() < size) return false;
    bytes.resize(size);
    return stream.ReadBuf(bytes.data(), size);
}

}  // namespace kovra
