#pragma once

#include <cstdint>
#include <cstdio>
#include <vector>

#include "kovra/core/ret.h"

// Byte streams: unbuffered, buffered or in memory. Records are written on top of them, see fields.h.
namespace kovra {

template <class T>
inline constexpr bool isVector = false;
template <class T>
inline constexpr bool isVector<std::vector<T>> = true;

/// What all streams can do. Operations return true on success; on failure Error() tells the reason, but for
/// Truncate, which leaves it in errno.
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

    /// Stores the code and answers false, for `return Fail(Ret::Read);`.
    bool Fail(Ret code) {
        m_error = code;
        return false;
    }

    template <class T>
    bool WriteItem(const T& item) {
        return WriteBuf(&item, sizeof item);
    }

    // Vectors outside of any record, also vectors of vectors: each is its 32-bit count and its elements. When
    // reading fails, the elements that were read whole are kept.

    template <class T>
    bool WriteStructVector(const std::vector<T>& items) {
        if (!WriteItem(static_cast<uint32_t>(items.size()))) return false;
        for (const T& item : items) {
            if constexpr (isVector<T>) {
                if (!WriteStructVector(item)) return false;
            } else {
                if (!item.Serialize(*this)) return false;
            }
        }
        return true;
    }

    template <class T>
    bool ReadStructVector(std::vector<T>& items) {
        return ReadNested(items, [this](auto& item) { return item.Deserialize(*this); });
    }

    /// ReadStructVector for elements that are stored as their own bytes, not as records.
    template <class T>
    bool ReadVector(std::vector<T>& items) {
        return ReadNested(items, [this](auto& item) { return ReadBuf(&item, sizeof item); });
    }

protected:
    Stream() = default;
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

private:
    template <class T, class Read>
    bool ReadNested(std::vector<T>& items, Read read) {
        items.clear();
        uint32_t count = 0;
        if (!ReadBuf(&count, sizeof count)) return false;
        for (; count > 0; --count) {
            T& item = items.emplace_back();
            if constexpr (isVector<T>) {
                if (!ReadNested(item, read)) return false;
            } else if (!read(item)) {
                items.pop_back();
                return false;
            }
        }
        return true;
    }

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
    int Commit();  // answers what fsync does; on the flash disk only Synchronise makes a file safe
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

    int m_fd = -1;
};

/// A file with a buffer, for many small records. Close and Commit give to the system what was written,
/// so their results count. The file is on the disk after Synchronise, in replacefile.h.
class StreamFileBuffered final : public Stream {
public:
    ~StreamFileBuffered() override;

    bool OpenForWriting(const char* path);  // appends, as OpenForWritingAppend
    bool OpenForWritingTrunc(const char* path);
    bool OpenForWritingAppend(const char* path);
    bool OpenForReading(const char* path);
    bool OpenForReadingWriting(const char* path);  // never creates the file
    bool Close();                                  // false when not all could be written
    int Commit();                                  // 0 when all could be written

    /// Cuts the file to `length`, and forgets that something behind it could not be written. errno stays.
    bool CutBack(int64_t length);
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
    /// What the file may do next without a seek.
    enum class Ready { Nothing, Anything, Reading, Writing };

    bool Open(const char* path, const char* mode);
    bool Seek(int64_t offset, int whence);
    bool MakeReady(Ready use);

    std::FILE* m_file = nullptr;
    int64_t m_position = -1;  // kept here, since records ask for it before each field
    Ready m_ready = Ready::Nothing;
    bool m_appends = false;
    bool m_lost = false;  // something could not be written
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
