#pragma once

#include "kovra/core/fileutils.h"
#include "kovra/core/stream.h"
#include "kovra/project/project.h"
#include "kovra/project/record.h"

namespace kovra {

inline constexpr uint32_t RECORD_VERSION = 5;

/// A recording: a folder with a header, the data frames, a preview of each frame, and a tail. This class
/// makes recordings, keeps their settings, and reads and writes their frames. The engine doesn't use it: it
/// writes the same files with code of its own.
class ProjectRecorder : public Project {
public:
    // Recordings on the disk.

    static Ret New(const std::string& root, const std::string& name);

    /// A new recording with the header of another one, and without data.
    static Ret Copy(const std::string& root, const std::string& newName, const std::string& sourceName);
    static Ret Delete(const std::string& root, const std::string& name);
    static Ret Clear(const std::string& root, const std::string& name);  // keeps only the header

    static Ret ReadHeader(const std::string& root, const std::string& name, RecordHeader& header);
    static Ret WriteHeader(const std::string& root, const std::string& name, const RecordHeader& header);

    static bool RecordContainsData(const std::string& root, const std::string& name);
    static bool ContainsNotices(const std::string& root, const std::string& name);
    static std::string GetNoticesPath(const std::string& dir);
    static std::string GetNoticesPath(const std::string& root, const std::string& name);

    // An opened recording.

    Ret Open(const std::string& root, const std::string& name);
    Ret Save();  // writes the header
    void Close();

    const RecordHeader& GetHeader() const { return m_header; }
    const RecordTail& GetTail() const { return m_tail; }

    // Nothing is set, and the answer is false, for null.
    bool SetHeader(const RecordHeader* header) { return Set(m_header, header); }
    bool SetRecordSettings(const RecordSettings* settings) { return Set(m_header.recordSettings, settings); }
    bool SetSignalSourceSettings(const SignalSourceSettings* settings) {
        return Set(m_header.settings, settings);
    }
    bool SetSignalSourceParam(const SignalSourceParam* param) { return Set(m_header.param, param); }

    // Lengths are in bytes, except GetPreviewFrameDataLen, which counts values. Intervals are in 100 ns
    // ticks. Only whole frames are counted.

    bool RecordContainsData() const { return GetDataFilelen() > 0; }
    int64_t GetDataFilelen() const;
    int64_t GetPreviewFilelen() const;
    uint32_t GetDataFrameLen() const { return m_header.param.GetFrameBytesCnt(); }
    uint32_t GetPreviewFrameLen() const { return m_header.param.GetFramePreviewBytesCnt(); }
    uint32_t GetPreviewFrameDataLen() const { return m_header.param.GetFramePreviewDataCnt(); }
    uint64_t GetDataFrameCnt() const;
    uint64_t GetPreviewFrameCnt() const;
    uint64_t GetFrameInterval() const { return m_header.param.GetFrameInterval(); }
    uint64_t GetInterval() const { return GetDataFrameCnt() * GetFrameInterval(); }
    int64_t GetInterval(int64_t frames) const { return static_cast<int64_t>(frames * GetFrameInterval()); }
    _FILETIME GetStartTime() const { return m_header.param.startTime; }
    _FILETIME GetFrameTime(int64_t frame) const { return GetStartTime() + GetInterval(frame); }

    // Frame by frame. A frame of the data has GetDataFrameLen() bytes, its preview GetPreviewFrameLen().

    bool GetDataFilePath(std::string& path) const { return GetFilePath(REC_DATA, path); }
    bool GetPreviewFilePath(std::string& path) const { return GetFilePath(REC_PREVIEW, path); }

    Ret StartReading() { return StartReading(m_data, REC_DATA); }
    Ret StartReadingPreview() { return StartReading(m_preview, REC_PREVIEW); }
    void StopReading() { m_data.Close(); }
    void StopReadingPreview() { m_preview.Close(); }
    bool SeekDataFile(int64_t frame) { return Seek(m_data, frame, GetDataFrameLen()); }
    bool SeekPreviewFile(int64_t frame) { return Seek(m_preview, frame, GetPreviewFrameLen()); }
    Ret ReadData(void* buffer, unsigned size) { return Read(m_data, buffer, size); }
    Ret ReadPreview(void* buffer, unsigned size) { return Read(m_preview, buffer, size); }
    int64_t GetActualFrame();  // the next data frame to be read
    _FILETIME GetActualFrameTime() { return GetFrameTime(GetActualFrame()); }

    /// Deletes the older data and begins the recording anew, with signals as `param` describes them. It
    /// starts now, unless a time is given.
    Ret StartWriting(const SignalSourceParam* param);
    Ret StartWriting(const SignalSourceParam* param, _FILETIME time, int word);
    // These append a frame, or nothing when they fail.
    bool WriteRawData(const void* buffer, unsigned length) { return Write(m_data, buffer, length); }
    bool WritePreview(const void* buffer, unsigned length) { return Write(m_preview, buffer, length); }
    int Commit();  // 0 when the disk has all that was written
    Ret StopWritting(const RecordTail& tail);

private:
    static Ret Create(const std::string& root, const std::string& name, const RecordHeader& header);
    int64_t GetFilelen(const std::string& file) const;
    bool GetFilePath(const std::string& file, std::string& path) const;

    Ret StartReading(StreamFile& file, const std::string& name);
    static bool Seek(StreamFile& file, int64_t frame, uint32_t frameLen);
    static Ret Read(StreamFile& file, void* buffer, unsigned size);
    static bool Write(StreamFile& file, const void* buffer, unsigned length);
    Ret WriteTail(const RecordTail& tail);
    void CloseFiles();

    template <class T>
    static bool Set(T& target, const T* source) {
        if (source) target = *source;
        return source;
    }

    RecordHeader m_header;
    RecordTail m_tail;
    // Writing opens both files, reading only the one that is read.
    StreamFile m_data;
    StreamFile m_preview;
};

}  // namespace kovra
