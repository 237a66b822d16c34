#include "screen/update.h"

#include <cstdio>
#include <unistd.h>
#include <vector>

#include "base/application.h"
#include "base/lg.h"
#include "host/host.h"
#include "kovra/core/filesystem.h"
#include "storage/storage.h"

namespace screen {

namespace {

/// Runs a program and tells about it on the terminal, where the program writes, too.
bool run(const std::vector<std::string>& command) {
    for (const std::string& argument : command)
        std::printf("%s ", argument.c_str());
    std::puts("");
    std::fflush(stdout);
    const bool done = host::current->Run(command) == 0;
    std::puts(done ? "ok\n" : "error\n");
    return done;
}

bool Enter(const std::string& folder) {
    if (chdir(folder.c_str()) == 0) return true;
    std::perror("error chdir");
    return false;
}

void Install(const std::string& archive, const std::string& disk) {
    if (kovra::exists_path(updateFolder) && !run({"rm", "-rf", updateFolder})) return;
    if (!run({"mkdir", "-v", updateFolder})) return;
    bool done = Enter(updateFolder) && run({"tar", "-xvf", archive}) && run({"./script", archive, disk});
    done &= Enter("/");
    if (run({"rm", "-rfv", updateFolder}) && done) {
        run({"clear"});
        std::puts("update successful");
    }
}

}  // namespace

void update() try {
    storage::Lock();  // a PC must not take the disk with the archive
    const std::string& archive = base::application::updatepath;
    if (archive.empty()) return;
    base::lg::text(base::lg::trace, "update");
    std::printf("update %s\n\n", archive.c_str());
    Install(archive, storage::GetPath());
} catch (const storage::ExceptionStorage& exception) {
    base::lg::text(base::lg::error, "exception storage occured %s", exception.what());
} catch (const std::exception& exception) {
    base::lg::text(base::lg::error, "exception occured %s", exception.what());
} catch (...) {
    base::lg::text(base::lg::error, "unknown exception occured");
}

}  // namespace screen
