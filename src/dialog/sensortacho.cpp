#include "dialog/sensortacho.h"

#include <algorithm>
#include <atomic>

#include "device/device.h"
#include "gui/threadbox.h"
#include "kovra/core/time.h"
#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

namespace {

using Id = pelta::ParamsTacho;

/// Lets the board look for the trigger level. Nothing else can use the board meanwhile.
class TachoThDetectThread : public base::ProcessThread {
public:
    explicit TachoThDetectThread(uint16_t time) : m_time(time) {
        m_title = text::TachoSensorDlg.DetectingLevel;
        m_showProgress = true;
    }
    ~TachoThDetectThread() override { WaitForFinish(); }

    int GetProgress() override { return m_clock.Elapsedms() * 100 / m_time; }

    double m_level = 0;
    double m_minimum = 0;
    double m_maximum = 0;

protected:
    void ThreadFunc() override {
        const device::CapturedBoard board;
        const device::TachoThResult result = device::autoTachoTh(m_level, m_minimum, m_maximum, m_time);
        if (result == device::TACHO_TH_OK) return;
        m_ok = false;
        m_error = text::TachoSensorDlg.ErrorWhileDetectingLevel;
        if (result == device::TACHO_TH_NO_ANSWER) m_details = {text::MeasError.CommunicationError};
        if (result == device::TACHO_TH_SMALL_SWING) m_details = {text::TachoSensorDlg.SignalSwingIsToSmall};
        if (result == device::TACHO_TH_BAD_ANSWER) m_details = {text::MeasError.ResponseError};
    }

private:
    const kovra::Clock m_clock;
    std::atomic<uint16_t> m_time;  // ms; old firmware only knows one time, which is written here
};

}  // namespace

void SensorTacho::DoMenu() {
    using enum UserEntryTypes;
    using namespace pelta::menu;

    kovra::TachoSensorParam& t = m_record;
    if (m_maximum > 0) {
        m_note.Add("%s = ", text::Common.Min.c_str());
        wrapper::double2str(m_minimum, m_note);
        m_note.Add(" V, %s = ", text::Common.Max.c_str());
        wrapper::double2str(m_maximum, m_note);
        m_note.AddStr(" V");
    }
    const auto factory2str = [](float, text::formater& out) {
        return out.AddStr(text::TachoSensorDlg.TachoLevelFactory);
    };
    Row(Id::Level, t.threshold, wrapper::tachothlevel2str)
        .Choices(th_level, factory2str)
        .Typed(UnsignedDecimal)
        .Action(text::TachoSensorDlg.TachoLevelDetect, 1);
    Row(Id::PulsesPerRotation, t.pulsesPerRotation, wrapper::double2str).Choices(pprs).Typed(UnsignedDecimal);
    Row(Id::MinSpeed, t.minSpeed, wrapper::rev2str).Choices(minSpeeds).Typed(Speed);
}

void SensorTacho::Choose(MenuItem& row, const SubmenuItem& choice) {
    if (Id{row.m_id} == Id::Level) m_maximum = 0;
    if (choice.m_tag == 1)
        Detect();
    else
        Settings::Choose(row, choice);
}

bool SensorTacho::Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    if (Id{row.m_id} == Id::Level) m_maximum = 0;
    return Settings::Type(row, choice, text);
}

void SensorTacho::Detect() {
    // Long enough for a pulse at the lowest speed.
    const double time = 1000 / (m_record.minSpeed * m_record.pulsesPerRotation) + 0.5;
    TachoThDetectThread thread(static_cast<uint16_t>(std::clamp(time, 1000.0, 65535.0)));
    if (!gui::RunJob(thread)) return;
    m_record.threshold = static_cast<float>(thread.m_level);
    m_minimum = thread.m_minimum;
    m_maximum = thread.m_maximum;
}

bool SensorTacho::Check(Lines& errors) const {
    return wrapper::CheckTachoSensor(m_record, errors);
}

void SensorTacho::Repair() {
    pelta::RepairTachoSensor(m_record);
}

}  // namespace dialog
