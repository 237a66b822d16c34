#include "kovra/core/stream.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <stdio_ext.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "kovra/core/keeperrno.h"

namespace kovra {

namespace {

int64_t RegularFileSize(int fd) {
    struct stat status;
    return fstat(fd, &status) == 0 && S_ISREG(status.st_mode) ? status.st_size : 0;
}

}  // namespace

StreamFile::~StreamFile() {
    Close();
}

bool StreamFile::Open(const char* path, int flags) {
    Close();
    m_fd = open(path, flags | O_CLOEXEC, 0777);
    return CheckDscr();
}

bool StreamFile::OpenForWriting(const char* path) {
    return Open(path, O_RDWR | O_CREAT);
}

bool StreamFile::OpenForWritingTrunc(const char* path) {
    return Open(path, O_RDWR | O_CREAT | O_TRUNC);
}

bool StreamFile::OpenForWritingAppend(const char* path) {
    return OpenForWriting(path) && SeekFromEnd(0);
}

bool StreamFile::OpenForReading(const char* path) {
    return Open(path, O_RDONLY);
}

bool StreamFile::OpenForReadingWriting(const char* path) {
    return Open(path, O_RDWR);
}

bool StreamFile::Close() {
    if (m_fd < 0) return true;
    // The descriptor is free again even if closing fails, and may soon be another file's.
    const int fd = m_fd;
    m_fd = -1;
    return close(fd) == 0 || Fail(Ret::SystError);
}

int StreamFile::Commit() {
    return fsync(m_fd);
}

bool StreamFile::CheckDscr() {
    return m_fd >= 0 || Fail(Ret::FileDescriptor);
}

bool StreamFile::WriteBuf(const void* data, uint32_t count) {
    const auto* rest = static_cast<const uint8_t*>(data);
    while (count > 0) {
        // A disk that runs full takes a part first; only the next call fails and tells why.
        const ssize_t written = write(m_fd, rest, count);
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return Fail(Ret::Write);
        rest += written;
        count -= static_cast<uint32_t>(written);
    }
    return true;
}

bool StreamFile::ReadBuf(void* data, uint32_t count) {
    const ssize_t got = read(m_fd, data, count);
    return got == static_cast<ssize_t>(count) || Fail(got < 0 ? Ret::Read : Ret::Eof);
}

int64_t StreamFile::Len() {
    return RegularFileSize(m_fd);
}

bool StreamFile::SeekFromSet(int64_t position) {
    // Some devices answer with another position instead of failing.
    return (position >= 0 && lseek(m_fd, position, SEEK_SET) == position) || Fail(Ret::Read);
}

bool StreamFile::SeekFromCur(int64_t offset) {
    return lseek(m_fd, offset, SEEK_CUR) >= 0 || Fail(Ret::Read);
}

bool StreamFile::SeekFromEnd(int64_t offset) {
    return lseek(m_fd, offset, SEEK_END) >= 0 || Fail(Ret::Read);
}

bool StreamFile::Rewind() {
    return SeekFromSet(0);
}

int64_t StreamFile::Tell() {
    return lseek(m_fd, 0, SEEK_CUR);
}

bool StreamFile::Truncate(int64_t length) {
    return ftruncate(m_fd, length) == 0;
}

StreamFileBuffered::~StreamFileBuffered() {
    Close();
}

bool StreamFileBuffered::Open(const char* path, const char* mode) {
    Close();
    m_file = std::fopen(path, mode);
    m_position = m_file ? ftello(m_file) : -1;
    m_ready = m_file ? Ready::Anything : Ready::Nothing;
    m_appends = *mode == 'a';
    m_lost = false;
    return CheckDscr();
}

bool StreamFileBuffered::OpenForWriting(const char* path) {
    return Open(path, "abe");
}

bool StreamFileBuffered::OpenForWritingTrunc(const char* path) {
    return Open(path, "wbe");
}

bool StreamFileBuffered::OpenForWritingAppend(const char* path) {
    return Open(path, "abe");
}

bool StreamFileBuffered::OpenForReading(const char* path) {
    return Open(path, "rbe");
}

bool StreamFileBuffered::OpenForReadingWriting(const char* path) {
    return Open(path, "r+be");
}

bool StreamFileBuffered::Close() {
    if (!m_file) return true;
    const bool closed = std::fclose(std::exchange(m_file, nullptr)) == 0;
    m_position = -1;
    m_ready = Ready::Nothing;
    // What an earlier flush could not write is gone, and closing does not tell of it.
    return (closed && !m_lost) || Fail(Ret::Write);
}

int StreamFileBuffered::Commit() {
    if (!m_file) return EOF;
    if (std::fflush(m_file) != 0) m_lost = true;
    return m_lost ? EOF : 0;
}

bool StreamFileBuffered::CutBack(int64_t length) {
    if (!m_file) return false;
    const KeepErrno keepErrno;
    __fpurge(m_file);  // drops the rest of the buffer, which closing would try to write again
    std::clearerr(m_file);
    m_ready = Ready::Nothing;
    m_position = length;
    m_lost = ftruncate(fileno(m_file), length) != 0;
    return !m_lost;
}

bool StreamFileBuffered::CheckDscr() {
    return m_file || Fail(Ret::FileDescriptor);
}

/// Between reading and writing, and after the end was met, the C library needs a seek; what is appended goes
/// to the end wherever we stood.
bool StreamFileBuffered::MakeReady(Ready use) {
    if (m_ready != Ready::Anything && !Seek(m_position, SEEK_SET)) return false;
    if (use == Ready::Writing && m_appends && !Seek(0, SEEK_END)) return false;
    m_ready = use;
    return true;
}

bool StreamFileBuffered::WriteBuf(const void* data, uint32_t count) {
    if (m_ready != Ready::Writing && !MakeReady(Ready::Writing)) return Fail(Ret::Write);
    const size_t written = fwrite_unlocked(data, 1, count, m_file);
    m_position += written;
    if (written == count) return true;
    m_ready = Ready::Nothing;
    m_lost = true;
    return Fail(Ret::Write);
}

bool StreamFileBuffered::ReadBuf(void* data, uint32_t count) {
    if (m_ready != Ready::Reading && !MakeReady(Ready::Reading)) return Fail(Ret::Read);
    const size_t got = fread_unlocked(data, 1, count, m_file);
    m_position += got;
    if (got == count) return true;
    m_ready = Ready::Nothing;
    const bool atEnd = std::feof(m_file);
    std::clearerr(m_file);
    return Fail(atEnd ? Ret::Eof : Ret::Read);
}

int64_t StreamFileBuffered::Len() {
    return m_file ? RegularFileSize(fileno(m_file)) : 0;
}

bool StreamFileBuffered::Seek(int64_t offset, int whence) {
    if (!CheckDscr()) return false;
    if (fseeko(m_file, offset, whence) != 0) {
        m_lost = m_lost || std::ferror(m_file);  // fseeko writes the buffer first
        return Fail(Ret::Read);
    }
    m_position = ftello(m_file);
    m_ready = Ready::Anything;
    return true;
}

bool StreamFileBuffered::SeekFromSet(int64_t position) {
    return (m_file && position == m_position) || Seek(position, SEEK_SET);
}

bool StreamFileBuffered::SeekFromCur(int64_t offset) {
    return SeekFromSet(m_position + offset);
}

bool StreamFileBuffered::SeekFromEnd(int64_t offset) {
    return Seek(offset, SEEK_END);
}

bool StreamFileBuffered::Rewind() {
    return SeekFromSet(0);
}

int64_t StreamFileBuffered::Tell() {
    return m_position;
}

bool StreamFileBuffered::Truncate(int64_t length) {
    if (!m_file) return false;
    m_ready = Ready::Nothing;
    return Commit() == 0 && ftruncate(fileno(m_file), length) == 0;
}

bool StreamMem::Open(void* buffer, uint32_t length) {
    Close();
    if (!buffer || length == 0) return Fail(Ret::FileDescriptor);
    m_buffer = static_cast<uint8_t*>(buffer);
    m_length = length;
    return true;
}

bool StreamMem::Close() {
    m_buffer = nullptr;
    m_length = 0;
    m_index = 0;
    return true;
}

bool StreamMem::SetIndex(int64_t index) {
    const bool inside = index >= 0 && index <= m_length;
    m_index = inside ? static_cast<uint32_t>(index) : m_length;
    return inside || Fail(Ret::Eof);
}

bool StreamMem::MemCopy(const void* source, void* destination, uint32_t count) {
    const uint32_t copied = std::min(count, m_length - m_index);
    std::copy_n(static_cast<const uint8_t*>(source), copied, static_cast<uint8_t*>(destination));
    m_index += copied;
    return copied == count || Fail(Ret::Eof);
}

bool StreamMem::WriteBuf(const void* data, uint32_t count) {
    return m_buffer ? MemCopy(data, m_buffer + m_index, count) : Fail(Ret::Write);
}

bool StreamMem::ReadBuf(void* data, uint32_t count) {
    // A buffer that isn't open gives Write, also when reading.
    return m_buffer ? MemCopy(m_buffer + m_index, data, count) : Fail(Ret::Write);
}

int64_t StreamMem::Len() {
    return m_length;
}

bool StreamMem::SeekFromSet(int64_t position) {
    return SetIndex(position);
}

bool StreamMem::SeekFromCur(int64_t offset) {
    return SetIndex(m_index + offset);
}

bool StreamMem::SeekFromEnd(int64_t offset) {
    return SetIndex(m_length + offset);
}

bool StreamMem::Rewind() {
    return SetIndex(0);
}

int64_t StreamMem::Tell() {
    return m_index;
}

bool StreamMem::Truncate(int64_t length) {
    if (m_index > length) m_index = static_cast<uint32_t>(std::max<int64_t>(length, 0));
    return true;
}

}  // namespace kovra
