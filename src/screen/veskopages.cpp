#include "screen/veskopages.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <cmath>
#include <vector>

#include "engine/vesko.h"
#include "graph/chartbar.h"
#include "graphic/fonts.h"
#include "gui/lines.h"
#include "mathm/nice.h"
#include "text/strings.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace screen {

using engine::Meas;
using graph::VeskoPicture;
using graphic::Color;
using kovra::Alarms;
namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int GAP = 2;  // between a scale and its labels

using Samples = containers::Signal<float>;

/// The first signal of a complete result, null without one.
const Samples* GetSamples(const Meas& meas) {
    return meas.m_status == Meas::Done ? meas.GetSignal(0) : nullptr;
}

/// The velocity (mm/s RMS) or acceleration (g RMS) from which on a machine should be repaired, and stopped.
struct Borders {
    double warning;
    double danger;
};

/// The zones of ISO 10816-3 for machines on rigid (R) or flexible (F) foundations. The digits name the groups
/// of machines: 1 and 3, or 2 and 4.
Borders getIso(Alarms alarms) {
    switch (alarms) {
        case Alarms::R13:
            return {4.5, 7.1};
        case Alarms::F13:
            return {7.1, 11};
        case Alarms::R24:
            return {2.8, 4.5};
        case Alarms::F24:
            return {4.5, 7.1};
        default:
            return {0, 0};
    }
}

Borders GetBorders(Judged kind, const kovra::VeskoParam& settings, double speed) {
    if (kind == Judged::Not) return {0, 0};
    if (settings.vesko_alarms != Alarms::Maker)
        return kind == Judged::Velocity ? getIso(settings.vesko_alarms) : Borders{0, 0};
    if (!wrapper::IsSpeedKnown(speed)) return {0, 0};
    const double scale = kind == Judged::Velocity ? settings.vesko_velLimitCoef : settings.vesko_accLimitCoef;
    const double alert = engine::vesko::getAlert(speed * 60, static_cast<int>(kind), scale);
    return {alert, 2 * alert};
}

/// Whether the filter cuts the running speed itself out: a low velocity means nothing then.
bool IsTooSlow(const Meas& velocity, double speed) {
    return speed < velocity.m_param.stat.stat_highpass;
}

std::string GetUnitText(const graph::Ordinate& ordinate) {
    return " [" + ordinate.GetViewUnitText() + "]";
}

std::string GetDetection(const Meas& meas) {
    return " " + text::Written(wrapper::detect2str, *meas.m_param.GetDetectAddr());
}

std::string ValueText(double value, const graph::Ordinate& ordinate) {
    text::formaterex out(32);
    wrapper::double2str_fix(value, ordinate.GetViewUnit(), out);
    return out.Finish();
}

std::string getStatValue(const Meas& meas, const graph::Ordinate& ordinate) {
    const Samples* const samples = GetSamples(meas);
    if (!samples || kovra::IsUndefinedValue(samples->Element(0))) return wrapper::UNDEF;
    double shown = 0;
    ordinate.Recalc(samples->Element(0), shown);
    return ValueText(shown, ordinate);
}

const Color& GetColor(Condition condition) {
    const Color* const colors[] = {&color::graphFrg, &color::ok, &color::wrn, &color::err};
    return *colors[static_cast<int>(condition)];
}

/// The acceleration is shown in bands between these frequencies, in Hz.
constexpr double EDGES[] = {500, 1500, 5000, 25600};
constexpr int BANDS = 3;

/// The energies of the bands, from a spectrum; 0 without a result.
std::array<double, BANDS> GetEnergies(const Meas& meas, const graph::Ordinate& ordinate) {
    std::array<double, BANDS> energies = {};
    const Samples* const measured = GetSamples(meas);
    if (!measured) return energies;
    Samples lines;
    ordinate.Recalc(measured, &lines);
    const double df = meas.m_param.GetDeltaX();
    auto line = static_cast<uint32_t>(EDGES[0] / df);
    for (int band = 0; band < BANDS; ++band) {
        for (; line <= EDGES[band + 1] / df && line < lines.Len(); ++line)
            energies[band] += std::pow(lines.Element(line), 2);
        energies[band] /= meas.m_param.spec.spec_window.GetSpecWindowCoef();
    }
    return energies;
}

