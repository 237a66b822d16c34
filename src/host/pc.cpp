#include "host/pc.h"

#include <filesystem>
#include <unistd.h>

namespace host {

int Pc::Run(const std::vector<std::string>& argv, const std::string& appendTo) {
    const std::string& program = argv.front();
    if (program == "dmesg") return Host::Run(argv, appendTo);
    if (program == "mount") {
        const std::string& disk = argv[argv.size() - 2];
        return symlink(disk.c_str(), argv.back().c_str()) == 0 ? 0 : 1;
    }

    std::string command;
    for (const std::string& argument : argv)
        command += (command.empty() ? "" : " ") + argument;
    m_tellNotRun(command);
    // There is nothing to eject, and the PC's clock stays as it is. All other commands count as failed.
    return program == "eject" || program == "hwclock" ? 0 : 1;
}

int Pc::Unmount(const std::string& dir) {
    return unlink(dir.c_str());
}

bool Pc::IsMounted(const std::string& dir) {
    std::error_code missing;
    return std::filesystem::is_symlink(dir, missing);
}

}  // namespace host
