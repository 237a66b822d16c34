#include "graph/vesko.h"

#include <algorithm>
#include <optional>

#include "base/paths.h"
#include "engine/endpointvesko.h"
#include "engine/vesko.h"
#include "graphic/fonts.h"
#include "gui/lines.h"
#include "instrument/global.h"
#include "text/strings.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace graph {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
using engine::SpeedSource;
using graphic::Color;
using kovra::DataHead;
using kovra::Unit;

namespace {

constexpr int GAP = 2;
constexpr int PICTURE = 32;  // pixels, both ways
constexpr int SMALL_PICTURE = 16;
constexpr int FONT = 1;
constexpr int MEDIUM = 2;
constexpr int LARGE = 3;

constexpr const char* FILES[] = {
    "unbalance.bmp", "looseness.bmp", "misalignment.bmp", "other.bmp",       "motor.bmp",   "bearing.bmp",
    "thermo.bmp",    "displ_rms.png", "displ_peak.png",   "displ_peak2.png", "motor32.bmp", "bearing32.bmp",
};

/// How bad a value is against its alert limit: 0 good, 1 warning, 2 danger. Nothing without a limit
/// or a value.
std::optional<int> Judge(double value, double alert) {
    if (!(alert > 0) || !kovra::IsDefinedValue(value)) return {};
    return value < alert ? 0 : value < 2 * alert ? 1 : 2;
}

const Color& GetColor(std::optional<int> judgement) {
    const Color* const colors[] = {&color::ok, &color::wrn, &color::err};
    return judgement ? *colors[*judgement] : color::graphFrg;
}

/// The verdict on velocity and acceleration together. One of them alone can condemn a machine, but not call
/// it sound.
std::optional<int> Judge(const kovra::VeskoVal& value) {
    const auto [least, worst] =
        std::minmax({Judge(value.vel, value.velAlert), Judge(value.acc, value.accAlert)});
    return least || worst > 0 ? worst : std::nullopt;
}

/// A value that the sensor can't give is stored as 0, which looks like a sound machine.
void DropUnmeasured(kovra::VeskoVal& value, const Unit& sensor) {
    const auto drop = [&](double& measured, double& alert, const Unit& unit) {
        if (measured != 0 || Unit::AreRelated(&sensor, &unit, true, false)) return;
        kovra::SetUndefinedValue(measured);
        alert = 0;
    };
    drop(value.vel, value.velAlert, Unit::mm_in_sec);
    drop(value.acc, value.accAlert, Unit::g);
}

/// Clears the limits of values that say nothing about the machine. Answers the obstacle, empty for none.
std::string DropLimits(const engine::Meas& store, kovra::VeskoVal& value) {
    const DataHead& head = store.GetHead();
    if (wrapper::IsSignalBad(head.status)) {
        value.velAlert = value.accAlert = 0;
        wrapper::MeasStatus status;
        status.check(store);
        return status.getDetail(true);
    }
    if (!kovra::IsDefinedValue(value.vel) && !kovra::IsDefinedValue(value.acc))
        return text::SpeedDetection.ImproperSensor;
    if (!wrapper::IsSpeedKnown(head.speed)) {
        value.velAlert = value.accAlert = 0;
        return text::MeasError.NoSpeed;
    }
    if (head.speed >= store.m_param.vesko.vesko_velHighpass) return "";
    // The high-pass cuts off vibration at the running speed, so a velocity below its limit proves nothing.
    if (value.vel < value.velAlert) value.velAlert = 0;
    return text::MeasError.LowSpeed;
}

std::string GetTemperature(double celsius) {
    const bool isImperial = instrument::GetGlobal().units == kovra::ImperialMetric::Imperial;
    text::formaterex out(32);
    isImperial ? out.Add("%.0f°F", celsius * 9 / 5 + 32) : out.Add("%.0f°C", celsius);
    return out.Finish();
}

std::vector<std::string> Wrap(const std::string& text, int width) {
    return gui::SplitLines(text, width, fonts::get(FONT));
}

int HeightOf(const std::vector<std::string>& lines) {
    return gui::GetLinesHeight(lines.size(), fonts::get(FONT));
}

}  // namespace

std::shared_ptr<const CellObjectsForVesko::Pictures> CellObjectsForVesko::LoadPictures() {
    static_assert(std::size(FILES) == std::tuple_size_v<Pictures>);
    // The pictures go with the last graph set, before the graphics end.
    static std::weak_ptr<const Pictures> loaded;
    if (auto pictures = loaded.lock()) return pictures;
    auto pictures = std::make_shared<Pictures>();
    for (size_t i = 0; i < pictures->size(); ++i)
        (*pictures)[i].Load(base::paths::picturedir + "/vesko/" + FILES[i]);
    loaded = pictures;
    return pictures;
}

