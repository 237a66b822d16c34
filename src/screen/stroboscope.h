#pragma once

#include "instrument/modules.h"
#include "screen/screen.h"

namespace screen {

/// Lets the board's lamp flash, at a rate that the user sets or with the tacho, so that a turning shaft seems
/// to stand still. F4 opens it over any other screen while the lamp is on, unless a measurement runs.
class Stroboscope : public Screen {
public:
    Stroboscope();
    ~Stroboscope() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

    bool UseMenuTrigger() const override { return false; }
    bool UseMenuSensors() const override { return false; }
    void SetMenu(MenuTable& items) override;

private:
    bool IsUserRate() const { return m_settings.source == instrument::StroboSources::User; }

    void ProcessKey(const events::Event& event);
    void EnterRpm();
    void Setup();

    double GetNextRpm(uint16_t code) const;  // the present rate for a key that doesn't change it
    void SetRpm(double rpm);                 // sets the nearest rate within the limits

    void Start();
    void Stop();
    void Flash() const;
    void Show(bool running);

    instrument::StroboSettings m_settings;
    bool m_running = false;
};

namespace menu {

inline constexpr int StroboSettings = 61;

}  // namespace menu

}  // namespace screen