std::string Format(const char* format, double value) {
    text::formaterex out(32);
    out.Add(format, value);
    return out.Finish();
}

}  // namespace

Condition Judge(const Meas& meas, Judged kind, const kovra::VeskoParam& settings, double speed) {
    const Samples* const samples = GetSamples(meas);
    const Borders borders = GetBorders(kind, settings, speed);
    // With a broken sensor every machine seems quiet.
    if (!samples || borders.warning == 0 || wrapper::IsSignalBad(meas.GetHead().status))
        return Condition::Unknown;
    // Compared as floats, so that a value on a border is beyond it.
    const float value = samples->Element(0);
    if (value >= FLT_MAX) return Condition::Unknown;
    if (value >= static_cast<float>(borders.danger)) return Condition::Danger;
    if (value >= static_cast<float>(borders.warning)) return Condition::Warning;
    return kind == Judged::Velocity && IsTooSlow(meas, speed) ? Condition::Unknown : Condition::Ok;
}

Condition Judge(const Meas& velocity, const Meas& acceleration, const kovra::VeskoParam& settings,
                double speed) {
    const auto [least, worst] = std::minmax({Judge(velocity, Judged::Velocity, settings, speed),
                                             Judge(acceleration, Judged::Acceleration, settings, speed)});
    const bool needsBoth = settings.vesko_alarms == Alarms::Maker;  // the zones are for the velocity alone
    return worst == Condition::Ok && needsBoth ? least : worst;
}

MeterPages::MeterPages(graphic::Painter& painter, const VeskoRegions& regions, VeskoChannel& channel,
                       const kovra::VeskoParam& settings, double speed)
    : m_painter(painter),
      m_regions(regions),
      m_channel(channel),
      m_settings(settings),
      m_speed(speed),
      m_h1(fonts::getheight(1)),
      m_h3(fonts::getheight(3)),
      m_gap(m_h1 / 2 + 1) {}

void MeterPages::Write(int slot) {
    m_painter.SetFont(fonts::get(slot));
    m_painter.SetColor(color::graphFrg);
}

// --- Values in boxes ---

void MeterPages::DrawLine(int x, int y, const Line& line) {
    const std::string value = getStatValue(line.meas, line.ordinate);
    x += std::max(fonts::getwidth(3, value.c_str()), fonts::getwidth(3, "8888.8 "));
    m_painter.SetFont(fonts::get(3));
    m_painter.SetColor(GetColor(Judge(line.meas, line.kind, m_settings, m_speed)));
    m_painter.TextRT(x, y, value.c_str());
    Write(1);
    const std::string caption = GetUnitText(line.ordinate) + GetDetection(line.meas);
    m_painter.TextLT(x, y + (m_h3 - m_h1) / 2,
                     gui::CutText(caption, m_regions.graph.x2 - x, fonts::get(1)).c_str());
}

/// Leaves `top` where the next box begins.
void MeterPages::DrawBox(int& top, VeskoPicture picture, std::span<const Line> lines) {
    const graphic::Picture& icon = m_channel.graphVesko.GetPicture(picture);
    const int left = m_regions.graph.x1;
    int y = top + m_gap;
    const int iconBottom = y + icon.GetHeight();
    for (const Line& line : lines) {
        DrawLine(left + 2 * m_gap + icon.GetWidth(), y, line);
        y += m_h3;
    }
    const int bottom = std::max(iconBottom, y) + m_gap;
    m_painter.DrawPicture(left + m_gap, top + (bottom - top) / 2 - icon.GetHeight() / 2, icon);
    m_painter.SetColor(color::graphFrg);
    m_painter.FrameRegion(left, top, m_regions.graph.x2, bottom, 1);
    top = bottom + m_gap;
}

