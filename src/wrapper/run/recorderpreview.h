#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "base/file.h"
#include "base/thread.h"
#include "engine/codec.h"
#include "engine/frame.h"
#include "kovra/project/record.h"

// Reads what a recording looks like, on a thread of its own, while the screen shows what has come so far.
namespace wrapper {

/// The points of one channel: the least values, and the greatest.
struct RecorderPreviewBuffer {
    std::vector<float> m_min;
    std::vector<float> m_max;  // empty when each point has one value only
};

/// Adds all points of the first buffer to the second one, and empties the first.
void move(RecorderPreviewBuffer& from, RecorderPreviewBuffer& to);

class RecorderPreview : public base::Thread {
public:
    // Whoever takes points out of the buffers locks them. std::lock_guard does it.
    void lock() { m_mutex.lock(); }
    void unlock() { m_mutex.unlock(); }

    // By channel; those that are not in the recording stay empty.
    std::array<RecorderPreviewBuffer, 4> m_ac;
    std::array<RecorderPreviewBuffer, 4> m_dc;
    std::array<RecorderPreviewBuffer, 1> m_tacho;

protected:
    RecorderPreview(const char* name, const kovra::SignalSourceParam& source, const std::string& path,
                    uint64_t count);

    virtual bool Prepare() = 0;                              // false when the recording cannot be read
    virtual std::pair<void*, size_t> GetRecordBuffer() = 0;  // where the file's next record goes
    virtual bool Decode() { return true; }
    virtual void Append() = 0;  // adds the record to the buffers, which are locked

    const kovra::SignalSourceParam m_source;
    const std::string m_path;

private:
    void ThreadFunc() override;
    void Fail(const std::string& what);  // ends the reading

    const char* const m_name;  // for the log
    const uint64_t m_count;    // records to read
    base::File m_file;
    std::mutex m_mutex;
};

/// Reads the recording's "preview": for each frame the least and the greatest value of an AC channel, and one
/// value of the others.
class RecorderPreviewPreview : public RecorderPreview {
public:
    RecorderPreviewPreview(const kovra::SignalSourceParam& source, const std::string& path, uint64_t count)
        : RecorderPreview("PreviewPreview", source, path, count) {}
    ~RecorderPreviewPreview() override { WaitForFinish(); }

private:
    bool Prepare() override;
    std::pair<void*, size_t> GetRecordBuffer() override;
    void Append() override;

    std::vector<float> m_record;
};

/// Decodes the recording's "data": every sample of an AC channel, and one value a frame of the others.
class RecorderPreviewData : public RecorderPreview {
public:
    RecorderPreviewData(const kovra::SignalSourceParam& source, const std::string& path, uint64_t count)
        : RecorderPreview("PreviewData", source, path, count) {}
    ~RecorderPreviewData() override { WaitForFinish(); }

private:
    bool Prepare() override;
    std::pair<void*, size_t> GetRecordBuffer() override;
    bool Decode() override;
    void Append() override;

    containers::Signal<uint8_t> m_raw;
    engine::Frame m_frame;
    engine::Codec m_codec;
};

}  // namespace wrapper
