#include "host/host.h"

#include <cerrno>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace host {

namespace {

Host machine;

}  // namespace

Host* current = &machine;

int Host::Run(const std::vector<std::string>& argv, const std::string& appendTo) {
    std::vector<char*> arguments;
    for (const std::string& argument : argv)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t output;
    posix_spawn_file_actions_init(&output);
    if (!appendTo.empty()) {
        posix_spawn_file_actions_addopen(&output, STDOUT_FILENO, appendTo.c_str(),
                                         O_WRONLY | O_CREAT | O_APPEND, 0666);
        posix_spawn_file_actions_adddup2(&output, STDOUT_FILENO, STDERR_FILENO);
    }
    pid_t child = 0;
    const int failure = posix_spawnp(&child, arguments[0], &output, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&output);
    if (failure != 0) {
        errno = failure;
        return -1;
    }

    int status = 0;
    if (TEMP_FAILURE_RETRY(waitpid(child, &status, 0)) < 0) return -1;
    errno = 0;  // the search along PATH leaves an error there
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

int Host::Unmount(const std::string& dir) {
    return umount(dir.c_str());
}

bool Host::IsMounted(const std::string& dir) {
    // What is mounted is another device than the directory around it.
    struct stat inside;
    struct stat around;
    return stat(dir.c_str(), &inside) == 0 && stat((dir + "/..").c_str(), &around) == 0 &&
           inside.st_dev != around.st_dev;
}

}  // namespace host
