#include "kovra/core/replacefile.h"

#include <cerrno>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/vfs.h>
#include <unistd.h>

#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/keeperrno.h"
#include "kovra/core/stream.h"

namespace kovra {

namespace {

/// On the flash disk's file system fsync doesn't wait for a file's size when the kernel has begun to write it
/// by itself; syncfs does.
bool SynchroniseFlash(int fd) {
    struct statfs disk;
    return fstatfs(fd, &disk) == 0 && (disk.f_type != MSDOS_SUPER_MAGIC || syncfs(fd) == 0);
}

bool SynchroniseOne(const std::string& path) {
    const int fd = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (fd < 0) return false;
    // Some file systems keep their folders safe by themselves, and answer EINVAL.
    const bool ok = (fsync(fd) == 0 || errno == EINVAL) && SynchroniseFlash(fd);
    const KeepErrno keepErrno;
    close(fd);
    return ok;
}

/// The code that a failed writer left in its stream, or Write.
Ret FailureOf(const Stream& out) {
    return out.Error() == Ret::NoError ? Ret::Write : out.Error();
}

Ret CopyOver(const std::string& source, const std::string& target, ILongProcessListener* listener) {
    const std::string temporary = target + _SFX_TMP;
    delete_file(nullptr, temporary);  // an interrupted replacement may have left half a file
    const Ret ret = CopyFile(source, temporary, listener);
    if (ret != Ret::NoError) return ret;
    if (Synchronise(temporary)) return TakePlace(temporary, target);
    DiscardFile(temporary);
    return Ret::Write;
}

/// False when the old content could not be given back.
bool RestoreBackup(const std::string& path) {
    const std::string backup = path + _SFX_BCK;
    if (!exists_path(backup)) return true;
    // The backup stays until its copy is safe, since the power may fail again. A full disk has no room for a
    // copy: there the backup itself gets the file's name.
    if (file_size(path) == 0 && CopyOver(backup, path, nullptr) != Ret::NoError)
        return MoveForGood(backup, path);
    delete_file(nullptr, backup);
    return true;
}

}  // namespace

bool Synchronise(const std::string& path) {
    // The file first. Its place on the disk is written with it; the folder alone would keep a renamed file's
    // new name without its content.
    return SynchroniseOne(path) && SynchroniseOne(FolderOf(path));
}

bool MoveForGood(const std::string& from, const std::string& to) {
    return move_file(nullptr, from, to) && Synchronise(to);
}

Ret KeepDeletion(const std::string& path, Ret deletion) {
    if (deletion != Ret::NoError) return deletion;
    // A failed save may have left a backup, which the next start would put in the place of the deleted file.
    const std::string backup = path + _SFX_BCK;
    const bool isGone = !is_path_file(backup) || delete_file(nullptr, backup);
    return isGone && SynchroniseOne(FolderOf(path)) ? Ret::NoError : Ret::Write;
}

Ret TakePlace(const std::string& temporary, const std::string& path) {
    // When the power fails behind the rename, the flash disk may have given up the old content already, and
    // not know yet where the new one lies. So a copy of the old content is kept until the disk does.
    const std::string backup = path + _SFX_BCK;
    const bool isSafe =
        file_size(path) == 0 || (copy_file(nullptr, path, backup, false) && Synchronise(backup));
    if (isSafe && MoveForGood(temporary, path)) {
        DiscardFile(backup);
        return Ret::NoError;
    }
    DiscardFile(temporary);
    return Ret::Write;
}

Ret WriteWholeFile(const std::string& path, const FileWriter& write) {
    StreamFileBuffered out;
    if (!out.OpenForWritingTrunc(path.c_str())) return out.Error();

    const bool written = write(out) && out.Error() == Ret::NoError;
    if (written && out.Close() && Synchronise(path)) return Ret::NoError;

    DiscardFile(path);
    return FailureOf(out);
}

Ret ReplaceFile(const std::string& path, const FileWriter& write) {
    const std::string temporary = path + _SFX_TMP;
    const Ret ret = WriteWholeFile(temporary, write);
    return ret == Ret::NoError ? TakePlace(temporary, path) : ret;
}

Ret ReplaceFile(const std::string& path, std::string_view text) {
    return ReplaceFile(path, [&](Stream& out) { return out.WriteBuf(text.data(), text.size()); });
}

Ret RewriteFile(const std::string& source, const std::string& target, ILongProcessListener* listener) {
    RestoreBackup(target);  // when this fails, the new content takes the file's place all the same
    return CopyOver(source, target, listener);
}

void PreOpenRewritenFile(const std::string& path) {
    const std::string temporary = path + _SFX_TMP;
    RestoreBackup(path);  // whoever opens the file learns when this failed
    if (exists_path(path))
        delete_file(nullptr, temporary);
    else if (exists_path(temporary))
        move_file(nullptr, temporary, path);
}

bool RestoreBackups(const std::string& folder) {
    bool ok = true;
    for (DirectoryIterator entry(folder); entry.Next();) {
        const std::string path = entry.ItemPath();
        const std::string replaced = path.substr(0, path.rfind('.'));
        if (entry.IsItemDirectory())
            ok = RestoreBackups(path) && ok;
        else if (path.ends_with(_SFX_BCK))
            ok = RestoreBackup(replaced) && ok;
        else if (path.ends_with(_SFX_TMP) && file_size(replaced) > 0)
            delete_file(nullptr, path);
    }
    return ok;
}

Ret AppendToFile(const std::string& path, const FileWriter& write) {
    const bool existed = exists_path(path);
    StreamFileBuffered out;
    if (!out.OpenForWritingAppend(path.c_str())) return out.Error();

    const int64_t length = out.Len();
    const bool written = write(out) && out.Error() == Ret::NoError;
    if (written && out.Close() && Synchronise(path)) return Ret::NoError;

    const Ret ret = FailureOf(out);
    const int number = errno;
    out.Close();  // before the file is cut, since closing may write more of the buffer
    if (!existed)
        DiscardFile(path);
    else if (truncate(path.c_str(), length) != 0)
        return ret;  // errno tells why the file could not be cut
    errno = number;
    return ret;
}

Ret AppendRecord(StreamFileBuffered& file, const FileWriter& write) {
    // A failure here is one of earlier writes, which are not cut back.
    if (file.Commit() != 0) return FailureOf(file);
    const int64_t length = file.Len();
    if (write(file) && file.Commit() == 0) return Ret::NoError;
    file.CutBack(length);
    return FailureOf(file);
}

}  // namespace kovra
