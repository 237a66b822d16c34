#include "graph/trend.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <new>
#include <unistd.h>

#include "base/lg.h"
#include "graph/values.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"

namespace graph {

using base::lg::FailedCall;
using kovra::Stream;
using kovra::StreamFileBuffered;
using kovra::TrendItem;

namespace {

float ToSample(double value) {
    return std::abs(value) < FLT_MAX ? static_cast<float>(value) : FLT_MAX;
}

/// Puts the single values of a result into the signals that they were measured as.
void SetValues(const TrendItem& item, engine::Meas& store) {
    for (uint32_t i = 0; i < std::min<uint32_t>(store.GetSampleSignalsSize(), std::size(item.values)); ++i) {
        auto& samples = store.m_sampleSignals.at(i).signal;
        samples.SetLen(1);
        samples.Element(0) = ToSample(item.values[i]);
    }
}

/// Puts a stored result into a store that has its kind.
bool FillStore(const TrendItem& item, Stream& file, engine::Meas& store) {
    store.m_head = item.head;
    store.SetSensors(item.setup->sensors);
    if (item.setup->definition.GetStaticCnt() > 0) {
        SetValues(item, store);
        return true;
    }
    return item.ReadHead(file, store.m_head) && file.SeekFromSet(item.dataPosition) &&
           store.LoadData(file, static_cast<int>(std::min<uint32_t>(store.m_head.valueCount, INT32_MAX)));
}

/// Finds the position behind a result.
bool GetEnd(const TrendItem& item, Stream& file, int64_t& end) {
    const kovra::DataCellTypeParam& definition = item.setup->definition;
    kovra::DataHead head;
    if (!item.ReadHead(file, head)) return false;
    const int64_t size = definition.IsBinary()           ? sizeof item.binary
                         : definition.GetStaticCnt() > 0 ? definition.GetStaticCnt() * sizeof(double)
                                                         : head.dataByteCount;
    end = item.dataPosition + size;
    return true;
}

/// Converts the values of a stored result into the unit and the detector that its data cell has now.
void ConvertValues(const kovra::DataCellTypeParam& measured, engine::Meas& store) {
    // Only the first signals have the unit. The others are phases and the like.
    const uint32_t count = measured.type == kovra::DataType::Gaps ? 2 : 1;
    for (uint32_t i = 0; i < std::min(store.GetSampleSignalsSize(), count); ++i) {
        for (float& value : store.m_sampleSignals.at(i).signal)
            value = ToSample(Convert(value, measured, store.m_param));
    }
}

bool Copy(Stream& in, Stream& out, int64_t count) {
    std::vector<uint8_t> bytes(64 * 1024);
    while (count > 0) {
        const auto part = static_cast<uint32_t>(std::min<int64_t>(count, std::ssize(bytes)));
        if (!in.ReadBuf(bytes.data(), part) || !out.WriteBuf(bytes.data(), part)) return false;
        count -= part;
    }
    return true;
}

/// Copies a file of results without `removed`, which ends at `end`. `next` is the result behind it, null when
/// none can be read. If `next` relies on the definition or the sensors that were stored with `removed`, it
/// gets them.
bool CopyWithout(const TrendItem& removed, int64_t end, const TrendItem* next, Stream& in, Stream& out) {
    if (!in.Rewind() || !Copy(in, out, removed.recordPosition) || !in.SeekFromSet(end)) return false;
    if (next) {
        const kovra::TrendHead& lost = removed.head;
        const kovra::TrendHead& own = next->head;
        if (!Copy(in, out, next->recordPosition - end)) return false;
        if (lost.hasDefinition > own.hasDefinition || lost.hasSensor1 > own.hasSensor1 ||
            lost.hasSensor2 > own.hasSensor2) {
            kovra::DataHead head;
            if (!kovra::ReadHead(in, head)) return false;
            const kovra::TrendSetup& setup = *next->setup;
            if (!kovra::Trend::WriteTrendHead(out, head, setup.definition, setup.sensors, nullptr))
                return false;
            if (!in.SeekFromSet(next->dataPosition)) return false;
        }
    }
    return Copy(in, out, in.Len() - in.Tell());
}

}  // namespace

Trend::Trend(const kovra::DataCellTypeParam& definition, uint32_t id)
    : m_definition(definition), m_id(id), m_records(std::make_unique<kovra::Trend>()) {}

void Trend::Read(const std::string& path) {
    m_path = path;
    m_isWhole = true;
    m_isDamaged = false;
    StreamFileBuffered file;
    try {
        ReadRecords(file);
    } catch (const std::bad_alloc&) {
        DropNewerHalf();
    }
    for (;;) {
        try {
            return ReadHistory(file);
        } catch (const std::bad_alloc&) {
            if (!HasRecords()) throw;
            DropNewerHalf();
        }
    }
}

void Trend::ReadRecords(StreamFileBuffered& file) {
    if (!kovra::ExistsPath(m_path)) return;
    if (!file.OpenForReading(m_path.c_str())) {
        m_isWhole = FailedCall("file.OpenForReading(path)");
    } else if (!m_records->ReadTrend(file, m_definition, {}, m_id)) {
        FailedCall("records.ReadTrend(file, definition, sensors, id)");
        m_isDamaged = true;
        m_records->Sort();
    }
}

/// Gives up the newer half of the results when memory runs out: showing the older half needs some, too.
void Trend::DropNewerHalf() {
    base::lg::text(base::lg::error, "no memory for %zu results", m_records->Items().size());
    m_isWhole = false;
    m_records->RemoveFrom(m_records->Items().size() / 2);
    m_records->Sort();
}

void Trend::ReadHistory(StreamFileBuffered& file) {
    m_points.clear();
    engine::Meas store(m_definition);
    // The history is made as long as it will get and emptied again. So it allocates once, and no more than it
    // needs.
    const size_t count = m_records->Items().size();
    store.m_history.reduceLen(static_cast<uint32_t>(count));
    store.m_history.reduceLen(0);
    m_points.reserve(count);

    for (const TrendItem& item : m_records->Items()) {
        if (kovra::Trend::stop) break;
        if (item.setup->definition.type != m_definition.type) continue;
        const bool hasValues = store.m_history.m_channels.Len() > 0;
        if (hasValues && !FillStore(item, file, store)) store.resetData();
        ConvertValues(item.setup->definition, store);
        store.m_head = item.head;
        store.insertToTrend();
        m_points.push_back({ToSample(item.head.speed), item.head.status});
    }
    m_history = std::move(store.m_history);
    if (kovra::Trend::stop) m_isWhole = false;
}

bool Trend::Load(const kovra::_FILETIME& time, engine::Meas& store) {
    if (!m_records || !m_records->SetIndex(time).valid) return false;
    const TrendItem& item = m_records->Items()[m_records->GetIndex().current];
    if (item.setup->definition.type != m_definition.type) return false;

    StreamFileBuffered file;
    store.SetParam(item.setup->definition);
    if (!file.OpenForReading(m_path.c_str())) return FailedCall("file.OpenForReading(path)");
    if (!FillStore(item, file, store) || !item.ReadHead(file, store.m_head))
        return FailedCall("store.LoadData(file, count)");
    store.m_status = engine::Meas::Done;
    return true;
}

bool Trend::RemoveLast(engine::History& history) {
    // The last result by time stands further in front in the file when the clock was set back.
    const std::deque<TrendItem>& items = m_records->Items();
    const TrendItem last = items.back();
    const TrendItem* next = nullptr;
    for (const TrendItem& item : items) {
        if (item.recordPosition <= last.recordPosition) continue;
        if (!next || item.recordPosition < next->recordPosition) next = &item;
    }
    StreamFileBuffered file;
    int64_t end = 0;
    if (!file.OpenForReading(m_path.c_str())) return FailedCall("file.OpenForReading(path)");
    if (!GetEnd(last, file, end)) return FailedCall("GetEnd(last, file, end)");
    if (end < file.Len()) {
        const auto write = [&](Stream& out) { return CopyWithout(last, end, next, file, out); };
        if (kovra::ReplaceFile(m_path, write) != kovra::Ret::NoError)
            return FailedCall("kovra::ReplaceFile(path)");
        Read(m_path);
        history = TakeHistory();
        return true;
    }

    if (truncate(m_path.c_str(), last.recordPosition) != 0) return FailedCall("truncate(path, position)");
    if (!kovra::Synchronise(m_path)) return FailedCall("kovra::Synchronise(path)");
    // A failed save may have left a backup. If the file is empty now, the next start would restore it from
    // there.
    if (kovra::KeepDeletion(m_path, kovra::Ret::NoError) != kovra::Ret::NoError)
        return FailedCall("kovra::KeepDeletion(path, deletion)");
    m_records->RemoveItem(static_cast<int>(std::ssize(items)) - 1);
    const uint32_t points = history.m_times.Len();
    if (points > 0 && history.m_times.Element(points - 1) == last.head.time) {
        history.reduceLen(points - 1);
        m_points.resize(points - 1);
    }
    return true;
}

}  // namespace graph
