#include "fatdisk.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

FatDisk* FatDisk::watching = nullptr;

FatDisk::FatDisk(const std::string& root) : m_root(fs::canonical(root)) {
    m_disk = m_seen = Look();
}

FatDisk::Tree FatDisk::Look() const {
    Tree tree;
    for (const auto& entry : fs::recursive_directory_iterator(m_root)) {
        struct stat status {};
        stat(entry.path().c_str(), &status);
        Node node{.inode = status.st_ino, .content = {}};
        if (entry.is_regular_file()) {
            std::ifstream file(entry.path());
            node.content = std::string(std::istreambuf_iterator<char>(file), {});
        }
        tree[entry.path().lexically_relative(m_root)] = node;
    }
    return tree;
}

/// Puts the names that the folder has now on the disk. A name leads to what was synchronised under it; with
/// `withPlaces` also under an older name, as the kernel has written by itself where the content lies.
/// Otherwise the file is empty, or its name still leads to the file that it replaces.
void FatDisk::KeepNames(Tree& disk, const std::string& folder, bool withPlaces) const {
    const auto isIn = [&](const std::string& path) { return fs::path(path).parent_path() == folder; };
    std::erase_if(disk,
                  [&](const auto& entry) { return isIn(entry.first) && !m_seen.contains(entry.first); });
    for (const auto& [path, node] : m_seen) {
        if (!isIn(path)) continue;
        const auto safe = m_safe.find(node.inode);
        if (!node.content)
            disk[path] = node;
        else if (safe != m_safe.end() && (withPlaces || safe->second.first == path))
            disk[path] = {node.inode, safe->second.second};
        else if (!disk.contains(path))
            disk[path] = {node.inode, ""};
    }
    // What lies in a folder whose own name is not there cannot be found.
    std::erase_if(disk, [&](const auto& entry) {
        const std::string parent = fs::path(entry.first).parent_path();
        return !parent.empty() && !disk.contains(parent);
    });
}

void FatDisk::Synchronised(const std::string& path) {
    if (path != m_root && !path.starts_with(m_root + "/")) return;
    m_seen = Look();
    const std::string name = path == m_root ? "" : path.substr(m_root.size() + 1);
    const auto found = m_seen.find(name);
    if (found == m_seen.end() || !found->second.content) return KeepNames(m_disk, name, false);
    m_safe[found->second.inode] = {name, *found->second.content};
    const auto kept = m_disk.find(name);
    if (kept != m_disk.end() && kept->second.inode == found->second.inode) kept->second = found->second;
}

FatDisk::Files FatDisk::FilesOf(const Tree& tree) {
    Files files;
    for (const auto& [path, node] : tree)
        files[path] = node.content;
    return files;
}

std::set<FatDisk::Files> FatDisk::Now() const {
    Tree names = m_disk;
    KeepNames(names, "", true);
    for (const auto& [path, node] : m_seen) {
        if (!node.content) KeepNames(names, path, true);
    }
    constexpr size_t parts = 8;
    Tree torn = m_seen, unwritten = m_seen, freed = m_seen;
    std::vector<Tree> used(parts, m_seen);
    for (const auto& [path, node] : m_seen) {
        if (!node.content) continue;
        const auto safe = m_safe.find(node.inode);
        const std::string old = safe == m_safe.end() ? "" : safe->second.second;
        if (safe == m_safe.end() || safe->second.first != path) freed[path].content = "";
        if (*node.content == old) continue;
        const size_t whole = node.content->starts_with(old) ? old.size() : 0;
        torn[path].content->resize(whole + (node.content->size() - whole) / 2);
        std::fill(unwritten[path].content->begin() + whole, unwritten[path].content->end(), 0);
        // The sector with the end of the safe content was written whole: old content begins behind it.
        for (size_t part = whole > 0; part < parts; ++part) {
            std::string& content = *used[part][path].content;
            std::fill(content.begin() + whole + (content.size() - whole) * part / parts, content.end(), 'x');
        }
    }
    std::set<Files> found = {FilesOf(m_disk), FilesOf(m_seen),    FilesOf(names),
                             FilesOf(torn),   FilesOf(unwritten), FilesOf(freed)};
    for (const Tree& tree : used)
        found.insert(FilesOf(tree));
    return found;
}

void FatDisk::Moment() {
    m_seen = Look();
    // The inode of a deleted file may soon be another file's.
    std::set<uint64_t> used;
    for (const auto& [path, node] : m_seen)
        used.insert(node.inode);
    std::erase_if(m_safe, [&](const auto& file) { return !used.contains(file.first); });
    m_found.merge(Now());
}

std::set<FatDisk::Files> FatDisk::DuringSave(const std::function<void()>& save) {
    m_found.clear();
    watching = this;
    Moment();
    save();
    Moment();
    watching = nullptr;
    return m_found;
}

void FatDisk::Put(const Files& files, const std::string& folder) {
    for (const auto& [path, content] : files) {
        if (content)
            std::ofstream(fs::path(folder) / path) << *content;
        else
            fs::create_directories(fs::path(folder) / path);
    }
}

// Calls of the C library that change a disk, caught on their way. What others change, such as mkdir and
// truncate, is seen at the next of these.

namespace {

template <class Function, class... Arguments>
int Catch(const char* name, Arguments... arguments) {
    static_assert(std::is_same_v<Function, int(Arguments...)>);
    if (FatDisk::watching) FatDisk::watching->Moment();
    const int ret = reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name))(arguments...);
    if (FatDisk::watching) FatDisk::watching->Moment();
    return ret;
}

}  // namespace

extern "C" int rename(const char* from, const char* to) noexcept {
    return Catch<int(const char*, const char*)>("rename", from, to);
}

extern "C" int unlink(const char* path) noexcept {
    return Catch<int(const char*)>("unlink", path);
}

/// Never waits for the real disk: the tests synchronise by the ten thousand, and cut no real power.
extern "C" int fsync(int fd) {
    if (!FatDisk::watching) return 0;
    FatDisk::watching->Moment();
    const fs::path self = "/proc/self/fd/" + std::to_string(fd);
    FatDisk::watching->Synchronised(fs::read_symlink(self));
    FatDisk::watching->Moment();
    return 0;
}
