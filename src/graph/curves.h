#pragma once

#include <vector>

#include "graph/cellobjects.h"
#include "graph/equidistant.h"

// The graph sets of results that are signals or spectra. Orbits are in orbit.cpp, orders in orders.cpp.
namespace graph {

/// What graph sets with a value axis share: the units, the scale and the keys for it.
class CellObjectsWithOrdinate : public CellObjects {
public:
    explicit CellObjectsWithOrdinate(Ordinate& ordinate) : m_ordinate(ordinate) {}
    CellObjectsWithOrdinate(const CellObjectsWithOrdinate&) = delete;
    CellObjectsWithOrdinate& operator=(const CellObjectsWithOrdinate&) = delete;

    void SetParams(kovra::DataCellTypeParam& definition) override;
    bool SetProperties(const kovra::GraphProperties& properties) override;
    void Split(const graphic::Region& region) override { m_region = region; }
    void ResetScale() override { m_ordinate.ResetScale(); }

    int GetMinHeight() const override { return 75; }
    int GetDynamicGraphsCnt() const override { return 1; }

    bool IsZoomUp() const override { return HasResult() && m_ordinate.IsZoomIn(); }
    bool IsZoomDown() const override { return HasResult() && m_ordinate.IsZoomOut(); }
    void ZoomUp() override { m_ordinate.ZoomIn(); }
    void ZoomDown() override { m_ordinate.ZoomOut(); }

protected:
    bool HasResult() const;
    /// A signal of the result, null without one.
    const containers::Signal<float>* GetSignal(uint32_t index) const;
    /// To be called before drawing, for a result in another unit. The unit that is shown stays if it suits.
    void FollowUnit();
    virtual void ResetZoom() { m_ordinate.ResetZoom(); }  // everything is shown again
    virtual void ResetCursor() {}                         // the cursor goes to the highest point

    Ordinate& m_ordinate;
    kovra::GraphProperties m_properties;
    graphic::Region m_region;

private:
    bool m_defined = false;
    kovra::DataCellTypeParam m_definition;
};

/// What graph sets with a value axis and an x axis share: a curve with its cursor, zoom and moves.
class CellObjectsWithCurve : public CellObjectsWithOrdinate {
public:
    CellObjectsWithCurve(Ordinate& ordinate, GraphEquidistant& graph)
        : CellObjectsWithOrdinate(ordinate), m_graph(graph) {}

    void SetShowCursor(bool show) { m_graph.m_showCursor = show; }
    void Split(const graphic::Region& region) override;

    bool IsCursorLeft() const override { return Bound() && m_graph.IsCursorLeft(); }
    bool IsCursorRight() const override { return Bound() && m_graph.IsCursorRight(); }
    void CursorLeft(int step) override;
    void CursorRight(int step) override;
    bool IsZoomLeft() const override { return Bound() && m_graph.IsZoomOut(); }
    bool IsZoomRight() const override { return Bound() && m_graph.IsZoomIn(); }
    void ZoomLeft() override;
    void ZoomRight() override;
    bool IsMoveUp() const override { return HasResult() && m_ordinate.IsMoveUp(); }
    bool IsMoveDown() const override { return HasResult() && m_ordinate.IsMoveDown(); }
    void MoveUp() override { m_ordinate.MoveUp(); }
    void MoveDown() override { m_ordinate.MoveDown(); }
    bool IsMoveLeft() const override { return Bound() && m_graph.IsMoveLeft(); }
    bool IsMoveRight() const override { return Bound() && m_graph.IsMoveRight(); }
    void MoveLeft() override;
    void MoveRight() override;

protected:
    /// Gives the graph the signals as they are in the store now.
    virtual void Bind() const = 0;
    bool Bound() const;  // binds the signals; false without a result
    void ResetZoom() override;
    void ResetCursor() override { m_graph.ResetCursor(); }

