#pragma once

#include <optional>

#include "engine/meas.h"
#include "kovra/project/projectrecorder.h"
#include "screen/measscreen.h"
#include "screen/recorderpreview.h"
#include "screen/recordertable.h"
#include "wrapper/run/enginestatus.h"

namespace screen {

/// One recording: the user says how it is made, makes it, and looks at it.
class Recorder2 : public MeasScreen {
public:
    explicit Recorder2(kovra::ProjectRecorder& recording)
        : m_recording(recording), m_root(recording.GetRoot()), m_name(recording.GetName()) {}
    ~Recorder2() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnRefresh() override;
    void SetMenu(MenuTable& items) override;

private:
    void ProcessKey(const events::Event& event) override;
    void OnMenuUsed() override;
    void processSettings();
    void SetSettings(const kovra::RecordParam& settings);
    kovra::Ret SaveProject() override;
    void refreshTable();  // shows the recording, unless one is being made

    void startMeas() override;
    void refreshMeas() override;
    void EndMeas(bool isBroken) override;
    void TakeReport(const engine::Engine& engine);
    void reopen();
    bool open();
    bool EnsureOpen();
    bool verify() const;
    void readPreview() { m_graphs.readPreview(m_recording, m_client.Width()); }

    kovra::ProjectRecorder& m_recording;
    const std::string m_root;
    const std::string m_name;
    RecorderTable m_table;
    RecorderGraphs m_graphs;

    // The run that goes on, or the last one.
    engine::Meas m_meas;                             // the store that the engine fills
    std::optional<engine::RecorderReport> m_report;  // the engine's latest report; none before the first
    wrapper::EngineStatus m_status;

    /// The last report of the run that made the recording. Empty when that was on an earlier visit.
    engine::RecorderReport m_made;
};

namespace menu {

inline constexpr int RecordSettings = 77;

}  // namespace menu

}  // namespace screen
