#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/datahead.h"
#include "kovra/measure/sensors.h"

// The results of a data cell, as its file holds them: one behind the other, each a head, the definition and
// the sensors where they may have changed, and the values.
namespace kovra {

/// Takes the number of averages from its old place where a file has it only there.
bool ReadHead(Stream& stream, DataHead& head);
bool WriteHead(Stream& stream, const DataHead& head);

/// To be called before results are added to a file, since nothing behind a broken result can be read. Cuts
/// off the rest that a failure of the power or the disk left after the last whole result. Other damage is cut
/// off too, but then a copy of the file stays and `isDamaged` is set. False when the file could not be cut or
/// copied.
bool CutUnfinished(const std::string& path, const DataCellTypeParam& definition, uint32_t id,
                   bool* isDamaged = nullptr);

/// What a result was measured with.
struct TrendSetup {
    DataCellTypeParam definition;
    Sensors sensors;
};

/// What stays in memory of a result's head.
struct TrendHead {
    _FILETIME time;
    _FILETIME initial_time;
    float speed = 0;  // Hz
    uint32_t status = 0;
    uint8_t hasDefinition = 0;
    uint8_t hasSensor1 = 0;
    uint8_t hasSensor2 = 0;

    TrendHead() = default;
    explicit TrendHead(const DataHead& head);
    operator DataHead() const;  // gives the times, the speed and the status; the rest are defaults
};

/// One result. There can be hundreds of thousands, so signals and most of the head stay in the file.
struct TrendItem {
    // Positions in the file. 32 bits are enough: the flash disk holds no file above 4 GB.
    uint32_t recordPosition = 0;
    uint32_t dataPosition = 0;  // where the values begin

    TrendHead head;
    union {
        float values[3] = {};
        uint8_t binary;
    };
    std::shared_ptr<const TrendSetup> setup;  // shared by all results up to a change

    /// Reads the whole head from the file, but gives it this item's time, which Sort may have changed.
    bool ReadHead(Stream& stream, DataHead& whole) const;
};

/// All results of a data cell, by time. One thread reads them while another asks for the progress.
class Trend {
public:
    /// Ends every ReadTrend after the result that it is reading.
    static std::atomic<bool> stop;

    /// Reads a file from its start. The definition and sensors are those that hold until the file brings its
    /// own. False when the file is damaged; the results before are there, but in the order of the file. What
    /// was saved only in part, at the end of the file, is left out, and so is what is dated before 1970 or
    /// after 2099. The results end where CutUnfinished would cut.
    bool ReadTrend(Stream& stream, const DataCellTypeParam& definition, const Sensors& sensors, uint32_t id);
    void Close();
    int GetProceed() const;  // percent

    /// Brings the results into the order of their times, and makes these differ.
    void Sort();

    const std::deque<TrendItem>& Items() const { return m_items; }
    void RemoveItem(int index) { m_items.erase(m_items.begin() + index); }
    void RemoveFrom(size_t index) { m_items.erase(m_items.begin() + index, m_items.end()); }

    struct Index {
        bool valid = false;  // whether a result has exactly the time asked for
        int current = 0;     // the position of that result; only when valid
        int lower = -1;      // the last result before the time, -1 for none; only when not valid
        int upper = 0;       // the first result after the time, behind the last for none; only when not valid
    };
    const Index& SetIndex(const _FILETIME& time);
    const Index& GetIndex() const { return m_index; }

    /// Widens an interval to hold all results.
    void GetHistoryInterval(_FILETIME& start, _FILETIME& end) const;

    // Steps from a time to a later or an earlier result, the wider the longer the key is held. `bound`
    // becomes the time of that result if that is nearer, so the nearest result of several trends wins.
    void GetHistoryNext(const _FILETIME& time, _FILETIME& bound, int repeat) const;
    void GetHistoryPrevious(const _FILETIME& time, _FILETIME& bound, int repeat) const;

    // The first result after a time and the last before it, -1 for none.
    int GetHistoryNextIndex(const _FILETIME& time) const;
    int GetHistoryPreviousIndex(const _FILETIME& time) const;

    /// Writes a result up to its values, with the definition and sensors where they differ from those of the
    /// previous result (null for none). Answers the bytes written, 0 when that failed.
    static uint32_t WriteTrendHead(Stream& stream, DataHead head, const DataCellTypeParam& definition,
                                   const Sensors& sensors, const TrendItem* previous);

private:
    void SetProgress(int64_t done, int64_t total);
    int GetStep(int repeat) const;

    std::deque<TrendItem> m_items;  // a deque, since it takes memory bit by bit
    Index m_index;

    mutable std::mutex m_mutex;
    int64_t m_done = 0;  // bytes
    int64_t m_total = 1;
};

/// The signals of one result, as they lie in the file.
struct TrendData {
    const TrendItem* item = nullptr;
    std::vector<uint8_t> bytes;

    bool Load(const TrendItem* newItem, Stream& stream);
};

}  // namespace kovra
