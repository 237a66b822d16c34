#include "graph/values.h"

#include <algorithm>
#include <cfloat>

#include "graphic/fonts.h"
#include "gui/lines.h"
#include "instrument/global.h"
#include "text/strings.h"
#include "wrapper/run/limitschecker.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/run/recorder.h"
#include "wrapper/texts/times.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace graph {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
using kovra::DataType;
using kovra::Unit;

namespace {

constexpr int SMALL_LINE = 16;
constexpr int LARGE_LINE = 27;

/// What a line shows of a result.
enum class What {
    Measured,  // a value with its unit
    FromRms,   // a value with its unit, as the value type that the user wants to see
    Plain,     // a number without a unit
    Decibels,
    Phase,
    Speed,  // the machine's speed during the measurement
    Celsius,
    Fahrenheit,
    ShaftX,  // the place of the shaft along an axis
    ShaftY,
};

struct Row {
    DataType type;
    What what;
    int signal;
    const std::string* caption = nullptr;  // null where the title says it all
};

constexpr Row ROWS[] = {
    {DataType::Stat, What::Measured, 0},
    {DataType::EnvStat, What::Measured, 0},
    {DataType::Smax, What::Measured, 0},
    {DataType::Speed, What::Measured, 0},
    {DataType::Dc, What::Measured, 0},
    {DataType::IrTemperature, What::Celsius, 0},
    {DataType::IrTemperature, What::Fahrenheit, 0},
    {DataType::Aps, What::FromRms, 0, &text::GraphDlg.PrimaryCursorAmpl},
    {DataType::Aps, What::Phase, 1, &text::GraphDlg.PrimaryCursorPhase},
    {DataType::Aps, What::Speed, 0, &text::GraphDlg.AxeZSpeed},
    {DataType::Gaps, What::Measured, 0, &text::GraphDlg.PrimaryCursorA},
    {DataType::Gaps, What::Measured, 1, &text::GraphDlg.PrimaryCursorB},
    {DataType::Gaps, What::ShaftX, 0, &text::GraphDlg.PrimaryCursorX},
    {DataType::Gaps, What::ShaftY, 0, &text::GraphDlg.PrimaryCursorY},
    {DataType::PhaseShift, What::Plain, 0, &text::GraphDlg.PrimaryCursorAmpl},
    {DataType::PhaseShift, What::Phase, 1, &text::GraphDlg.PrimaryCursorPhase},
    {DataType::PhaseShift, What::Plain, 2, &text::GraphDlg.PrimaryCursorCoh},
    {DataType::Ultrasound, What::Decibels, 0, &text::Ultrasound.Level},
    {DataType::Ultrasound, What::Plain, 1, &text::Ultrasound.ShockFactor},
};

std::string Text(auto function, const auto&... values) {
    text::formaterex out(64);
    function(values..., out);
    return out.Finish();
}

std::string NumberText(double value) {
    if (!kovra::IsDefinedValue(value)) return wrapper::UNDEF;
    return Text(
        [](double number, text::formater& out) { wrapper::double2str(number, 3, false, true, true, out); },
        value);
}

/// A value of a result, undefined when it is missing.
double GetValue(const engine::Meas& store, What what, int signal) {
    const auto place = [&] { return store.GetShaftSensors().GetPlace(store.GetValue(0), store.GetValue(1)); };
    const float value = what == What::ShaftX   ? place().x
                        : what == What::ShaftY ? place().y
                                               : store.GetValue(signal);
    return value == FLT_MAX ? kovra::GetUndefinedValue() : value;
}

bool IsRelated(const Unit& from, const Unit& to) {
    double factor = 1;
    double offset = 0;
    return from == to || Unit::GetRelation(&from, &to, factor, offset);
}

void DrawJudged(graphic::Painter& painter, graphic::Font* font, const graphic::Color& textColor, int x, int y,
                const std::string& text) {
    if (IsFaint(textColor)) {
        const int height = fonts::getfontheight(font);
        painter.SetColor(color::graphFrg);
        painter.FillRectangle(x - 2, y - height / 2, fonts::getfontwidth(font, text.c_str()) + 4, height);
    }
    painter.SetFont(font);
    painter.SetColor(textColor);
    painter.TextLC(x, y, text.c_str());
}

}  // namespace

