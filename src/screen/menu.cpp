#include "screen/menu.h"

#include <charconv>
#include <functional>

#include "base/application.h"
#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "dialog/globals.h"
#include "dialog/settime.h"
#include "events/events.h"
#include "gui/editbox.h"
#include "gui/projectbox.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "kovra/core/Kovra_Filesystem.h"
#include "screen/flashtest.h"
#include "screen/screen.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/texts/texts.h"

namespace screen {

namespace {

// --- Sensors ---

struct SensorItem {
    std::string caption;
    std::function<void()> edit;  // null until its dialog is built
};

void EditSettling() {
    text::formaterex caption(64);
    wrapper::caption2str(text::MenuSensors.SettlingProlongation, 0, text::Common.SecondShortcut, caption);
    text::formaterex seconds(16);
    wrapper::settling2str(instrument::GetSettlingProlongation(), seconds);

    gui::Editbox box;
    box.Set(caption.Finish(), gui::Editbox::UnsignedInteger);
    box.SetTextAndSel(seconds.Finish());
    if (box.DoModal() != 1) return;
    uint32_t prolongation = 0;
    const std::string& typed = box.GetText();
    if (std::from_chars(typed.data(), typed.data() + typed.size(), prolongation).ec == std::errc())
        instrument::SetSettlingProlongation(prolongation);
}

std::string ChannelName(bool (*channel2str)(uint32_t, text::formater&), int channel) {
    text::formaterex name(32);
    channel2str(channel, name);
    return name.Finish();
}

std::vector<SensorItem> GetSensorItems() {
    std::vector<SensorItem> items;
    for (int channel = 0; channel < instrument::GetAcCnt(); channel++)
        items.push_back({ChannelName(wrapper::ac2str, channel), nullptr});
    items.push_back({text::MenuSensors.AllAcSensors, nullptr});
    for (int channel = 0; channel < instrument::GetDcCnt(); channel++)
        items.push_back({ChannelName(wrapper::dc2str, channel), nullptr});
    items.push_back({text::MenuSensors.AllDcSensors, nullptr});
    items.push_back({text::MenuSensors.Tacho, nullptr});
    items.push_back({text::MenuSensors.SettlingProlongation, EditSettling});
    return items;
}

void EditSensors(Screen&) {
    const std::vector<SensorItem> items = GetSensorItems();
    gui::Menubox box;
    for (const SensorItem& item : items)
        box.Add(item.caption, 0, item.edit != nullptr);
    while (box.DoModal() == 1)
        items[box.GetSel()].edit();
    instrument::setupHw();
}

// --- The instrument ---

void EditGlobal(Screen&) {
    dialog::Globals dialog(instrument::GetGlobal());
    if (dialog.DoModal() != 1) return;
    instrument::SetGlobal(dialog.Get(), false);
    gui::Window::RefreshAll();
}

void SetClock(Screen&) {
    dialog::SetTime dialog;
    dialog.Set();
    if (dialog.DoModal() == 1) dialog.Get();
}

// --- Files ---

/// Lets the user choose an archive. The program ends and installs it.
void ChooseUpdate(Screen& screen) {
    std::string folder;
    try {
        folder = base::path::joinPath(storage::GetPath(), "updates");
    } catch (const storage::ExceptionStorage&) {
        return;
    }
    gui::Projectbox box;
    for (kovra::DirectoryIterator entry(folder); entry.Next();)
        box.Add(entry.ItemName(), 0, false);
    box.SortByName();
    if (box.GetCount() == 0 || box.DoModal() != 1) return;
    base::application::updatepath = base::path::joinPath(folder, box.GetSelName());
    screen.Quit(0);
}

void SaveLogs(Screen&) try {
    base::lg::text(base::lg::trace, "Exporting logs");
    const std::string target = base::path::joinPath(Screen::GetStorage(), "log");
    // What cannot be copied is left out: whoever looks into a fault needs the rest all the more.
    kovra::delete_dir(nullptr, target);
    kovra::copy_dir(nullptr, base::paths::logdir, target, true);
    kovra::copy_file(nullptr, base::paths::cfgfile, base::path::joinPath(target, "rxb.cfg"), false);
} catch (const std::exception&) {
    base::lg::text(base::lg::error, "Logs not exported");
}

// --- The table ---

bool Always(const Screen&) {
    return true;
}
bool IsExtended(const Screen& screen) {
    return screen.UseMenuExtended();
}

const struct {
    int id;
    const std::string* caption;  // null: no menu offers it
    bool (*isOffered)(const Screen&);
    void (*run)(Screen&);  // null until its dialog is built: the entry is disabled
} items[] = {
    {menu::Trigger, &text::Menu.Trigger, [](const Screen& s) { return s.UseMenuTrigger(); }, nullptr},
    {menu::Sensors, &text::Menu.Sensors, [](const Screen& s) { return s.UseMenuSensors(); }, EditSensors},
    {menu::Global, &text::Menu.Global, Always, EditGlobal},
    {menu::DateTime, &text::Menu.DateTime, IsExtended, SetClock},
    {menu::Update, &text::Menu.Update, IsExtended, ChooseUpdate},
    {menu::ExportLogs, &text::Menu.ExportLogs, IsExtended, SaveLogs},
    {menu::Screenshot, &text::Menu.Screenshot,
     [](const Screen&) { return instrument::GetGlobal().screenshots; },
     [](Screen&) { events::signalScreenshot(); }},
    {menu::PowerOff, nullptr, Always, [](Screen&) { events::signalPowerOffReq(); }},
    {menu::TestFlash, nullptr, Always, [](Screen&) { TestFlash().DoModal(); }},
};

}  // namespace

void Screen::SetMenu(gui::Menubox& menu) {
    for (const auto& item : items) {
        if (item.caption && item.isOffered(*this)) menu.Add(*item.caption, item.id, item.run != nullptr);
    }
}

void Screen::ProcessMenu(int id) {
    for (const auto& item : items) {
        if (item.id == id && item.run) item.run(*this);
    }
}

void Screen::Menu() {
    gui::Menubox menu;
    SetMenu(menu);
    if (menu.DoModal() == 1) ProcessMenu(menu.GetSelId());
}

}  // namespace screen
