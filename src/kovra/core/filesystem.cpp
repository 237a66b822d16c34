#include "kovra/core/filesystem.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <source_location>
#include <sys/statvfs.h>
#include <unistd.h>
#include <utility>

#include "kovra/core/keeperrno.h"
#include "kovra/core/longprocesslistener.h"

namespace kovra {

namespace {

constexpr mode_t ALL_RIGHTS = 0777;  // the umask takes away what is not wanted

class Descriptor {
public:
    Descriptor(const std::string& path, int flags)
        : m_fd(open(path.c_str(), flags | O_CLOEXEC, ALL_RIGHTS)) {}
    ~Descriptor() {
        const KeepErrno keepErrno;
        Close();
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    bool IsOpen() const { return m_fd >= 0; }
    bool Close() { return !IsOpen() || close(std::exchange(m_fd, -1)) == 0; }

    // Some file systems keep their folders safe by themselves, and answer EINVAL.
    bool Synchronise() { return IsOpen() && (fsync(m_fd) == 0 || errno == EINVAL); }

    ssize_t Read(void* data, size_t size) { return TEMP_FAILURE_RETRY(read(m_fd, data, size)); }

    bool Write(const char* data, size_t size) {
        while (size > 0) {
            const ssize_t written = TEMP_FAILURE_RETRY(write(m_fd, data, size));
            if (written < 0) return false;
            data += written;
            size -= written;
        }
        return true;
    }

private:
    int m_fd;
};

/// Fills the error, if there is one, and answers false, for `return Fail(...);`.
bool Fail(Error* error, const char* function, const std::string& path,
          const std::source_location& place = std::source_location::current()) {
    if (error) *error = {errno, function, place.line(), "filesystem", path};
    return false;
}

/// The kind and rights of what a path leads to; 0 when there is nothing.
mode_t ModeOf(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? status.st_mode : 0;
}

/// The kind and rights of the path itself, which may be a symbolic link.
mode_t OwnModeOf(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0 ? status.st_mode : 0;
}

bool IsCancelled(const ILongProcessListener* listener) {
    return listener && listener->m_abort;
}

/// Copies until the end, a failure or a cancellation; true for the end only.
bool CopyBytes(Descriptor& from, Descriptor& to, ILongProcessListener* listener) {
    char buffer[8192];
    while (true) {
        const ssize_t size = from.Read(buffer, sizeof buffer);
        if (size <= 0) return size == 0;
        if (!to.Write(buffer, size)) return false;
        if (!listener) continue;

        listener->m_currentFile += size;
        listener->DoneChanged();
        if (listener->m_abort) return false;
    }
}

}  // namespace

DirectoryIterator::DirectoryIterator(const std::string& dir)
    : m_dir(dir), m_handle(opendir(dir.c_str())), m_error(!m_handle) {}

bool DirectoryIterator::Next() {
    while (!m_error) {
        errno = 0;
        const dirent* const entry = readdir(m_handle.get());
        if (!entry) {
            m_error = errno != 0;
            return false;
        }
        if (is_dot_path(entry->d_name) || is_dot_dot_path(entry->d_name)) continue;
        m_name = entry->d_name;
        combine_path(m_path, m_dir, m_name);
        m_type = DTTOIF(entry->d_type);
        return true;
    }
    return false;
}

mode_t DirectoryIterator::ItemMode() const {
    // To look up each of many files by its name takes the flash disk seconds.
    return m_type ? m_type : OwnModeOf(m_path);
}

std::string MsgFromAndTo(const std::string& from, const std::string& to) {
    return from + " -> " + to;
}

bool is_dot_path(const std::string& name) {
    return name == ".";
}

bool is_dot_dot_path(const std::string& name) {
    return name == "..";
}

void combine_path(std::string& out, const std::string& a, const std::string& b) {
    out = a + DIRECTORY_SEPARATOR + b;
}

void append_path(std::string& out, const std::string& a) {
    out += DIRECTORY_SEPARATOR + a;
}

void append_path(std::string& out, const std::string& a, const std::string& b) {
    out += DIRECTORY_SEPARATOR + a + DIRECTORY_SEPARATOR + b;
}

std::string FolderOf(const std::string& path) {
    const size_t end = path.find_last_of('/', path.find_last_not_of('/'));
    return end == std::string::npos ? "." : path.substr(0, end + 1);
}

bool exists_path(const std::string& path) {
    return ModeOf(path) != 0;
}

bool is_path_file(const std::string& path) {
    return S_ISREG(ModeOf(path));
}

bool is_path_directory(const std::string& path) {
    return S_ISDIR(ModeOf(path));
}

bool IsPathLink(const std::string& path) {
    return S_ISLNK(OwnModeOf(path));
}

bool IsPathInside(const std::string& path, const std::string& dir) {
    // What can't be resolved, say links in a circle, becomes an empty path. An empty `dir` holds everything.
    std::error_code error;
    const std::filesystem::path inner = std::filesystem::weakly_canonical(path, error);
    const std::filesystem::path outer = std::filesystem::weakly_canonical(dir, error);
    return std::ranges::mismatch(outer, inner).in1 == outer.end();
}

bool is_dir_empty(const std::string& dir) {
    return !DirectoryIterator(dir).Next();
}

uint64_t file_size(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode) ? status.st_size : 0;
}

bool space(Error* error, const std::string& path, uint64_t& free) {
    struct statvfs status;
    if (statvfs(path.c_str(), &status) != 0) return Fail(error, "space", path);
    free = uint64_t{status.f_bavail} * status.f_frsize;
    return true;
}

void TellDone(ILongProcessListener* listener, uint64_t size) {
    if (!listener) return;
    listener->m_currentFile = 0;
    listener->m_done += size;
    listener->DoneChanged();
}

bool copy_file(Error* error, const std::string& from, const std::string& to, bool exclusive,
               ILongProcessListener* listener) {
    if (listener) listener->m_currentFile = 0;

    Descriptor source(from, O_RDONLY);
    if (!source.IsOpen()) return Fail(error, "copy_file", MsgFromAndTo(from, to));
    std::error_code missing;
    if (std::filesystem::equivalent(from, to, missing)) {  // opening the target would empty the source
        errno = exclusive ? EEXIST : EINVAL;
        return Fail(error, "copy_file", MsgFromAndTo(from, to));
    }
    Descriptor target(to, O_WRONLY | O_CREAT | O_TRUNC | (exclusive ? O_EXCL : 0));
    if (!target.IsOpen()) return Fail(error, "copy_file", MsgFromAndTo(from, to));

    if (CopyBytes(source, target, listener) && target.Close()) return true;

    DiscardFile(to);
    return IsCancelled(listener) || Fail(error, "copy_file", MsgFromAndTo(from, to));
}

bool move_file(Error* error, const std::string& from, const std::string& to) {
    return rename(from.c_str(), to.c_str()) == 0 || Fail(error, "move_file", MsgFromAndTo(from, to));
}

bool delete_file(Error* error, const std::string& path) {
    return unlink(path.c_str()) == 0 || Fail(error, "delete_file", path);
}

void DiscardFile(const std::string& path) {
    const KeepErrno keepErrno;
    if (is_path_file(path)) delete_file(nullptr, path);
}

bool create_dir(Error* error, const std::string& dir) {
    // On the flash disk's file system a new folder's name must reach the disk after its place and its
    // content. Else a power cut can leave a folder that can't be read, and the kernel stops all writing to a
    // disk where it finds such a folder. These calls write first what others changed in the parent, then the
    // place, then the content and the name, in this order.
    Descriptor parent(FolderOf(dir), O_RDONLY);
    const bool done = parent.Synchronise() && mkdir(dir.c_str(), ALL_RIGHTS) == 0 &&
                      Descriptor(dir, O_RDONLY).Synchronise() && parent.Synchronise();
    return done || Fail(error, "create_dir", dir);
}

bool create_dir_inoexist(Error* error, const std::string& dir) {
    if (!exists_path(dir)) return create_dir(error, dir);
    if (is_path_directory(dir)) return true;
    errno = EEXIST;
    return Fail(error, "create_dir_inoexist", dir);
}

namespace {

bool CopyTree(Error* error, const std::string& from, const std::string& to, bool create,
              ILongProcessListener* listener) {
    if (create && !create_dir(error, to)) return false;

    DirectoryIterator entry(from);
    std::string target;
    while (entry.Next()) {
        if (IsCancelled(listener)) return true;
        combine_path(target, to, entry.ItemName());
        if (entry.IsItemDirectory()) {
            if (!CopyTree(error, entry.ItemPath(), target, true, listener)) return false;
        } else if (entry.IsItemFile()) {
            if (!copy_file(error, entry.ItemPath(), target, true, listener)) return false;
            TellDone(listener, file_size(target));
        }
    }
    return !entry.IsError() || Fail(error, "copy_dir", MsgFromAndTo(from, to));
}

}  // namespace

bool copy_dir(Error* error, const std::string& from, const std::string& to, bool create,
              ILongProcessListener* listener) {
    if (!IsPathInside(to, from)) return CopyTree(error, from, to, create, listener);
    errno = EINVAL;
    return Fail(error, "copy_dir", MsgFromAndTo(from, to));
}

bool clear_dir(Error* error, const std::string& dir, const std::string& keep,
               ILongProcessListener* listener) {
    DirectoryIterator entry(dir);
    while (entry.Next()) {
        if (IsCancelled(listener)) return true;
        if (entry.IsName(keep)) continue;
        if (entry.IsItemDirectory()) {
            if (!delete_dir(error, entry.ItemPath(), listener)) return false;
        } else if (entry.IsItemFile() || entry.IsItemLink()) {
            const uint64_t size = entry.IsItemFile() ? file_size(entry.ItemPath()) : 0;
            if (!delete_file(error, entry.ItemPath())) return false;
            TellDone(listener, size);
        }
    }
    return !entry.IsError() || Fail(error, "clear_dir", dir);
}

bool clear_dir(Error* error, const std::string& dir, ILongProcessListener* listener) {
    return clear_dir(error, dir, "", listener);
}

bool delete_dir(Error* error, const std::string& dir, ILongProcessListener* listener) {
    if (IsPathLink(dir)) return delete_file(error, dir);
    if (!clear_dir(error, dir, listener)) return false;
    return rmdir(dir.c_str()) == 0 || Fail(error, "delete_dir", dir);
}

bool sum_dir_size(Error* error, const std::string& dir, int64_t& total) {
    DirectoryIterator entry(dir);
    while (entry.Next()) {
        if (entry.IsItemDirectory()) {
            if (!sum_dir_size(error, entry.ItemPath(), total)) return false;
        } else if (entry.IsItemFile()) {
            total += file_size(entry.ItemPath());
        }
    }
    return !entry.IsError() || Fail(error, "sum_dir_size", dir);
}

}  // namespace kovra
