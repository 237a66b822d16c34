#include "graph/ordinate.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "graphic/fonts.h"
#include "instrument/global.h"
#include "mathm/nice.h"

namespace graph {

using kovra::AxeMetrics;
using kovra::GraphScale;
namespace nice = mathm::nice;

namespace {

constexpr double MOST_DECIBELS = 1000;  // larger ranges and limits can be typed, and are cut to this

double Decibels(double ratio) {
    return 20 * std::log10(ratio);
}

double Ratio(double decibels) {
    return std::pow(10, decibels / 20);
}

}  // namespace

void Extremes::Add(double value) {
    if (!(std::abs(value) < FLT_MAX)) return;
    const bool first = Empty();
    min = first ? value : std::min(min, value);
    max = first ? value : std::max(max, value);
}

void Extremes::Add(const Extremes& other) {
    if (other.Empty()) return;
    Add(other.min);
    Add(other.max);
}

void OrdinateCommon::Recalc(const double& value, double& out) const {
    out = kovra::IsDefinedValue(value) ? m_factor * value + m_offset : value;
}

void OrdinateCommon::SetScale(GraphScale mode, double userMax) {
    const bool isUsable = userMax > 0 && userMax < FLT_MAX;  // projects of the PC software may leave it unset
    m_mode = mode == GraphScale::User && !isUsable ? GraphScale::Auto : mode;
    m_userMax = userMax;
    ResetScale();
}

void OrdinateCommon::SetMetric(AxeMetrics metric, double dbRange) {
    m_metric = metric;
    m_dbRange = dbRange > 0 && kovra::IsDefinedValue(dbRange) ? std::min(dbRange, MOST_DECIBELS) : 100;
    ResetScale();
}

void OrdinateCommon::SetSignal(const Extremes& extremes) {
    if (!extremes.Empty()) m_signal = extremes;
    if (m_mode == GraphScale::User && m_fit != Fit::Phase) {
        if (m_fit == Fit::FromZero && IsInDecibels())
            SetTopInDecibels(m_userMax);
        else if (m_fit == Fit::FromZero)
            SetTop(m_userMax);
        else
            SetRange(-m_userMax, m_userMax);
        return;
    }
    if (extremes.Empty()) {
        // Until there is a signal, the axis shows a default range.
        if (!m_ranged) FitTo({0, 0});
        m_fitted = false;
        return;
    }
    if (m_mode != GraphScale::Max || !m_fitted) return FitTo(extremes);
    if (extremes.max <= m_rangeMax && (m_fit == Fit::FromZero || extremes.min >= m_rangeMin)) return;
    Extremes widest{m_rangeMin, m_rangeMax};
    widest.Add(extremes);
    FitTo(widest);
}

void OrdinateCommon::FitMaxScale() {
    if (!m_signal.Empty()) FitTo(m_signal);
}

void OrdinateCommon::FitTo(const Extremes& extremes) {
    m_fitted = true;
    const double largest = std::max(std::abs(extremes.min), std::abs(extremes.max));
    if (m_fit == Fit::FromZero) {
        if (!IsInDecibels()) return SetTop(extremes.max > 0 ? nice::getupper(extremes.max) : 1);
        return SetTopInDecibels(
            extremes.max > 0 ? nice::getupperdb(Decibels(extremes.max / m_view.GetReference())) : 0);
    }
    if (m_fit == Fit::Phase) {
        if (instrument::GetPhaseRange() == instrument::PhaseRanges::From0To360) return SetRange(0, 360);
        const double range = largest > 0 ? nice::getupperphase(largest) : 1;
        return SetRange(-range, range);
    }
    if (m_fit == Fit::Symmetric && m_fitFactor == 0) {
        const double range = largest > 0 ? nice::getupper(largest) : 1;
        return SetRange(-range, range);
    }

    const double span = extremes.max - extremes.min;
    const double margin = m_fitFactor == 0 ? 0 : (m_fitFactor * span - span) / 2;
    const double min = extremes.min - margin;
    const double max = extremes.max + margin;
    SetRange(nice::getlower(min), nice::getupper(max > min ? max : min + 1));
}

void OrdinateCommon::SetTop(double top) {
    SetRange(IsLogarithmic() ? top / Ratio(m_dbRange) : 0, top);
}

void OrdinateCommon::SetTopInDecibels(double top) {
    SetTop(m_view.GetReference() * Ratio(std::min(top, MOST_DECIBELS)));
}

void OrdinateCommon::SetRange(double min, double max) {
    m_ranged = true;
    m_rangeMin = min;
    m_rangeMax = max;
    Show();
}

void OrdinateCommon::Show() {
    const double high = m_low + m_share;
    if (IsLogarithmic() && m_rangeMin > 0) {
        const double decades = m_rangeMax / m_rangeMin;
        m_min = m_rangeMin * std::pow(decades, m_low);
        m_max = m_rangeMin * std::pow(decades, high);
    } else {
        const double span = m_rangeMax - m_rangeMin;
        m_min = m_rangeMin + span * m_low;
        m_max = m_rangeMin + span * high;
    }
}

void OrdinateCommon::Zoom(double share) {
    const double center = m_low + m_share / 2;
    m_share = std::min(share, 1.0);
    m_low = KeepsZero() ? 0 : std::clamp(center - m_share / 2, 0.0, 1 - m_share);
    Show();
}

void OrdinateCommon::ZoomIn() {
    if (IsZoomIn()) Zoom(m_share / 2);
}

void OrdinateCommon::ZoomOut() {
    if (IsZoomOut()) Zoom(m_share * 2);
}

void OrdinateCommon::MoveUp() {
    if (IsMoveUp()) m_low = std::min(m_low + m_share / 4, 1 - m_share);
    Show();
}

void OrdinateCommon::MoveDown() {
    if (IsMoveDown()) m_low = std::max(m_low - m_share / 4, 0.0);
    Show();
}

void OrdinateCommon::ResetZoom() {
    m_low = 0;
    m_share = 1;
    Show();
}

Rows OrdinateCommon::GetRows(int bottom, int top) const {
    Rows rows;
    rows.logarithmic = IsLogarithmic() && m_min > 0;
    if (rows.logarithmic)
        rows.log = mathm::TransformationLogLin<double>::Through(m_min, bottom, m_max, top);
    else
        rows.lin = mathm::TransformationLin<double>::Through(m_min, bottom, m_max, top);
    return rows;
}

std::vector<AxeItem> OrdinateCommon::GetLabels(int bottom, int top) const {
    // A label may stick out by half its height.
    const int margin = graphic::fonts::getheight(0) / 2;
    const Rows rows = GetRows(bottom, top);
    if (rows.logarithmic && m_metric == AxeMetrics::Logarithmic)
        return GetLogLabels(rows.log, m_min, m_max, AxeDirection::Vertical, bottom + margin, top - margin);

    AxeValuesCommon<double> axis(AxeDirection::Vertical);
    const auto create = [&](double min, double max, const double* steps, int count) {
        axis.Create(bottom, top, bottom + margin, top - margin, min, max, min, max, steps, count);
    };
    // With quarters, a limit of 25 or 50 gets a label more often.
    static constexpr double tenths[] = {1, 2, 5, 10};
    static constexpr double quarters[] = {1, 2.5, 5, 10};
    const double first = std::pow(10, std::floor(std::log10(std::max(std::abs(m_max), DBL_MIN))));
    const double mantissa = std::abs(m_max) / first;
    const bool isQuarter = std::abs(mantissa - 2.5) < 0.01 || std::abs(mantissa - 5) < 0.01;
    const double* steps = isQuarter ? quarters : tenths;
    if (rows.logarithmic) {
        const double min = Decibels(m_min / m_view.GetReference());
        const double max = Decibels(m_max / m_view.GetReference());
        if (max - min >= 40) {
            // A label every 20 dB, or every 40, 60 and so on when they need more room. If they don't fit all
            // the same, only the ends have one.
            const double room = 1.5 * graphic::fonts::getheight(0) * (max - min) / std::max(bottom - top, 1);
            const double step = std::clamp(std::ceil(room / 20), 1.0, 5.0) * 2;
            const double twenties[] = {step, 10 * step};
            create(min, max, twenties, 2);
        } else {
            create(min, max, steps, std::size(tenths));
        }
    } else {
        create(m_min, m_max, steps, std::size(tenths));
    }
    return axis.GetItems();
}

bool Ordinate::SetUnits(const kovra::Unit& measured, const kovra::Unit& view) {
    double factor = 1;
    double offset = 0;
    // A user's unit is related to nothing but itself.
    if (!(measured == view) && !kovra::Unit::GetRelation(&measured, &view, factor, offset)) return false;
    if (measured == m_measured && view == m_view) return true;
    m_unitFactor = factor;
    m_offset = offset;
    m_factor = m_unitFactor * m_typeFactor;
    m_measured = measured;
    m_view = view;
    m_viewText = view.GetTextW();
    ResetScale();
    return true;
}

void Ordinate::SetValueTypes(kovra::ValueTypes measured, kovra::ValueTypes view) {
    const double factor = kovra::GetValueTypeCoef(measured, view);
    if (factor == m_typeFactor) return;
    m_typeFactor = factor;
    m_factor = m_unitFactor * m_typeFactor;
    ResetScale();
}

void Ordinate::Recalc(const containers::Signal<float>* in, containers::Signal<float>* out) const {
    out->SetLen(in->Len());
    std::transform(in->begin(), in->end(), out->begin(), [this](float value) {
        return std::abs(value) < FLT_MAX ? static_cast<float>(m_factor * value + m_offset) : value;
    });
}

}  // namespace graph
