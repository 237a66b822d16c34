#pragma once

#include <array>

#include "engine/speed.h"
#include "screen/measscreen.h"
#include "screen/veskopages.h"
#include "wrapper/run/enginestatus.h"
#include "wrapper/run/measstatus.h"

namespace screen {

/// Measures three channels at once, again and again, and shows one of them. The diagnosis says what is wrong
/// with a machine; the meter shows values, for a quick look at any machine.
class Vesko : public MeasScreen {
public:
    explicit Vesko(bool meter);
    ~Vesko() override;

    void OnBegin() override;
    void OnRefresh() override;
    void SetMenu(MenuTable& items) override;

private:
    static constexpr int CHANNELS = 3;
    static constexpr int PAGES = 6;

    VeskoChannel& Shown() { return m_channels[m_settings.vesko_channel]; }
    kovra::DataCellTypeParam GetDefinition(int channel) const;  // what the diagnosis measures on a channel

    // Keys.
    void ProcessKey(const events::Event& event) override;
    void OnMenuUsed() override { Redraw(false); }
    void Setup();
    bool IsChannelEnabled(int channel) const;
    int FindChannel(int direction) const;
    void SelectChannel(int direction);
    void SelectPage(int direction);
    void SwitchView();

    // The run.
    void startMeas() override;
    bool CheckSensors();
    bool FindSpeed();
    void Measure();
    void refreshMeas() override { Redraw(true); }
    void EndMeas(bool isBroken) override;

    // The picture.
    void SetGraph();
    bool SetViewUnits();
    double GetSpeed(const engine::Meas& meas);
    void Redraw(bool full);
    void EnablePages();
    void DrawStatus(graphic::Painter& painter, double speed, const wrapper::MeasStatus& status);
    void DrawPage(graphic::Painter& painter, double speed);

    const bool m_meter;
    kovra::VeskoParam m_settings;  // vesko_channel is the channel that is shown
    std::array<VeskoChannel, CHANNELS> m_channels;
    engine::Meas m_measIR;

    engine::Speed m_speed;      // the machine's speed, found for the run that is being started
    engine::Speed m_usedSpeed;  // the speed that the last run was started with
    bool m_hasTacho = false;    // the tacho has told a speed in the last run: its 0 is a standstill then

    VeskoRegions m_layout;
    int m_page = 0;
    std::array<bool, PAGES> m_pageEnabled = {true};
    wrapper::EngineStatus m_engineStatus;
};

namespace menu {

inline constexpr int VeskoSettings = 62;

}  // namespace menu

}  // namespace screen
