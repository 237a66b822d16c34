#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "graph/columns.h"
#include "graph/ordinate.h"
#include "wrapper/run/recorderpreview.h"

// What a recording looks like, channel by channel.
namespace graph {

/// The signal that is being recorded.
class RecActual {
public:
    void set(const std::vector<float>& samples, const std::string& caption, const kovra::Unit& unit,
             bool icp);
    void redraw(graphic::Painter& painter, const graphic::Region& region);

    std::vector<float> m_samples;  // empty while there is nothing to show

private:
    std::string m_caption;
    kovra::Unit m_unit;
    bool m_icp = false;  // the input feeds the sensor
};

/// A whole recording, which may still be loading: it fills the graph from the left.
class RecPreview {
public:
    void set(const std::string& caption, uint64_t sampleCount);
    /// A value is shown as (value - offset) * scale.
    void setUnit(const kovra::Unit& unit, double scale, double offset);
    /// Adds the points of the buffer and empties it.
    void setBuffer(wrapper::RecorderPreviewBuffer& buffer) { wrapper::move(buffer, m_buffer); }
    void redraw(graphic::Painter& painter, const graphic::Region& region);

    wrapper::RecorderPreviewBuffer m_buffer;  // its m_min is empty while there is nothing to show

private:
    void TakeNewPoints(int width);

    std::string m_caption;
    uint64_t m_count = 0;  // how many points the whole recording has
    kovra::Unit m_unit;
    double m_scale = 1;
    double m_offset = 0;

    // The points of each column that is drawn, as measured. Millions may come while the graph is redrawn
    // again and again, so only new ones are looked at.
    std::vector<Column> m_columns;
    uint64_t m_total = 0;  // the number of points that the columns stand for
    uint64_t m_taken = 0;  // the number of points that the columns hold by now
};

}  // namespace graph
