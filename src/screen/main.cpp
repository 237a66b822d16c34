#include "screen/main.h"

#include <fstream>
#include <utility>

#include "base/exception.h"
#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "device/device.h"
#include "graphic/bmp.h"
#include "graphic/canvas.h"
#include "gui/blockingbox.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "instrument/sensors.h"
#include "kovra/core/filesystem.h"
#include "posix/posix.h"
#include "storage/storage.h"
#include "text/strings.h"

namespace screen {

using base::lg::trace;
using instrument::Modules;
namespace color = graphic::color;

// --- Icons ---

void Main::OnBegin() {
    CreateClientCanvas();
    createIcons();
    OnRefresh();
    events::throwKeyboardMessages();  // whoever pressed the keys has not seen this menu yet
}

void Main::OnFocus() {
    gui::desktop::setfunc(text::Func.Info, text::Func.Menu, text::Common.PowerOff);
}

void Main::OnRefresh() {
    graphic::Painter painter(GetCanvas());
    painter.SetColor(color::bckgMain);
    painter.FillRectangle(0, 0, GetRegion().Width(), GetRegion().Height());
    for (int i = 0; i < int(m_icons.size()); i++) {
        m_icons[i].icon.m_caption = *m_icons[i].modul->title;  // the language may have changed
        m_icons[i].icon.Draw(painter, i == m_selection);
    }
}

void Main::createIcons(const Names& hidden) {
    constexpr int size = 3;  // rows and columns
    graphic::Splitter grid({0, 0, GetRegion().Width() - 1, GetRegion().Height() - 1});
    grid.Split(size, size, 0, 0);

    m_icons.clear();
    m_selection = 0;
    for (const Modul& modul : moduls) {
        if (hidden.count(modul.name)) continue;
        const auto picture = [&modul](const char* end) {
            const std::string name = std::string("icon_") + modul.name + end;
            return base::paths::getPicture(base::path::joinPath(base::paths::dirNameIcons, name));
        };
        graphic::Region cell;
        grid.GetRegion(m_icons.size() / size, m_icons.size() % size, cell);
        Entry& entry = m_icons.emplace_back(&modul);
        entry.icon.Create(picture("_active.png"), picture(".png"), cell, *modul.title, true);
    }
    m_columns = std::min<int>(size, m_icons.size());
}

void Main::Select(uint16_t key) {
    const int count = m_icons.size();
    if (count == 0) return;
    const int column = m_selection % m_columns;
    switch (key) {
        case gui::key::Left:
            m_selection = (m_selection + count - 1) % count;
            break;
        case gui::key::Right:
            m_selection = (m_selection + 1) % count;
            break;
        case gui::key::Down:
            m_selection += m_columns;
            if (m_selection >= count) m_selection = (column + 1) % m_columns;
            break;
        case gui::key::Up:
            m_selection -= m_columns;
            if (m_selection < 0) {
                const int previous = (column + m_columns - 1) % m_columns;
                m_selection = previous + (count - 1 - previous) / m_columns * m_columns;
            }
            break;
        default:
            return;
    }
    OnRefresh();
}

// --- Other screens ---

/// While another screen runs, the main menu is hidden and no PC gets the flash disk. The stroboscope can be
/// called from any screen, so this nests.
class Main::Away {
public:
    Away(Main& menu, Modules id)
        : m_menu(menu), m_wasAway(std::exchange(menu.m_isAway, true)), m_modul(instrument::GetModul()) {
        instrument::SetModul(id);
        m_menu.SetVisible(false);
    }
    ~Away() {
        m_menu.m_isAway = m_wasAway;
        instrument::SetModul(m_modul);
        m_menu.SetVisible(!m_wasAway);
    }

private:
    const storage::Locked m_disk;
    Main& m_menu;
    const bool m_wasAway;
    const Modules m_modul;
};

void Main::Run(Factory create, Modules id) {
    try {
        const Away away(*this, id);
        create()->DoModal();
    } catch (...) {
        // A screen that cannot be made is no worse than one that fails later: the main menu goes on.
        base::lg::text(base::lg::error, "a screen does not open: %s", base::CaughtText().c_str());
    }
    gui::desktop::refreshFlash();  // the sign for the disk no longer says that a PC has to wait
}

void Main::ProcessModul(Modules id) {
    if (id == instrument::GetModul()) return;
    for (const Modul& modul : moduls) {
        if (modul.id != id) continue;
        base::lg::text(trace, "Modul %s", modul.name);
        instrument::setupHw();
        Run(modul.create, id);
        base::lg::text(trace, "Modul %s", modul.name);
        OnRefresh();
    }
}

/// Opens a module as soon as the flash disk is there.
void Main::OpenModul(Modules id) {
    try {
        GetStorage();
    } catch (const storage::ExceptionStorage&) {
        return;  // the user has seen why
    }
    Imports();  // what the disk brings comes first
    if (!POWEROFF) ProcessModul(id);
}

// --- Events ---

void Main::ProcessKey(const events::Event& event) {
    if (gui::IsPressOrRepeat(event)) Select(event.code);
    if (!gui::IsPress(event)) return;
    switch (event.code) {
        case gui::key::Enter:
            if (!m_icons.empty()) OpenModul(m_icons[m_selection].modul->id);
            break;
        case gui::key::F1:
            Run(createInfo, instrument::GetModul());
            break;
        case gui::key::F2:
            Menu();
            break;
        case gui::key::F3:
            if (focused == this) PowerOff("REQUEST");
            break;
        default:
            Screen::ProcessEvent(event);
    }
}

bool Main::ProcessEvent(const events::Event& event) {
    switch (event.source) {
        case events::SOURCE_ERROR:
            PowerOff("POLL ERROR", "Poll error.");
            return true;
        case events::SOURCE_POLLFAILED:
            PowerOff("POLL FAILED", "Poll failed.");
            return true;
        case events::SOURCE_TIMER_MAIN:
            gui::desktop::refresh();
            return true;
        case events::SOURCE_KEYBOARD:
            ProcessKey(event);
            return true;
        case events::SOURCE_USB_PLUG:
            storage::SignalEvent();
            return true;
        case events::SOURCE_FLASH:
            flash();
            return true;
        case events::SOURCE_BATTERY:
            battery();
            return true;
        case events::SOURCE_SCREENSHOT:
            SaveScreenshot();
            return true;
        case events::SOURCE_POWEROFF_REQ:
            PowerOff("REQUEST");
            return true;
        case events::SOURCE_TIMER_POWEROFF:
            PowerOff("TIMEOUT");
            return true;
        case events::SOURCE_CALL_STROBO:
            if (!m_asksPowerOff) ProcessModul(Modules::Strobo);
            return true;
        default:
            return false;
    }
}

void Main::flash() {
    gui::desktop::refreshFlash();
    if (m_asksPowerOff) return;  // the user's answer brings this event again
    if (storage::GetState() == storage::STATE_PC && gui::Blockingbox().DoModal() == 0 && !POWEROFF)
        gui::ShowError("flash error!!!", {storage::GetFailure()});
    if (storage::GetState() == storage::STATE_READY) checkFlash();
    Imports();
}

/// Looks once after each start whether the disk is nearly full, and warns.
void Main::checkFlash() try {
    if (std::exchange(m_flashChecked, true)) return;
    base::lg::text(trace, "get volume info");
    posix::VolumeInfo info;
    if (!posix::getVolumeInfo(GetStorage().c_str(), info)) {
        base::lg::text(base::lg::error, "volume info error");
        return;
    }
    base::lg::text(trace, "volume info: %.1f%% used", info.usedPercent);
    if (info.usedPercent <= 80) return;
    text::formaterex used(64);
    used.Add("%s: %.1f %%", text::Info.UsedMemory.c_str(), info.usedPercent);
    gui::Warn(used.Finish());
} catch (const storage::ExceptionStorage&) {
    // The user has seen why. Outside this function the exception would end the main menu, and the program.
}

void Main::battery() {
    gui::desktop::refreshBattery();
    if (!gui::desktop::isbatteryempty()) return;
    POWEROFF = true;
    base::lg::text(trace, "POWER OFF - BATTERY EMPTY");
}

void Main::PowerOff(const char* cause, const std::string& error) {
    // The main menu gets events while the question is open, too: a broken keypad must not open one question
    // after the other.
    if (m_asksPowerOff || (error.empty() && !device::IsSleepEnabled())) return;
    const std::string& question = text::Common.PowerOffQuestion;
    gui::Messagebox box;
    box.Set(color::wrn, gui::Messagebox::YesNo, error.empty() ? question : error + " " + question);
    box.m_countdown = 20;  // s
    box.m_timeoutResult = 1;
    m_asksPowerOff = true;
    const bool agreed = box.DoModal() == 1;
    m_asksPowerOff = false;
    if (!agreed) return events::signalFlash();  // the disk may have changed hands meanwhile
    POWEROFF = true;
    base::lg::text(trace, "POWEROFF - %s", cause);
}

void Main::SaveScreenshot() try {
    const std::string folder = base::path::joinPath(GetStorage(), "screenshots");
    if (!prepareDirectory(folder)) return;
    const std::string path = base::path::indexedPath(base::path::joinPath(folder, "screenshot_"), ".bmp");
    graphic::Bmp picture;
    const bool isTaken = graphic::dump(graphic::canvas::getprimary(), picture);
    std::ofstream file(path, std::ios::binary);
    if (isTaken && graphic::save(file, picture) && file.flush()) return;
    InterfaceError(text::Messages.ErrSavingFile, kovra::Ret::Write);
    kovra::DiscardFile(path);
} catch (const storage::ExceptionStorage&) {
    // The user has seen what is wrong with the disk.
} catch (const std::exception& exception) {
    base::lg::text(base::lg::error, "No screenshot: %s", exception.what());
}

}  // namespace screen