CellObjectsForVesko::CellObjectsForVesko() : m_pictures(LoadPictures()), m_graphSpectrum(m_ordinateSpectrum) {
    m_ordinateSpectrum.m_fit = OrdinateCommon::Fit::FromZero;
    m_graphSpectrum.m_showCursor = false;
    SetUnits();
}

void CellObjectsForVesko::SetUnits() {
    m_ordinateSpeed.SetUnits(Unit::herz, instrument::GetSpeedUnit());
    m_ordinateVel.SetUnits(Unit::mm_in_sec, instrument::GetVelUnit());
    m_ordinateAcc.SetUnits(Unit::g, instrument::GetAccUnit());
    m_ordinateDispl.SetUnits(Unit::micron, instrument::GetDisplUnit());
    m_ordinateSpectrum.SetUnits(Unit::mm_in_sec, instrument::GetVelUnit());
}

void CellObjectsForVesko::Init(const engine::Meas& store) {
    CellObjects::Init(store);
    m_spectrumView = false;
}

void CellObjectsForVesko::SetParams(kovra::DataCellTypeParam&) {
    SetUnits();
    m_ordinateSpectrum.ResetScale();
}

bool CellObjectsForVesko::SetProperties(const kovra::GraphProperties& properties) {
    m_properties = properties;
    m_ordinateSpectrum.SetScale(properties.scale, properties.scaleMax);
    m_ordinateSpectrum.SetMetric(properties.yMetric, properties.dbRange);
    m_graphSpectrum.m_discrete = properties.lines == kovra::GraphLines::Discrete;
    m_graphSpectrum.m_showPeaks = properties.peaksList;
    return true;
}

void CellObjectsForVesko::SetSpeedSource(SpeedSource source) {
    const std::string* const texts[] = {nullptr, &text::Vesko.Tacho, &text::Vesko.Manual, &text::Vesko.Auto};
    m_speedSource = source;
    m_speedSourceText = source == SpeedSource::None ? "" : *texts[static_cast<int>(source)];
}

void CellObjectsForVesko::RefreshSpeedSource(SpeedSource source) {
    if (source != m_speedSource) SetSpeedSource(source);
}

void CellObjectsForVesko::Draw(graphic::Painter& painter) {
    if (!m_store) return;
    SetUnits();  // the units may have changed since the last drawing
    const containers::Signal<float>* spectrum = m_spectrumView ? GetSpectrum() : nullptr;
    if (spectrum) return DrawSpectrum(painter, *spectrum);

    painter.Clip(m_region);
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);
    const bool isDone = m_store->m_status == engine::Meas::Done && m_store->GetVeskoSize() > 0;
    kovra::VeskoVal value;
    value.vel = value.acc = kovra::GetUndefinedValue();
    if (isDone) {
        value = m_store->m_veskos.at(0).signal;
        DropUnmeasured(value, m_store->m_acsensors.at(0).unit);
    }
    const std::string obstacle = isDone ? DropLimits(*m_store, value) : "";

    int y = m_region.y1;
    DrawSpeed(painter, y);
    // With a verdict the obstacle stands in the corner, unless the screen shows the result's status there.
    // Without one it takes the place of the verdict, under the values.
    if (Judge(value) && m_store->GetHead().status == 0)
        painter.TextRT(m_region.x2 - GAP, y, obstacle.c_str());
    y += fonts::getheight(FONT) + GAP;
    DrawLevel(painter, y, VeskoPicture::Motor, m_ordinateVel, value.vel, value.velAlert, value.velPct);
    y += PICTURE + GAP;
    DrawLevel(painter, y, VeskoPicture::Bearing, m_ordinateAcc, value.acc, value.accAlert, value.accPct);
    y += PICTURE + GAP;
    if (!obstacle.empty() && !Judge(value)) {
        painter.SetFont(fonts::get(MEDIUM));
        painter.SetColor(color::graphFrg);
        painter.TextLT(m_region.x1 + PICTURE + 4 * GAP, y + GAP, obstacle.c_str());
        y += fonts::getheight(MEDIUM) + 2 * GAP;
    }
    if (isDone) DrawDiagnosis(painter, y, value);
    painter.Unclip();
}

// --- The spectrum ---

const containers::Signal<float>* CellObjectsForVesko::GetSpectrum() const {
    if (!m_store->IsShowable() || m_store->GetSampleSignalsSize() == 0) return nullptr;
    // The spectrum counts as not valid, since it is not saved.
    const auto& spectrum = m_store->m_sampleSignals.at(0).signal;
    return spectrum.Len() > 0 ? &spectrum : nullptr;
}

