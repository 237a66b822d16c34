#include "kovra/extra/onlinetrend.h"

#include <algorithm>

#include "kovra/core/values.h"

namespace kovra {

namespace {

constexpr int64_t SHORTEST_WINDOW = INTERVAL_SEC / 1000;

}  // namespace

GlobalRefTime _reftime;

void GlobalRefTime::Reset() {
    const std::lock_guard lock(m_mutex);
    m_set = false;
}

void GlobalRefTime::Set(const _FILETIME& time) {
    const std::lock_guard lock(m_mutex);
    if (!m_set) m_time = time;
    m_set = true;
}

void GlobalRefTime::Get(_FILETIME& time) const {
    const std::lock_guard lock(m_mutex);
    time = m_time;
}

void OnlineTrend::Range::Add(double value) {
    if (!IsDefinedValue(value)) return;
    min = std::min(min, value);
    max = std::max(max, value);
}

void OnlineTrend::Init(uint32_t keep, uint32_t capacity, uint32_t rowCount) {
    Close();
    m_needsReference = true;
    unit = Unit();
    if (rowCount == 0) return;
    m_rows.resize(rowCount);
    m_keep = keep;
    m_capacity = std::max(capacity, keep + 1);
}

void OnlineTrend::Init(uint32_t keep, uint32_t capacity, uint32_t rowCount, const _FILETIME& reference) {
    Init(keep, capacity, rowCount);
    m_reference = reference;
    m_needsReference = false;
}

void OnlineTrend::Close() {
    m_keep = 0;
    m_capacity = 0;
    m_hasOnlineFlags = false;
    m_samples.clear();
    m_rows.clear();
    m_speedRange = {};
}

void OnlineTrend::Add(const DataHead& head) {
    if (m_capacity == 0) return;
    if (GetCount() == m_capacity) Move(m_capacity - m_keep);
    if (m_needsReference) _reftime.Get(m_reference);
    m_needsReference = false;

    m_samples.push_back({.time = head.time, .x = GetX(head.time), .speed = head.speed});
    m_speedRange.Add(head.speed);
    for (Row& row : m_rows)
        row.values.push_back(GetUndefinedValue());
}

void OnlineTrend::AddSample(uint32_t row, double value) {
    if (row >= m_rows.size() || m_samples.empty()) return;
    m_rows[row].values.back() = value;
    m_rows[row].range.Add(value);
}

void OnlineTrend::SetOnlineFlag(const _FILETIME& time) {
    const auto newest = std::find_if(m_samples.rbegin(), m_samples.rend(),
                                     [&](const Sample& sample) { return sample.time == time; });
    if (m_hasOnlineFlags && newest != m_samples.rend()) newest->online = true;
}

void OnlineTrend::Move(uint32_t count) {
    count = std::min(count, GetCount());
    m_samples.erase(m_samples.begin(), m_samples.begin() + count);
    m_speedRange = {};
    for (const Sample& sample : m_samples)
        m_speedRange.Add(sample.speed);

    for (Row& row : m_rows) {
        row.values.erase(row.values.begin(), row.values.begin() + count);
        row.range = {};
        for (const double value : row.values)
            row.range.Add(value);
    }
}

void OnlineTrend::GetRepairedMinMax(uint32_t row, double& min, double& max) const {
    const Range& range = m_rows[row].range;
    const bool isSet = range.min <= range.max;
    min = isSet ? range.min : 0;
    max = isSet ? range.max : 0.7;
}

double OnlineTrend::GetFirstDefinedValue(uint32_t row) const {
    const std::vector<double>& values = m_rows[row].values;
    const auto first = std::ranges::find_if(values, IsDefinedValue);
    return first == values.end() ? GetUndefinedValue() : *first;
}

double OnlineTrend::GetFirstDefinedValueOrZero(uint32_t row) const {
    const double value = GetFirstDefinedValue(row);
    return IsDefinedValue(value) ? value : 0;
}

void OnlineTrend::Synchro(_FILETIME& start, _FILETIME& end, double& xStart, double& xEnd, int64_t span) {
    if (m_samples.empty()) return;
    const _FILETIME newest = m_samples.back().time;
    if (span <= 0) {
        start = m_samples.front().time;
        end = GetCount() > 1 ? newest : newest + SHORTEST_WINDOW;
    } else if (newest > end) {
        if (xEnd == 0) end = m_reference + span;  // there was no window yet
        const int64_t step = std::max<int64_t>(span / 3, 1);
        if (newest > end) end = end + ((newest - end - 1) / step + 1) * step;
        start = end - span;
    }
    xStart = GetX(start);
    xEnd = GetX(end);

    const auto first =
        std::ranges::find_if(m_samples, [&](const Sample& sample) { return sample.time >= start; });
    Move(static_cast<uint32_t>(first - m_samples.begin()));
}

double OnlineTrend::GetX(const _FILETIME& time) const {
    return FiletimeToDouble(time, m_reference);
}

}  // namespace kovra