void MeterPages::DrawCondition() {
    const VeskoChannel& c = m_channel;
    const graph::Ordinate& vel = c.graphVesko.m_ordinateVel;
    const graph::Ordinate& acc = c.graphVesko.m_ordinateAcc;
    int top = m_regions.graph.y1;
    DrawBox(top, VeskoPicture::Motor32,
            std::array{Line{c.measVelRms, vel, Judged::Velocity}, Line{c.measVelPeak, vel}});
    DrawBox(top, VeskoPicture::Bearing32,
            std::array{Line{c.measAccRms, acc, Judged::Acceleration}, Line{c.measAccPeak, acc}});
    DrawVerdict(top);
}

/// Writes the verdict, for users to whom the values say nothing.
void MeterPages::DrawVerdict(int top) {
    const Meas& velocity = m_channel.measVelRms;
    const Condition condition = Judge(velocity, m_channel.measAccRms, m_settings, m_speed);
    if (condition == Condition::Unknown &&
        (m_settings.vesko_alarms == Alarms::None || !IsTooSlow(velocity, m_speed)))
        return;
    const std::string* const verdicts[] = {m_speed > 0 ? &text::MeasError.LowSpeed : &text::MeasError.NoSpeed,
                                           &text::Vesko.ConditionOk, &text::Vesko.ConditionWarning,
                                           &text::Vesko.ConditionDanger};
    const std::string& verdict = *verdicts[static_cast<int>(condition)];
    const graphic::Region& main = m_regions.main;
    const graphic::Rectangle place = {main.x1 + m_gap, top + m_gap, main.Width() - 2 * m_gap,
                                      main.y2 - top - m_gap};
    for (const int slot : {2, 1}) {  // in large letters if there is room
        graphic::Font* const font = fonts::get(slot);
        const std::vector<std::string> lines = gui::SplitLines(verdict, place.w, font);
        if (slot > 1 && static_cast<int>(lines.size()) * fonts::getheight(slot) > place.h) continue;
        return gui::DrawLines(m_painter, lines, font, color::ForLetters(GetColor(condition)), place);
    }
}

void MeterPages::DrawDisplacement() {
    const VeskoChannel& c = m_channel;
    const graph::Ordinate& displ = c.graphVesko.m_ordinateDispl;
    int top = m_regions.graph.y1;
    DrawBox(top, VeskoPicture::DisplRms, std::array{Line{c.measDispRms, displ}});
    DrawBox(top, VeskoPicture::DisplPeak, std::array{Line{c.measDispPeak, displ}});
    DrawBox(top, VeskoPicture::DisplPeak2, std::array{Line{c.measDispPeakPeak, displ}});
}

// --- Graphs ---

void MeterPages::DrawBelow(int x, const char* name, const std::string& value, const std::string& unit) {
    const int top = m_regions.bottom.y1 + m_gap;
    m_painter.Clip(m_regions.bottom);
    Write(1);
    m_painter.TextLT(x, top, name);
    m_painter.TextLT(x + fonts::getwidth(3, value.c_str()), top + m_h1 + (m_h3 - m_h1) / 2, unit.c_str());
    Write(3);
    m_painter.TextLT(x, top + m_h1, value.c_str());
    m_painter.Unclip();
}

void MeterPages::DrawSpectrum() {
    m_channel.graphSpec.Draw(m_painter);
}

void MeterPages::DrawWaveform() {
    m_channel.graphTime.Draw(m_painter);
    // The envelope's value is shown only once the velocity spectrum, on the page before, is there.
    if (m_channel.measVelSpec.m_status != Meas::Done) return;
    const graph::Ordinate& acc = m_channel.graphVesko.m_ordinateAcc;
    const Meas& envelope = m_channel.measAccGenv;
    DrawBelow(m_regions.graph.x1, "Demod-Env", getStatValue(envelope, acc),
              GetUnitText(acc) + GetDetection(envelope));
}

