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
    void refreshTable();  // of a recording that is not being made

    void startMeas() override;
    void refreshMeas() override;
    void EndMeas(bool isBroken) override;
    void TakeReport(const engine::Engine& engine);
    void reopen();
    bool open();
    bool isReadable();
    bool verify() const;
    void readPreview() { m_graphs.readPreview(m_recording, m_client.Width()); }

    kovra::ProjectRecorder& m_recording;
    const std::string m_root;
    const std::string m_name;
    RecorderTable m_table;
    RecorderGraphs m_graphs;

    // Of the run.
    engine::Meas m_meas;                             // the engine's
    std::optional<engine::RecorderReport> m_report;  // how it goes on, or ended; none before it is known
    wrapper::EngineStatus m_status;

    engine::RecorderReport m_made;  // of the run that made the recording, if that was here
};

namespace menu {

inline constexpr int RecordSettings = 77;

}  // namespace menu

}  // namespace screen
