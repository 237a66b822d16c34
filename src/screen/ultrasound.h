#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/meas.h"
#include "events/timer.h"
#include "graph/curves.h"
#include "gui/drawvalue.h"
#include "instrument/modules.h"
#include "instrument/sensors.h"
#include "screen/measscreen.h"
#include "wrapper/run/enginestatus.h"

namespace wrapper {
class MeasStatus;
}

namespace screen {

/// Listens to what no ear hears, for leaks and dry bearings: the level, how sharp its peaks are, and the
/// waveform. A sensor of its own takes the place of the one on the first AC channel.
class Ultrasound : public MeasScreen {
public:
    Ultrasound();
    ~Ultrasound() override;

    void OnBegin() override;
    void OnRefresh() override { Redraw(false); }
    void SetMenu(MenuTable& items) override;

private:
    /// A value as a number and, below it, as a bar on a scale.
    struct Bar {
        gui::DrawValue value;
        graphic::Region region;
        std::vector<graph::AxeItem> labels;
    };
    /// What a bar shows, if anything.
    struct Reading {
        std::string number;
        int pixel = 0;  // where the bar ends
    };

    void ProcessKey(const events::Event& event) override;
    void Setup();

    // The run.
    void startMeas() override;
    void refreshMeas() override { Redraw(true); }
    void EndMeas(bool isBroken) override;
    bool IsRefreshTime(const events::Event& event) const override;

    // The picture.
    void SetDefinitions();
    void SetLayout();
    void SetGraph(const graphic::Region& region);
    void Redraw(bool withStatus);
    std::optional<Reading> ReadLevel() const;
    std::optional<Reading> ReadShockFactor() const;
    static void DrawBar(graphic::Painter& painter, const Bar& bar, const std::optional<Reading>& reading,
                        const wrapper::MeasStatus& status);

    instrument::UltrasoundSettings m_settings;
    std::optional<instrument::LentAc> m_channel;  // the first AC channel, lent while the screen is open

    engine::Meas m_peak;
    engine::Meas m_crest;
    engine::Meas m_waveform;

    graphic::Region m_region;
    graphic::Region m_graphRegion;
    Bar m_level;
    Bar m_shock;
    graph::AxeValuesCommon<double> m_levelAxis;  // dB
    mathm::TransformationLogLin<double> m_shockAxis;
    graph::CellObjectsForTime m_graph;
    wrapper::EngineStatus m_status;
    events::Timer m_timer;
};

namespace menu {

inline constexpr int UltrasoundSettings = 81;

}  // namespace menu

}  // namespace screen
