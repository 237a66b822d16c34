#pragma once

#include <string>
#include <vector>

#include "containers/signal.h"
#include "graph/columns.h"
#include "graph/ordinate.h"
#include "graphic/painter.h"

namespace graph {

/// Where the values of a signal stand on the x axis, in the unit that is shown.
struct Abscissa {
    double first = 0;
    double step = 1;
    int count = 0;  // of values to come, for the axis of a graph without any
    std::string unit;
    bool logarithmic = false;

    double At(double index) const { return first + step * index; }
    double IndexOf(double x) const { return (x - first) / step; }
    /// Damaged results can name any place and distance for their values. These are then numbered.
    void Repair();
};

/// A signal with equal steps between its values, with axes, reference, cursor and peaks. The signal stays its
/// owner's: it is named with SetSignal before each use, since the store may have changed meanwhile.
class GraphEquidistant {
public:
    bool m_drawX = true;  // each axis with its labels; without them the curve gets their place
    bool m_drawY = true;
    bool m_discrete = false;  // a line for each value
    bool m_showCursor = true;
    bool m_showPeaks = false;   // lists the highest ones
    bool m_fitOrdinate = true;  // to the signal; false where several graphs share it
    std::string m_name;         // before the unit
    std::string m_valueType;    // follows it

    explicit GraphEquidistant(Ordinate& ordinate) : m_ordinate(ordinate) {}

    void SetRegion(const graphic::Region& region) { m_region = region; }

    /// The values in the unit of the measurement, null for none; phases belong to the cursor's text.
    void SetSignal(const containers::Signal<float>* values, const Abscissa& abscissa,
                   const containers::Signal<float>* phases = nullptr);

    /// From the unit of values into that of the view.
    struct Scale {
        double factor = 1;
        double offset = 0;
        double operator()(double value) const { return factor * value + offset; }
    };
    /// Values that are drawn behind the signal; null for none.
    void SetReference(const std::vector<float>* values, const Abscissa& abscissa, const Scale& scale);

    /// Draws everything.
    void Draw(graphic::Painter& painter);

    void ResetZoom() { m_count = 0; }      // shows the whole range
    void ResetCursor() { m_cursor = -1; }  // another kind of signal will come: it goes to the highest value

    // Along the x axis. The cursor moves by values, or by columns where these are wider.
    bool IsCursorLeft() const { return FindNext(-1) >= 0; }
    bool IsCursorRight() const { return FindNext(1) >= 0; }
    void CursorLeft(int step) { MoveCursor(-step); }
    void CursorRight(int step) { MoveCursor(step); }
    bool IsZoomIn() const { return Shown().count > SMALLEST; }
    bool IsZoomOut() const { return Shown().count < Len() - First(); }
    void ZoomIn();
    void ZoomOut();
    bool IsMoveLeft() const { return Shown().first > First(); }
    bool IsMoveRight() const { return Shown().End() < Len(); }
    void MoveLeft();
    void MoveRight();

    /// Shows the same part and the same point as another graph.
    void Follow(const GraphEquidistant& other);

private:
    static constexpr int SMALLEST = 10;  // values that are always shown

    struct Part {
        int first = 0;
        int count = 0;
        int End() const { return first + count; }
    };

    /// The columns of values on the x axis.
    struct Columns {
        graphic::Region plot;
        bool logarithmic = false;
        mathm::TransformationLin<double> lin;
        mathm::TransformationLogLin<double> log;

        int GetPixel(double x) const { return logarithmic ? log.GetYi(x) : lin.GetYi(x); }
        /// The first value at a column or right of it.
        int GetIndex(const Abscissa& abscissa, int length, int pixel) const;
        void Fill(const Abscissa& abscissa, const float* values, int length,
                  std::vector<Column>& columns) const;
    };

    int Len() const;
    int First() const;  // a logarithmic axis begins above 0
    Part Shown() const;
    void Show(int first, int count);
    graphic::Region GetPlot() const;
    Columns GetColumnsOf(const graphic::Region& plot) const;
    int GetHighest(int from, int to) const;
    /// The highest value of the next column in a direction, -1 when there is none.
    int FindNext(int direction) const;
    void MoveCursor(int step);

    /// Finds the columns of all curves on a plot, and fits the ordinate to them.
    void Prepare(const Columns& columns);
    void DrawAxes(graphic::Painter& painter, const Columns& columns, const std::vector<AxeItem>& labels);
    void DrawCurve(graphic::Painter& painter, const graphic::Region& plot, const std::vector<Column>& columns,
                   const Scale& scale) const;
    /// From the top of the plot down.
    void DrawCursor(graphic::Painter& painter, const Columns& columns, int width, int height);
    std::string GetCursorText(int width) const;
    std::vector<std::string> GetPeaks() const;  // the highest ones as texts
    void DrawPeaks(graphic::Painter& painter, const graphic::Region& plot) const;

    Ordinate& m_ordinate;
    graphic::Region m_region;

    const containers::Signal<float>* m_values = nullptr;
    const containers::Signal<float>* m_phases = nullptr;
    Abscissa m_abscissa;
    const std::vector<float>* m_reference = nullptr;
    Abscissa m_referenceAbscissa;
    Scale m_referenceScale;
    Scale m_scale;

    int m_first = 0;  // the part that is shown
    int m_count = 0;  // 0 for all
    int m_axeYWidth = 0;
    int m_cursor = -1;  // -1 until it is drawn or moved

    std::vector<Column> m_columns;  // kept to allocate once
    std::vector<Column> m_referenceColumns;
};

}  // namespace graph
