#include "wrapper/set/speeddetection.h"

#include <algorithm>
#include <memory>
#include <set>

#include "base/lg.h"
#include "graph/selspeeddlg.h"
#include "gui/editbox.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "mathm/speeddetection.h"
#include "text/strings.h"
#include "utils/number.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/run/runstart.h"
#include "wrapper/texts/values.h"

namespace wrapper::speeddetection {

using engine::SpeedSource;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::Unit;

namespace {

std::unique_ptr<engine::Meas> meas;  // the spectrum that is being measured
bool isCanceled = false;

void Log(const char* what) {
    base::lg::text(base::lg::trace, "Speed Detection: %s", what);
}

void errorMessage(const std::string& text, const Lines& lines) {
    Log("error");
    Lines details = lines;
    if (!text.empty()) details.insert(details.begin(), text);
    gui::ShowError(text::SpeedDetection.SpeedCouldNotBeDetected, details);
}

/// Chooses what to measure: velocity, or else displacement, on a channel that is in use. False when no sensor
/// can give either.
bool setParam(const std::vector<DataCellTypeParam>& params, DataCellTypeParam& param) {
    param = DataCellTypeParam::def;
    param.type = DataType::Spec;
    param.spec = kovra::SpecParam::def;
    kovra::SpecParam& spec = param.spec;
    spec.spec_highpass = 0;
    spec.spec_lowpass = 100;
    spec.spec_lines = 100;
    spec.spec_unit = instrument::GetVelUnit();

    int displacement = -1;
    for (const DataCellTypeParam& used : params) {
        std::set<uint8_t> channels;  // the lowest first
        used.GetAcChannels(channels);
        for (const uint8_t ch : channels) {
            const kovra::ACSensorParam* const sensor = instrument::GetAc(ch);
            if (!sensor) continue;
            double k, q;
            int integrations;
            const auto gives = [&](const Unit& unit) {
                return Unit::GetRelation(&sensor->unit, &unit, k, q, integrations) && integrations >= 0;
            };
            if (gives(Unit::mm_in_sec)) {
                spec.spec_channel = ch;
                spec.spec_highpass = integrations > 0 ? 1 : 0;
                return true;
            }
            if (gives(Unit::micron)) displacement = ch;
        }
    }
    if (displacement < 0) return false;
    spec.spec_channel = static_cast<uint8_t>(displacement);
    spec.spec_unit = instrument::GetDisplUnit();
    return true;
}

bool StartEngine(const std::vector<DataCellTypeParam>& params) {
    DataCellTypeParam param;
    if (!setParam(params, param)) {
        errorMessage(text::SpeedDetection.ImproperSensor, {});
        return false;
    }
    meas = std::make_unique<engine::Meas>(param);
    engine::Setup setup = GetRunSetup();
    setup.trig.mode = kovra::TrigModeEnum::Single;
    setup.trig.source = kovra::TrigEnum::Freerun;
    setup.speedDetection = true;
    RunStart start(setup, errorMessage);
    return start.Check() && start.Prepare(*meas) && start.Create("Engine begin initialization error") &&
           start.Register(*meas, "Register meas error") && start.End("Engine end initialization error") &&
           start.Launch();
}

std::string SpeedToStr(double speed) {
    if (speed == 0) return text::Common.UndefinedSpeed;
    text::formaterex text(32);
    rev2str(speed, text);
    return text.Finish();
}

std::string GetCaption(const std::string& question) {
    return question + " [" + instrument::GetSpeedUnitText() + "]";
}

/// Lets the user choose among the strongest lines.
bool speedSelect(engine::Speed& speed) {
    Log("speed select");
    const auto& spectrum = meas->m_sampleSignals.at(0).signal;
    std::vector<float> speeds;
    mathm::SpeedDetection<float>{spectrum.Data(), static_cast<int>(spectrum.Len()),
                                 static_cast<float>(meas->m_param.GetDeltaX())}
        .get(speeds);
    if (enableUnknown) speeds.push_back(0);

    gui::SelSpeedDlg dialog(GetCaption(text::SpeedDetection.SpeedEntryRequired), *meas);
    for (const float candidate : speeds)
        dialog.AddItem(gui::createListItemText(SpeedToStr(candidate)));
    dialog.AddItem(gui::createListItemText(text::Common.ManualEntry));
    dialog.SetSel(0);
    if (dialog.DoModal() != 1) {
        Log("speed select canceled");
        return false;
    }
    const int chosen = dialog.GetSel();
    if (chosen < 0 || chosen >= std::ssize(speeds)) {
        Log("speed select - manual entry");
        return speedEntry(speed);
    }
    speed = {speeds[chosen], SpeedSource::Selected};
    base::lg::text(base::lg::trace, "Speed Detection: speed selected (%g Hz)", speed.value);
    return true;
}

bool Evaluate(engine::Speed& speed) {
    if (isCanceled || !isMeasured()) {
        Log("not measured");
        return false;
    }
    if (meas->m_head.speed > 0) {
        Log("tacho");
        speed.source = SpeedSource::Tacho;  // the next run measures the speed itself
        return true;
    }
    MeasStatus status;
    status.check(*meas);
    if (status.isOk()) return speedSelect(speed);
    errorMessage(status.getDetail(true), {});
    return speedEntry(speed);
}

}  // namespace

bool start(const std::vector<DataCellTypeParam>& params, engine::Speed& speed) {
    Log("starting");
    speed = {};
    isCanceled = false;
    enableUnknown = std::ranges::none_of(params, &DataCellTypeParam::IsSpeedDetectNeeded);
    if (StartEngine(params)) return true;
    stop();
    return speedEntry(speed);
}

void cancel() {
    isCanceled = true;
}

void stop() {
    if (!isRunning()) return;
    Log("clean");
    DestroyEngine();
    meas.reset();
}

bool isRunning() {
    return meas != nullptr;
}

bool isMeasured() {
    return meas && meas->m_status == engine::Meas::Done;
}

bool process(engine::Speed& speed) {
    if (!isRunning()) return false;
    Log("process");
    const struct Guard {
        ~Guard() { stop(); }
    } guard;
    return Evaluate(speed);
}

bool speedEntry(engine::Speed& speed) {
    Log("speed entry");
    gui::Editbox box;
    box.Set(GetCaption(text::SpeedDetection.EnterTheSpeed), gui::Editbox::UnsignedDecimal);
    box.m_info = {text::SpeedDetection.EnterTheSpeedWarning};
    while (box.DoModal() == 1) {
        const double value = str2rev(box.GetText().c_str());
        if (!utils::ToNumber<double>(box.GetText()) || (value == 0 && !enableUnknown)) {
            gui::ShowError(text::ErrorTypes.InvalidValue);
            continue;
        }
        speed = {value, SpeedSource::Entered};
        base::lg::text(base::lg::trace, "Speed Detection: speed entered (%g Hz)", speed.value);
        return true;
    }
    Log("speed entry canceled");
    return false;
}

}  // namespace wrapper::speeddetection
