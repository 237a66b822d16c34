#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

/// Watches a folder while the program saves in it, and tells what a FAT disk would have of it after a power
/// cut at each moment and a check. What was not synchronised is gone, the new name of a renamed file too. Or
/// it is there, if the kernel happened to write it; or only the names are, or only a part of the content; or
/// a file has its length but zeros for the content, or from some place on what a used disk held there before;
/// or a renamed one its name but no content.
class FatDisk {
public:
    using Files = std::map<std::string, std::optional<std::string>>;  // by path in the folder; null: a folder

    explicit FatDisk(const std::string& root);

    /// All that a power cut may leave, from the beginning of a save to its end.
    std::set<Files> DuringSave(const std::function<void()>& save);

    /// The same for the time after it.
    std::set<Files> Now() const;

    static void Put(const Files& files, const std::string& folder);

    // For the system calls that are caught.

    static FatDisk* watching;
    void Moment();                               // before and after each call that changes the disk
    void Synchronised(const std::string& path);  // one file, or one folder with the names in it

private:
    struct Node {
        uint64_t inode = 0;
        std::optional<std::string> content;
    };
    using Tree = std::map<std::string, Node>;

    Tree Look() const;
    void KeepNames(Tree& disk, const std::string& folder, bool withPlaces) const;
    static Files FilesOf(const Tree& tree);

    std::string m_root;
    Tree m_seen;  // what the running program sees
    Tree m_disk;  // what is safe
    std::map<uint64_t, std::pair<std::string, std::string>>
        m_safe;  // path and content of each file, by inode
    std::set<Files> m_found;
};
