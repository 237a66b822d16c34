#include "screen/vesko.h"

#include <algorithm>
#include <vector>

#include "base/lg.h"
#include "dialog/vesko.h"
#include "graphic/fonts.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/measure/checks.h"
#include "screen/unstored.h"
#include "text/strings.h"
#include "wrapper/run/checks.h"
#include "wrapper/run/runstart.h"
#include "wrapper/set/speeddetection.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace screen {

using engine::Engine;
using engine::Meas;
using engine::SpeedSource;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::DetectTypes;
using kovra::Unit;
namespace key = gui::key;
namespace speeddetection = wrapper::speeddetection;

namespace {

// --- What the meter measures ---

DataCellTypeParam Stat(DetectTypes detect, float fmin, float fmax, int samples, const Unit& unit) {
    DataCellTypeParam definition;
    definition.type = DataType::Stat;
    definition.stat = {.stat_detect = detect,
                       .stat_highpass = fmin,
                       .stat_lowpass = fmax,
                       .stat_ns = samples,
                       .stat_unit = unit};
    return definition;
}

DataCellTypeParam Spec(float fmin, float fmax, int lines, const Unit& unit) {
    DataCellTypeParam definition;
    definition.type = DataType::Spec;
    definition.spec = {.spec_highpass = fmin, .spec_lowpass = fmax, .spec_lines = lines, .spec_unit = unit};
    return definition;
}

DataCellTypeParam Time(float fmin, float fmax, int samples, const Unit& unit) {
    DataCellTypeParam definition;
    definition.type = DataType::Time;
    definition.time = {.time_highpass = fmin, .time_lowpass = fmax, .time_ns = samples, .time_unit = unit};
    return definition;
}

DataCellTypeParam EnvStat(float fmin, float fmax, int samples, const Unit& unit) {
    DataCellTypeParam definition;
    definition.type = DataType::EnvStat;
    definition.estat = {
        .estat_preEnvHighpass = fmin, .estat_preEnvLowpass = fmax, .estat_ns = samples, .estat_unit = unit};
    return definition;
}

struct Measurement {
    const char* name;  // for error messages
    Meas VeskoChannel::*meas;
    bool VeskoChannel::*measurable;
    DataCellTypeParam definition;
};

/// What the meter measures on a channel. Each takes a second at the most.
const std::vector<Measurement>& GetMeasurements() {
    using enum DetectTypes;
    using C = VeskoChannel;
    const Unit& um = Unit::micron;
    const Unit& mms = Unit::mm_in_sec;
    const Unit& g = Unit::g;
    static const std::vector<Measurement> measurements = {
        {"measDispRms", &C::measDispRms, &C::dispOk, Stat(Rms, 2, 100, 256, um)},
        {"measDispPeak", &C::measDispPeak, &C::dispOk, Stat(TrueZeroPeak, 2, 100, 256, um)},
        {"measDispPeakPeak", &C::measDispPeakPeak, &C::dispOk, Stat(TruePeakPeak, 2, 100, 256, um)},
        {"measVelRms", &C::measVelRms, &C::velOk, Stat(Rms, 10, 1000, 4096, mms)},
        {"measVelPeak", &C::measVelPeak, &C::velOk, Stat(TrueZeroPeak, 10, 1000, 4096, mms)},
        {"measVelSpec", &C::measVelSpec, &C::velOk, Spec(2, 200, 200, mms)},
        {"measAccRms", &C::measAccRms, &C::accOk, Stat(Rms, 500, 25600, 65536, g)},
        {"measAccPeak", &C::measAccPeak, &C::accOk, Stat(TrueZeroPeak, 500, 25600, 65536, g)},
        {"measAccTime", &C::measAccTime, &C::accOk, Time(500, 25600, 32768, g)},
        {"measAccGenv", &C::measAccGenv, &C::accOk, EnvStat(500, 25600, 32768, g)},
        {"measAccSpec", &C::measAccSpec, &C::accOk, Spec(0, 25600, 25600, g)},
    };
    return measurements;
}

DataCellTypeParam OnChannel(DataCellTypeParam definition, int channel) {
    *definition.GetChannel1Addr() = static_cast<uint8_t>(channel);
    return definition;
}

bool IsMeasurable(const DataCellTypeParam& definition, const Unit& unit) {
    wrapper::Lines lines;
    return wrapper::CheckUnitMeasurability(definition, &unit, lines);
}

}  // namespace

Vesko::Vesko(bool meter) : m_meter(meter) {
    instrument::LoadVesko(m_settings);
    pelta::RepairVesko(m_settings);  // the user can edit the file
}

Vesko::~Vesko() {
    speeddetection::stop();
    wrapper::DestroyEngine();
    instrument::SetVesko(m_settings);  // the module opens with the same channel again
}

