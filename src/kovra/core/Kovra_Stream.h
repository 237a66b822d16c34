#pragma once

#include <cstdint>
#include <cstdio>

#include "kovra/core/Kovra_Ret.h"

namespace kovra {

/// The byte stream that every binary file is read and written through. Operations return true on success; on
/// failure Error() tells the reason. Records are written on top of it, see Kovra_Fields.h.
class Stream {
public:
    virtual ~Stream() = default;

    virtual bool WriteBuf(const void* data, uint32_t count) = 0;
    virtual bool ReadBuf(void* data, uint32_t count) = 0;
    virtual int64_t Len() = 0;
    virtual bool SeekFromSet(int64_t position) = 0;
    virtual bool SeekFromCur(int64_t offset) = 0;
    virtual bool SeekFromEnd(int64_t offset) = 0;
    virtual bool Rewind() = 0;
    virtual int64_t Tell() = 0;  // negative when it cannot be determined
    virtual bool Truncate(int64_t length) = 0;

    /// The code of the latest failure. Later successes do not reset it.
    Ret Error() const { return m_error; }
    void SetError(Ret code) { m_error = code; }

    template <class T>
    bool WriteItem(const T& item) {
        return WriteBuf(&item, sizeof item);
    }

protected:
    Stream() = default;
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    /// Stores the code and answers false, for `return Fail(Ret::Read);`.
    bool Fail(Ret code) {
        m_error = code;
        return false;
    }

private:
    Ret m_error = Ret::NoError;
};

/// A file by its descriptor, unbuffered.
class StreamFile final : public Stream {
public:
    ~StreamFile() override;

    bool OpenForWriting(const char* path);
    bool OpenForWritingTrunc(const char* path);
    bool OpenForWritingAppend(const char* path);
    bool OpenForReading(const char* path);
    bool OpenForReadingWriting(const char* path);  // never creates the file
    bool Close();
    int Commit();  // 0 when the file is safe on the storage device
    bool CheckDscr();

    bool WriteBuf(const void* data, uint32_t count) override;
    bool ReadBuf(void* data, uint32_t count) override;
    int64_t Len() override;
    bool SeekFromSet(int64_t position) override;
    bool SeekFromCur(int64_t offset) override;
    bool SeekFromEnd(int64_t offset) override;
    bool Rewind() override;
    int64_t Tell() override;
    bool Truncate(int64_t length) override;

private:
    bool Open(const char* path, int flags);
    bool Seek(int64_t offset, int whence);

    int m_fd = -1;
};

/// A file with a buffer, for many small records. What is written is on the disk after Close or Commit only,
/// so their results count.
class StreamFileBuffered final : public Stream {
public:
    ~StreamFileBuffered() override;

    bool OpenForWriting(const char* path);  // appends, as OpenForWritingAppend
    bool OpenForWritingTrunc(const char* path);
    bool OpenForWritingAppend(const char* path);
    bool OpenForReading(const char* path);
    bool OpenForReadingWriting(const char* path);  // never creates the file
    bool Close();
    int Commit();  // 0 when the buffer was written
    bool CheckDscr();

    bool WriteBuf(const void* data, uint32_t count) override;
    bool ReadBuf(void* data, uint32_t count) override;
    int64_t Len() override;
    bool SeekFromSet(int64_t position) override;
    bool SeekFromCur(int64_t offset) override;
    bool SeekFromEnd(int64_t offset) override;
    bool Rewind() override;
    int64_t Tell() override;
    bool Truncate(int64_t length) override;

private:
    bool Open(const char* path, const char* mode);

    std::FILE* m_file = nullptr;
};

/// A buffer of the caller's as a stream.
class StreamMem final : public Stream {
public:
    bool Open(void* buffer, uint32_t length);
    bool Close();
    bool SetIndex(int64_t index);
    bool MemCopy(const void* source, void* destination, uint32_t count);

    bool WriteBuf(const void* data, uint32_t count) override;
    bool ReadBuf(void* data, uint32_t count) override;
    int64_t Len() override;
    bool SeekFromSet(int64_t position) override;
    bool SeekFromCur(int64_t offset) override;
    bool SeekFromEnd(int64_t offset) override;
    bool Rewind() override;
    int64_t Tell() override;
    bool Truncate(int64_t length) override;

private:
    uint8_t* m_buffer = nullptr;
    uint32_t m_length = 0;
    uint32_t m_index = 0;
};

}  // namespace kovra
