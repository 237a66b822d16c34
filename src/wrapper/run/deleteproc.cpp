#include "wrapper/run/deleteproc.h"

#include <utility>

#include "gui/threadbox.h"
#include "wrapper/texts/deleter.h"

namespace wrapper {

void deleteProc(const std::string& title, std::vector<std::string> paths) {
    Deleter deleter(title, std::move(paths));
    gui::Threadbox(deleter).DoModal();
}

void deleteProc(const std::string& title, const std::string& path) {
    deleteProc(title, std::vector{path});
}

}  // namespace wrapper
