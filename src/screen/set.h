#pragma once

#include <memory>
#include <string>

#include "screen/route.h"
#include "screen/screen.h"
#include "wrapper/set/set.h"

namespace screen {

/// Where analyser, route and run-up measure: the measurements of one place, live or from the disk. This is no
/// MeasScreen, since here the menu opens during a run, too, Enter triggers, and wrapper::Set runs the engine.
///
///     Set set(view, route);
///     if (set.Load(project, place.id)) set.DoModal();
///     switch (set.GetStep()) ...
class Set : public Screen {
public:
    /// `route` names the folder of exported tables.
    Set(const PlaceView& view, std::string route);
    ~Set() override;  // ends a measurement

    /// False when the place cannot be shown. The project must outlive the screen.
    bool Load(kovra::ProjectAnalyser& project, unsigned place);

    Step GetStep() const { return m_step; }  // what the user left the screen for

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;
    bool UseMenuTrigger() const override { return !m_parent; }
    bool UseMenuSensors() const override { return !m_parent; }
    void SetMenu(MenuTable& items) override;

private:
    /// Opens over `parent` to show a run-up that was recorded there.
    Set(Set& parent, const std::string& recording);

    void ProcessKey(const events::Event& event);
    void OnTimer();
    void RefreshGraphs();
    bool CanDefine() const;
    void Leave();
    void StepTo(Step step);

    void StartMeas();
    void PostMeas();
    void SaveData();
    bool OfferToSave();
    void AutoForward();

    // What the menu offers, in setmenu.cpp.

    void AddDefinitionItems(MenuTable& items);
    void AddDataItems(MenuTable& items);
    void AddGraphItems(MenuTable& items);

    void NewFromTemplate();
    bool NewMeasDlg(kovra::DataCellTypeParam param, kovra::GraphProperties properties);
    void CopyMeas();
    void EditMeas();
    void ShowMeas();
    void DeleteMeas();
    void EditLimits();
    void EditGraph();
    void EditPlaceNotes();

    void LoadData();
    bool AwaitLoader();
    void EndLoading();
    void TellMissing() const;
    void ViewActual();
    void ClearData();
    void ClearLastData();
    void Export();
    void RunExport(bool all);

    void ShowRunups();
    void ShowRunup(const std::string& name);

    const PlaceView m_view;
    const std::string m_route;
    Set* const m_parent = nullptr;  // the screen that opened this one for a recorded run-up
    Step m_step = Step::None;
    wrapper::Set m_set;
    std::unique_ptr<wrapper::DataLoader> m_loader;  // null unless stored results are being loaded
};

namespace menu {

inline constexpr int PlaceNotes = 13;
inline constexpr int NewMeasBasic = 43;
inline constexpr int NewMeasAdvanced = 44;
inline constexpr int CopyMeas = 45;
inline constexpr int EditMeas = 46;
inline constexpr int Limits = 47;
inline constexpr int MeasInfo = 48;
inline constexpr int DeleteMeas = 49;
inline constexpr int SaveData = 50;
inline constexpr int ViewTrend = 51;
inline constexpr int ClearData = 52;
inline constexpr int ClearLastData = 53;
inline constexpr int Export = 54;
inline constexpr int ExportOne = 55;
inline constexpr int ExportAll = 56;
inline constexpr int ViewRunups = 57;
inline constexpr int ViewActual = 58;
inline constexpr int GraphProperties = 59;
inline constexpr int GraphMaxMin = 60;

}  // namespace menu

}  // namespace screen
