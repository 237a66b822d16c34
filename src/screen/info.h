#pragma once

#include <string>

#include "screen/screen.h"

namespace screen {

/// The time, the program's version, and how disk, battery and calibration are. An access code opens a second
/// page, for development: it shows what the hardware says, and can hand the measurement board to a PC.
class Info : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;

private:
    void Draw1(graphic::Painter& painter) const;
    void Draw2(graphic::Painter& painter) const;
    void ShowPage(bool development);

    void ProcessKey(const events::Event& event);
    void TypeCode(uint16_t key);
    void EnterCode();

    bool m_development = false;  // the second page
    std::string m_code;          // the access code, as typed up to now
};

}  // namespace screen
