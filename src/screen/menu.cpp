#include "screen/menu.h"

#include <charconv>

#include "base/application.h"
#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "dialog/globals.h"
#include "dialog/sensors.h"
#include "dialog/sensortacho.h"
#include "dialog/settime.h"
#include "dialog/trigger.h"
#include "events/events.h"
#include "gui/editbox.h"
#include "gui/messagebox.h"
#include "gui/projectbox.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "kovra/core/filesystem.h"
#include "screen/flashtest.h"
#include "screen/screen.h"
#include "screen/unstored.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/run/runinthreadbox.h"
#include "wrapper/texts/texts.h"

namespace screen {

// --- The table ---

void MenuTable::Add(std::vector<MenuItem> items) {
    for (MenuItem& item : items) {
        if (item.offered) m_box.Add(item.words, item.id, item.enabled);
        m_items.push_back(std::move(item));
    }
}

bool MenuTable::Choose() {
    if (m_box.DoModal() != 1) return false;
    Run(m_box.GetSelId());
    return true;
}

void MenuTable::Run(int id) const {
    for (const MenuItem& item : m_items) {
        if (item.id == id) return item.run();
    }
}

std::string GetMenuHint(const std::string& item) {
    return text::Func.Menu + ": " + item;
}

namespace {

// --- Sensors ---

void EditAc(int channel) {
    dialog::SensorAc dialog(*instrument::GetAc(channel));
    if (dialog.DoModal() != 1) return;
    instrument::SetAc(channel, dialog.Get());
    TellIfUnstored();
}

void EditDc(int channel) {
    dialog::SensorDc dialog(*instrument::GetDc(channel));
    if (dialog.DoModal() != 1) return;
    instrument::SetDc(channel, dialog.Get());
    TellIfUnstored();
}

void EditAllAc() {
    base::EqFlags flags;
    instrument::GetAcEq(flags);
    dialog::SensorAc dialog(*instrument::GetAc(0));
    dialog.m_eqFlags = &flags;
    if (dialog.DoModal() != 1) return;
    instrument::SetAllAc(dialog.Get(), flags);
    TellIfUnstored();
}

void EditAllDc() {
    base::EqFlags flags;
    instrument::GetDcEq(flags);
    dialog::SensorDc dialog(*instrument::GetDc(0));
    dialog.m_eqFlags = &flags;
    if (dialog.DoModal() != 1) return;
    instrument::SetAllDc(dialog.Get(), flags);
    TellIfUnstored();
}

void EditTacho() {
    dialog::SensorTacho dialog(*instrument::GetTacho());
    if (dialog.DoModal() != 1) return;
    instrument::SetTacho(dialog.Get());
    TellIfUnstored();
}

void EditSettling() {
    text::formaterex caption(128);
    wrapper::caption2str(text::MenuSensors.SettlingProlongation, 0, text::Common.SecondShortcut, caption);
    const std::string name = caption.Finish();
    text::formaterex seconds(16);
    wrapper::settling2str(instrument::GetSettlingProlongation(), seconds);

    gui::Editbox box;
    box.Set(name, gui::Editbox::UnsignedInteger);
    box.SetTextAndSel(seconds.Finish());
    if (box.DoModal() != 1) return;
    uint32_t prolongation = 0;
    const std::string& typed = box.GetText();
    if (std::from_chars(typed.data(), typed.data() + typed.size(), prolongation).ec == std::errc()) {
        instrument::SetSettlingProlongation(prolongation);
        TellIfUnstored();
    } else {
        gui::ShowError(text::Common.Error, {name + ": " + text::ErrorTypes.InvalidValue});
    }
}

void EditSensors() {
    MenuTable sensors;
    for (int channel = 0; channel < instrument::GetAcCnt(); channel++)
        sensors.Add({{menu::SensorAc + channel, text::Written(wrapper::ac2str, channel),
                      [channel] { EditAc(channel); }}});
    sensors.Add({{menu::SensorAllAc, text::MenuSensors.AllAcSensors, EditAllAc}});
    for (int channel = 0; channel < instrument::GetDcCnt(); channel++)
        sensors.Add({{menu::SensorDc + channel, text::Written(wrapper::dc2str, channel),
                      [channel] { EditDc(channel); }}});
    sensors.Add({
        {menu::SensorAllDc, text::MenuSensors.AllDcSensors, EditAllDc},
        {menu::SensorTacho, text::MenuSensors.Tacho, EditTacho},
        {menu::SensorSettling, text::MenuSensors.SettlingProlongation, EditSettling},
    });
    while (sensors.Choose()) {
    }
    instrument::setupHw();
}

// --- The instrument ---

void EditTrigger() {
    dialog::Trigger dialog(*instrument::GetTrig());
    if (dialog.DoModal() != 1) return;
    instrument::SetTrig(dialog.Get());
    TellIfUnstored();
}

void EditGlobal() {
    dialog::Globals dialog(instrument::GetGlobal());
    if (dialog.DoModal() != 1) return;
    instrument::SetGlobal(dialog.Get(), false);
    gui::Window::RefreshAll();
    TellIfUnstored();
}

void SetClock() {
    dialog::SetTime dialog;
    dialog.Set();
    if (dialog.DoModal() == 1) dialog.Get();
}

// --- Files ---

/// Lets the user choose an archive. The program ends and installs it.
void ChooseUpdate() {
    std::string folder;
    try {
        folder = base::path::joinPath(storage::GetPath(), "updates");
    } catch (const storage::ExceptionStorage&) {
        base::lg::text(base::lg::error, "No update to choose: the flash disk is away");
        return;
    }
    gui::Projectbox box;
    for (kovra::DirectoryIterator entry(folder); entry.Next();)
        box.Add(entry.ItemName(), 0, false);
    box.SortByName();
    if (box.GetCount() == 0 || box.DoModal() != 1) return;
    base::application::updatepath = base::path::joinPath(folder, box.GetSelName());
    gui::Window::POWEROFF = true;
}

/// Copies the logs and, also when that fails, the settings: whoever looks into a fault needs what there is.
/// Answers why something is missing.
std::string CopyLogs(const std::string& target) {
    const auto why = [](bool done) { return done ? "" : wrapper::GetReason(kovra::Ret::Write); };
    kovra::delete_dir(nullptr, target);
    const std::string logs = why(kovra::copy_dir(nullptr, base::paths::logdir, target, true));
    const std::string settings =
        why(kovra::copy_file(nullptr, base::paths::cfgfile, base::path::joinPath(target, "rxb.cfg"), false));
    return logs.empty() ? settings : logs;
}

void SaveLogs() try {
    const std::string& title = text::Menu.ExportLogs;
    base::lg::text(base::lg::trace, "Exporting logs");
    const storage::Locked disk;
    const std::string target = base::path::joinPath(Screen::GetStorage(), "log");
    std::string failure;
    if (!wrapper::RunInThreadbox([&] { failure = CopyLogs(target); }, title)) return;
    if (!failure.empty()) gui::ShowError(title, {text::Messages.ErrSavingFile, failure, target});
} catch (const storage::ExceptionStorage&) {
    base::lg::text(base::lg::error, "Logs not exported");  // the user has seen why
}

}  // namespace

// --- The global items ---

void Screen::SetMenu(MenuTable& items) {
    const bool extended = UseMenuExtended();
    const bool screenshots = instrument::GetGlobal().screenshots;
    const auto testFlash = [] { TestFlash().DoModal(); };
    items.Add({
        // id, words, what it does, enabled, offered
        {menu::Trigger, text::Menu.Trigger, EditTrigger, true, UseMenuTrigger()},
        {menu::Sensors, text::Menu.Sensors, EditSensors, true, UseMenuSensors()},
        {menu::Global, text::Menu.Global, EditGlobal},
        {menu::DateTime, text::Menu.DateTime, SetClock, true, extended},
        {menu::Update, text::Menu.Update, ChooseUpdate, true, extended},
        {menu::ExportLogs, text::Menu.ExportLogs, SaveLogs, true, extended},
        {menu::Screenshot, text::Menu.Screenshot, events::signalScreenshot, true, screenshots},
        {menu::PowerOff, "", events::signalPowerOffReq, true, false},
        {menu::TestFlash, "", testFlash, true, false},
    });
}

bool Screen::Menu() {
    MenuTable items;
    SetMenu(items);
    return items.Choose();
}

void Screen::ProcessMenu(int id) {
    MenuTable items;
    SetMenu(items);
    items.Run(id);
}

}  // namespace screen
