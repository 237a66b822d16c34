#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/continual.h"
#include "engine/engine.h"
#include "engine/meas.h"
#include "engine/setup.h"
#include "graph/cellobjects.h"
#include "graph/trend.h"
#include "graphic/painter.h"
#include "kovra/project/interface.h"
#include "kovra/project/projectanalyser.h"
#include "kovra/project/reference.h"

namespace wrapper {
class AlarmsPool;
class LimitsChecker;
}  // namespace wrapper

namespace graph {

/// One data cell on the screen: its definition, the result that is measured, the one that is shown, and the
/// stored ones. The engine, the savers and the graphs point into it, so it stays where it is.
///
/// All calls come from the thread of the screen, unless a comment says otherwise.
class Cell {
public:
    enum State {
        Waiting,  // its stored results will be loaded
        Loading,
        Loaded,  // shows a stored result and the trend
        Live,    // shows what is measured
    };

    /// The alarm colours must outlive the cell.
    explicit Cell(wrapper::AlarmsPool& alarms);
    ~Cell();
    Cell(const Cell&) = delete;
    Cell& operator=(const Cell&) = delete;

    kovra::kovra_item m_item;  // a copy of the project's item
    State m_state = Live;
    engine::Meas m_live;   // the measured result; while an engine runs, only under its endpoint lock
    engine::Meas m_shown;  // the result on the screen; in the trend view with the history of all stored ones
    Trend m_trend;
    double m_runningSpeed = 0;  // Hz; judges results that have no speed of their own; 0 for none

    // Definition and reference

    /// Takes an item over; false when it is no data cell. The cell keeps its results if id and definition
    /// stay as they are.
    bool SetItem(const kovra::kovra_item& item);
    /// Loads the result that is shown for comparison, if the project has one.
    void LoadRef(kovra::ProjectAnalyser* project);
    /// False when the unit in the properties does not suit the measurement. The old properties stay then.
    bool SetProperties(const kovra::GraphProperties& properties);
    bool IsJudged();  // the project has limits that fit the definition

    // Layout and drawing

    void SetRegion(const graphic::Region& region) { m_region = region; }
    void SetSelected(bool selected) { m_selected = selected; }
    int GetMinHeight() const;
    int GetDynamicGraphsCnt() const;  // how many of its graphs gain from more height
    void Draw(graphic::Painter& painter);
    void Redraw(graphic::Painter& painter) { Draw(painter); }
    void SetRedraw() {}  // each drawing is complete: nothing is left over from before the cell was hidden

    // Keys. A key that has no use now does nothing. The cursor moves by `step` values, or columns
    // that hold several.

    bool IsCursorLeft() const { return m_objects->IsCursorLeft(); }
    bool IsCursorRight() const { return m_objects->IsCursorRight(); }
    bool IsCursorUp() const { return m_objects->IsCursorUp(); }
    bool IsCursorDown() const { return m_objects->IsCursorDown(); }
    void CursorLeft(int step) { m_objects->CursorLeft(step); }
    void CursorRight(int step) { m_objects->CursorRight(step); }
    void CursorUp(int step) { m_objects->CursorUp(step); }
    void CursorDown(int step) { m_objects->CursorDown(step); }

    bool IsZoomUp() const { return m_objects->IsZoomUp(); }
    bool IsZoomDown() const { return m_objects->IsZoomDown(); }
    bool IsZoomLeft() const { return m_objects->IsZoomLeft(); }
    bool IsZoomRight() const { return m_objects->IsZoomRight(); }
    void ZoomUp() { m_objects->ZoomUp(); }
    void ZoomDown() { m_objects->ZoomDown(); }
    void ZoomLeft() { m_objects->ZoomLeft(); }
    void ZoomRight() { m_objects->ZoomRight(); }

    bool IsMoveUp() const { return m_objects->IsMoveUp(); }
    bool IsMoveDown() const { return m_objects->IsMoveDown(); }
    bool IsMoveLeft() const { return m_objects->IsMoveLeft(); }
    bool IsMoveRight() const { return m_objects->IsMoveRight(); }
    void MoveUp() { m_objects->MoveUp(); }
    void MoveDown() { m_objects->MoveDown(); }
    void MoveLeft() { m_objects->MoveLeft(); }
    void MoveRight() { m_objects->MoveRight(); }

    // Measuring, in this order. Values that are typed in go to m_live, and RefreshMeas shows them.

