#pragma once

#include <string>
#include <vector>

#include "graphic/painter.h"
#include "kovra/core/filetime.h"
#include "mathm/transformation.h"

// Ticks and labels of axes, in font slot 0.
namespace graph {

struct AxeItem {
    int pixel = 0;     // where the tick stands
    std::string text;  // empty for a tick without a label
    int center = 0;    // the middle of the text, which may stand beside its tick at the ends of an axis
};

/// Collects labels that are given one by one.
class AxeValuesPush {
public:
    int m_min = 0;  // labels may use the columns from here to m_max
    int m_max = 0;
    std::vector<AxeItem> m_items;

    void clear() { m_items.clear(); }
    void pushx(const std::string& text, int x);
};

/// How an axis runs. Labels that stand under one another need more room than those side by side.
enum class AxeDirection { Horizontal, Vertical };

/// A linear axis with labels at round values.
template <class T>
class AxeValuesCommon {
public:
    explicit AxeValuesCommon(AxeDirection direction = AxeDirection::Horizontal) : m_direction(direction) {}

    /// The values from valueMin to valueMax lie on the pixels from pixelFirst to pixelLast. The labels show
    /// the same range in the unit of the view, from viewMin to viewMax, at the multiples of a round step: an
    /// entry of `steps` times a power of ten. They stay between labelFirst and labelLast.
    void Create(int pixelFirst, int pixelLast, int labelFirst, int labelLast, T valueMin, T valueMax,
                T viewMin, T viewMax, const T* steps, int stepCount);

    int GetPixel(T value) const { return m_transformation.GetYi(value); }
    const std::vector<AxeItem>& GetItems() const { return m_items; }

private:
    AxeDirection m_direction;
    mathm::TransformationLin<T> m_transformation;
    std::vector<AxeItem> m_items;
};

extern template class AxeValuesCommon<double>;

/// Labels of a logarithmic axis that shows the values from min to max: at round values of each decade. Where
/// fewer than two of these are in sight, the labels stand as on a linear axis.
std::vector<AxeItem> GetLogLabels(const mathm::TransformationLogLin<double>& transformation, double min,
                                  double max, AxeDirection direction, int labelFirst, int labelLast);

/// A time axis: seconds since a reference, with labels at round times.
class AxeTimes {
public:
    void Create(int pixelFirst, int pixelLast, int labelFirst, int labelLast, double secondsMin,
                double secondsMax, kovra::_FILETIME reference);

    int GetPixel(double seconds) const { return m_transformation.GetYi(seconds); }
    const std::vector<AxeItem>& GetItems() const { return m_items; }

private:
    mathm::TransformationLin<double> m_transformation;
    std::vector<AxeItem> m_items;
};

/// The rows that the x axis takes below a graph, with its ticks and labels.
int GetAxeXHeight();

/// Draws ticks from y downwards, with their labels below them.
void DrawAxeValuesX(graphic::Painter& painter, const graphic::Color& color, int y,
                    const std::vector<AxeItem>& items);
/// Draws ticks from x to the left, with their labels left of them.
void DrawAxeValuesY(graphic::Painter& painter, const graphic::Color& color, int x,
                    const std::vector<AxeItem>& items);

}  // namespace graph