void MeterPages::DrawBands() {
    const graph::Ordinate& acc = m_channel.graphVesko.m_ordinateAcc;
    const std::array energies = GetEnergies(m_channel.measAccSpec, acc);
    const double highest = std::sqrt(*std::ranges::max_element(energies));
    constexpr double mantissas[] = {1, 2, 5, 10};
    const double top = std::max(mathm::nice::getupper(highest, mantissas, std::size(mantissas)), 0.1);

    // The scale.
    const graphic::Region& graph = m_regions.graph;
    const std::string unit = GetUnitText(acc);
    const std::string topText = Format("%.1f", top);
    const int x0 = graph.x1 + GAP +
                   std::max({fonts::getwidth(1, "888"), fonts::getwidth(1, unit.c_str()),
                             fonts::getwidth(1, topText.c_str())});
    const int y0 = graph.y1 + m_gap + m_h3;
    constexpr int segment = 5;
    const std::vector<Color> colors(std::max((graph.y2 - y0 - 2 * m_h1) / segment, 0), color::graphFrg);
    graph::ChartBarVertical bar;
    bar.SetParams(segment, static_cast<int>(colors.size()), colors.data());
    const int base = y0 + bar.GetElemsTotalHeight() + 1;
    m_painter.Clip(graph);
    Write(1);
    m_painter.TextRB(x0 - GAP, y0 - m_h1 / 2 - GAP, unit.c_str());
    m_painter.TextRT(x0 - GAP, y0 - m_h1 / 2, topText.c_str());

    // The bars.
    const int space = fonts::getwidth(3, " ");
    const int width = fonts::getwidth(3, "88.8") + space / 2;
    const int step = width + space;
    for (int band = 0; band < BANDS; ++band) {
        const double value = std::sqrt(energies[band]);
        const int left = x0 + band * step;
        bar.SetPercentByte(static_cast<uint8_t>(value / top * 255));
        bar.SetRegion(left, y0, left + width, base, 1);
        bar.Draw(m_painter);
        Write(2);
        m_painter.TextCB(left + width / 2, y0, ValueText(value, acc).c_str());
    }
    m_painter.Line(x0 - space, base, x0 + BANDS * step, base);
    Write(1);
    for (int edge = 0; edge <= BANDS; ++edge) {
        text::formaterex frequency(16);
        wrapper::double2str(EDGES[edge] / 1000, frequency);
        m_painter.TextCT(x0 + edge * step, base + GAP, frequency.Finish());
    }
    m_painter.TextCT(x0 + width / 2 + step, base + m_h1, "kHz");
    m_painter.Unclip();

    const double total = std::sqrt(energies[0] + energies[1] + energies[2]);
    DrawBelow(x0, "Total 0.5-25.6 kHz", ValueText(total, acc), unit + " RMS");
}

// --- The temperature ---

void MeterPages::DrawTemperature(const Meas& meas) {
    const Samples* const samples = GetSamples(meas);
    const bool isKnown = samples && samples->Element(0) < FLT_MAX;
    const double celsius = isKnown ? samples->Element(0) : kovra::GetUndefinedValue();
    const std::string texts[] = {isKnown ? Format("%.0f°C", celsius) : "-°C",
                                 isKnown ? Format("%.0f°F", celsius * 9 / 5 + 32) : "-°F"};
    const int textWidth = std::max({fonts::getwidth(3, "888°C"), fonts::getwidth(3, texts[0].c_str()),
                                    fonts::getwidth(3, texts[1].c_str())});

    const graphic::Region& graph = m_regions.graph;
    const graphic::Picture& icon = m_channel.graphVesko.GetPicture(VeskoPicture::Thermo);
    const int width = icon.GetWidth();
    const int top = graph.y1 + m_gap;
    const int left = std::max((graph.x1 + graph.x2) / 2 - (3 * width + textWidth) / 2, graph.x1 + m_gap);
    m_painter.Clip(m_regions.main);
    m_painter.DrawPicture(left, top, icon);

    graph::ChartBarVertical bar;
    bar.SetParams((m_regions.main.y2 - m_gap - top) / color::barsTemperatureLen, color::barsTemperatureLen,
                  color::barsTemperature);
    bar.SetPercentByte(engine::vesko::temperaturePercent(celsius));
    const int right = left + 3 * width + 2;
    bar.SetRegion(left + width + 2, top, right, top + bar.GetElemsTotalHeight() + 1, 1);
    bar.Draw(m_painter);

    Write(3);
    if (isKnown) m_painter.SetColor(bar.GetColor());
    for (int i = 0; i < 2; ++i)
        m_painter.TextRT(right + 1 + textWidth, top + i * m_h3, texts[i].c_str());
    m_painter.Unclip();
}

}  // namespace screen
