#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/meas.h"
#include "events/timer.h"
#include "gui/animation.h"
#include "gui/texttable.h"
#include "kovra/project/projectbalancer.h"
#include "screen/measscreen.h"
#include "wrapper/report/balancer.h"
#include "wrapper/run/enginestatus.h"
#include "wrapper/run/measstatus.h"

namespace screen {

/// A balancing job: leads from run to run and, as soon as a run gives them, to the correction weights. Values
/// are measured or typed in; each change is saved at once.
class Balancer2 : public MeasScreen {
public:
    explicit Balancer2(kovra::ProjectBalancer& project) : m_project(project) {}
    ~Balancer2() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnRefresh() override;
    void SetMenu(MenuTable& items) override;

private:
    using Factors = std::map<int, wrapper::AP>;  // by measuring point
    using Values = std::map<int, wrapper::APS>;

    enum class View { Run, Unbalance, Correction };

    /// A page of the job. RIGHT and LEFT lead through the pages.
    struct Page {
        int run = 0;
        View view = View::Run;
        int plane = 0;  // the plane whose correction is shown
    };

    struct Table : gui::TextTableWithCaption {
        int point = -1;  // the measuring point whose values the table shows; -1 for none
    };

    // Where the user is.

    const kovra::BalancerHead& GetHead() const { return m_project.GetHead(); }
    int GetPlanes() const { return GetHead().GetPlanesCnt(); }
    bool IsTrialRun() const { return m_project.GetTrialPlaneByRun(m_page.run) >= 0; }
    bool IsActive(int point) const { return m_point < 0 || m_point == point; }
    std::string GetTitle(const Page& page) const;
    std::optional<Page> GetNext() const;
    std::optional<Page> GetPrevious() const;
    bool HasRadius() const;  // without a radius there is no unbalance to show
    void Right();
    void Left();
    void SelectPoint(int point);
    void SelectMissing();
    void ProcessKey(const events::Event& event) override;
    void OnMenuUsed() override { Refresh(); }

    // What the user sees.

    void Refresh();  // builds and draws the page anew
    void createTables();
    Table& AddTable(int point = -1);
    void createTrialTable();
    void createMeasTable(int point);
    void createUnbalTable();
    void DrawStatus(graphic::Painter& painter, int point, int y);
    void DrawNext(graphic::Painter& painter) const;
    void DrawAdvice(graphic::Painter& painter, const graphic::Region& region) const;
    void setAnim();

    // Measuring, in balancer2meas.cpp.

    bool CanStart() const override { return m_page.view == View::Run; }
    bool preMeas();
    void startMeas() override;
    void refreshMeas() override;
    void EndMeas(bool isBroken) override;
    bool IsReplaced(int point) const;
    bool IsLive(int point) const;
    bool IsMeasured() const;
    wrapper::APS getMeasAps(engine::Meas& meas, int point);
    void setVals(const Values& values, bool entered);
    void FinishVals();

    void processErrors();
    void processWarnings();
    std::vector<std::string> errText(int point, uint8_t bits) const;
    void displayTrialInfo();

    // What the user types, in balancer2edit.cpp.

    bool deleteRuns(int run, const std::string& question) const;
    void Save();  // writes the project and draws everything anew
    kovra::Ret SaveProject() override;

    void processSettings();
    void processUnits();
    void processRotor();
    void setSettings(const kovra::BalancerHead& head, const kovra::BalancerPlane* planes);
    void processValues();
    void processTrial();
    void processDF(bool readonly);
    void splitMass();
    void changeComponents();

    kovra::ProjectBalancer& m_project;
    Page m_page;
    int m_point = -1;  // the point that is measured; -1 for all together
    bool m_isTrialInfoDue = false;

    std::vector<Table> m_tables;  // from the top down
    std::optional<gui::Animation> m_animation;
    events::Timer m_timer;  // for the next picture of the animation

    // The run that is measured. Until it ends well, the project keeps the run's old values.
    std::map<int, engine::Meas> m_meases;  // one for each point that is measured
    Values m_values;
    wrapper::MeasStatus m_problems;
    std::map<int, unsigned> m_averages;  // how many averages each point has
    wrapper::EngineStatus m_status;
};

/// Tells to keep the trial weight of a plane, or to remove it.
std::string GetTrialAdvice(const kovra::ProjectBalancer& project, int plane, bool stays);

/// What the page of a run advises. `point` is the one that is measured, -1 when all are measured together.
std::string GetAdvice(const kovra::ProjectBalancer& project, int run, int point);

namespace menu {

inline constexpr int BalancerSettings = 63;
inline constexpr int BalancerUnits = 64;
inline constexpr int BalancerRotor = 65;
inline constexpr int EnterValues = 66;
inline constexpr int EnterTrial = 67;
inline constexpr int BalancerReport = 68;
inline constexpr int BalancerVector = 69;
inline constexpr int TotalMass = 70;
inline constexpr int EnterFactors = 71;
inline constexpr int ShowFactors = 72;
inline constexpr int ChangeComponents = 73;
inline constexpr int SplitWeight = 74;
inline constexpr int DefaultComponents = 75;
inline constexpr int DefaultAngle = 76;

}  // namespace menu

}  // namespace screen
