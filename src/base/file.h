#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <string>
#include <utility>

namespace base {

/// A file that logs when it is opened, closed or deleted, and each failure. Operations answer false on
/// failure, and lastError then gives its errno. The destructor closes the file without logging, so call close
/// after writing.
class File {
public:
    explicit File(std::string path = "") : m_path(std::move(path)) {}
    ~File();
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    bool open(const char* mode);  // a mode of fopen; closes an open file first
    bool write(const void* data, size_t count);
    bool flush();                         // passes what was written on to the system, not yet to the disk
    bool read(void* data, size_t count);  // false when the file holds less
    bool truncate(int64_t length);        // works after a failed write, too
    bool close();
    bool unlink();  // true also when there is no such file

    int lastError() const { return m_error; }

private:
    bool Fail(const std::string& what);

    std::string m_path;
    std::FILE* m_file = nullptr;
    int m_error = 0;
};

}  // namespace base
