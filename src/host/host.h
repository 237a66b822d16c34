#pragma once

#include <string>
#include <vector>

/// The machine underneath: what the program asks of it beyond files. Another object in `current` stands in
/// for it on a PC and in tests.
namespace host {

class Host {
public:
    virtual ~Host() = default;

    /// Runs a program, found along PATH and without a shell, and waits for its end. Answers its exit status;
    /// -1 when it could not be started (errno says why) or did not end by itself. errno is 0 for a program
    /// that has run. What it prints is appended to the file `appendTo`, when one is named.
    virtual int Run(const std::vector<std::string>& argv, const std::string& appendTo = "");

    virtual int Unmount(const std::string& dir);  // 0, or -1 and errno

    virtual bool IsMounted(const std::string& dir);
};

extern Host* current;

}  // namespace host
