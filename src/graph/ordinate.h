#pragma once

#include <string>
#include <vector>

#include "containers/signal.h"
#include "graph/axis.h"
#include "kovra/core/unit.h"
#include "kovra/core/values.h"
#include "kovra/measure/enums.h"

namespace graph {

/// The smallest and the largest value of a signal; Empty without any.
struct Extremes {
    double min = 1;
    double max = 0;

    bool Empty() const { return min > max; }
    void Add(double value);  // leaves a missing value out
    void Add(const Extremes& other);
};

/// The rows of a linear or logarithmic value axis.
struct Rows {
    bool logarithmic = false;
    mathm::TransformationLin<double> lin;
    mathm::TransformationLogLin<double> log;

    int operator()(double value) const { return logarithmic ? log.GetYi(value) : lin.GetYi(value); }
};

/// Converts values into the unit that a graph shows.
struct Scale {
    double factor = 1;
    double offset = 0;
    double operator()(double value) const { return factor * value + offset; }
};

/// The value axis of a graph: its units, and the values that it shows.
class OrdinateCommon {
public:
    /// Where the limits lie when they are fitted to a signal.
    enum class Fit {
        MinMax,
        Symmetric,  // as far below 0 as above; like MinMax when there is a fit factor
        FromZero,
        Phase,  // in degrees, in the phase range of the instrument
    };

    virtual ~OrdinateCommon() = default;

    /// Takes a value from the unit of the measurement into that of the view. A missing one stays missing.
    void Recalc(const double& value, double& out) const;
    Scale GetViewScale() const { return {m_factor, m_offset}; }  // what Recalc does to a value

    const std::string& GetViewUnitText() const { return m_viewText; }
    const kovra::Unit& GetViewUnit() const { return m_view; }
    const kovra::Unit& GetMeasuredUnit() const { return m_measured; }
    bool IsInDecibels() const { return m_metric == kovra::AxeMetrics::Db; }

    // The shown limits, in the view unit. On a logarithmic axis both are above 0.
    double m_min = 0;
    double m_max = 1;

    /// The least distance between fitted limits, as a multiple of the signal's span; 0 for none.
    double m_fitFactor = 0;
    Fit m_fit = Fit::MinMax;

    /// `userMax` is the upper end as the user has typed it: in the view unit, or in decibels.
    void SetScale(kovra::GraphScale mode, double userMax);
    void SetMetric(kovra::AxeMetrics metric, double dbRange);

    /// Takes in the extremes of what is to be drawn next, in the view unit, and moves the limits as the scale
    /// mode asks.
    void SetSignal(const Extremes& extremes);
    /// Fits the limits to the last signal, whatever they were.
    void FitMaxScale();
    /// Lets the scale start anew with the next signal.
    void ResetScale() { m_fitted = m_ranged = false; }

    // Zoom by 2 and moves by a quarter of what is shown, within the whole range.
    bool IsZoomIn() const { return m_share / 2 >= SMALLEST_SHARE; }
    bool IsZoomOut() const { return m_share < 1; }
    bool IsMoveUp() const { return !KeepsZero() && m_low + m_share < 1; }
    bool IsMoveDown() const { return !KeepsZero() && m_low > 0; }
    void ZoomIn();
    void ZoomOut();
    void MoveUp();
    void MoveDown();
    void ResetZoom();

    Rows GetRows(int bottom, int top) const;
    std::vector<AxeItem> GetLabels(int bottom, int top) const;

protected:
    double m_factor = 1;
    double m_offset = 0;
    kovra::Unit m_measured;
    kovra::Unit m_view;
    std::string m_viewText;

private:
    static constexpr double SMALLEST_SHARE = 0.001;

    bool IsLogarithmic() const { return m_metric != kovra::AxeMetrics::Linear; }
    bool KeepsZero() const { return m_fit == Fit::FromZero && !IsLogarithmic(); }
    void SetRange(double min, double max);
    void SetTop(double top);
    void SetTopInDecibels(double top);
    void FitTo(const Extremes& extremes);
    void Zoom(double share);
    void Show();

    kovra::GraphScale m_mode = kovra::GraphScale::Max;
    double m_userMax = 1;
    kovra::AxeMetrics m_metric = kovra::AxeMetrics::Linear;
    double m_dbRange = 100;

    Extremes m_signal;      // the extremes of the last signal that had values
    bool m_fitted = false;  // the range was fitted to a signal; in the mode Max it then only grows

    bool m_ranged = false;  // the range was set since ResetScale
    double m_rangeMin = 0;  // the lower end of the whole range
    double m_rangeMax = 1;  // the upper end of the whole range
    double m_low = 0;       // where the shown part of the range begins, from 0 to 1
    double m_share = 1;     // how much of the range is shown
};

/// A value axis that can show another unit or another type of value than was measured.
class Ordinate : public OrdinateCommon {
public:
    using OrdinateCommon::Recalc;

    /// False for units that are not related; nothing changes then.
    bool SetUnits(const kovra::Unit& measured, const kovra::Unit& view);

    /// Shows another type of value than was measured, such as peaks for RMS values.
    void SetValueTypes(kovra::ValueTypes measured, kovra::ValueTypes view);

    /// Takes all values of a signal into the unit of the view. A missing one stays missing.
    virtual void Recalc(const containers::Signal<float>* in, containers::Signal<float>* out) const;

private:
    double m_unitFactor = 1;
    double m_typeFactor = 1;
};

}  // namespace graph
