#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <sys/statvfs.h>
#include <vector>

#include "base/file.h"
#include "engine/framedata.h"
#include "engine/pulses.h"
#include "engine/recorderreport.h"
#include "kovra/measure/kindparams.h"

namespace engine {

struct Frame;

/// A frame of a recording, as its files hold it.
struct RecorderPretrigFrame {
    containers::Signal<uint8_t> data;
    std::vector<float> preview;
    bool trigsLost = false;

    struct Errors {
        std::array<bool, 4> icp = {};
        std::array<bool, 4> overloads = {};
        std::array<bool, 4> dcOverloads = {};
    } errors;
};

/// The latest frames before the trigger. All memory is taken at once.
class RecorderPretrig {
public:
    RecorderPretrig(uint32_t count, const RecorderPretrigFrame& frame) : m_frames(count, frame) {}

    RecorderPretrigFrame& getWr();  // the frame to fill next: the oldest one, once all are used
    uint32_t getRdCnt() const { return m_count; }
    const RecorderPretrigFrame& getRd(uint32_t index) const;  // 0 is the oldest one

private:
    std::vector<RecorderPretrigFrame> m_frames;
    uint32_t m_count = 0;
    uint32_t m_next = 0;
};

/// Writes one recording: the signals of a run as frames of the measurement board, with a preview, from the
/// trigger or its pretrigger on. A recording is a folder with the files "header", "data", "preview" and
/// "tail". After any failure the frames that the report counts are there; no others.
class Recorder {
public:
    static constexpr uint64_t sizeMax = 1000000000;  // bytes of data and preview

    void init(const std::string& directory, const kovra::RecordParam& param, const FrameData& frameData);

    /// `stream` describes the engine's input. The files of an older recording are deleted.
    void start(const kovra::SignalSourceParam& stream);
    void process(const Frame& frame);
    void stop();

    const RecorderReport& GetReport() const { return m_report; }
    bool IsRecording() const { return m_report.status == RecorderStat::Ok && !m_report.finished; }

    /// The bytes that a recording may still grow: 5 % of the disk stay free.
    static uint64_t getAvailBytes(const struct statvfs& disk, uint64_t used, uint64_t needed);

    /// How long a recording can go on with so many free bytes, in 100 ns ticks.
    static int64_t getAvailInterval(uint64_t bytes, uint32_t frameBytes, int64_t frameInterval);

private:
    bool Fail(RecorderStat status);
    bool FailFile();  // errno says why
    void SetStream(const kovra::SignalSourceParam& stream);
    void FillReport();
    void SetTrigger();
    void CreateFiles();
    bool IsTriggered(const Frame& frame);
    void WriteWaiting();
    void ShowValues(const Frame& frame);
    void MakePreview(std::vector<float>& preview) const;
    void write(const RecorderPretrigFrame& frame);
    void writeHead();
    void writeTail();
    using StepWriter = std::function<bool(kovra::Stream& out, const char*& step)>;
    void WriteSmallFile(const char* title, const std::string& name, const StepWriter& write);
    bool HasRoom(uint64_t deleted);

    std::string m_path;
    kovra::RecordHeader m_header;
    kovra::RecordTail m_tail;
    FrameData m_frameData;
    RecorderReport m_report;

    RecorderPretrigFrame m_frame;
    RecorderPretrigFrame::Errors m_errors;  // of all frames that were written
    uint8_t m_counter = 0;                  // in the head of the next frame
    std::unique_ptr<base::File> m_data;
    std::unique_ptr<base::File> m_preview;

    kovra::_FILETIME m_clock;                  // time of the frame at hand, until the trigger comes
    std::optional<LevelDetector> m_amplitude;  // empty when the tacho triggers
    std::optional<RecorderPretrig> m_pretrig;
};

}  // namespace engine
