#pragma once

#include <memory>

#include "engine/meas.h"
#include "graphic/painter.h"
#include "kovra/measure/graphproperties.h"
#include "kovra/project/reference.h"

namespace wrapper {
class LimitsChecker;
}

namespace graph {

/// A graph set: draws the result of one kind of measurement in one region. Init, SetParams, SetProperties and
/// Split may be called again at any time. The first SetParams comes before SetProperties, which checks the
/// unit against the definition.
class CellObjects {
public:
    /// The graph set for a kind of measurement, null for a kind that has none.
    static std::unique_ptr<CellObjects> Create(const kovra::DataType& type);
    virtual ~CellObjects() = default;

    /// Names the store to draw, which must outlive the graph set. Each drawing takes it as it is then.
    virtual void Init(const engine::Meas& store) { m_store = &store; }
    virtual void SetParams(kovra::DataCellTypeParam& definition) = 0;
    /// False when the unit in the properties does not suit the measurement. The old properties stay then.
    virtual bool SetProperties(const kovra::GraphProperties& properties) = 0;
    virtual void Split(const graphic::Region& region) = 0;  // gives the graphs their places
    virtual void Draw(graphic::Painter& painter) = 0;

    /// Results that are shown beside the measured one; null for none. They must outlive the graph set, too.
    virtual void SetReference(const kovra::ReferenceValue*) {}
    virtual void SetReference(const kovra::ReferenceSpectrum*) {}

    /// The limits that judge a single value; null for none. They stay the caller's.
    virtual void SetLimits(const wrapper::LimitsChecker*) {}

    /// Lets the scales start anew with the next result.
    virtual void ResetScale() {}

    /// The first channel of the history whose trend belongs to what is shown. To be asked after Draw.
    virtual uint32_t GetTrendChannel() const { return 0; }

    virtual int GetMinHeight() const = 0;                  // the rows that the graph set needs at least
    virtual int GetDynamicGraphsCnt() const { return 0; }  // how many of its graphs gain from more rows

    // Keys. A key that has no use now does nothing.
    virtual bool IsCursorLeft() const { return false; }
    virtual bool IsCursorRight() const { return false; }
    virtual bool IsCursorUp() const { return false; }
    virtual bool IsCursorDown() const { return false; }
    virtual void CursorLeft(int /*step*/) {}
    virtual void CursorRight(int /*step*/) {}
    virtual void CursorUp(int /*step*/) {}
    virtual void CursorDown(int /*step*/) {}

    // Zooming up or right shows a smaller part, larger.
    virtual bool IsZoomUp() const { return false; }
    virtual bool IsZoomDown() const { return false; }
    virtual bool IsZoomLeft() const { return false; }
    virtual bool IsZoomRight() const { return false; }
    virtual void ZoomUp() {}
    virtual void ZoomDown() {}
    virtual void ZoomLeft() {}
    virtual void ZoomRight() {}

    virtual bool IsMoveUp() const { return false; }
    virtual bool IsMoveDown() const { return false; }
    virtual bool IsMoveLeft() const { return false; }
    virtual bool IsMoveRight() const { return false; }
    virtual void MoveUp() {}
    virtual void MoveDown() {}
    virtual void MoveLeft() {}
    virtual void MoveRight() {}

protected:
    const engine::Meas* m_store = nullptr;
};

}  // namespace graph
