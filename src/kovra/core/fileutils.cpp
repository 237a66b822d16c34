#include "kovra/core/fileutils.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <unistd.h>

#include "kovra/core/filesystem.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"

namespace kovra {

namespace {

constexpr int64_t SPACE_RESERVE = 100'000'000;           // bytes that stay free after a copy
constexpr uint64_t MAX_EXPORTABLE_SIZE = 3'999'999'999;  // the flash disk takes no files of 4 GiB
constexpr char WHITE_SPACE[] = " \t\n\v\f\r";

/// The code of an operation that can find something in its way.
Ret ResultOf(bool ok) {
    return ok ? Ret::NoError : LastError(Ret::Write);
}

Ret WriteUnless(bool ok) {
    return ok ? Ret::NoError : Ret::Write;
}

/// Whether a file of this name is a temporary one on the flash disk, which knows no capitals and drops full
/// stops at the end.
bool IsTemporaryOnFlash(const std::string& name) {
    std::string known = name.substr(0, name.find_last_not_of(" .") + 1);
    std::ranges::transform(known, known.begin(), [](unsigned char c) { return std::tolower(c); });
    return IsTemporaryName(known);
}

}  // namespace

std::string AppendPath(const std::string& a, const std::string& b) {
    return a.empty() ? b : a + DIR_SEP + b;
}

std::string AppendPath(const std::string& a, const std::string& b, const std::string& c) {
    return AppendPath(a, AppendPath(b, c));
}

std::string AppendPath(const std::string& a, const std::string& b, const std::string& c,
                       const std::string& d) {
    return AppendPath(a, AppendPath(b, c, d));
}

void AppendPath(const char* a, const char* b, std::string* out) {
    *out = AppendPath(a, b);
}

std::string GetDirectoryName(const std::string& path) {
    const size_t end = path.rfind(DIR_SEP);
    return end == std::string::npos ? "" : path.substr(0, end);
}

std::string GetNameWithSuffix(const std::string& name, const std::string& suffix) {
    return name.substr(0, name.find(suffix)) + suffix;
}

std::string GetCopyName(const std::string& name) {
    return GetNameWithSuffix(name, COPY);
}

std::string GetValidPath(const std::string& dir, const std::string& name) {
    for (int i = 1;; ++i) {
        const std::string path = AppendPath(dir, name + (i < 10 ? "0" : "") + std::to_string(i));
        if (!exists_path(path)) return path;
    }
}

std::string GetFlashAnalyser(const std::string& root) {
    return AppendPath(root, DIR_ANALYSER);
}

std::string GetFlashBalancer(const std::string& root) {
    return AppendPath(root, DIR_BALANCER);
}

std::string GetFlashRecorder(const std::string& root) {
    return AppendPath(root, DIR_RECORDER);
}

std::string GetFlashRoute(const std::string& root) {
    return AppendPath(root, DIR_ROUTE);
}

std::string GetFlashRunup(const std::string& root) {
    return AppendPath(root, DIR_RUNUP);
}

bool IsSpaceOnly(std::string_view text) {
    return text.find_first_not_of(WHITE_SPACE) == text.npos;
}

bool IsFirstNoSpaceChr(std::string_view text, char c) {
    const size_t first = text.find_first_not_of(WHITE_SPACE);
    return first != text.npos && text[first] == c;
}

bool IsValidDirectoryName(const std::string& name) {
    return !name.empty() && name.find_first_of(forbiddenCharsInDirectoryName) == name.npos;
}

bool IsValidFileName(const std::string& name) {
    return !name.empty() && !IsFirstNoSpaceChr(name, '.') &&
           name.find_first_of(forbiddenCharsInFileName) == name.npos && !IsTemporaryOnFlash(name);
}

bool IsTemporaryName(std::string_view name) {
    return name.ends_with(_SFX_TMP) || name.ends_with(_SFX_BCK);
}

bool ExistsPath(const std::string& path) {
    return exists_path(path);
}

bool IsPathFile(const std::string& path) {
    return is_path_file(path);
}

bool IsEmptyFile(const std::string& path) {
    return is_path_file(path) && file_size(path) == 0;
}

bool IsDirectoryEmpty(const char* dir) {
    return is_dir_empty(dir);
}

bool IsDirEmpty(const std::string& dir) {
    return is_dir_empty(dir);
}

uint64_t GetFileLen(const std::string& path) {
    return file_size(path);
}

bool IsEnoughSpace(int64_t size, const std::string& path) {
    uint64_t free = 0;
    return !space(nullptr, path, free) || static_cast<uint64_t>(size + SPACE_RESERVE) < free;
}

bool IsEnoughSpace(const std::string& source, const std::string& target) {
    int64_t size = 0;
    SumPathSize(size, source);
    return size == 0 || IsEnoughSpace(size, target);
}

bool SumDirSize(int64_t& total, const std::string& dir) {
    return sum_dir_size(nullptr, dir, total);
}

bool SumPathSize(int64_t& total, const std::string& path) {
    if (!is_path_file(path)) return exists_path(path) && SumDirSize(total, path);
    total += file_size(path);
    return true;
}

bool IsPathExportable(const std::string& path) {
    if (is_path_file(path)) return file_size(path) <= MAX_EXPORTABLE_SIZE;

    for (DirectoryIterator entry(path); entry.Next();) {
        if (!entry.IsItemLink() && !IsPathExportable(entry.ItemPath())) return false;
    }
    return true;
}

Ret LastError(Ret code) {
    return errno == EEXIST ? Ret::ItemExists : code;
}

Ret CreateEmptyDirectory(const std::string& dir) {
    // A file is only as safe as the folder that it lies in. create_dir sees to the order of the writes, but
    // on the flash disk only Synchronise waits for all of them.
    return ResultOf(create_dir(nullptr, dir) && Synchronise(dir));
}

bool CreateDirectoryIfNotExists(const std::string& dir) {
    return (exists_path(dir) && !is_path_file(dir)) || CreateEmptyDirectory(dir) == Ret::NoError;
}

Ret CreateDirectoryIfNotExistsEx(const std::string& dir) {
    return ResultOf(CreateDirectoryIfNotExists(dir));
}

Ret DelDir(const std::string& dir, ILongProcessListener* listener) {
    return ResultOf(delete_dir(nullptr, dir, listener));
}

Ret DelEmptyDir(const std::string& dir) {
    return WriteUnless(rmdir(dir.c_str()) == 0 || errno == ENOTEMPTY || errno == EEXIST);
}

Ret ClearDir(const std::string& dir, const std::string& keep, Error* error, ILongProcessListener* listener) {
    return ResultOf(clear_dir(error, dir, keep, listener));
}

Ret CopyDirContent(const std::string& source, const std::string& target, ILongProcessListener* listener,
                   Error* error) {
    return ResultOf(copy_dir(error, source, target, false, listener));
}

Ret PrepDir(const std::string& dir, Error* error) {
    const bool exists = exists_path(dir);
    Ret ret = exists ? Ret::NoError : CreateEmptyDirectory(dir);
    if (ret == Ret::NoError) ret = CreateFlagFile(dir, FLAG_ERROR);
    if (ret == Ret::NoError && exists) ret = ClearDir(dir, FLAG_ERROR, error);
    return ret;
}

Ret ValidateDir(const std::string& dir) {
    return DeleteFlagFile(dir, FLAG_ERROR);
}

Ret CopyFile(const std::string& source, const std::string& target, ILongProcessListener* listener,
             Error* error) {
    if (!copy_file(error, source, target, true, listener)) return LastError(Ret::Write);
    TellDone(listener, file_size(target));
    return Ret::NoError;
}

Ret CopyFileSafe(const std::string& source, const std::string& target, ILongProcessListener* listener,
                 Error* error) {
    return CopyFile(source, target, listener, error);
}

Ret DelFile(const std::string& path, ILongProcessListener* listener) {
    const uint64_t size = file_size(path);
    if (!delete_file(nullptr, path)) return Ret::Write;
    TellDone(listener, size);
    return Ret::NoError;
}

Ret DelPath(const std::string& path, ILongProcessListener* listener) {
    if (!exists_path(path)) return Ret::NoError;
    return KeepDeletion(path, is_path_file(path) ? DelFileSafe(path, listener) : DelDirSafe(path, listener));
}

Ret DelPathNoSafe(const std::string& path, ILongProcessListener* listener) {
    if (!exists_path(path)) return Ret::NoError;
    return is_path_file(path) ? DelFile(path, listener) : DelDir(path, listener);
}

Ret DelFileSafe(const std::string& path, ILongProcessListener* listener) {
    if (!exists_path(path)) return Ret::NoError;
    std::string marked = path;
    const Ret ret = CreateFlagExtension(path, marked, FLAG_ERROR_EXT);
    return ret == Ret::NoError ? DelFile(marked, listener) : ret;
}

Ret DelDirSafe(const std::string& dir, ILongProcessListener* listener) {
    if (!exists_path(dir)) return Ret::NoError;
    if (IsPathLink(dir)) return DelDir(dir, listener);
    // A full disk may have no room for the mark; deleting is what makes room.
    const Ret ret = CreateFlagFile(dir, FLAG_ERROR);
    if (ret != Ret::NoError && errno != ENOSPC) return ret;
    return ResultOf(clear_dir(nullptr, dir, FLAG_ERROR, listener) && delete_dir(nullptr, dir, listener));
}

Ret ValidateFile(const std::string& path) {
    const std::string marked = path + FLAG_ERROR_EXT;
    if (!exists_path(marked)) return Ret::NoError;
    // With a new file in its place, the old one is not wanted any more: its deletion is ended.
    return WriteUnless(exists_path(path) ? delete_file(nullptr, marked) : move_file(nullptr, marked, path));
}

Ret CreateFlagFile(const std::string& dir, const std::string& flag) {
    const std::string path = AppendPath(dir, flag);
    StreamFile file;
    if (!exists_path(path)) file.OpenForWritingTrunc(path.c_str());
    return file.Error();
}

bool CheckFlagFile(const std::string& dir, const std::string& flag) {
    return exists_path(AppendPath(dir, flag));
}

Ret DeleteFlagFile(const std::string& dir, const std::string& flag) {
    if (CheckFlagFile(dir, flag)) return WriteUnless(delete_file(nullptr, AppendPath(dir, flag)));
    return exists_path(dir) ? Ret::NoError : Ret::ValidityError;
}

Ret CreateFlagExtension(const std::string& path, std::string& out, const std::string& ext) {
    if (!exists_path(path) || path.ends_with(ext)) return Ret::NoError;
    out = path + ext;
    return WriteUnless((!exists_path(out) || delete_file(nullptr, out)) && move_file(nullptr, path, out));
}

Ret DeleteFlagExtension(const std::string& path, const std::string& ext) {
    if (!exists_path(path) || !path.ends_with(ext)) return Ret::NoError;
    return WriteUnless(move_file(nullptr, path, path.substr(0, path.size() - ext.size())));
}

bool CheckFlagExtension(const std::string& path, const std::string& ext) {
    return !exists_path(path) || path.ends_with(ext);
}

std::FILE* OpenTextFileForWritingTrunc(const std::string& path) {
    return std::fopen(path.c_str(), "we");
}

std::FILE* OpenTextFileForReading(const std::string& path) {
    return std::fopen(path.c_str(), "re");
}

int CloseTextFile(std::FILE* file) {
    return std::fclose(file);
}

Ret WriteTextFile(const std::string& path, const std::string& text) {
    if (!exists_path(path)) return Ret::InvalidPath;
    return WriteUnless(ReplaceFile(path, text) == Ret::NoError);
}

}  // namespace kovra