    GraphEquidistant& m_graph;
};

/// The time axis of a waveform, on which the trigger is at 0.
Abscissa GetTimeAbscissa(const engine::Meas& store, const containers::Signal<float>* samples);

/// Shows waveforms.
class CellObjectsForTime : public CellObjectsWithCurve {
public:
    CellObjectsForTime();
    void Draw(graphic::Painter& painter) override;

    Ordinate m_ordinateTime;
    GraphEquidistant m_graphTime;

private:
    void Bind() const override;
};

/// Shows amplitude spectra.
class CellObjectsForSpec : public CellObjectsWithCurve {
public:
    CellObjectsForSpec();
    bool SetProperties(const kovra::GraphProperties& properties) override;
    void SetReference(const kovra::ReferenceSpectrum* reference) override;
    void Draw(graphic::Painter& painter) override;

    Ordinate m_ordinateAmplitude;
    Ordinate m_ordinateTime;  // without an effect: only the spectrum is drawn

private:
    void Bind() const override;
    void BindReference();

    GraphEquidistant m_graphSpec;
    const kovra::ReferenceSpectrum* m_reference = nullptr;
    std::vector<float> m_referenceValues;
};

/// Shows an orbit: the way of a shaft, or the two signals that it is made of.
class CellObjectsForOrbit : public CellObjectsWithCurve {
public:
    CellObjectsForOrbit();
    bool SetProperties(const kovra::GraphProperties& properties) override;
    void Split(const graphic::Region& region) override;
    void Draw(graphic::Painter& painter) override;

    int GetMinHeight() const override { return IsOrbit() ? 75 : 120; }
    int GetDynamicGraphsCnt() const override { return IsOrbit() ? 1 : 2; }

    bool IsCursorLeft() const override { return !IsOrbit() && CellObjectsWithCurve::IsCursorLeft(); }
    bool IsCursorRight() const override { return !IsOrbit() && CellObjectsWithCurve::IsCursorRight(); }
    bool IsZoomLeft() const override { return !IsOrbit() && CellObjectsWithCurve::IsZoomLeft(); }
    bool IsZoomRight() const override { return !IsOrbit() && CellObjectsWithCurve::IsZoomRight(); }
    bool IsMoveUp() const override { return !IsOrbit() && CellObjectsWithCurve::IsMoveUp(); }
    bool IsMoveDown() const override { return !IsOrbit() && CellObjectsWithCurve::IsMoveDown(); }
    bool IsMoveLeft() const override { return !IsOrbit() && CellObjectsWithCurve::IsMoveLeft(); }
    bool IsMoveRight() const override { return !IsOrbit() && CellObjectsWithCurve::IsMoveRight(); }

private:
    bool IsOrbit() const { return m_properties.orbitView == kovra::GraphViewOrbit::Orbit; }
    void Bind() const override;
    void DrawOrbit(graphic::Painter& painter);
    bool TurnToXY();

    Ordinate m_ordinateOrbit;
    GraphEquidistant m_first;
    GraphEquidistant m_second;
    containers::Signal<float> m_x;
    containers::Signal<float> m_y;
};

std::string OrderText(uint32_t order);  // "1/2" for 0

/// Shows the amplitudes at multiples of the running speed, its orders, as bars.
class CellObjectsForOrders : public CellObjectsWithOrdinate {
public:
    CellObjectsForOrders();
    void Draw(graphic::Painter& painter) override;

    void SetShowCursor(bool show) { m_showCursor = show; }
    uint32_t GetTrendChannel() const override;
    bool IsCursorLeft() const override;
    bool IsCursorRight() const override;
    void CursorLeft(int step) override;
    void CursorRight(int step) override;

private:
    int FirstOrder() const;  // 0 stands for one half
    int LastOrder() const;
    void ResetCursor() override { m_cursor = -1; }

    Ordinate m_ordinateOrders;
    bool m_showCursor = true;
    int m_cursor = -1;  // an order, -1 until there is a result
};

}  // namespace graph
