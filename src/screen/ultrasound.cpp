#include "screen/ultrasound.h"

#include <algorithm>
#include <cmath>

#include "dialog/ultrasound.h"
#include "graphic/fonts.h"
#include "gui/keys.h"
#include "kovra/measure/ranges.h"
#include "text/strings.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/run/mp.h"
#include "wrapper/run/runstart.h"
#include "wrapper/texts/values.h"

namespace screen {

using engine::Engine;
using engine::Meas;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::DetectTypes;
namespace color = graphic::color;
namespace fonts = graphic::fonts;
namespace key = gui::key;

namespace {

constexpr float lowest = 30000;  // Hz
constexpr float highest = 50000;
constexpr int samples = 65536;

constexpr double levelReference = 0.001;  // Pa
constexpr double largestShock = 1000;     // 60 dB above 1

DataCellTypeParam Stat(DetectTypes detect) {
    DataCellTypeParam definition;
    definition.type = DataType::Stat;
    definition.stat = {.stat_detect = detect,
                       .stat_highpass = lowest,
                       .stat_lowpass = highest,
                       .stat_ns = samples,
                       .stat_unit = kovra::Unit::Pascal};
    return definition;
}

DataCellTypeParam Waveform() {
    DataCellTypeParam definition;
    definition.type = DataType::Time;
    definition.time = {.time_highpass = lowest,
                       .time_lowpass = highest,
                       .time_ns = samples,
                       .time_unit = kovra::Unit::Pascal};
    return definition;
}

/// The one value of a result, 0 when it is not known.
double GetValue(const Meas& meas) {
    const float value = meas.m_status == Meas::Done ? meas.GetValue(0) : 0;
    return kovra::IsDefinedValue(value) ? value : 0;
}

}  // namespace

Ultrasound::Ultrasound() {
    m_level.value.setUnit(" dB");
    m_level.value.setValueMax("999");
    m_shock.value.setValueMax("9999");
    m_graph.Init(m_waveform);
    m_graph.SetShowCursor(false);
    m_graph.m_graphTime.m_drawX = false;
    m_graph.m_ordinateTime.m_fitFactor = 3;
}

Ultrasound::~Ultrasound() {
    wrapper::DestroyEngine();
    if (m_channel) instrument::SetUltrasound(m_settings, *instrument::GetAc(0));
}

// --- The window ---

void Ultrasound::OnBegin() {
    CreateClientCanvas();
    kovra::ACSensorParam sensor;
    instrument::LoadUltrasound(m_settings, sensor);
    SetDefinitions();
    SetLayout();
    Redraw(false);  // before the sensor is loaded, which may open a box
    m_channel.emplace(0);
    instrument::resetSensorsNames();
    wrapper::mp::loadSensor(0, sensor);
}

void Ultrasound::SetMenu(MenuTable& items) {
    items.Add({{menu::UltrasoundSettings, text::Ultrasound.UltrasoundSettings, [this] { Setup(); }}});
    Screen::SetMenu(items);
}

void Ultrasound::Setup() {
    dialog::Ultrasound dialog(m_settings);
    if (dialog.DoModal() != 1) return;
    m_settings = dialog.Get();
    SetLayout();
    Redraw(false);
}

void Ultrasound::ProcessKey(const events::Event& event) {
    if (event.code != key::Up) return MeasScreen::ProcessKey(event);
    m_graph.m_ordinateTime.FitMaxScale();
    Redraw(false);
}

// --- The run ---

void Ultrasound::startMeas() {
    SetDefinitions();
    SetLayout();
    const std::vector<Meas*> results = {&m_peak, &m_crest, &m_waveform};
    for (Meas* meas : results)
        meas->reset();

    engine::Setup setup = wrapper::GetRunSetup();
    setup.trig.mode = kovra::TrigModeEnum::Retrig;
    setup.trig.source = kovra::TrigEnum::Freerun;
    // The checks of the start let these frequencies pass as long as `limits` lives.
    const pelta::WiderFrequencies limits({0, lowest}, {25, highest});
    wrapper::RunStart start(setup);
    if (!start.SetUp(results, "engine initialization") || !start.Launch()) return;

    constexpr int32_t period = 200'000'000;  // ns
    m_timer.set(0, period, 0, period);
    m_status.m_period = 5;
    OnFocus();
}

void Ultrasound::EndMeas(bool) {
    m_timer.set(0, 0, 0, 0);
    Redraw(false);
}

bool Ultrasound::IsRefreshTime(const events::Event& event) const {
    return event.source == events::SOURCE_TIMER && event.fd == m_timer.fd();
}

// --- The picture ---

/// Defines the measurements anew, which clears their results.
void Ultrasound::SetDefinitions() {
    m_peak.SetParam(Stat(DetectTypes::TrueZeroPeak));
    m_crest.SetParam(Stat(DetectTypes::Crest));
    m_waveform.SetParam(Waveform());
    m_graph.SetParams(m_waveform.m_param);
    m_graph.SetProperties(kovra::GraphProperties::def);
}

void Ultrasound::SetLayout() {
    const graphic::Region canvas = GetCanvasRegion();
    m_region = {m_border, m_border, canvas.x2 - m_border, canvas.y2 - m_border};
    const int margin = fonts::getwidth(1, "8888");
    const int left = m_region.x1 + margin;
    const int right = m_region.x2 - margin;
    const int height = fonts::getheight(3);

    const int levelTop = m_region.y1 + height + fonts::getheight(1);
    m_level.region = {left, levelTop, right, levelTop + height};
    constexpr double steps[] = {1, 2, 5, 10};
    const double min = m_settings.scaleMin;
    const double max = m_settings.scaleMax;
    m_levelAxis.Create(left, right, m_region.x1, m_region.x2, min, max, min, max, steps, std::size(steps));
    m_level.labels = m_levelAxis.GetItems();

    const int shockTop = m_level.region.y2 + 2 * height;
    m_shock.region = {left, shockTop, right, shockTop + height};
    m_shockAxis = mathm::TransformationLogLin<double>::Through(1, left, largestShock, right);
    graph::AxeValuesPush labels;
    labels.m_min = std::max(left - 1, m_region.x1);
    labels.m_max = std::min(right + 1, m_region.x2);
    for (const int factor : {1, 2, 5, 10, 20, 50, 100, 200, 500, 1000}) {
        const bool isCrowded = factor == 20 || factor == 50 || factor == 200 || factor == 500;
        labels.pushx(isCrowded ? "" : std::to_string(factor), m_shockAxis.GetYi(factor));
    }
    m_shock.labels = labels.m_items;

    SetGraph({m_region.x1, m_shock.region.y2 + height, m_region.x2, m_region.y2});
}

void Ultrasound::SetGraph(const graphic::Region& region) {
    m_graphRegion = region;
    // Inside the frame, with room for the lower half of the last label.
    m_graph.Split({region.x1 + 1, region.y1 + 1, region.x2 - 1, region.y2 - fonts::getheight(0) / 2});
}

std::optional<Ultrasound::Reading> Ultrasound::ReadLevel() const {
    const double peak = GetValue(m_peak);
    if (!(peak > 0)) return {};
    const double level = std::min(20 * std::log10(peak / levelReference), 999.0);
    text::formaterex number(16);
    wrapper::int2str(static_cast<int>(std::lround(level)), number);
    return Reading{number.Finish(), m_levelAxis.GetPixel(level)};
}

std::optional<Ultrasound::Reading> Ultrasound::ReadShockFactor() const {
    if (!(GetValue(m_crest) > 0)) return {};
    const double factor = std::clamp(GetValue(m_crest), 1.0, largestShock);
    text::formaterex number(16);
    number.Add(factor < 9.95 ? "%.1f" : "%.0f", factor);
    return Reading{number.Finish(), m_shockAxis.GetYi(factor)};
}

void Ultrasound::Redraw(bool withStatus) {
    graphic::Painter painter(GetCanvas());
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);

