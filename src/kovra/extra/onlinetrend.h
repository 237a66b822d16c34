#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "kovra/core/time.h"
#include "kovra/core/unit.h"
#include "kovra/measure/datahead.h"

// Trends of results as they are measured, kept in memory.
namespace kovra {

/// The time that several trends count from: the first one that is set after a reset.
class GlobalRefTime {
public:
    GlobalRefTime() { GetActualFiletime(m_time); }

    void Reset();
    void Set(const _FILETIME& time);
    void Get(_FILETIME& time) const;

private:
    mutable std::mutex m_mutex;
    bool m_set = false;
    _FILETIME m_time;
};
extern GlobalRefTime _reftime;

/// Rows of values over time: for each result its speed and, in each row, a value. When there are as many as
/// fit in, the oldest make room.
class OnlineTrend {
public:
    struct Range {
        double min = DBL_MAX;
        double max = -DBL_MAX;

        void Add(double value);  // ignores a value that is not set
    };
    struct Row {
        std::vector<double> values;  // one for each sample
        Range range;
    };
    struct Sample {
        _FILETIME time;
        double x = 0;  // s since the reference time
        double speed = 0;
        bool online = false;
    };

    /// A full trend goes on with the newest `keep` samples. The reference time, unless it is given, is that
    /// of _reftime at the first sample.
    void Init(uint32_t keep, uint32_t capacity, uint32_t rowCount);
    void Init(uint32_t keep, uint32_t capacity, uint32_t rowCount, const _FILETIME& reference);
    void InitOnlineFlags() { m_hasOnlineFlags = true; }
    void Close();
    void Reset() { Move(GetCount()); }

    void Add(const DataHead& head);
    void AddSample(uint32_t row, double value);  // sets a value of the newest sample
    void SetOnlineFlag(const _FILETIME& time);
    void Move(uint32_t count);  // drops the `count` oldest samples

    uint32_t GetCount() const { return static_cast<uint32_t>(m_samples.size()); }
    uint32_t GetCapacity() const { return m_capacity; }
    const std::vector<Sample>& Samples() const { return m_samples; }
    const std::vector<Row>& Rows() const { return m_rows; }
    const Range& GetSpeedRange() const { return m_speedRange; }

    /// The range of a row's values; 0 to 0.7 when it has none.
    void GetRepairedMinMax(uint32_t row, double& min, double& max) const;
    double GetFirstDefinedValue(uint32_t row) const;
    double GetFirstDefinedValueOrZero(uint32_t row) const;

    /// Moves a window of time on until it holds the newest sample, and drops the samples before it. The
    /// window is `span` ticks of 100 ns long; with 0 it reaches from the first sample to the last. `xStart`
    /// and `xEnd` are its ends in seconds since the reference time.
    void Synchro(_FILETIME& start, _FILETIME& end, double& xStart, double& xEnd, int64_t span);

    std::string name;
    Unit unit;

private:
    double GetX(const _FILETIME& time) const;

    bool m_needsReference = true;
    _FILETIME m_reference;
    uint32_t m_keep = 0;
    uint32_t m_capacity = 0;
    bool m_hasOnlineFlags = false;
    std::vector<Sample> m_samples;
    std::vector<Row> m_rows;
    Range m_speedRange;
};

}  // namespace kovra