    void ResetData();
    /// False with lines that say what is wrong.
    bool PrepareMeas(engine::Setup& setup, std::vector<std::string>& lines);
    bool RegisterMeas(engine::Engine& engine);
    /// Copies a new result for the screen. While an engine runs, the caller holds its endpoint lock.
    void RefreshMeas();
    /// After the run. Sets `changed` when the item is to be written to the project.
    void PostMeas(bool& changed);
    int64_t GetBufLen() const { return m_live.GetBufLen(); }  // bytes of a result in a run-up

    // Saving, on the saver's thread while the screen waits for it.

    /// To be called before SaveData: the item's preview is unknown until the new result is stored.
    void InvalidatePreview();
    /// Appends an unsaved result to the cell's file. On failure the file is as it was.
    bool SaveData(const std::string& dataFolder, const kovra::_FILETIME& time);
    /// Puts the live result into the item's preview. SaveData does so when it has stored the result.
    void SetDataPreview();

    // Deleting, on any thread while the screen waits for it. A live result that was deleted with the stored
    // ones can be saved again, but only if the user asks for it.

    void RestoreSaveability();  // to be called after stored results were deleted
    bool IsDeleted() const;     // the live result was deleted with the stored ones
    void TakeBack();            // makes a deleted live result new again
    /// To be called before ClearLastData. If the last stored result is of this time, the item's preview
    /// becomes that of the one before.
    void ForgetLastData(const kovra::_FILETIME& time);
    /// Deletes the last stored result if it is of this time. The item's preview is then that of the one
    /// before. On failure errno tells why.
    bool ClearLastData(const kovra::_FILETIME& time);

    // Continual saving

    bool StartContinual(const std::string& dataFolder, engine::Engine& engine);
    /// On any thread, after the engine has ended. A result that the disk has refused stays unsaved.
    bool StopContinual();

    // Trend. Most of these calls come from a loader's thread. It holds the lock that keeps the screen away,
    // but not during LoadTrend.

    void SetWaitingLoading();
    void SetLoading();
    void LoadTrend(const std::string& dataFolder);  // the screen may draw the cell meanwhile
    void SetLoaded();
    bool GetNeedsReplace();  // the cell needs another height than at the last call

    // To be called for one cell after the other. The interval grows to hold this cell's results. The
    // candidate becomes the time of this cell's next or previous result if that is nearer to the shown time;
    // `step` skips at least so many results. A cell that isn't loaded changes nothing.
    void GetTrendInterval(kovra::_FILETIME& from, kovra::_FILETIME& to) const;
    void GetTrendNext(const kovra::_FILETIME& shown, kovra::_FILETIME& candidate, int step) const;
    void GetTrendPrevious(const kovra::_FILETIME& shown, kovra::_FILETIME& candidate, int step) const;

    // The time axis that all cells share.
    void SetTrendRef(const kovra::_FILETIME& time) { m_shown.m_history.setRef(time); }
    void SetTrendMinMax(const kovra::_FILETIME& from, const kovra::_FILETIME& to) {
        m_shown.m_history.setMinMax(from, to);
    }

    void SetTrendActual(const kovra::_FILETIME& time);  // shows the result of this time
    void ShowActual();                                  // back to the live result

private:
    bool IsRecord() const { return m_item.data.datacell.definition.type == kovra::DataType::Record; }
    bool IsLiveStored() const;
    bool IsLastStored(const kovra::_FILETIME& time) const;
    void TellStored(size_t count);
    int GetTrendHeight() const;  // the rows that a trend graph needs at least, 0 without one
    void FindLimits();
    void DrawTitle(graphic::Painter& painter);
    void DrawGraphs(graphic::Painter& painter, graphic::Region region);

    wrapper::AlarmsPool& m_alarms;
    engine::Continual m_continual;
    std::unique_ptr<CellObjects> m_objects;
    std::unique_ptr<wrapper::LimitsChecker> m_limits;
    std::unique_ptr<kovra::ReferenceValue> m_referenceValue;
    std::unique_ptr<kovra::ReferenceSpectrum> m_referenceSpectrum;
    Trend m_loading;              // becomes m_trend when its file is read
    std::string m_savedTo;        // the file that the live result is in
    bool m_isDeleted = false;     // the live result was deleted from the disk
    std::pair<int, int> m_needs;  // height and dynamic graphs at the last GetNeedsReplace

    graphic::Region m_region;
    bool m_selected = false;
};

}  // namespace graph
