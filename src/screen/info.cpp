#include "screen/info.h"

#include <chrono>
#include <utility>

#include "base/application.h"
#include "base/brand.h"
#include "base/calibration.h"
#include "base/paths.h"
#include "device/device.h"
#include "device/temperature.h"
#include "events/gpio.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/table.h"
#include "gui/threadbox.h"
#include "instrument/modules.h"
#include "instrument/readings.h"
#include "posix/posix.h"
#include "screen/snake/snake.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/texts.h"

namespace screen {

namespace gpio = events::gpio;
namespace key = gui::key;

namespace {

/// A table with a builder for the value of its next row.
struct Sheet : gui::Table {
    text::formaterex value{64};

    void PushValue(const std::string& name) { PushWithSemicolon(name, value.Finish()); }
};

void Draw(graphic::Painter& painter, gui::Table& table, int y) {
    graphic::Font* font = graphic::fonts::get(1);
    painter.SetColor(graphic::color::graphFrg);
    table.Draw(painter, font, font, gui::BORDER, y);
}

void AddMemory(Sheet& sheet) {
    posix::VolumeInfo volume;
    try {
        posix::getVolumeInfo(storage::GetPath().c_str(), volume);
    } catch (const storage::ExceptionStorage&) {
        // Without the disk nothing is known of its size.
    }
    if (volume.total <= 0) {
        for (const std::string* name : {&text::Info.Memory, &text::Info.UsedMemory, &text::Info.FreeMemory})
            sheet.PushWithSemicolon(*name, wrapper::UNDEF);
        return;
    }
    sheet.value.Add("%.1f GB", volume.total);
    sheet.PushValue(text::Info.Memory);
    sheet.value.Add("%.1f GB (%.1f %%)", volume.used, volume.usedPercent);
    sheet.PushValue(text::Info.UsedMemory);
    sheet.value.Add("%.1f GB (%.1f %%)", volume.free, volume.freePercent);
    sheet.PushValue(text::Info.FreeMemory);
}

void battery2str(text::formater& out) {
    const std::optional<instrument::Battery> battery = instrument::GetBattery();
    if (!battery) {
        out.AddStr(wrapper::UNDEF);
        return;
    }
    out.Add("%.2f V ", battery->volts);
    battery->percent ? out.Add("(%d%%)", *battery->percent) : out.AddStr("???%");
}

void temp2str(uint16_t word, text::formater& out) {
    float celsius;
    bool error, busError;
    const bool isRead = engine::frame2temperature(word, celsius, error, busError);
    if (busError) {
        out.AddStr("error I2C");
    } else if (error) {
        out.Add("error 0x%x", word);
    } else if (isRead) {
        out.Add("%.1f", celsius);
    } else {
        out.AddStr(wrapper::UNDEF);
    }
}

/// Which side a line connects to, the instrument or a PC.
const char* GetSide(bool (*getLevel)(int, gpio::HighLow&), int line, gpio::HighLow internal) {
    gpio::HighLow level;
    if (!getLevel(line, level)) return "err";
    return level == internal ? "int" : "ext";
}

// --- The measurement board's link ---

bool isExt() {
    gpio::HighLow level;
    return gpio::pin_get(gpio::boardLink, level) && level == gpio::HIGH;
}

void DevExt() {
    device::Stop();
    if (!gpio::pin_write(gpio::boardLink, gpio::HIGH)) device::Start();  // the board is still here
}

void DevInt() {
    using namespace std::chrono_literals;
    if (!isExt()) return;
    gpio::pin_write(gpio::boardLink, gpio::LOW);
    gui::WaitFor(text::Common.WaitingForBoard, 1s, [] { return false; });  // the board has to start first
    device::Start();
}

void SwitchDev() {
    gpio::HighLow level;
    if (!gpio::pin_read(gpio::usbCable, level) || level != gpio::HIGH) return;
    isExt() ? DevInt() : DevExt();
}

}  // namespace

// --- The pages ---

void Info::Draw1(graphic::Painter& painter) const {
    tm now;
    kovra::gettime(now);
    tm built = {};
    const bool isBuiltKnown = base::application::GetBuiltTime(built);

    Sheet sheet;
    wrapper::tm2str_date(now, sheet.value);
    sheet.PushValue(text::Info.Date);
    wrapper::tm2str_time(now, sheet.value);
    sheet.PushValue(text::Info.Time);
    sheet.PushWithSemicolon(text::Info.Version, base::application::getVersion());
    isBuiltKnown ? wrapper::tm2str_date(built, sheet.value) : sheet.value.AddStr(wrapper::UNDEF);
    sheet.PushValue(text::Info.Built);
    AddMemory(sheet);
    battery2str(sheet.value);
    sheet.PushValue(text::Info.Battery);
    if (const std::string calibrated = base::calibration::GetCalibrationDate(); !calibrated.empty()) {
        sheet.PushWithSemicolon(text::Info.CalibrationDate, calibrated);
        sheet.PushWithSemicolon(text::Info.CalibrationExp, base::calibration::GetExpirationDate());
    }
    Draw(painter, sheet, gui::BORDER);
}

void Info::Draw2(graphic::Painter& painter) const {
    constexpr size_t bytesInRow = 9;
    gui::Table block;
    text::formaterex row(64);
    const std::vector<uint8_t> info = device::GetInfo();
    for (size_t i = 0; i < info.size(); i++) {
        if (i % bytesInRow == 0) block.Push("", row.Finish());
        row.Add("%02x ", info[i]);
    }
    block.Push("", row.Finish());
    block.Push("", "");
    Draw(painter, block, gui::BORDER);

    Sheet sheet;
    sheet.PushWithSemicolon("host", GetSide(gpio::pin_read, gpio::usbCable, gpio::HIGH));
    sheet.PushWithSemicolon("dev", GetSide(gpio::pin_get, gpio::boardLink, gpio::LOW));
    sheet.PushWithSemicolon("disk", GetSide(gpio::pin_get, gpio::flashDisk, gpio::HIGH));
    temp2str(device::GetTempInt(), sheet.value);
    sheet.PushValue("temp int [°C]");
    temp2str(device::GetTempExt(), sheet.value);
    sheet.PushValue("temp ext [°C]");
    sheet.PushWithSemicolon(
        "battery", wrapper::findFileByExtension(base::paths::batteryDir, base::paths::batteryExtension));
    Draw(painter, sheet, block.m_region.y2 + 1 + gui::BORDER);
}

void Info::ShowPage(bool development) {
    m_development = development;
    OnRefresh();
}

// --- The window ---

void Info::OnBegin() {
    CreateClientCanvas();
    device::SetBatteryInterval(1);
    ShowPage(false);
}

void Info::OnEnd() {
    DevInt();
    device::SetBatteryInterval(60);
}

void Info::OnFocus() {
    gui::desktop::setfunc(text::Func.Back, "", base::brand::HideHad() ? "" : text::Snake.Had);
}

void Info::OnRefresh() {
    FillBackground();
    graphic::Painter painter(GetCanvas());
    m_development ? Draw2(painter) : Draw1(painter);
}

// --- Keys ---

bool Info::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER_MAIN) OnRefresh();
    if (gui::IsPress(event)) ProcessKey(event);
    return event.source == events::SOURCE_KEYBOARD;
}