DataCellTypeParam Vesko::GetDefinition(int channel) const {
    DataCellTypeParam definition;
    definition.type = DataType::Vesko;
    definition.vesko = m_settings;
    return OnChannel(definition, channel);
}

// --- The window ---

void Vesko::OnBegin() {
    CreateClientCanvas();
    const int h0 = graphic::fonts::getheight(0);
    const int h1 = graphic::fonts::getheight(1);
    const graphic::Region canvas = GetCanvasRegion();
    const int left = m_border;
    const int right = canvas.x2 - m_border;
    const int bottom = canvas.y2 - m_border;
    m_layout.main = {left, m_border + h0, right, bottom};
    m_layout.spec = {left, m_border + 2 * h0, right, bottom};
    m_layout.graph = {left, m_border + 2 * h0, right, bottom - 3 * h1};
    m_layout.bottom = {left, m_layout.graph.y2, right, bottom};
    SetGraph();
    Redraw(false);
}

void Vesko::OnRefresh() {
    SetViewUnits();
    Redraw(false);
}

void Vesko::SetMenu(MenuTable& items) {
    const std::string& words = m_meter ? text::Meter.MeterSettings : text::Vesko.VeskoSettings;
    items.Add({{menu::VeskoSettings, words, [this] { Setup(); }}});
    Screen::SetMenu(items);
}

void Vesko::Setup() {
    dialog::Vesko dialog(m_settings, m_meter);
    if (dialog.DoModal() != 1) return;
    const DataCellTypeParam before = GetDefinition(0);
    m_settings = dialog.Get();
    instrument::SetVesko(m_settings);
    if (!(GetDefinition(0) == before)) SetGraph();  // clears the results
    Redraw(false);
    TellIfUnstored();
}

// --- Keys ---

void Vesko::ProcessKey(const events::Event& event) {
    switch (event.code) {
        case key::Up:
            return SelectChannel(-1);
        case key::Down:
            return SelectChannel(1);
        case key::Left:
            return m_meter ? SelectPage(-1) : SwitchView();
        case key::Right:
            return m_meter ? SelectPage(1) : SwitchView();
        case key::Tab:
            return SwitchView();
        default:
            MeasScreen::ProcessKey(event);
    }
}

bool Vesko::IsChannelEnabled(int channel) const {
    return IsMeasurable(m_channels[channel].measVelRms.m_param, m_meter ? Unit::micron : Unit::mm_in_sec);
}

/// The next channel that can be shown, upwards or downwards. Where there is none, the one that is shown.
int Vesko::FindChannel(int direction) const {
    int channel = m_settings.vesko_channel + direction;
    while (channel >= 0 && channel < CHANNELS && !IsChannelEnabled(channel))
        channel += direction;
    return channel >= 0 && channel < CHANNELS ? channel : m_settings.vesko_channel;
}

void Vesko::SelectChannel(int direction) {
    m_settings.vesko_channel = static_cast<uint8_t>(FindChannel(direction));
    Redraw(false);
}

void Vesko::SelectPage(int direction) {
    const int before = m_page;
    do
        m_page = (m_page + direction + PAGES) % PAGES;
    while (!m_pageEnabled[m_page] && m_page != before);
    if (m_page != before) Redraw(false);
}

void Vesko::SwitchView() {
    {
        const auto lock = wrapper::LockResults();
        if (Shown().measVesko.m_status != Meas::Done) return;
    }
    const bool isSpectrum = !Shown().graphVesko.m_spectrumView;
    for (VeskoChannel& channel : m_channels)
        channel.graphVesko.m_spectrumView = isSpectrum;
    Redraw(false);
}

// --- The run ---

void Vesko::startMeas() {
    SetGraph();
    if (CheckSensors() && FindSpeed()) Measure();
    m_speed = {};  // whatever became of this start, the next one asks again
    Redraw(false);
}

/// Finds out what the sensors can give. False when the shown one is of no use, and the user has seen why.
bool Vesko::CheckSensors() {
    m_measIR.reset();
    for (int c = 0; c < CHANNELS; ++c) {
        VeskoChannel& channel = m_channels[c];
        channel.measVesko.reset();
        for (const Measurement& measurement : GetMeasurements())
            (channel.*measurement.meas).reset();

        const DataCellTypeParam& definition = channel.measVelRms.m_param;
        wrapper::Lines lines;
        channel.dispOk = wrapper::CheckUnitMeasurability(definition, &Unit::micron, lines);
        channel.velOk = IsMeasurable(definition, Unit::mm_in_sec);
        channel.accOk = IsMeasurable(definition, Unit::g);
        if (channel.dispOk || c != m_settings.vesko_channel) continue;
        gui::ShowError(text::Common.Error, lines);
        return false;
    }
    return true;
}

