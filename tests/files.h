#pragma once

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

/// A folder for one test, gone with it. A file is named by its path below the folder, or by a whole path.
class TempFolder {
public:
    TempFolder() {
        std::string name = std::filesystem::temp_directory_path() / "kovra-XXXXXX";
        m_path = mkdtemp(name.data());
    }
    ~TempFolder() { std::filesystem::remove_all(m_path); }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    std::string Path(const std::string& name = "") const { return m_path / name; }

    void Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories((m_path / name).parent_path());
        std::ofstream(m_path / name) << text;
    }

    /// The content of a file; "-" for a missing one.
    std::string Read(const std::string& name) const {
        std::ifstream file(m_path / name);
        return file ? std::string(std::istreambuf_iterator<char>(file), {}) : "-";
    }

    /// Everything below the folder, in order, for one look at a whole tree: "a a/b c".
    std::string List() const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(m_path))
            names.insert(entry.path().lexically_relative(m_path));
        std::string text;
        for (const std::string& name : names)
            text += (text.empty() ? "" : " ") + name;
        return text;
    }

private:
    std::filesystem::path m_path;
};

/// Runs `test` in a process of its own where no file grows beyond `size`, as on a disk that runs full (errno
/// is EFBIG). Returns what `test` returns, at most 255.
template <class Test>
int WithFullDisk(rlim_t size, Test test) {
    const pid_t child = fork();
    if (child == 0) {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{size, size};
        setrlimit(RLIMIT_FSIZE, &limit);
        _exit(static_cast<int>(test()));
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
