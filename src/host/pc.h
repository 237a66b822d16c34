#pragma once

#include <functional>
#include <utility>

#include "host/host.h"

namespace host {

/// The instrument's machine on a PC. The flash disk is a plain folder, which is mounted as a symbolic link.
/// Of all other commands only dmesg is run, the rest is just reported.
class Pc : public Host {
public:
    using Tell = std::function<void(const std::string& command)>;

    explicit Pc(Tell tellNotRun) : m_tellNotRun(std::move(tellNotRun)) {}

    int Run(const std::vector<std::string>& argv, const std::string& appendTo = "") override;
    int Unmount(const std::string& dir) override;
    bool IsMounted(const std::string& dir) override;

private:
    Tell m_tellNotRun;
};

}  // namespace host