/// False when the user leaves, and while the speed is being detected: EndMeas calls startMeas again then.
bool Vesko::FindSpeed() {
    if (m_speed.source != SpeedSource::None) return true;
    const int channel = Shown().velOk
                            ? m_settings.vesko_channel
                            : std::ranges::find(m_channels, true, &VeskoChannel::velOk) - m_channels.begin();
    const bool isNeeded = !m_meter || m_settings.vesko_alarms == kovra::Alarms::Maker;
    if (!isNeeded || channel == CHANNELS) {
        m_speed = {0, SpeedSource::Selected};
        return true;
    }
    speeddetection::start({m_meter ? m_channels[channel].measVelRms.m_param : GetDefinition(channel)},
                          m_speed);
    return !Engine::getInstance() && m_speed.source != SpeedSource::None;
}

void Vesko::Measure() {
    std::vector<std::pair<std::string, Meas*>> meases;
    for (VeskoChannel& channel : m_channels) {
        if (!m_meter) {
            meases.emplace_back("measVesko", &channel.measVesko);
            continue;
        }
        for (const Measurement& measurement : GetMeasurements()) {
            if (channel.*measurement.measurable)
                meases.emplace_back(measurement.name, &(channel.*measurement.meas));
        }
    }
    if (m_meter) meases.emplace_back("measIR", &m_measIR);

    engine::Setup setup = wrapper::GetRunSetup();
    setup.trig.mode = kovra::TrigModeEnum::Retrig;
    setup.trig.source = kovra::TrigEnum::Freerun;
    wrapper::RunStart start(setup);
    if (!start.Check()) return;
    for (const auto& [name, meas] : meases) {
        if (!start.Prepare(*meas)) return;
    }
    if (!start.Create("engine initialization")) return;
    for (const auto& [name, meas] : meases) {
        if (!start.Register(*meas, "register " + name)) return;
    }
    start.GetEngine().m_defaultSpeed = m_speed.value;
    if (!start.Launch()) return;

    m_usedSpeed = m_speed;
    m_hasTacho = false;
    for (VeskoChannel& channel : m_channels)
        channel.graphVesko.SetSpeedSource(m_speed.source);
}

void Vesko::EndMeas(bool) {
    if (speeddetection::isRunning()) {
        speeddetection::process(m_speed);
        if (m_speed.source != SpeedSource::None) return startMeas();
    }
    Redraw(false);
}

// --- The picture ---

void Vesko::SetGraph() {
    DataCellTypeParam temperature;
    temperature.type = DataType::IrTemperature;
    m_measIR.SetParam(temperature);
    for (int c = 0; c < CHANNELS; ++c) {
        VeskoChannel& channel = m_channels[c];
        channel.measVesko.SetParam(GetDefinition(c));
        for (const Measurement& measurement : GetMeasurements())
            (channel.*measurement.meas).SetParam(OnChannel(measurement.definition, c));

        channel.graphVesko.Init(channel.measVesko);
        channel.graphVesko.Split(m_layout.main);
        channel.graphSpec.Init(channel.measVelSpec);
        channel.graphSpec.SetShowCursor(false);
        channel.graphSpec.Split(m_layout.spec);
        channel.graphTime.Init(channel.measAccTime);
        channel.graphTime.SetShowCursor(false);
        channel.graphTime.Split(m_layout.graph);
    }
    SetViewUnits();
}

/// Lets the graphs follow the settings of the instrument.
bool Vesko::SetViewUnits() {
    const auto lock = wrapper::LockResults();
    for (VeskoChannel& channel : m_channels) {
        graph::CellObjectsForSpec& spectrum = channel.graphSpec;
        graph::CellObjectsForTime& waveform = channel.graphTime;
        DataCellTypeParam& specParam = channel.measVelSpec.m_param;
        DataCellTypeParam& timeParam = channel.measAccTime.m_param;
        channel.graphVesko.SetSpeedSource(m_usedSpeed.source);
        channel.graphVesko.SetParams(channel.measVesko.m_param);
        spectrum.SetParams(specParam);
        waveform.SetParams(timeParam);

        const Unit& velocity = instrument::GetVelUnit();
        if (!spectrum.m_ordinateAmplitude.SetUnits(specParam.GetUnit(), velocity) ||
            !spectrum.m_ordinateTime.SetUnits(specParam.GetUnit(), velocity) ||
            !waveform.m_ordinateTime.SetUnits(timeParam.GetUnit(), instrument::GetAccUnit())) {
            base::lg::FailedCall("SetUnits()");
            return false;
        }

        const kovra::GraphProperties properties = {.scale = kovra::GraphScale::Auto, .peaksList = true};
        channel.graphVesko.SetProperties(properties);
        spectrum.SetProperties(properties);
        waveform.SetProperties(properties);
    }
    return true;
}

