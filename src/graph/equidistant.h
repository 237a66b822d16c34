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
    int count = 0;  // how many values will come: the axis shows their range before they do
    std::string unit;
    bool logarithmic = false;

    double At(double index) const { return first + step * index; }
    double IndexOf(double x) const { return (x - first) / step; }
    /// Damaged results can name any beginning and step. A beginning that makes no sense becomes 0, a step 1.
    void Repair();
};

/// A signal with equal steps between its values, with axes, reference, cursor and peaks. The signal stays its
/// owner's: it is named with SetSignal before each use, since the store may have changed meanwhile.
class GraphEquidistant {
public:
    bool m_drawX = true;      // the x axis; without it the curve gets its place
    bool m_drawY = true;      // the value axis; without it the curve gets its place
    bool m_discrete = false;  // a line for each value in place of a curve
    bool m_showCursor = true;
    bool m_showPeaks = false;   // lists the highest peaks
    bool m_fitOrdinate = true;  // fits the value axis to the signal; false where several graphs share it
    std::string m_name;         // names the signal, above the plot
    std::string m_valueType;    // stands behind the unit, such as "RMS"

    explicit GraphEquidistant(Ordinate& ordinate) : m_ordinate(ordinate) {}

    void SetRegion(const graphic::Region& region) { m_region = region; }

    /// Names the values, in the unit of the measurement; null for none. The cursor's text tells the phases.
    void SetSignal(const containers::Signal<float>* values, const Abscissa& abscissa,
                   const containers::Signal<float>* phases = nullptr);

    /// Values that are drawn behind the signal; null for none.
    void SetReference(const std::vector<float>* values, const Abscissa& abscissa, const Scale& scale);

    void Draw(graphic::Painter& painter);

    void ResetZoom() { m_count = 0; }      // shows the whole range
    void ResetCursor() { m_cursor = -1; }  // the cursor goes to the highest value of the next signal

    // Cursor, zoom and moves along the x axis. The cursor moves by values, or by columns that hold several.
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
    static constexpr int SMALLEST = 10;  // zooming in ends at so many values

    struct Part {
        int first = 0;
        int count = 0;
        int End() const { return first + count; }
    };

    /// Tells which columns of the plot the values stand on.
    struct Columns {
        graphic::Region plot;
        bool logarithmic = false;
        mathm::TransformationLin<double> lin;
        mathm::TransformationLogLin<double> log;

        int GetPixel(double x) const { return logarithmic ? log.GetYi(x) : lin.GetYi(x); }
        /// The index of the first value at a column or right of it.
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
    /// The index that the cursor moves to: that of the highest value in the next column, -1 at the end.
    int FindNext(int direction) const;
    void MoveCursor(int step);

    /// Finds the columns of all curves on a plot, and fits the ordinate to them.
    void Prepare(const Columns& columns);
    void DrawAxes(graphic::Painter& painter, const Columns& columns, const std::vector<AxeItem>& labels);
    void DrawCurve(graphic::Painter& painter, const graphic::Region& plot, const std::vector<Column>& columns,
                   const Scale& scale) const;
    /// Draws a line or a mark of this size at the cursor, from the top of the plot down.
    void DrawCursor(graphic::Painter& painter, const Columns& columns, int width, int height);
    std::string GetCursorText(int width) const;
    std::vector<std::string> GetPeaks() const;  // the highest peaks, such as "50.00: 1.23"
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

    int m_first = 0;  // where the shown part begins
    int m_count = 0;  // how many values are shown, 0 for all
    int m_axeYWidth = 0;
    int m_cursor = -1;  // index of the value under the cursor, -1 for none yet

    std::vector<Column> m_columns;  // kept, so that not every drawing allocates them
    std::vector<Column> m_referenceColumns;
};

}  // namespace graph
