#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "base/processthread.h"
#include "engine/speed.h"
#include "graph/cell.h"
#include "graphic/painter.h"
#include "gui/window.h"
#include "kovra/project/projectanalyser.h"
#include "wrapper/run/alarmspool.h"
#include "wrapper/run/enginestatus.h"

namespace wrapper {

class RunStart;

/// All measurements of one place: a cell for each of its data cells, which are measured, shown, saved and
/// looked through together.
///
///     wrapper::Set set;
///     if (!set.Load(&project, place)) ...
///     set.SetRegion(region);
///     if (set.StartMeas(this)) ...            // then RefreshMeas on each tick, until there is no engine
///     wrapper::DataSaver saver(set);
///     gui::RunJob(saver);
///
/// All calls come from the thread of the screen, unless a comment says otherwise. What fails has logged why,
/// and has told the user where its comment says so.
class Set {
public:
    /// What the arrow keys do, in the order in which Tab goes through these modes.
    enum ArrowMode { Select, Position, Cursor, Zoom, Move, Trend };

    Set();
    ~Set();  // ends a measurement
    Set(const Set&) = delete;
    Set& operator=(const Set&) = delete;

    /// Makes the cells, once. The project must outlive the set. False when an item below is no data cell.
    bool Load(kovra::ProjectAnalyser* project, unsigned id);

    kovra::ProjectAnalyser* getProject() const { return m_proj; }
    unsigned getId() const { return m_id; }
    const kovra::kovra_item* getActualMeasplaceItem() const;  // null when the set is of another item

    // The cells that are shown: in the live view those that are not deleted, in the trend view those that can
    // have stored values. While a loader runs, their results may only be read under the lock.

    const std::vector<graph::Cell*>& GetCells() const { return m_cellsValid; }
    bool IsSel() const { return m_sel < m_cellsValid.size(); }
    unsigned GetSel() const { return m_sel; }
    graph::Cell* GetSelCell() const { return IsSel() ? m_cellsValid[m_sel] : nullptr; }
    [[nodiscard]] std::unique_lock<std::mutex> Lock() const { return std::unique_lock(m_mutex); }

    // How the selected cell measures and is drawn. Without a selected cell these give the defaults.
    void GetParam(kovra::DataCellTypeParam& out) const;
    void GetGraphProperties(kovra::GraphProperties& out) const;
    static void GetDefaultParam(kovra::DataCellTypeParam& out);
    static void GetDefaultGraphProperties(kovra::GraphProperties& out);

    // Both are false without a selected cell.
    bool IsLimitsEnabled() const;  // the selected cell can have limits
    bool IsFromPqs() const;        // the PC software has made the selected cell

    // Layout, drawing and keys. All but Sel and SelById may be called while a loader runs.

    void SetRegion(const graphic::Region& region);
    void Draw(graphic::Painter& painter);
    void MaxMin();  // shows only the selected cell, or all again

    void Sel(unsigned index);
    void SelById(uint32_t id);  // leaves the layout as it is
    void Tab();                 // the next arrow mode that is usable

    // The arrow keys. `step` tells how often a held key has repeated.
    void Up(int step);
    void Down(int step);
    void Left(int step);
    void Right(int step);

    void SetTrendMode() { m_mode = Trend; }  // for the trend view
    bool IsTrendMode() const;                // the arrow keys step through time now

    // Editing the data cells, in setedit.cpp. Only in the live view, but for graph properties.

    /// Adds a data cell behind the selected one and selects it.
    bool Add(const kovra::DataCellTypeParam& param, const kovra::GraphProperties& properties);

    /// Changes how the selected cell measures. Stored results that no longer fit stay in the trend view, one
    /// that is not saved is lost. The user is told when limits no longer fit.
    bool SetParam(const kovra::DataCellTypeParam& param);

    bool SetGraphProperties(const kovra::GraphProperties& properties);

    /// Deletes the selected cell with all its results. The user is told when the project cannot be saved.
    bool Delete();

    /// Takes graph properties and limits over from a set with the same data cells.
    void Synchronize(const Set& other);

    std::string GetActualNote() const;  // the notes of the time at which the results are saved

