#pragma once

#include <memory>
#include <vector>

#include "engine/recorderreport.h"
#include "events/timer.h"
#include "graph/recorder.h"
#include "kovra/project/projectrecorder.h"

namespace screen {

inline bool HasData(const graph::RecActual& graph) {
    return !graph.m_samples.empty();
}
inline bool HasData(const graph::RecPreview& graph) {
    return !graph.m_buffer.m_min.empty();
}

/// Graphs of which one is shown.
template <class Graph>
struct GraphStack {
    std::vector<Graph> graphs;
    size_t shown = 0;

    /// Shows the next graph that has data, or the one before, round and round.
    void nextGraph(bool forward);

    /// Draws the graph shown or, when it is empty, the next one.
    void Draw(graphic::Painter& painter, const graphic::Region& region);
};

/// The signals of a recording, one graph for each input. While the recording is made, the graphs show the
/// present signals of the AC inputs only. Afterwards they fill with the whole recording.
class RecorderGraphs {
public:
    /// Begins to read a recording for graphs of `width` columns. An empty recording has no graphs.
    void readPreview(const kovra::ProjectRecorder& recording, int width);
    /// Takes in what has been read; to be called when the timer expires.
    void refreshPreview();
    void closePreview();

    bool HasPreview() const { return !m_preview.graphs.empty(); }
    bool IsTimer(const events::Event& event) const {
        return event.source == events::SOURCE_TIMER && event.fd == m_timer.fd();
    }
    void SetSpeedUnit();  // to be called when the user may have chosen another unit

    /// Shows the signals of the moment, instead of a preview, until they are closed.
    void SetLive(const engine::RecorderReport& report);
    void CloseLive() { m_live = {}; }

    void nextGraph(bool forward);
    void Draw(graphic::Painter& painter, const graphic::Region& region);

private:
    GraphStack<graph::RecActual> m_live;
    GraphStack<graph::RecPreview> m_preview;
    std::unique_ptr<wrapper::RecorderPreview> m_loader;  // null unless a preview is being read
    events::Timer m_timer;
};

}  // namespace screen
