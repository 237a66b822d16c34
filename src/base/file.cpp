#include "base/file.h"

#include <cerrno>
#include <cstring>
#include <stdio_ext.h>
#include <unistd.h>

#include "base/lg.h"
#include "kovra/core/filesystem.h"

namespace base {

File::~File() {
    if (m_file) std::fclose(m_file);
}

bool File::open(const char* mode) {
    close();
    lg::text(lg::trace, "File: %s opening (%s)", m_path.c_str(), mode);
    m_file = std::fopen(m_path.c_str(), (std::string(mode) + "e").c_str());
    if (!m_file) return Fail("open file");
    lg::text(lg::trace, "File: %s opened", m_path.c_str());
    return true;
}

bool File::write(const void* data, size_t count) {
    errno = m_file ? 0 : EBADF;
    if (m_file && std::fwrite(data, 1, count, m_file) == count) return true;
    return Fail("write " + std::to_string(count) + " bytes to file");
}

bool File::read(void* data, size_t count) {
    errno = m_file ? 0 : EBADF;  // stays 0 when the file ends too early
    if (m_file && std::fread(data, 1, count, m_file) == count) return true;
    return Fail("read " + std::to_string(count) + " bytes from file");
}

bool File::flush() {
    errno = EBADF;
    return (m_file && std::fflush(m_file) == 0) || Fail("flush file");
}

bool File::truncate(int64_t length) {
    errno = EBADF;
    if (m_file) {
        __fpurge(m_file);  // or the next flush would try the failed write again
        std::clearerr(m_file);
        if (ftruncate(fileno(m_file), length) == 0 && fseeko(m_file, length, SEEK_SET) == 0) return true;
    }
    return Fail("truncate file");
}

bool File::close() {
    if (!m_file) return true;
    lg::text(lg::trace, "File: %s closing", m_path.c_str());
    if (std::fclose(std::exchange(m_file, nullptr)) != 0) return Fail("close file");
    lg::text(lg::trace, "File: %s closed", m_path.c_str());
    return true;
}

bool File::unlink() {
    lg::text(lg::trace, "File: %s unlinking", m_path.c_str());
    if (!kovra::exists_path(m_path)) {
        lg::text(lg::trace, "File: %s not exists", m_path.c_str());
        return true;
    }
    if (::unlink(m_path.c_str()) != 0) return Fail("unlink file");
    lg::text(lg::trace, "File: %s unlinked", m_path.c_str());
    return true;
}

bool File::Fail(const std::string& what) {
    m_error = errno;
    lg::text(lg::error, "File: error %s %s - errno %d (%s)", what.c_str(), m_path.c_str(), m_error,
             std::strerror(m_error));
    return false;
}

}  // namespace base