void CellObjectsForVesko::DrawSpectrum(graphic::Painter& painter, const containers::Signal<float>& spectrum) {
    const kovra::ValueTypes type = m_properties.GetValType(instrument::GetValType());
    text::formaterex typeText(32);
    wrapper::valuetype2str(type, typeText);
    m_ordinateSpectrum.SetValueTypes(kovra::ValueTypes::Rms, type);
    m_graphSpectrum.m_valueType = typeText.Finish();

    Abscissa abscissa;
    abscissa.step = engine::EndpointVesko::SPEC_DF * instrument::GetFreqUnitCoef();
    abscissa.unit = instrument::GetFreqUnitText();
    abscissa.logarithmic = m_properties.xMetric == kovra::AxeMetrics::Logarithmic;
    m_graphSpectrum.SetRegion(m_region);
    m_graphSpectrum.SetSignal(&spectrum, abscissa);
    m_graphSpectrum.Draw(painter);
}

// --- The condition ---

void CellObjectsForVesko::DrawSpeed(graphic::Painter& painter, int y) const {
    const double speed = m_store->GetHead().speed;
    text::formaterex out(256);
    out.AddStr(text::Vesko.Speed + " ");
    if (m_store->m_status == engine::Meas::Done && wrapper::IsSpeedKnown(speed)) {
        double shown = 0;
        m_ordinateSpeed.Recalc(speed, shown);
        wrapper::double2str(shown, out);
        out.AddStr(" " + m_ordinateSpeed.GetViewUnitText() + " " + m_speedSourceText);
    } else {
        out.AddStr(wrapper::UNDEF);
    }
    painter.SetFont(fonts::get(FONT));
    painter.SetColor(color::graphFrg);
    painter.TextLT(m_region.x1 + GAP, y, out.Finish());
}

/// A value in large digits, and under it a bar that ends at three times the alert limit.
void CellObjectsForVesko::DrawLevel(graphic::Painter& painter, int y, VeskoPicture picture,
                                    const Ordinate& ordinate, double value, double alert,
                                    uint8_t code) const {
    painter.DrawPicture(m_region.x1 + GAP, y, GetPicture(picture));
    const int x1 = m_region.x1 + GAP + PICTURE + 3 * GAP;
    const int x2 = m_region.x2 - 2 * GAP;

    std::string number = wrapper::UNDEF;
    if (kovra::IsDefinedValue(value)) {
        double shown = 0;
        ordinate.Recalc(value, shown);
        text::formaterex out(64);
        wrapper::double2str_fix(shown, ordinate.GetViewUnit(), out);
        number = out.Finish();
    }
    constexpr int BAR = 6;
    const int centre = y + (PICTURE - BAR) / 2 - 1;
    painter.SetFont(fonts::get(LARGE));
    painter.SetColor(GetColor(Judge(value, alert)));
    painter.TextLC(x1, centre, number.c_str());
    painter.SetFont(fonts::get(FONT));
    painter.SetColor(color::graphFrg);
    // The smaller letters stand lower, on the line of the digits.
    painter.TextLC(x1 + fonts::getwidth(LARGE, (number + " ").c_str()), centre + 3,
                   (ordinate.GetViewUnitText() + " RMS").c_str());

    // Three parts: good, warning and danger.
    const int bottom = y + PICTURE - 1;
    const int width = (x2 - x1 + 1) / 3;
    const int filled = alert > 0 ? (code * 3 * width + 127) / 255 : 0;
    for (int part = 0; part < 3; ++part) {
        const int left = x1 + part * width;
        const int right = left + width - 1 - GAP;
        const int end = std::min(right, x1 + filled - 1);
        painter.SetColor(color::borderNoSel);
        painter.FrameRegion(left, bottom - BAR + 1, right, bottom, 1);
        painter.SetColor(GetColor(part));
        if (end >= left) painter.FillRegion(left, bottom - BAR + 1, end, bottom);
    }
}

/// What is wrong with the machine, the worst first.
std::vector<CellObjectsForVesko::Finding> CellObjectsForVesko::GetFindings(const kovra::VeskoVal& value) {
    const auto& texts = text::Vesko;
    std::vector<Finding> findings;
    const auto add = [&](double part, double alert, VeskoPicture picture, const std::string& text) {
        if (Judge(part, alert) > 0) findings.push_back({part / alert, picture, &text});
    };
    add(value.unbalance, value.velAlert, VeskoPicture::Unbalance, texts.Unbalance);
    add(value.misalignment, value.velAlert, VeskoPicture::Misalignment, texts.Misalignment);
    add(value.looseness, value.velAlert, VeskoPicture::Looseness, texts.Looseness);
    add(value.other, value.velAlert, VeskoPicture::Other, texts.Other);
    add(value.acc, value.accAlert, VeskoPicture::Bearing, texts.BearingFailure);
    std::ranges::stable_sort(findings, std::greater(), &Finding::severity);
    return findings;
}

