#include "graph/trend.h"

#include <algorithm>
#include <unistd.h>

#include "base/lg.h"
#include "kovra/core/Kovra_Fileutils.h"
#include "kovra/core/Kovra_ReplaceFile.h"

namespace graph {

using base::lg::FailedCall;
using kovra::Stream;
using kovra::StreamFileBuffered;
using kovra::TrendItem;

namespace {

/// Single values, each in the signal that it was measured as.
void SetValues(const TrendItem& item, engine::Meas& store) {
    for (uint32_t i = 0; i < std::min<uint32_t>(store.GetSampleSignalsSize(), std::size(item.values)); ++i) {
        auto& samples = store.m_sampleSignals.at(i).signal;
        samples.SetLen(1);
        samples.Element(0) =
            kovra::IsUndefinedValue(item.values[i]) ? FLT_MAX : static_cast<float>(item.values[i]);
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
    return file.SeekFromSet(item.dataPosition) &&
           store.LoadData(file, static_cast<int>(std::min<uint32_t>(item.head.valueCount, INT32_MAX)));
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

/// Copies a file of results without one of them. The next one gets the definition and the sensors that were
/// stored with the removed one, if it relies on them.
bool CopyWithout(const TrendItem& removed, const TrendItem& next, Stream& in, Stream& out) {
    if (!Copy(in, out, removed.recordPosition) || !in.SeekFromSet(next.recordPosition)) return false;

    const kovra::DataHead& lost = removed.head;
    const kovra::DataHead& own = next.head;
    if (lost.hasDefinition > own.hasDefinition || lost.hasSensor1 > own.hasSensor1 ||
        lost.hasSensor2 > own.hasSensor2) {
        kovra::DataHead head;
        if (!kovra::ReadHead(in, head)) return false;
        head.avg = own.avg;
        const kovra::TrendSetup& setup = *next.setup;
        if (!kovra::Trend::WriteTrendHead(out, head, setup.definition, setup.sensors, nullptr)) return false;
        if (!in.SeekFromSet(next.dataPosition)) return false;
    }
    return Copy(in, out, in.Len() - in.Tell());
}

}  // namespace

Trend::Trend(const kovra::DataCellTypeParam& definition, uint32_t id)
    : m_definition(definition), m_id(id), m_records(std::make_unique<kovra::Trend>()) {}

void Trend::Read(const std::string& path) {
    m_path = path;
    m_speeds.clear();
    engine::Meas store(m_definition);
    StreamFileBuffered file;
    if (kovra::ExistsPath(m_path)) {
        if (!file.OpenForReading(m_path.c_str())) {
            FailedCall("file.OpenForReading(path)");
        } else if (!m_records->ReadTrend(file, m_definition, {}, m_id)) {
            FailedCall("records.ReadTrend(file, definition, sensors, id)");
            m_records->Sort();
        }
    }

    for (const TrendItem& item : m_records->Items()) {
        if (kovra::Trend::stop) break;
        if (item.setup->definition.type != m_definition.type) continue;
        const bool hasValues = store.m_history.m_channels.Len() > 0;
        if (hasValues && !FillStore(item, file, store)) store.resetData();
        store.m_head = item.head;
        store.insertToTrend();
        m_speeds.push_back(item.head.speed);
    }
    m_history = std::move(store.m_history);
}

bool Trend::Load(const kovra::_FILETIME& time, engine::Meas& store) {
    if (!m_records || !m_records->SetIndex(time).valid) return false;
    const TrendItem& item = m_records->Items()[m_records->GetIndex().current];
    if (item.setup->definition.type != m_definition.type) return false;

    StreamFileBuffered file;
    store.SetParam(item.setup->definition);
    if (!file.OpenForReading(m_path.c_str())) return FailedCall("file.OpenForReading(path)");
    if (!FillStore(item, file, store)) return FailedCall("store.LoadData(file, count)");
    store.m_status = engine::Meas::Done;
    return true;
}

bool Trend::RemoveLast(engine::History& history) {
    // The last one by time. It stands further in front when the clock was set back.
    const std::vector<TrendItem>& items = m_records->Items();
    const TrendItem last = items.back();
    const TrendItem* next = nullptr;
    for (const TrendItem& item : items) {
        if (item.recordPosition <= last.recordPosition) continue;
        if (!next || item.recordPosition < next->recordPosition) next = &item;
    }
    if (next) {
        StreamFileBuffered file;
        const auto write = [&](Stream& out) { return CopyWithout(last, *next, file, out); };
        if (!file.OpenForReading(m_path.c_str()) || kovra::ReplaceFile(m_path, write) != kovra::Ret::NoError)
            return FailedCall("kovra::ReplaceFile(path)");
        kovra::Trend::stop = false;  // of a loader that was not waited for
        Read(m_path);
        history = TakeHistory();
        return true;
    }

    if (truncate(m_path.c_str(), last.recordPosition) != 0 || !kovra::Synchronise(m_path))
        return FailedCall("truncate(path, position)");
    m_records->RemoveItem(static_cast<int>(std::ssize(items)) - 1);
    const uint32_t points = history.m_times.Len();
    if (points > 0 && history.m_times.Element(points - 1) == last.head.time) {
        history.reduceLen(points - 1);
        m_speeds.resize(points - 1);
    }
    return true;
}

}  // namespace graph
