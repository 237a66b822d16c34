#include "pc/instrument.h"

#include <cstdio>
#include <filesystem>
#include <unistd.h>

#include "base/lg.h"
#include "base/paths.h"
#include "instrument/hardware.h"

namespace pc {

static void TellNotRun(const std::string& command) {
    base::lg::text(base::lg::trace, "not run on a PC: %s", command.c_str());
}

Instrument::Instrument() : m_host(TellNotRun) {
    const std::filesystem::path root = base::paths::rootdir;
    events::pc::UseGpioFolder(root / "gpio");
    instrument::Hardware{
        .host = &m_host,
        .setClock = kovra::SetProgramClock,
        .openKeypad = [this] { return keypad.Open(); },
        .board = &board,
        .disk = {root / "disk"},
        .mounted = root / "mounted",
        .data = root / "mounted/rxb",
    }
        .Use();

    std::error_code failed;  // a failure shows when the disk is mounted
    std::filesystem::create_directory(root / "disk", failed);
}

void Instrument::Show() {
    cable.Watch();
    m_window.emplace(keypad, cable, board);
    if (m_window->Open()) return;
    std::fputs("There is no display to open the window on.\n", stderr);
    _exit(1);  // threads run already, so nothing is taken down
}

}  // namespace pc