/// Lines beside a picture, which is scaled to `size`.
struct CellObjectsForVesko::Row {
    VeskoPicture picture;
    int size;
    std::vector<std::string> lines;

    int Height() const { return std::max(size, HeightOf(lines)); }
};

std::vector<CellObjectsForVesko::Row> CellObjectsForVesko::MakeRows(const std::vector<Finding>& findings,
                                                                    int size) const {
    std::vector<Row> rows;
    for (const Finding& finding : findings)
        rows.push_back({finding.picture, size, Wrap(*finding.text, GetTextWidth(size))});
    return rows;
}

/// The width of a text beside a picture of this size.
int CellObjectsForVesko::GetTextWidth(int size) const {
    return m_region.Width() - size - 5 * GAP;
}

int CellObjectsForVesko::GetHeight(const std::vector<Row>& rows) {
    int height = -GAP;
    for (const Row& row : rows)
        height += row.Height() + GAP;
    return height;
}

/// One line each for as many findings as there is room for. The last one says how many more there are.
std::vector<CellObjectsForVesko::Row> CellObjectsForVesko::MakeShortRows(const std::vector<Finding>& findings,
                                                                         int room) const {
    const int count = static_cast<int>(findings.size());
    const int shown = std::clamp((room + GAP) / (SMALL_PICTURE + GAP), 0, count);
    std::vector<Row> rows;
    for (int i = 0; i < shown; ++i) {
        const bool isLast = i == shown - 1 && shown < count;
        const std::string more = isLast ? "  +" + std::to_string(count - shown) : "";
        const int width = GetTextWidth(SMALL_PICTURE) - fonts::getwidth(FONT, more.c_str());
        const std::string text = gui::CutText(*findings[i].text, width, fonts::get(FONT)) + more;
        rows.push_back({findings[i].picture, SMALL_PICTURE, {text}});
    }
    return rows;
}

void CellObjectsForVesko::DrawRow(graphic::Painter& painter, int y, const Row& row) const {
    const int x = m_region.x1 + GAP;
    painter.DrawPicture({x, y + (row.Height() - row.size) / 2, row.size, row.size}, GetPicture(row.picture));
    const int height = HeightOf(row.lines);
    gui::DrawLines(painter, row.lines, fonts::get(FONT), color::graphFrg,
                   {x + row.size + 3 * GAP, y + (row.Height() - height) / 2, GetTextWidth(row.size), height});
}

/// The verdict in words, what is wrong, and the temperature.
void CellObjectsForVesko::DrawDiagnosis(graphic::Painter& painter, int y,
                                        const kovra::VeskoVal& value) const {
    const int bottom = m_region.y2 + 1;
    const int width = m_region.Width() - 2 * GAP;
    const std::optional<int> judgement = Judge(value);
    std::vector<std::string> verdict;
    if (judgement) {
        const std::string* const verdicts[] = {&text::Vesko.ConditionOk, &text::Vesko.ConditionWarning,
                                               &text::Vesko.ConditionDanger};
        verdict = Wrap(*verdicts[*judgement], width);
    }

    // When there is too much to say, the pictures become smaller. If that isn't enough, the verdict is left
    // to the colours of the values. Findings that still have no room show when the cell is alone on the
    // screen.
    const int room = bottom - y;
    const std::vector<Finding> findings = GetFindings(value);
    std::vector<Row> rows;
    const auto fits = [&](int size) {
        rows = MakeRows(findings, size);
        const int above = verdict.empty() ? 0 : HeightOf(verdict) + 3 * GAP;
        return above + GetHeight(rows) <= room;
    };
    if (!fits(PICTURE) && !fits(SMALL_PICTURE)) {
        verdict.clear();
        if (!fits(PICTURE) && !fits(SMALL_PICTURE)) rows = MakeShortRows(findings, room);
    }

    if (!verdict.empty()) {
        gui::DrawLines(painter, verdict, fonts::get(FONT), color::ForLetters(GetColor(judgement)),
                       {m_region.x1 + GAP, y + GAP, width, HeightOf(verdict)});
        y += HeightOf(verdict) + 3 * GAP;
    }
    for (const Row& row : rows) {
        DrawRow(painter, y, row);
        y += row.Height() + GAP;
    }

    if (!kovra::IsDefinedValue(value.temperature)) return;
    const std::string temperature = GetTemperature(value.temperature);
    if (y + PICTURE <= bottom) {
        DrawRow(painter, bottom - PICTURE, {VeskoPicture::Thermo, PICTURE, {temperature}});
    } else {
        painter.SetFont(fonts::get(FONT));
        painter.SetColor(color::graphFrg);
        // The temperature stands below the corner, where the screen may show a status.
        const int below = m_region.y1 + fonts::getheight(FONT) + GAP;
        painter.TextRT(m_region.x2 - GAP, below, temperature.c_str());
    }
}

}  // namespace graph
