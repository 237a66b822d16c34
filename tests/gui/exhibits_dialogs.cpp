#include "base/paths.h"
#include "device/device.h"
#include "gui/dialog.h"
#include "gui/gallery.h"
#include "gui/jsondialog.h"
#include "gui/keys.h"
#include "gui/stage.h"
#include "gui/temperaturebox.h"
#include "gui/treebox.h"
#include "kovra/measure/extraslimits.h"
#include "kovra/project/interface.h"
#include "text/strings.h"

namespace {

namespace key = gui::key;

/// Some rows of real dialogs.
class Settings : public gui::Dialog {
public:
    static void Run(const std::vector<uint16_t>& keys, bool readonly = false) {
        Settings dialog;
        dialog.m_readonly = readonly;
        Press(keys);
        dialog.DoModal();
    }

private:
    void DoMenu() override {
        Row(text::SensorDlg.Icp, text::Common.On);
        Row(text::SensorDlg.Sensitivity + " [mV / m/s²]", "100");
        Row(text::SensorDlg.Unit, "m/s²", text::Common.User);
        Row(text::SensorDlg.Name, "ACC 102-1A 48210", text::SensorDlg.linearized);
        Row(text::SensorDlg.Position, "45");
        Row(text::MeasDlg.Lines, "800", "t = 1 s,df = 1 Hz");
        Row(text::MeasDlg.Avg, "8", "total t = 8 s");
        Row(text::TriggerDlg.Trigger, text::TriggerDlg.TriggerManualSequential);
        Row(text::TriggerDlg.TresholdLevel + " [m/s²]", "1", "", false);
        Row(text::TriggerDlg.AmplTachoHysteresis + " [m/s²]", "0.25", "", false);
        Row(text::TachoSensorDlg.TachoLevel, "6", "min = 0.12 V, max = 11.9 V");
        Row(text::Recorder.Length, text::Recorder.RequiredTimeManuallyStopped,
            text::Recorder.AvailableSpace + ": 1000 MB / 01:21:18");
    }

    void Row(const std::string& caption, const std::string& value, const std::string& note = "",
             bool enabled = true) {
        m_caption.AddStr(caption);
        m_value.AddStr(value);
        m_note.AddStr(note);
        Add(GetCount(), enabled ? &m_field : nullptr);
    }

    void DoSubmenu(const MenuItem& row) override {
        if (row.m_id == 1) {
            for (const int value : {1, 10, 100})
                AddSub(std::to_string(value), value);
        }
        AddSubEntry(text::Common.User, UserEntryTypes::SignedDecimal);
    }

    int m_field = 10;
};

const Exhibit dialog("dialog", [] { Settings::Run({key::Down, key::Down}); });
const Exhibit choices("dialog_choices", [] { Settings::Run({key::Down, key::Enter}); });
const Exhibit readonly("dialog_readonly", [] { Settings::Run({key::Enter}, true); });
const Exhibit entry("dialog_entry", [] {
    Settings::Run({key::Down, key::Down, key::Down, key::Enter, key::Tab});
});

Json::Value alarms() {
    Json::Value list;
    for (const char* name : {kovra::Ex::Tags::Ok, kovra::Ex::Tags::Alert, kovra::Ex::Tags::Danger}) {
        Json::Value alarm;
        alarm["id"] = alarm["severity"] = list.size();
        alarm["name"] = name;
        list.append(alarm);
    }
    return list;
}

void EditLimits(const std::vector<uint16_t>& keys) {
    Json::Value limits;
    limits["type"] = "user";
    limits["lim_vals"].append(4.5);
    limits["lim_vals"].append(7.1);
    for (const int id : {0, 1, 2})
        limits["alarm_ids"].append(id);
    kovra::Ex::LimitsSetup setup(limits, alarms(), kovra::DataCellTypeParam::def, nullptr);
    Press(keys);
    gui::JsonDialog(setup, false).DoModal();
}

const Exhibit limits("limits", [] { EditLimits({key::Down}); });
const Exhibit limitKinds("limits_kinds", [] { EditLimits({key::Enter}); });
const Exhibit limitEntry("limits_entry", [] { EditLimits({key::Up, key::Enter}); });
const Exhibit limitError("limits_error", [] {
    EditLimits({key::Down, key::Down, key::Down, key::Enter, key::Enter, key::Tab, key::F3});
});

const Exhibit tree("tree", [] {
    const struct {
        const char* name;
        uint8_t flag;
        bool notes;
    } rows[] = {{"Motor DE", 1, false},
                {"Motor NDE", 4, true},
                {"Gearbox, input shaft", 2, false},
                {"Fan", 0, false}};
    std::vector<kovra::kovra_item> items(std::size(rows));
    gui::Treebox box;
    for (size_t i = 0; i < items.size(); i++) {
        kovra::copy_string(items[i].name, sizeof items[i].name, rows[i].name);
        box.Add(&items[i], rows[i].flag, rows[i].notes);
    }
    box.DoModal();
});

void MeasureTemperature(uint16_t word) {
    struct Thermometer : gui::Temperaturebox {
        explicit Thermometer(uint16_t reading) : m_reading(reading) {}
        void OnBegin() override {
            Temperaturebox::OnBegin();
            device::SetTemp(0, m_reading);
        }
        const uint16_t m_reading;
    };
    Send({{events::SOURCE_TIMER_MAIN}});
    Thermometer(word).DoModal();
    device::SetTemp(0, 0);
}
const Exhibit temperature("temperature", [] { MeasureTemperature(16721); });  // 61.27 °C
const Exhibit noTemperature("temperature_none", [] { MeasureTemperature(0); });

}  // namespace