void Info::ProcessKey(const events::Event& event) {
    if (!m_development) {
        if (event.code == key::Enter) return EnterCode();
        TypeCode(event.code);
    }
    switch (event.code) {
        case key::F1:
            Quit(0);
            break;
        case key::F3:
            Snake().DoModal();
            Quit(0);
            break;
        case key::Enter:
            DevInt();
            ShowPage(false);
            break;
        case key::Right:
            if (!m_development) break;
            SwitchDev();
            OnRefresh();
            break;
        default:
            Screen::ProcessEvent(event);
    }
}

void Info::TypeCode(uint16_t key) {
    constexpr std::pair<uint16_t, char> digits[] = {
        {key::Tab, '1'}, {key::Up, '2'}, {key::F4, '3'}, {key::F2, '0'}};
    for (const auto& [digitKey, digit] : digits) {
        if (digitKey == key) {
            m_code += digit;
            return;
        }
    }
    m_code = ' ';  // no code any more, whatever follows up to ENTER
}

void Info::EnterCode() {
    const std::string code = std::exchange(m_code, "");
    if (code.empty() || code != instrument::GetAccessCode()) return;
    if (gui::ShowError("Entering development mode", {}, gui::Messagebox::CancelContinue) == 1) ShowPage(true);
}

}  // namespace screen