    // Whether two sensors measure the same.
    static bool compareAcSensors(const kovra::ACSensorParam& a, const kovra::ACSensorParam& b,
                                 bool withAngle);
    static bool compareDcSensors(const kovra::DCSensorParam& a, const kovra::DCSensorParam& b,
                                 bool withAngle);
    void getNeedsAngles(bool& ac, bool& dc) const;  // whether it matters where the sensors sit

    /// Gives the instrument the sensors of the place, if the global settings ask for it. True when the user
    /// had to be told which ones these are.
    bool loadSensors();

    // Measuring, in setmeas.cpp.

    /// Starts a measurement of the cells, or triggers the one that runs. Asks for values, temperatures and
    /// speeds that it needs, and shows why it fails. True when an engine was started. The window shows what
    /// is being asked for; without one, cells that cannot be measured are left out silently.
    bool StartMeas(gui::Window* window);

    /// To be called on each tick while there is an engine. When it has ended, its results are taken over and
    /// it is destroyed; when it was there to find the speed, the measurement starts.
    void RefreshMeas(gui::Window* window);

    void StopMeas();         // the run then ends with one of the next ticks
    void EndMeas();          // ends the run at once, when the power goes off; its results stay
    bool IsAllDone() const;  // each cell has a result
    bool HasMeasured() const { return m_hasMeasured; }  // the last start has replaced what was shown

    // Saving, in setsave.cpp.

    bool IsSaveDataAble() const;  // there are results that are not saved yet
    bool IsAllSaveable() const;   // each shown cell has an unsaved result

    // Of the results on the screen some may have been deleted from the disk. They count as saved until the
    // user takes them back.
    bool HasDeletedData() const;
    void TakeBackDeletedData();

    /// The time that the results are saved with: that of the earliest one, or now when there are none.
    kovra::_FILETIME GetSaveTime(bool onlyUnsaved) const;

    /// Saves the results and the project, for DataSaver. Throws what the user is to be told.
    void SaveData();

    /// The names of the cells whose damaged results were put away by a saving since the last call.
    std::vector<std::string> TakeDamaged();

    // Deleting stored results, on any thread while the screen waits. The project is saved. These throw what
    // the user is to be told.
    bool ClearData();      // false when results could not be deleted, which the user is to be told, too
    void ClearLastData();  // only the results of the latest time; in the trend view, when all is loaded

    static bool IsToSaveProject(const kovra::ProjectAnalyser* project);  // the project has changed
    static void SaveProject(kovra::ProjectAnalyser* project);            // throws what the user is to be told
    /// Saves a project that has changed, behind a box. The user is told when this fails.
    static void SaveProjectInThread(kovra::ProjectAnalyser* project);

    // The trend view, in settrend.cpp. A DataLoader leads to it.

    bool IsActual() const { return m_actual; }  // the live view is shown
    bool IsLoadDataAble() const;                // there are stored results to show
    bool HasRecords() const;                    // some stored results are loaded

    // To be called when no loader runs.
    bool IsAllLoaded() const;  // all that can be read is loaded
    bool SetActual();          // back to the live view

    /// The names of the cells that may have more results, behind a damaged one.
    std::vector<std::string> GetDamaged() const;

private:
    friend class DataLoader;

    enum class SpeedTarget { Machine, Set };  // what a detected speed holds for
    struct DefaultSpeed {
        double value = 0;  // Hz
        bool fromPlace = false;
    };

    bool IsShown(const graph::Cell& cell) const;
    std::unique_ptr<graph::Cell> MakeCell(const kovra::kovra_item& item);
    void CreateValids();
    void UpdateCells(const graph::Cell* selected);
    size_t GetIndexInAll(const graph::Cell* cell) const;
    bool Redefine(graph::Cell& cell, const kovra::DataCellTypeParam& param);
    void UpdateProjItem(const graph::Cell& cell) { UpdateItem(*m_proj, cell); }
    static void UpdateItem(kovra::ProjectAnalyser& project, const graph::Cell& cell);
    void getUsedChannels(std::set<uint8_t>& ac, std::set<uint8_t>& dc) const;

