#pragma once

#include <string>
#include <vector>

#include "containers/list.h"
#include "containers/signal.h"
#include "engine/history.h"
#include "engine/recorderreport.h"
#include "engine/vesko.h"
#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/datahead.h"
#include "kovra/measure/sensors.h"
#include "mathm/shaftsensors.h"

namespace kovra {
struct DataPreview;
}

namespace engine {

/// The result of one data cell: the engine fills it, screens show it, and the cell's file keeps it. It has no
/// lock of its own; while the engine runs, its endpoint lock guards the stores that take part.
struct Meas {
    /// A signal or a diagnosis of a result. One that is not `valid` only serves the measuring: it is neither
    /// saved nor loaded.
    template <class T>
    struct Buf {
        T signal{};
        bool valid = true;
        std::vector<uint8_t> mem;  // a diagnosis as it lies in the file
    };

    enum Status : int32_t {
        Nothing = 0,
        Done = 1,
        Settling = 2,  // a result, but the filters have not settled yet
        NotStored = 4,
        Binary = 5,  // has no values to show
    };

    kovra::DataCellTypeParam m_param;

    // The sensors of the channels that take part; one of the lists is always empty.
    containers::List<kovra::ACSensorParam> m_acsensors;
    containers::List<kovra::DCSensorParam> m_dcsensors;

    kovra::DataHead m_head;
    containers::List<Buf<containers::Signal<float>>> m_sampleSignals;  // FLT_MAX for a missing value
    containers::List<Buf<containers::Signal<uint8_t>>> m_trigs;
    containers::List<Buf<kovra::VeskoVal>> m_veskos;
    std::vector<RecorderReport> m_recorderReports;
    std::string m_recordPath;  // the folder that a recording goes to
    History m_history;

    // Only for an amplitude with phase, and never saved: the lowest speed among its averages, in Hz.
    float m_slowest = 0;

    int32_t m_status = Nothing;
    bool m_refresh = false;       // changed since it was last copied for the screen
    bool m_newData = false;       // a result that is not saved yet
    bool m_unfinished = false;    // averages of it are still to come
    bool m_savePrepared = false;  // SaveData may follow

    // The file that the last result went to, and how long it was then. While it has that length, nobody has
    // to look for an unfinished result in it.
    std::string m_savedPath;
    uint64_t m_savedLength = 0;
    bool m_isDamagePutAway = false;  // damaged results were put away, and the user has not been told yet

    Meas();
    explicit Meas(const kovra::DataCellTypeParam& param);

    kovra::DataHead& GetHead() { return m_head; }
    const kovra::DataHead& GetHead() const { return m_head; }
    uint32_t GetSampleSignalsSize() const { return m_sampleSignals.Len(); }
    uint32_t GetTrigSignalsSize() const { return m_trigs.Len(); }
    uint32_t GetVeskoSize() const { return m_veskos.Len(); }

    /// Makes the lists that results of a definition need. The lists and the trend stay as they are while the
    /// kind is the same. The status is reset in any case, so a result that is not saved yet won't be.
    void SetParam(const kovra::DataCellTypeParam& param);
    void setUnknown();  // no kind, no lists

    void reset();      // forgets the status, for a new run
    void resetData();  // empties the head and marks all samples as missing

    void SetSensors(const kovra::Sensors& sensors);

    /// Graphs show live results from the first one on, also while the signal still settles.
    bool IsShowable() const { return m_status == Done || m_status == Settling; }

    // What the result says. GetSignal and GetValue ignore m_status: a result from a file may have none.

    /// Null when there is no valid signal of that index, or no value in it.
    const containers::Signal<float>* GetSignal(uint32_t index) const;
    /// The first value of a signal, or a later one; FLT_MAX when there is none.
    float GetValue(uint32_t signal, uint32_t index = 0) const;
    /// The two sensors that looked at a shaft, by their angles; without such a pair, sensors that see
    /// nothing.
    mathm::ShaftSensors GetShaftSensors() const;

    bool isCsvAble() const;
    bool isCsvTrendAble() const;

    // What the project's item of the data cell keeps of the result.
    bool SetPreview(kovra::DataPreview& preview) const;
    bool SetDatacellFlag(uint8_t& flag) const;

    void insertToTrend();

    // Results in a file, one behind the other: the head, the definition and the sensors where they are asked
    // for, and the values.

    /// Adds a new result to the end of a file, with definition and sensors. When that fails, the file is as
    /// it was and the result is still new.
    bool AppendTo(const std::string& path, const kovra::_FILETIME& time);

    /// The size of a result in a file, but for definition and sensors.
    int64_t GetBufLen() const;

    /// Answers how many bytes SaveData will write, 0 without a new result.
    bool PrepareSaveData(uint32_t& size, bool withDefinition);

    /// Writes the result. When that fails, or the stream cannot be closed, the caller removes what was
    /// written and marks the result as new again.
    bool SaveData(kovra::Stream& stream, const kovra::_FILETIME& time);

    /// Reads the values behind a head that is already in the store, `count` of each signal.
    bool LoadData(kovra::Stream& stream, int count);
};

}  // namespace engine