bool IsFaint(const graphic::Color& zone) {
    const auto brightness = [](const graphic::Color& c) {
        return (299 * c.r + 587 * c.g + 114 * c.b) / 1000;
    };
    return std::abs(brightness(zone) - brightness(color::graphBckg)) < 60;
}

double Convert(double value, const Unit& from, const Unit& to) {
    double factor = 1;
    double offset = 0;
    if (from == to || !kovra::IsDefinedValue(value)) return value;
    if (!Unit::GetRelation(&from, &to, factor, offset)) return kovra::GetUndefinedValue();
    return factor * value + offset;
}

double Convert(double value, const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to) {
    const double factor = GetDetectFactor(from, to);
    // Crest factors have no unit. Still, one of a velocity can't be compared with one of an acceleration.
    if (factor == 0 || !IsRelated(from.GetUnit(), to.GetUnit())) return kovra::GetUndefinedValue();
    return Convert(kovra::IsDefinedValue(value) ? factor * value : value, from.GetValueUnit(),
                   to.GetValueUnit());
}

double GetDetectFactor(const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to) {
    if (from.type != to.type) return 0;
    const kovra::DetectTypes* const a = from.GetDetectAddr();
    const kovra::DetectTypes* const b = to.GetDetectAddr();
    if (!a || !b || *a == *b) return 1;
    const double factor = kovra::GetDetectTypeCoef(*a, *b);
    return factor == 1 ? 0 : factor;  // GetDetectTypeCoef gives 1 where there is no factor
}

wrapper::AlarmEx Judge(const engine::Meas& store, const kovra::DataCellTypeParam& definition,
                       const wrapper::LimitsChecker* limits) {
    if (!limits || !store.IsShowable() || wrapper::IsSignalBad(store.GetHead().status)) return {};
    const double value = Convert(GetValue(store, What::Measured, 0), store.m_param, definition);
    if (!kovra::IsDefinedValue(value)) return {};
    wrapper::AlarmEx zone = limits->Check(value, store.GetHead().speed);
    // The value is shown with the detector that it was measured with, for which the bounds don't hold.
    if (GetDetectFactor(store.m_param, definition) != 1) zone.range.clear();
    return zone;
}

bool CellObjectsWithLines::HasResult() const {
    return m_store && m_store->IsShowable();
}

void CellObjectsWithLines::Draw(graphic::Painter& painter) {
    const std::vector<Line> lines = GetLines();
    const int count = static_cast<int>(lines.size());
    const int height = std::min(m_region.Height() / std::max(count, 1), 2 * SMALL_LINE);
    const bool large = height >= LARGE_LINE;
    graphic::Font* const small = fonts::get(0);
    graphic::Font* const caption = fonts::get(large ? 2 : 1);
    graphic::Font* const value = fonts::get(large ? 3 : 2);

    const int left = m_region.x1 + 3;
    int y = m_region.y1 + (m_region.Height() - count * height) / 2 + height / 2;
    for (const Line& line : lines) {
        int right = m_region.x2 - 1;
        const auto draw = [&](graphic::Font* font, const graphic::Color& textColor, std::string text) {
            if (text.empty()) return;
            if (fonts::getfontwidth(font, text.c_str()) > right - left) {
                font = caption;
                text = gui::CutText(text, right - left, font);
            }
            const int width = fonts::getfontwidth(font, text.c_str());
            DrawJudged(painter, font, textColor, right - width, y, text);
            right -= width + fonts::getfontwidth(font, " ");
        };
        draw(caption, color::graphFrg, line.unit);
        draw(value, line.color, line.value);
        draw(small, color::borderNoSel, line.reference);
        if (line.zone != ' ')
            DrawJudged(painter, value, line.color, left, y, std::string(1, line.zone));
        else
            DrawJudged(painter, caption, color::graphFrg, left, y,
                       gui::CutText(line.caption, right - left, caption));
        y += height;
    }
}

CellObjectsForValues::CellObjectsForValues(DataType type) : m_type(type) {}

void CellObjectsForValues::SetParams(kovra::DataCellTypeParam& definition) {
    m_definition = definition;
}

bool CellObjectsForValues::SetProperties(const kovra::GraphProperties& properties) {
    if (!properties.unit.IsNone() && !IsRelated(m_definition.GetValueUnit(), properties.unit)) return false;
    m_properties = properties;
    return true;
}

int CellObjectsForValues::GetMinHeight() const {
    return SMALL_LINE * static_cast<int>(std::ranges::count(ROWS, m_type, &Row::type));
}

