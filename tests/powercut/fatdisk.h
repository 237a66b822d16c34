#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

/// Watches a folder while the program saves in it, and tells what a FAT disk may hold when the power is cut
/// at some moment, after fsck.fat has repaired the disk. What was synchronised is there. Of the rest there is
/// - nothing, and a renamed file still has its old name;
/// - all, since the kernel happened to write it;
/// - only the names;
/// - a part of the new content;
/// - the length of a file, but zeros for the new content, or what a used disk held there before;
/// - the new name of a renamed file, but no content.
class FatDisk {
public:
    using Files = std::map<std::string, std::optional<std::string>>;  // content by path; null for a folder

    explicit FatDisk(const std::string& root);

    /// All that a power cut may leave, from the beginning of a save to its end.
    std::set<Files> DuringSave(const std::function<void()>& save);

    /// All that a power cut may leave now that the save is over.
    std::set<Files> Now() const;

    static void Put(const Files& files, const std::string& folder);

    // For the system calls that are caught.

    static FatDisk* watching;
    void Moment();                               // called before and after each rename, unlink and fsync
    void Synchronised(const std::string& path);  // the disk has this file now, or the names in this folder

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
    Tree m_disk;  // what a power cut leaves at least
    // For each inode, the path and the content that its file had when it was synchronised.
    std::map<uint64_t, std::pair<std::string, std::string>> m_safe;
    std::set<Files> m_found;
};
