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

/// The flash disk's file system needs more than fsync: a size that the kernel had begun to write by itself is
/// not waited for.
bool SynchroniseFlash(int fd) {
    struct statfs disk;
    return fstatfs(fd, &disk) == 0 && (disk.f_type != MSDOS_SUPER_MAGIC || syncfs(fd) == 0);
}

bool SynchroniseOne(const std::string& path) {
    const int fd = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (fd < 0) return false;
    // Some file systems keep their folders by themselves, and know no such call for them.
    const bool ok = (fsync(fd) == 0 || errno == EINVAL) && SynchroniseFlash(fd);
    const KeepErrno keepErrno;
    close(fd);
    return ok;
}

/// Why a writer's file is not what it should be.
Ret FailureOf(const Stream& out) {
    return out.Error() == Ret::NoError ? Ret::Write : out.Error();
}

Ret CopyOver(const std::string& source, const std::string& target, ILongProcessListener* listener) {
    const std::string temporary = target + _SFX_TMP;
    delete_file(nullptr, temporary);  // of an interrupted replacement, and maybe only half of the content
    const Ret ret = CopyFile(source, temporary, listener);
    if (ret != Ret::NoError) return ret;
    if (Synchronise(temporary)) return TakePlace(temporary, target);
    DiscardFile(temporary);
    return Ret::Write;
}

void RestoreBackup(const std::string& path) {
    const std::string backup = path + _SFX_BCK;
    if (!exists_path(backup)) return;
    // Copied, since the power may fail again. On a full disk there is no room but for another name.
    if (file_size(path) > 0 || CopyOver(backup, path, nullptr) == Ret::NoError)
        delete_file(nullptr, backup);
    else
        MoveForGood(backup, path);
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
    // Of a save that failed. The next start would put it in the place of the deleted file.
    const std::string backup = path + _SFX_BCK;
    const bool isGone = !is_path_file(backup) || delete_file(nullptr, backup);
    return isGone && SynchroniseOne(FolderOf(path)) ? Ret::NoError : Ret::Write;
}

Ret TakePlace(const std::string& temporary, const std::string& path) {
    // When the power fails behind the rename, the flash disk may have given up the old content already, and
    // not know yet where the new one lies. Until it does, a copy of the old content is safe.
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
    RestoreBackup(target);
    return CopyOver(source, target, listener);
}

void PreOpenRewritenFile(const std::string& path) {
    const std::string temporary = path + _SFX_TMP;
    RestoreBackup(path);
    if (exists_path(path))
        delete_file(nullptr, temporary);
    else if (exists_path(temporary))
        move_file(nullptr, temporary, path);
}

void RestoreBackups(const std::string& folder) {
    for (DirectoryIterator entry(folder); entry.Next();) {
        const std::string path = entry.ItemPath();
        const std::string replaced = path.substr(0, path.rfind('.'));
        if (entry.IsItemDirectory())
            RestoreBackups(path);
        else if (path.ends_with(_SFX_BCK))
            RestoreBackup(replaced);
        else if (path.ends_with(_SFX_TMP) && file_size(replaced) > 0)
            delete_file(nullptr, path);
    }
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
    out.Close();  // which may add another part of the buffer
    if (!existed)
        DiscardFile(path);
    else if (truncate(path.c_str(), length) != 0)
        return ret;  // errno tells why the rest stays
    errno = number;
    return ret;
}

Ret AppendRecord(StreamFileBuffered& file, const FileWriter& write) {
    if (file.Commit() != 0) return FailureOf(file);  // of what was written before
    const int64_t length = file.Len();
    if (write(file) && file.Commit() == 0) return Ret::NoError;
    file.CutBack(length);
    return FailureOf(file);
}

}  // namespace kovra
