#include "pc/instrument.h"

#include <filesystem>

#include "base/lg.h"
#include "base/paths.h"
#include "events/keyboard.h"
#include "kovra/core/Kovra_Time.h"
#include "storage/storage.h"

namespace pc {

static void tellNotRun(const std::string& command) {
    base::lg::text(base::lg::trace, "not run on a PC: %s", command.c_str());
}

Instrument::Instrument() : m_host(tellNotRun) {
    const std::filesystem::path root = base::paths::rootdir;
    host::current = &m_host;
    device::bridge = &board;
    kovra::setSystemClock = kovra::setProgramClock;
    events::openKeypad = [this] { return keypad.Open(); };
    events::pc::useGpioFolder(root / "gpio");

    storage::paths = {root / "disk"};
    storage::pathmnt = root / "mounted";
    storage::pathdata = root / "mounted/rxb";
    std::error_code failed;  // shows when the disk is mounted
    std::filesystem::create_directory(root / "disk", failed);
    std::filesystem::remove(root / "mounted", failed);  // a run that was killed left it
}

void Instrument::Show() {
    cable.Watch();
    m_window.emplace(keypad, cable);
    if (!m_window->Open()) m_window.reset();
}

}  // namespace pc
