#include "dialog/graph.h"

#include <vector>

#include "kovra/measure/choices.h"
#include "utils/number.h"
#include "wrapper/texts/texts.h"

namespace dialog {

namespace {

using Id = pelta::ParamsGp;

/// The settings that the graphs of a kind have, from the top down.
std::vector<Id> GetSettings(kovra::DataType kind) {
    using enum kovra::DataType;
    using enum pelta::ParamsGp;
    switch (kind) {
        case Time:
        case Dorn:
        case EnvTime:
            return {Scale};
        case Orbit:
            return {View, Scale};
        case Spec:
        case EnvSpec:
            return {Scale, AxeX, AxeY, RangeDb, ValueType, GraphLines, PeaksList};
        case Orda:
            return {Scale, ValueType};
        case Aps:
            return {ValueType};
        default:
            return {};
    }
}

}  // namespace

bool Graph::IsEnabled(kovra::DataType kind) {
    return !GetSettings(kind).empty();
}

void Graph::DoMenu() {
    for (const Id id : GetSettings(m_dataType))
        AddRow(id);
}

void Graph::AddRow(Id id) {
    using enum UserEntryTypes;
    using kovra::AxeMetrics, kovra::GraphLines, kovra::GraphScale, kovra::GraphViewOrbit;

    kovra::GraphProperties& g = m_record;
    switch (id) {
        case Id::Scale:
            if (g.scale == GraphScale::User) {
                wrapper::range2str(g.scaleMax, m_value);
                if (g.IsInDecibels(m_dataType)) m_value.AddStr(" dB");
            }
            Row(id, g.scale, wrapper::scale2str)
                .Choices({GraphScale::Max, GraphScale::Auto})
                .Typed(UnsignedDecimal, text::GraphDlg.ScaleFix, 0,
                       g.IsInDecibels(m_dataType) ? text::GraphDlg.Scale + " [dB]" : "");
            break;
        case Id::View:
            Row(id, g.orbitView, wrapper::orbitview2str)
                .Choices({GraphViewOrbit::Orbit, GraphViewOrbit::AB, GraphViewOrbit::XY});
            break;
        case Id::AxeX:
            Row(id, g.xMetric, wrapper::metric2str).Choices({AxeMetrics::Linear, AxeMetrics::Logarithmic});
            break;
        case Id::AxeY:
            Row(id, g.yMetric, wrapper::metric2str)
                .Choices({AxeMetrics::Linear, AxeMetrics::Logarithmic, AxeMetrics::Db});
            break;
        case Id::RangeDb:
            if (g.yMetric != AxeMetrics::Linear)
                Row(id, g.dbRange, wrapper::range2str).Typed(UnsignedDecimal);
            break;
        case Id::ValueType:
            Row(id, g.valueType, wrapper::valuetype2str).Choices(pelta::menu::valTypes);
            break;
        case Id::GraphLines:
            Row(id, g.lines, wrapper::graphlines2str).Choices({GraphLines::Continuous, GraphLines::Discrete});
            break;
        case Id::PeaksList:
            Row(id, g.peaksList, wrapper::yesno2str).Choices(pelta::menu::bools);
            break;
        default:
            break;
    }
}

void Graph::Choose(MenuItem& row, const SubmenuItem& choice) {
    const bool wasInDecibels = m_record.IsInDecibels(m_dataType);
    Settings::Choose(row, choice);
    m_record.CheckScale(wasInDecibels, m_dataType);
}

/// Takes the upper end of the scale, or the range in dB. Both must be above 0.
bool Graph::Type(MenuItem& row, const SubmenuItem&, const std::string& text) {
    const double number = utils::ToNumber<double>(text).value_or(0);
    if (!(number > 0)) return RefuseEntry(row);
    if (Id{row.m_id} == Id::Scale) {
        m_record.scale = kovra::GraphScale::User;
        m_record.scaleMax = number;
    } else {
        m_record.dbRange = number;
    }
    return true;
}

}  // namespace dialog
