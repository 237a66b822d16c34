#include "screen/recorderpreview.h"

#include <cinttypes>
#include <mutex>

#include "base/lg.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "kovra/core/fileutils.h"
#include "text/strings.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/texts.h"

namespace screen {

using kovra::SignalSourceParam;

namespace {

// The graphs of a preview: first the four AC inputs, from DC on the four DC inputs, and at TACHO the speed.
constexpr size_t DC = 4;
constexpr size_t TACHO = 8;
constexpr size_t COUNT = 9;

constexpr int32_t period = 100'000'000;  // ns

}  // namespace

// --- Graphs of which one is shown ---

template <class Graph>
void GraphStack<Graph>::nextGraph(bool forward) {
    const size_t count = graphs.size();
    for (size_t i = 1; i < count; i++) {
        const size_t next = (shown + (forward ? i : count - i)) % count;
        if (!HasData(graphs[next])) continue;
        shown = next;
        return;
    }
}

template <class Graph>
void GraphStack<Graph>::Draw(graphic::Painter& painter, const graphic::Region& region) {
    if (!HasData(graphs[shown])) nextGraph(true);
    if (HasData(graphs[shown])) graphs[shown].redraw(painter, region);
}

template struct GraphStack<graph::RecActual>;
template struct GraphStack<graph::RecPreview>;

void RecorderGraphs::nextGraph(bool forward) {
    m_live.graphs.empty() ? m_preview.nextGraph(forward) : m_live.nextGraph(forward);
}

void RecorderGraphs::Draw(graphic::Painter& painter, const graphic::Region& region) {
    if (!m_live.graphs.empty()) {
        m_live.Draw(painter, region);
    } else if (!m_preview.graphs.empty()) {
        m_preview.Draw(painter, region);
    }
}

void RecorderGraphs::SetLive(const engine::RecorderReport& report) {
    m_live.graphs.resize(instrument::GetAcCnt());
    for (uint32_t i = 0; i < m_live.graphs.size(); i++) {
        const kovra::ACSensorParam& sensor = report.header.param.ac[i];
        m_live.graphs[i].set(report.ac[i], text::Written(wrapper::ac2str, i), sensor.unit, sensor.icp);
    }
}

// --- The preview ---

void RecorderGraphs::readPreview(const kovra::ProjectRecorder& recording, int width) {
    closePreview();
    const uint64_t frames = recording.GetPreviewFrameCnt();
    if (frames == 0) return;

    // The file with the preview has one column for each frame. When that is not enough, the samples are read.
    const SignalSourceParam& param = recording.GetHeader().param;
    const bool isLong = frames >= static_cast<uint64_t>(width);
    const std::string path =
        kovra::AppendPath(recording.GetPath(), isLong ? kovra::REC_PREVIEW : kovra::REC_DATA);
    const uint64_t acCount = isLong ? frames : frames * param.GetFrameSamplesLen();
    if (isLong)
        m_loader = std::make_unique<wrapper::RecorderPreviewPreview>(param, path, frames);
    else
        m_loader = std::make_unique<wrapper::RecorderPreviewData>(param, path, frames);

    auto& graphs = m_preview.graphs;
    graphs.resize(COUNT);
    for (uint32_t i = 0; i < DC; i++) {
        graphs[i].set(text::Written(wrapper::ac2str, i), acCount);
        graphs[i].setUnit(param.ac[i].unit, 1, 0);
        graphs[DC + i].set(text::Written(wrapper::dc2str, i), frames);
        graphs[DC + i].setUnit(param.dc[i].unit, 1. / param.dc[i].sensitivity, param.dc[i].offset);
    }
    graphs[TACHO].set(text::MenuSensors.Tacho, frames);
    SetSpeedUnit();

    base::lg::text(base::lg::trace, "Recorder: start reading %" PRIu64 " preview frames from %s", frames,
                   path.c_str());
    m_loader->Start();
    m_timer.set(0, period, 0, period);
}

void RecorderGraphs::refreshPreview() {
    if (!m_loader) return;
    const bool isOver = !m_loader->m_exec;  // asked first: else the last values could be missed
    {
        const std::lock_guard lock(*m_loader);
        for (size_t i = 0; i < DC; i++) {
            m_preview.graphs[i].setBuffer(m_loader->m_ac[i]);
            m_preview.graphs[DC + i].setBuffer(m_loader->m_dc[i]);
        }
        m_preview.graphs[TACHO].setBuffer(m_loader->m_tacho[0]);
    }
    if (!isOver) return;
    m_timer.set(0, 0, 0, 0);
    m_loader.reset();
    base::lg::text(base::lg::trace, "Recorder: preview reading finished");
}

void RecorderGraphs::closePreview() {
    m_timer.set(0, 0, 0, 0);
    m_loader.reset();
    m_preview = {};
}

void RecorderGraphs::SetSpeedUnit() {
    if (HasPreview())
        m_preview.graphs[TACHO].setUnit(instrument::GetSpeedUnit(), instrument::GetSpeedUnitCoef(), 0);
}

}  // namespace screen
