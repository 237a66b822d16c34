#pragma once

#include "gui/window.h"

namespace gui {

/// Blocks the screen while a PC has the flash disk.
class Blockingbox : public Window {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

    /// Releases the picture that all boxes share; to be called before the graphics stop.
    static void DestroyIcon();
};

}  // namespace gui
