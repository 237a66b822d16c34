#include "graph/curves.h"

#include "instrument/global.h"
#include "kovra/measure/enums.h"
#include "wrapper/texts/words.h"

namespace graph {

using kovra::Unit;

namespace {

std::string ValueTypeText(kovra::ValueTypes type) {
    text::formaterex out(32);
    wrapper::valuetype2str(type, out);
    return out.Finish();
}

}  // namespace

// --- What the graph sets share ---

void CellObjectsWithOrdinate::SetParams(kovra::DataCellTypeParam& definition) {
    const bool isNew = !m_defined || !(definition == m_definition);
    m_defined = true;
    m_definition = definition;
    m_ordinate.ResetScale();
    const Unit& unit = definition.GetUnit();
    // The screens choose a view unit of their own, which stays until the measured one changes.
    if (!(unit == m_ordinate.GetMeasuredUnit())) m_ordinate.SetUnits(unit, unit);
    if (!m_properties.unit.IsNone()) m_ordinate.SetUnits(unit, m_properties.unit);
    if (!isNew) return;
    ResetZoom();
    ResetCursor();
}

bool CellObjectsWithOrdinate::SetProperties(const kovra::GraphProperties& properties) {
    const Unit& unit = m_definition.GetUnit();
    if (m_defined && !properties.unit.IsNone()) {
        if (!m_ordinate.SetUnits(unit, properties.unit)) return false;
    } else if (m_defined && !m_properties.unit.IsNone()) {
        m_ordinate.SetUnits(unit, unit);
    }
    const bool isNew = !(properties == m_properties);
    m_properties = properties;
    m_ordinate.SetScale(properties.scale, properties.scaleMax);
    if (isNew) ResetZoom();
    return true;
}

bool CellObjectsWithOrdinate::HasResult() const {
    return m_store && m_store->IsShowable();
}

const containers::Signal<float>* CellObjectsWithOrdinate::GetSignal(uint32_t index) const {
    return HasResult() ? m_store->GetSignal(index) : nullptr;
}

void CellObjectsWithOrdinate::FollowUnit() {
    if (!HasResult()) return;
    const Unit& unit = m_store->m_param.GetUnit();
    if (unit == m_ordinate.GetMeasuredUnit()) return;
    const Unit view = m_properties.unit.IsNone() ? m_ordinate.GetViewUnit() : m_properties.unit;
    if (!m_ordinate.SetUnits(unit, view)) m_ordinate.SetUnits(unit, unit);
}

void CellObjectsWithCurve::Split(const graphic::Region& region) {
    CellObjectsWithOrdinate::Split(region);
    m_graph.SetRegion(region);
}

bool CellObjectsWithCurve::Bound() const {
    if (!HasResult()) return false;
    Bind();
    return true;
}

void CellObjectsWithCurve::ResetZoom() {
    CellObjectsWithOrdinate::ResetZoom();
    m_graph.ResetZoom();
}

void CellObjectsWithCurve::CursorLeft(int step) {
    if (Bound()) m_graph.CursorLeft(step);
}

void CellObjectsWithCurve::CursorRight(int step) {
    if (Bound()) m_graph.CursorRight(step);
}

void CellObjectsWithCurve::ZoomLeft() {
    if (Bound()) m_graph.ZoomOut();
}

void CellObjectsWithCurve::ZoomRight() {
    if (Bound()) m_graph.ZoomIn();
}

void CellObjectsWithCurve::MoveLeft() {
    if (Bound()) m_graph.MoveLeft();
}

void CellObjectsWithCurve::MoveRight() {
    if (Bound()) m_graph.MoveRight();
}

// --- Waveforms ---

Abscissa GetTimeAbscissa(const engine::Meas& store, const containers::Signal<float>* samples) {
    Abscissa abscissa;
    abscissa.step = store.m_param.GetDeltaX();
    abscissa.count = samples ? static_cast<int>(samples->Len()) : store.m_param.GetOutDataLen();
    abscissa.unit = Unit::sec.GetTextW();
    if (abscissa.step * abscissa.count < 1) {
        abscissa.step *= 1000;
        abscissa.unit = Unit::msec.GetTextW();
    }
    if (samples) abscissa.first = store.m_head.zeroIndex * abscissa.step;
    return abscissa;
}

CellObjectsForTime::CellObjectsForTime()
    : CellObjectsWithCurve(m_ordinateTime, m_graphTime), m_graphTime(m_ordinateTime) {
    m_ordinateTime.m_fit = OrdinateCommon::Fit::Symmetric;
}

void CellObjectsForTime::Bind() const {
    const containers::Signal<float>* samples = GetSignal(0);
    m_graph.SetSignal(samples, GetTimeAbscissa(*m_store, samples));
}

void CellObjectsForTime::Draw(graphic::Painter& painter) {
    if (!m_store) return;
    FollowUnit();
    Bind();
    m_graphTime.Draw(painter);
}

// --- Spectra ---

CellObjectsForSpec::CellObjectsForSpec()
    : CellObjectsWithCurve(m_ordinateAmplitude, m_graphSpec), m_graphSpec(m_ordinateAmplitude) {
    m_ordinateAmplitude.m_fit = OrdinateCommon::Fit::FromZero;
}

bool CellObjectsForSpec::SetProperties(const kovra::GraphProperties& properties) {
    if (!CellObjectsWithCurve::SetProperties(properties)) return false;
    m_ordinateAmplitude.SetMetric(properties.yMetric, properties.dbRange);
    m_graphSpec.m_discrete = properties.lines == kovra::GraphLines::Discrete;
    m_graphSpec.m_showPeaks = properties.peaksList;
    return true;
}

void CellObjectsForSpec::SetReference(const kovra::ReferenceSpectrum* reference) {
    m_reference = reference;
    m_referenceValues.clear();
    if (reference) m_referenceValues.assign(reference->values.begin(), reference->values.end());
}

void CellObjectsForSpec::Bind() const {
    const containers::Signal<float>* lines = GetSignal(0);
    const double coefficient = instrument::GetFreqUnitCoef();
    Abscissa abscissa;
    abscissa.first = (lines ? m_store->m_head.x0 : m_store->m_param.GetX1()) * coefficient;
    abscissa.step = m_store->m_param.GetDeltaX() * coefficient;
    abscissa.count = m_store->m_param.GetOutDataLen();
    abscissa.unit = instrument::GetFreqUnitText();
    abscissa.logarithmic = m_properties.xMetric == kovra::AxeMetrics::Logarithmic;
    // In free run a measurement begins anywhere in a turn, and its phases say nothing.
    const bool hasPhases = m_store->m_head.trigger != kovra::TrigEnum::Freerun;
    m_graph.SetSignal(lines, abscissa, hasPhases ? GetSignal(1) : nullptr);
}

void CellObjectsForSpec::BindReference() {
    m_graphSpec.SetReference(nullptr, {}, {});
    if (m_referenceValues.empty()) return;
    const Unit& from = m_reference->definition.GetUnit();
    const Unit& to = m_ordinateAmplitude.GetViewUnit();
    double factor = 1;
    double offset = 0;
    if (!(from == to) && !Unit::GetRelation(&from, &to, factor, offset)) return;
    const double coefficient = instrument::GetFreqUnitCoef();
    Abscissa abscissa;
    abscissa.first = m_reference->head.x0 * coefficient;
    abscissa.step = m_reference->definition.GetDeltaX() * coefficient;
    const auto type = m_properties.GetValType(instrument::GetValType());
    m_graphSpec.SetReference(&m_referenceValues, abscissa,
                             {factor * kovra::GetValueTypeCoef(kovra::ValueTypes::Rms, type), offset});
}

void CellObjectsForSpec::Draw(graphic::Painter& painter) {
    if (!m_store) return;
    const auto type = m_properties.GetValType(instrument::GetValType());
    m_ordinateAmplitude.SetValueTypes(kovra::ValueTypes::Rms, type);
    m_graphSpec.m_valueType = ValueTypeText(type);
    FollowUnit();
    BindReference();
    Bind();
    m_graphSpec.Draw(painter);
}

}  // namespace graph