    void PlaceGraphs();
    std::span<graph::Cell* const> GetVisible() const;
    bool CheckMode(ArrowMode mode) const;
    ArrowMode FindNext(ArrowMode mode) const;
    std::optional<ArrowMode> FindMode() const;
    void Choose(unsigned index);
    void SwapWith(unsigned index);
    void WriteLeft(graphic::Painter& painter, int end) const;
    int WriteRight(graphic::Painter& painter);

    engine::Setup GetSetup() const;
    void Present(gui::Window* window, unsigned index);
    void EnterValues(gui::Window* window);
    bool Prepare(RunStart& start, engine::Setup& setup, gui::Window* window);
    bool TakeResults();
    void AdviseOnSensors() const;
    void saveSensors();

    bool FindSpeed();
    bool needsSpeedDetection(std::vector<kovra::DataCellTypeParam>& params);
    double GetPlaceSpeed() const;
    double GetPlacePulses() const;
    DefaultSpeed getDefaultSpeed() const;
    void setDetectedSpeed(const engine::Speed& speed);

    void SaveResults(kovra::ProjectAnalyser& project);

    bool IsContinualSaving() const;
    bool startContinualSaving(engine::Engine& engine);
    void SaveStructure();
    kovra::ProjectAnalyser& EnsureResultsProject();
    void MakeRunup();
    void abandonContinualSaving();
    bool GetRunupSize(int64_t& size) const;
    void DeleteRunup();
    void DeleteEmptyRunup();
    void stopContinualSaving(int32_t state);
    void SaveRunup();
    bool pushTrendItems();
    double calcContinualSeconds() const;  // how long a run can be saved

    void BeginLoadTrend();
    bool LoadNext();
    void SetTrendAxis();
    void ShowTime(const kovra::_FILETIME& time);
    void StepTrend(kovra::_FILETIME nearest,
                   void (graph::Cell::*step)(const kovra::_FILETIME&, kovra::_FILETIME&, int) const,
                   int repeat);

    kovra::ProjectAnalyser* m_proj = nullptr;
    unsigned m_id = 0;
    AlarmsPool m_alarms;
    std::vector<std::unique_ptr<graph::Cell>> m_cellsAll;  // in the order of the project
    std::vector<graph::Cell*> m_cellsValid;                // the cells that are shown
    std::vector<graph::Cell*> m_measured;                  // the cells that the engine fills
    bool m_hasMeasured = false;

    // Positions among the shown cells: the selected one, and those that have room on the screen.
    unsigned m_sel = 0;
    unsigned m_first = 0;
    unsigned m_last = 0;

    ArrowMode m_mode = Select;      // the mode that the user has chosen: see FindMode
    ArrowMode m_liveMode = Select;  // the mode that was chosen before the trend view
    bool m_maximized = false;
    bool m_actual = true;
    EngineStatus m_status;
    graphic::Region m_regionHeader;
    graphic::Region m_regionCells;

    // Keeps drawing and keys away from what the loader changes.
    mutable std::mutex m_mutex;

    // The time that is shown, and the interval of all stored results.
    kovra::_FILETIME m_trendActual;
    kovra::_FILETIME m_trendFrom;
    kovra::_FILETIME m_trendTo;
    bool m_trendActualSet = false;  // there is a time to show

    SpeedTarget m_speedTarget = SpeedTarget::Machine;
    engine::Speed m_detectedSpeed;                               // for the next start only
    bool m_areRunFilesOpen = false;                              // the files of continual saving
    std::unique_ptr<kovra::ProjectAnalyser> m_continualProject;  // the run-up that the results belong to
};

/// Saves the unsaved results of a set, while the screen waits behind a box.
class DataSaver : public base::ProcessThread {
public:
    explicit DataSaver(Set& set);
    ~DataSaver() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    Set& m_set;
};

/// Brings a set to the trend view and loads the stored results, cell by cell, while the screen goes on. The
/// owner starts it, and destroys it when m_exec has dropped. To destroy it earlier ends the loading.
class DataLoader : public base::Thread {
public:
    explicit DataLoader(Set& set);
    ~DataLoader() override;

protected:
    void ThreadFunc() override;

private:
    Set& m_set;
};

}  // namespace wrapper