/// The speed of a result in Hz, not defined when it isn't known. Sets m_hasTacho when the tacho has told it.
double Vesko::GetSpeed(const Meas& meas) {
    const double speed = meas.GetHead().speed;
    if (meas.m_status != Meas::Done) return kovra::GetUndefinedValue();
    m_hasTacho |= wrapper::IsSpeedKnown(speed) && speed != m_usedSpeed.value;
    return speed == 0 && !m_hasTacho ? kovra::GetUndefinedValue() : speed;
}

void Vesko::Redraw(bool full) {
    FillBackground();
    graphic::Painter painter(GetCanvas());
    VeskoChannel& channel = Shown();
    const Engine* const engine = Engine::getInstance();
    wrapper::MeasStatus status;
    {
        const auto lock = wrapper::LockResults();
        const double speed = GetSpeed(m_meter ? channel.measVelRms : channel.measVesko);
        channel.graphVesko.RefreshSpeedSource(m_hasTacho ? SpeedSource::Tacho : m_usedSpeed.source);
        if (m_meter) {
            EnablePages();
            DrawPage(painter, speed);
            for (const Measurement& measurement : GetMeasurements())
                status.check(channel.*measurement.meas);
        } else {
            channel.graphVesko.Draw(painter);
            status.check(channel.measVesko);
        }
        DrawStatus(painter, speed, status);
        if (engine && full) m_engineStatus.setStatus(engine->m_status);
    }
    painter.Unclip();
    m_engineStatus.setRunning(engine);
    m_engineStatus.drawRightTop(painter, GetCanvasRegion().x2 - m_border, m_border, nullptr);
    if (!status.isOk()) status.drawRightTop(painter, m_layout.main.x2, m_layout.main.y1);
    if (focused == this) OnFocus();
}

void Vesko::EnablePages() {
    const VeskoChannel& c = Shown();
    if (!c.dispOk) return;  // before a run nothing is known of the channel's sensor
    m_pageEnabled = {c.velOk || c.accOk, c.velOk, c.accOk, c.accOk, c.dispOk, true};
    while (!m_pageEnabled[m_page])  // the page was chosen on another channel
        m_page = (m_page + 1) % PAGES;
}

/// Writes the channel, the keys that lead to others and, for the meter, the speed: the diagnosis shows that
/// in the line below. The right end is left free for what went wrong.
void Vesko::DrawStatus(graphic::Painter& painter, double speed, const wrapper::MeasStatus& status) {
    const graph::CellObjectsForVesko& graph = Shown().graphVesko;
    text::formaterex out(128);
    out.AddStr("Ch");
    wrapper::channel2str(m_settings.vesko_channel, out);
    if (FindChannel(-1) != m_settings.vesko_channel) out.AddStr(" ▲");
    if (FindChannel(1) != m_settings.vesko_channel) out.AddStr(" ▼");
    if (m_meter && wrapper::IsSpeedKnown(speed)) {
        double shown = 0;
        graph.m_ordinateSpeed.Recalc(speed, shown);
        out.AddStr(", ");
        wrapper::double2str(shown, out);
        out.AddStr(" " + graph.m_ordinateSpeed.GetViewUnitText() + " " + graph.GetSpeedSourceText());
    }
    if (m_meter && m_page == 0) {
        out.AddStr(", " + text::Meter.Alarms + ": ");
        wrapper::alarms2str(m_settings.vesko_alarms, out);
    }
    graphic::Font* const font = graphic::fonts::get(0);
    int width = m_layout.main.Width();
    if (!status.isOk()) width -= graphic::fonts::getfontwidth(font, (" " + status.getDetail(true)).c_str());
    painter.SetFont(font);
    painter.SetColor(graphic::color::graphFrg);
    painter.TextLT(m_layout.main.x1, m_meter ? m_layout.main.y1 : m_border,
                   gui::CutText(out.Finish(), width, font).c_str());
}

void Vesko::DrawPage(graphic::Painter& painter, double speed) {
    MeterPages pages(painter, m_layout, Shown(), m_settings, speed);
    switch (m_page) {
        case 0:
            return pages.DrawCondition();
        case 1:
            return pages.DrawSpectrum();
        case 2:
            return pages.DrawWaveform();
        case 3:
            return pages.DrawBands();
        case 4:
            return pages.DrawDisplacement();
        case 5:
            return pages.DrawTemperature(m_measIR);
    }
}

}  // namespace screen
