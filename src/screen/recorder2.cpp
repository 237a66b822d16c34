#include "screen/recorder2.h"

#include "base/lg.h"
#include "dialog/record.h"
#include "engine/recorder.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "kovra/core/fileutils.h"
#include "screen/threads.h"
#include "text/strings.h"
#include "wrapper/run/recorder.h"
#include "wrapper/run/runstart.h"
#include "wrapper/run/runstate.h"
#include "wrapper/texts/texts.h"

namespace screen {

using engine::Engine;
using engine::RecorderReport;
using engine::RecorderStat;
using kovra::Ret;
namespace color = graphic::color;
namespace fonts = graphic::fonts;
namespace key = gui::key;
namespace lg = base::lg;

namespace {

kovra::RecordParam GetSettings(const kovra::RecordHeader& header) {
    kovra::RecordParam param;
    param.signalSettings = header.settings;
    param.recordSettings = header.usedRecordSettings;
    return param;
}

}  // namespace

Recorder2::~Recorder2() {
    wrapper::DestroyEngine();
}

void Recorder2::OnBegin() {
    CreateClientCanvas();
    createRegions(1, fonts::getheight(1));
    gui::desktop::setstatus2(kovra::ROUTE_SEP + m_recording.GetName());
    refreshTable();
    OnRefresh();
    if (m_recording.GetDataFrameCnt() == 0)
        processSettings();
    else
        readPreview();
    refreshTable();
    OnRefresh();
}

// --- The picture ---

void Recorder2::refreshTable() {
    if (wrapper::HasRunBegun()) return;  // the table shows what is measured
    if (m_graphs.HasPreview())
        m_table.Show(m_recording, m_made);
    else
        m_table.Show(m_recording.GetHeader());
    m_graphs.SetSpeedUnit();
}

void Recorder2::OnRefresh() {
    FillBackground();
    if (focused == this) OnFocus();
    graphic::Painter painter(GetCanvas());
    const graphic::Region& line = m_regions[0];
    const bool isRunning = wrapper::HasRunBegun();
    m_status.setRunning(isRunning);
    m_status.setDone(m_recording.GetDataFrameCnt() > 0 && m_graphs.HasPreview());
    m_status.drawRightTop(painter, line.x2, line.y1, nullptr);
    if (isRunning && m_report) {
        const RecorderReport& report = *m_report;
        text::formaterex available(64);
        wrapper::avail2str(report.available,
                           engine::Recorder::getAvailInterval(
                               report.available, report.frameDataBytesLen + report.framePreviewBytesLen,
                               report.frameInterval),
                           available);
        painter.SetFont(fonts::get(0));
        painter.SetColor(color::graphFrg);
        painter.TextLT(line.x1 + 2, line.y1, available.Finish());
    }

    m_table.Draw(painter, fonts::get(1), fonts::get(1), m_client.x1 + 5, m_client.y1 + 3);
    const auto frame = [&](const graphic::Region& region) {
        painter.SetColor(color::borderNoSel);
        painter.FrameRegion(region, 1);
    };
    const int bottom = m_table.m_region.y2 + 1;
    frame({m_client.x1, m_client.y1, m_client.x2, bottom});
    const graphic::Region graph = {m_client.x1, bottom + 2, m_client.x2, m_client.y2};
    m_graphs.Draw(painter, graph);
    frame(graph);
}

// --- Events ---

bool Recorder2::ProcessEvent(const events::Event& event) {
    if (!m_graphs.IsTimer(event)) return MeasScreen::ProcessEvent(event);
    m_graphs.refreshPreview();
    OnRefresh();
    return true;
}

void Recorder2::ProcessKey(const events::Event& event) {
    switch (event.code) {
        case key::Up:
        case key::Down:
            m_graphs.nextGraph(event.code == key::Down);
            return OnRefresh();
        case key::Left:
        case key::Right:
        case key::Tab:
            return;
        default:
            MeasScreen::ProcessKey(event);
    }
}

void Recorder2::OnMenuUsed() {
    refreshTable();
    OnRefresh();
}

void Recorder2::SetMenu(MenuTable& items) {
    items.Add({{menu::RecordSettings, text::Recorder.RecordSettings, [this] { processSettings(); }}});
    Screen::SetMenu(items);
}

void Recorder2::processSettings() {
    if (!EnsureOpen()) return;
    const kovra::RecordParam before = GetSettings(m_recording.GetHeader());
    dialog::Record dialog(before, m_recording.GetPath());
    if (dialog.DoModal() != 1 || dialog.Get() == before) return;
    m_graphs.closePreview();
    SetSettings(dialog.Get());
    m_saved = SaveProject();
    if (m_saved != Ret::NoError) InterfaceError(m_saved);
}

void Recorder2::SetSettings(const kovra::RecordParam& settings) {
    kovra::RecordHeader header = m_recording.GetHeader();
    header.settings = settings.signalSettings;
    header.usedRecordSettings = settings.recordSettings;
    m_recording.SetHeader(&header);
}

/// A recording that is there keeps its header, which says how to read it, until it is made anew.
Ret Recorder2::SaveProject() {
    if (m_recording.GetDataFrameCnt() > 0) return Ret::NoError;
    return RunJob(text::Common.Saving, [this] { return m_recording.Save(); });
}

// --- Recording ---

void Recorder2::startMeas() {
    if (!EnsureOpen()) return;
    if (m_recording.GetDataFrameCnt() > 0 &&
        gui::Messagebox::Show(color::wrn, gui::Messagebox::YesNo, text::Recorder.ContainsData) != 1)
        return;

    // The engine runs freely; the recorder waits for its own trigger.
    engine::Setup setup = wrapper::GetRunSetup();
    setup.trig.mode = kovra::TrigModeEnum::Retrig;
    setup.trig.source = kovra::TrigEnum::Freerun;
    setup.trig.pretrig = 0;

    kovra::DataCellTypeParam definition;
    definition.SetType(kovra::DataType::Record, kovra::ImperialMetric::Metric, true);
    definition.record = GetSettings(m_recording.GetHeader());
    m_meas = engine::Meas(definition);
    m_meas.m_recordPath = m_recording.GetPath();
    m_report.reset();
    lg::text(lg::trace, "Recorder2::startMeas %s", m_meas.m_recordPath.c_str());

    wrapper::RunStart start(setup);
    if (!start.SetUp({&m_meas})) return;
    m_graphs.closePreview();  // the preview reads files that the run replaces
    start.Launch();
    refreshTable();
    OnRefresh();
}

void Recorder2::refreshMeas() {
    Engine& engine = *Engine::getInstance();
    TakeReport(engine);
    if (m_report) {
        m_table.Show(*m_report);
        m_graphs.SetLive(*m_report);
        if (m_report->status != RecorderStat::Ok || m_report->finished) engine.Stop();
    }
    OnRefresh();
}

/// Copies the engine's status and latest report, so that the engine needn't wait while they are drawn.
void Recorder2::TakeReport(const Engine& engine) {
    const auto lock = wrapper::LockResults();
    Engine::Status status = engine.m_status;
    if (m_meas.m_status == engine::Meas::Done && !m_meas.m_recorderReports.empty()) {
        m_report = m_meas.m_recorderReports[0];
        status.waitTrig |= m_report->waiting;
    }
    m_status.setStatus(status);
}

void Recorder2::EndMeas(bool) {
    m_graphs.CloseLive();
    reopen();
    readPreview();
    refreshTable();
    OnRefresh();
}

void Recorder2::reopen() {
    const RecorderStat status = m_report ? m_report->status : RecorderStat::Ok;
    const auto& texts = text::RecorderError;
    if (status != RecorderStat::Ok) {
        lg::text(lg::error, "Recorder: stat error (stat = %d)", static_cast<int>(status));
        gui::ShowError(texts.ErrorWhileRecording, {wrapper::recErrMsg(status)});
    }

    if (!open()) return;
    if (!m_report || status != RecorderStat::Ok) {
        SetSettings(m_meas.m_param.record);  // the run may have ended before it wrote the settings
    } else if (verify()) {
        lg::text(lg::trace, "Recorder: reopen ok");
    } else {
        lg::text(lg::error, "Recorder: error verify");
        InternalError(texts.ErrorWhileRecording);
    }
}

/// Reads the recording anew. When that fails, the user has seen why, and it stays closed.
bool Recorder2::open() {
    lg::text(lg::trace, "Recorder: reopen %s %s", m_root.c_str(), m_name.c_str());
    const Ret code = m_recording.Open(m_root, m_name);
    if (code == Ret::NoError) {
        // A run that failed before it wrote has left the older recording.
        const kovra::_FILETIME& start = m_recording.GetHeader().param.startTime;
        if (m_report && m_report->header.param.startTime == start) m_made = *m_report;
        return true;
    }
    lg::text(lg::error, "Recorder: error reopen (%d), errno = %d", static_cast<int>(code), errno);
    InterfaceError(text::RecorderError.ErrorWhileOpening, code);
    return false;
}

/// Opens a recording again that could not be read. False when that fails once more; the user has seen why.
bool Recorder2::EnsureOpen() {
    if (m_recording.IsOpened()) return true;
    if (!open()) return false;
    readPreview();
    refreshTable();
    OnRefresh();
    return true;
}

/// Whether the files hold what the engine says that it wrote.
bool Recorder2::verify() const {
    const RecorderReport& report = *m_report;
    const kovra::ProjectRecorder& proj = m_recording;
    const kovra::SignalSourceParam& param = proj.GetHeader().param;
#define HOLDS(condition) ((condition) || lg::FailedCall(#condition))
    const bool isWhole =
        HOLDS(report.header == proj.GetHeader()) && HOLDS(report.framesWritten == proj.GetDataFrameCnt()) &&
        HOLDS(report.framesWritten == proj.GetPreviewFrameCnt()) &&
        HOLDS(report.frameInterval == static_cast<int64_t>(proj.GetFrameInterval())) &&
        HOLDS(report.frameDataBytesLen == param.GetFrameBytesCnt()) &&
        HOLDS(report.framePreviewBytesLen == param.GetFramePreviewBytesCnt()) &&
        HOLDS(report.framesWritten * uint64_t{report.frameDataBytesLen} == report.dataBytesWritten) &&
        HOLDS(report.framesWritten * uint64_t{report.framePreviewBytesLen} == report.previewBytesWritten) &&
        HOLDS(report.dataBytesWritten == static_cast<uint64_t>(proj.GetDataFilelen())) &&
        HOLDS(report.previewBytesWritten == static_cast<uint64_t>(proj.GetPreviewFilelen()));
#undef HOLDS
    if (isWhole) lg::text(lg::trace, "Recorder: verify ok");
    return isWhole;
}

}  // namespace screen
