#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/history.h"
#include "engine/meas.h"
#include "kovra/project/trend.h"

namespace graph {

/// What is needed to judge a stored value, beside the limits.
struct TrendPoint {
    float speed;  // Hz
    uint32_t status;
};

/// The stored results of a data cell: what its file holds, and the values of each result as a history. One
/// thread reads the file while another asks for the progress; everything else belongs to one thread at a
/// time.
class Trend {
public:
    Trend() = default;
    Trend(const kovra::DataCellTypeParam& definition, uint32_t id);

    bool HasRecords() const { return m_records && !m_records->Items().empty(); }
    bool IsWhole() const { return m_isWhole; }      // all that can be read was read
    bool IsDamaged() const { return m_isDamaged; }  // the file may hold more results
    int GetProceed() const { return m_records ? m_records->GetProceed() : 0; }  // percent
    const kovra::Trend* GetRecords() const { return m_records.get(); }          // null for none

    /// Reads the file, if there is one. What lies behind a damaged place in it is left out, and so are the
    /// newest results when there are too many for the memory.
    void Read(const std::string& path);

    /// Hands the values of all results, in the unit of the data cell, to the store that shows them.
    engine::History TakeHistory() { return std::move(m_history); }
    const std::vector<TrendPoint>& GetPoints() const { return m_points; }

    /// Fills a store with the result of a time. False when there is none, or when it cannot be read.
    bool Load(const kovra::_FILETIME& time, engine::Meas& store);

    /// Removes the last result from the file, from here and from the history, whose time axis is to be set
    /// again then. On failure errno tells why, and the history is as it was.
    bool RemoveLast(engine::History& history);

private:
    void ReadRecords(kovra::StreamFileBuffered& file);
    void ReadHistory(kovra::StreamFileBuffered& file);
    void DropNewerHalf();

    std::string m_path;
    bool m_isWhole = false;
    bool m_isDamaged = false;
    kovra::DataCellTypeParam m_definition;
    uint32_t m_id = 0;
    std::unique_ptr<kovra::Trend> m_records;
    engine::History m_history;
    std::vector<TrendPoint> m_points;  // one for each time of the history
};

}  // namespace graph