    std::optional<Reading> level, shock;
    wrapper::MeasStatus status;
    const Engine* const engine = Engine::getInstance();
    {
        const auto lock = wrapper::LockResults();
        level = ReadLevel();
        shock = ReadShockFactor();
        m_graph.Draw(painter);
        for (const Meas* meas : {&m_peak, &m_crest, &m_waveform})
            status.check(*meas);
        if (engine) m_status.setStatus(engine->m_status);
    }

    painter.SetColor(color::graphSignal);
    painter.FrameRegion(m_graphRegion, 1);
    m_level.value.setLabel(text::Ultrasound.Level + ": ");
    m_shock.value.setLabel(text::Ultrasound.ShockFactor + ": ");
    DrawBar(painter, m_level, level, status);
    DrawBar(painter, m_shock, shock, status);

    m_status.setRunning(engine);
    if (withStatus && engine) m_status.drawRightTop(painter, m_region.x2, m_region.y1, nullptr);
    if (focused == this) OnFocus();
}

void Ultrasound::DrawBar(graphic::Painter& painter, const Bar& bar, const std::optional<Reading>& reading,
                         const wrapper::MeasStatus& status) {
    const graphic::Region& region = bar.region;
    if (status.isOk()) {
        painter.SetColor(color::graphSignal);
        bar.value.draw(painter, region.x1, region.y1, reading ? reading->number : wrapper::UNDEF);
    } else {
        painter.SetColor(color::err);
        painter.SetFont(fonts::get(2));
        painter.TextCB((region.x1 + region.x2) / 2, region.y1, status.getDetail(true).c_str());
    }
    graph::DrawAxeValuesX(painter, color::graphSignal, region.y2, bar.labels);
    painter.SetColor(color::graphSignal);
    painter.FrameRegion(region, 1);
    if (status.isOk() && reading)
        painter.FillRegion(region.x1, region.y1, std::min(reading->pixel, region.x2), region.y2);
}

}  // namespace screen
