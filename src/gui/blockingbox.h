#pragma once

#include "gui/window.h"

namespace gui {

/// Blocks the screen while a PC has the flash disk. DoModal gives 1 when the disk is back or still being
/// checked, and 0 when it can't be mounted although the PC has given it back.
class Blockingbox : public Window {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

    /// Releases the picture that all boxes share; to be called before the graphics stop.
    static void DestroyIcon();

private:
    int m_patience = 0;  // how many seconds the disk may still take
};

}  // namespace gui
