#pragma once

#include <cstdint>
#include <dirent.h>
#include <memory>
#include <string>
#include <sys/stat.h>

#include "kovra/core/error.h"

// Files and directory trees. Operations with an Error* answer false when they fail. The reason is in errno,
// and in the Error unless that is null. Long operations tell their progress to a listener, which may be null,
// and end early when it asks for that: with true, unless a directory that was to be deleted is not empty yet.
namespace kovra {

class ILongProcessListener;

inline constexpr const char* DIRECTORY_SEPARATOR = "/";

/// The entries of one directory, without "." and "..":
///
///     for (DirectoryIterator entry(dir); entry.Next();) Show(entry.ItemName());
class DirectoryIterator {
public:
    explicit DirectoryIterator(const std::string& dir);

    bool Next();
    bool IsError() const { return m_error; }  // the directory could not be opened, or not read to its end

    bool IsName(const std::string& name) const { return m_name == name; }
    const char* ItemName() const { return m_name.c_str(); }
    const char* ItemPath() const { return m_path.c_str(); }

    // A symbolic link is neither a directory nor a file here: walking a tree never leaves it.
    bool IsItemDirectory() const { return S_ISDIR(ItemMode()); }
    bool IsItemFile() const { return S_ISREG(ItemMode()); }
    bool IsItemLink() const { return S_ISLNK(ItemMode()); }

private:
    mode_t ItemMode() const;  // tells the entry's type, for S_ISDIR and the like

    struct Close {
        void operator()(DIR* handle) const { closedir(handle); }
    };

    std::string m_dir;
    std::unique_ptr<DIR, Close> m_handle;
    bool m_error;
    std::string m_name;
    std::string m_path;
    mode_t m_type = 0;  // the entry's type as the folder tells it; 0 where it doesn't
};

std::string MsgFromAndTo(const std::string& from, const std::string& to);

bool is_dot_path(const std::string& name);
bool is_dot_dot_path(const std::string& name);
void combine_path(std::string& out, const std::string& a, const std::string& b);  // out = a/b
void append_path(std::string& out, const std::string& a);                         // out += /a
void append_path(std::string& out, const std::string& a, const std::string& b);   // out += /a/b

/// The folder that a file or folder lies in: "a/" for "a/b" and "a/b/", "." for "b".
std::string FolderOf(const std::string& path);

bool exists_path(const std::string& path);
bool is_path_file(const std::string& path);
bool is_path_directory(const std::string& path);
bool IsPathLink(const std::string& path);

/// Whether a path is `dir` or lies in it. Neither need exist, but both must be absolute.
bool IsPathInside(const std::string& path, const std::string& dir);

bool is_dir_empty(const std::string& dir);    // true also when it is missing or cannot be opened
uint64_t file_size(const std::string& path);  // 0 for anything but a file

/// Finds the free bytes of the disk that a path lies on.
bool space(Error* error, const std::string& path, uint64_t& free);

/// Copies one file. `exclusive` refuses a target that exists; otherwise it is overwritten. A copy that breaks
/// off halfway or is cancelled leaves no target behind. EINVAL: both are the same file.
bool copy_file(Error* error, const std::string& from, const std::string& to, bool exclusive,
               ILongProcessListener* listener = nullptr);
bool move_file(Error* error, const std::string& from, const std::string& to);
bool delete_file(Error* error, const std::string& path);

/// Deletes what a failed operation left of a file; errno stays that of the failure. A device is not deleted.
void DiscardFile(const std::string& path);

/// Tells a listener, if there is one, that a file of this size is finished.
void TellDone(ILongProcessListener* listener, uint64_t size);

bool create_dir(Error* error, const std::string& dir);
bool create_dir_inoexist(Error* error, const std::string& dir);

/// Copies what lies in a directory, never over something that exists. `create` makes the target first.
/// EINVAL: the target lies in the directory.
bool copy_dir(Error* error, const std::string& from, const std::string& to, bool create,
              ILongProcessListener* listener = nullptr);

/// Deletes everything in a directory, but for an entry of the name `keep`.
bool clear_dir(Error* error, const std::string& dir, const std::string& keep,
               ILongProcessListener* listener = nullptr);
bool clear_dir(Error* error, const std::string& dir, ILongProcessListener* listener = nullptr);

/// Deletes a directory with everything in it; of a symbolic link only the link.
bool delete_dir(Error* error, const std::string& dir, ILongProcessListener* listener = nullptr);

/// Adds the sizes of all files below a directory to the total.
bool sum_dir_size(Error* error, const std::string& dir, int64_t& total);

}  // namespace kovra
