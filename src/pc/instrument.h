#pragma once

#include <optional>

#include "device/simboard.h"
#include "events/pc.h"
#include "host/pc.h"
#include "pc/window.h"

namespace pc {

/// Everything that a PC has in the place of the instrument's hardware. GPIO lines and the flash disk are
/// folders beside the data folder.
class Instrument {
public:
    Instrument();

    /// Opens the window, or ends the process with code 1 where there is no display. To be called when the
    /// event loop is ready.
    void Show();

    events::pc::Keypad keypad;
    events::pc::Cable cable;
    device::SimBoard board;

private:
    host::Pc m_host;
    std::optional<Window> m_window;
};

}  // namespace pc