std::vector<CellObjectsWithLines::Line> CellObjectsForValues::GetLines() const {
    // A stored result can have another unit than the definition has now.
    const kovra::DataCellTypeParam& source = HasResult() ? m_store->m_param : m_definition;
    const Unit& measured = source.GetValueUnit();
    const Unit& wanted = m_properties.unit.IsNone() ? m_definition.GetValueUnit() : m_properties.unit;
    const Unit& unit = IsRelated(measured, wanted) ? wanted : measured;
    std::vector<Line> lines;
    for (const Row& row : ROWS) {
        if (row.type != m_type) continue;
        Line& line = lines.emplace_back();
        if (row.caption) line.caption = *row.caption;

        double value = HasResult() ? GetValue(*m_store, row.what, row.signal) : kovra::GetUndefinedValue();
        switch (row.what) {
            case What::Measured:
            case What::ShaftX:
            case What::ShaftY:
            case What::FromRms: {
                value = Convert(value, measured, unit);
                if (!source.IsUnitHidden()) line.unit = Text(wrapper::unit2str, unit);
                if (const kovra::DetectTypes* const detect = source.GetDetectAddr())
                    line.unit += (line.unit.empty() ? "" : " ") + Text(wrapper::detect2str, *detect);
                if (row.what != What::FromRms) break;
                const kovra::ValueTypes type = m_properties.GetValType(instrument::GetValType());
                if (kovra::IsDefinedValue(value))
                    value *= kovra::GetValueTypeCoef(kovra::ValueTypes::Rms, type);
                line.unit += " " + Text(wrapper::valuetype2str, type);
                break;
            }
            case What::Plain:
                break;
            case What::Decibels:
                line.unit = "dB";
                break;
            case What::Phase:
                line.unit = "°";
                line.value = Text(wrapper::phase2str, value);
                break;
            case What::Speed:
                line.unit = instrument::GetSpeedUnitText();
                line.value = Text(wrapper::rev2str, HasResult() ? m_store->GetHead().speed : 0.0);
                break;
            case What::Celsius:
                line.unit = Text(wrapper::unit2str, Unit::celsius);
                break;
            case What::Fahrenheit:
                line.unit = Text(wrapper::unit2str, Unit::fahrenheit);
                if (kovra::IsDefinedValue(value)) value = value * 9 / 5 + 32;
                break;
        }
        if (line.value.empty()) line.value = NumberText(value);
    }
    if (m_definition.GetStaticCnt() != 1 || lines.empty()) return lines;

    // A single value is judged, and compared with the reference.
    Line& line = lines.front();
    if (HasResult()) AddVerdict(line);
    if (!m_reference) return lines;
    const double reference = Convert(m_reference->value, m_reference->definition, source);
    if (kovra::IsDefinedValue(reference)) line.reference = NumberText(Convert(reference, measured, unit));
    return lines;
}

void CellObjectsForValues::AddVerdict(Line& line) const {
    const wrapper::AlarmEx zone = Judge(*m_store, m_definition, m_limits);
    if (zone.alarm) {
        line.color = *zone.alarm;
        line.zone = zone.letter;
        return;
    }
    // Without a verdict, the reason stands where its letter would be.
    wrapper::MeasStatus status;
    status.check(*m_store);
    if (!status.isOk())
        line.caption = status.getDetail(false);
    else if (!zone.obstacle.empty())
        line.caption = zone.obstacle;
}

int CellObjectsForRecord::GetMinHeight() const {
    return 3 * SMALL_LINE;
}

std::vector<CellObjectsWithLines::Line> CellObjectsForRecord::GetLines() const {
    const std::string& length = text::Recorder.Length;
    if (!HasResult() || m_store->m_recorderReports.empty()) return {{length, wrapper::UNDEF}};

    const engine::RecorderReport& report = m_store->m_recorderReports.front();
    const double megabytes = (report.dataBytesWritten + report.previewBytesWritten) / 1e6;
    std::vector<Line> lines = {
        {length, Text(wrapper::interval2str, report.framesWritten * report.frameInterval)},
        {"", NumberText(megabytes), "MB"},
    };
    if (report.status != engine::RecorderStat::Ok)
        lines.push_back({.value = wrapper::recErrMsg(report.status), .color = color::err});
    return lines;
}

}  // namespace graph
