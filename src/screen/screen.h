#pragma once

#include <string>
#include <vector>

#include "graphic/geometry.h"
#include "gui/messagebox.h"
#include "gui/window.h"
#include "kovra/core/ret.h"
#include "screen/menu.h"

namespace screen {

using gui::Ask;
using gui::Refuse;

/// What all screens of the instrument share: the menu under F2, the flash disk, bands to lay their content
/// out in, and boxes for errors.
class Screen : public gui::Window {
public:
    /// Handles the keys of lamp and thermometer, and lets no key through. A screen calls it for the keys that
    /// it doesn't use itself.
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override = 0;
    void OnCovered() override;
    void OnTopMost() override;

    // Which global items the menu of this screen has.
    virtual bool UseMenuTrigger() const { return true; }
    virtual bool UseMenuSensors() const { return true; }
    virtual bool UseMenuExtended() const { return false; }  // what concerns the instrument as a whole

    /// Fills the menu. A screen adds its own items first and then calls this one for the global ones:
    ///
    ///     void Stroboscope::SetMenu(MenuTable& items) {
    ///         items.Add({{menu::StroboSettings, text::Strobo.StroboSettings, [this] { Setup(); }}});
    ///         Screen::SetMenu(items);
    ///     }
    virtual void SetMenu(MenuTable& items);

    /// Runs the menu; for key F2. True when something was done.
    bool Menu();
    /// Does what an item of the menu does.
    void ProcessMenu(int id);

    /// The data folder on the flash disk. Waits for the disk behind a box, and lets the user take it back
    /// from a PC. Throws a storage::ExceptionStorage when he doesn't want to wait, or when the disk fails,
    /// which he has seen then.
    static std::string GetStorage();

    // Each shows an error, of which the first line is the heading. The functions with a code are to be called
    // right after the operation, while errno tells more.
    static void InterfaceError(kovra::Ret code);
    static void InterfaceError(const std::string& text, kovra::Ret code);
    static void InternalError(const std::string& text);

    /// Makes a folder unless it is there. False when that fails; the user has seen why.
    static bool prepareDirectory(const std::string& path);

protected:
    /// Makes the canvas over the whole client area.
    void CreateClientCanvas();
    void FillBackground();

    /// Adds `count` bands of `height` pixels from the top down. What is left below them is the client region.
    void createRegions(unsigned count, int height);

    // Whether F3 or Enter may start a run, or stop the present one. A press that was meant to stop a run, or
    // to close a message about it, must not start the next run: so none starts before the user can have seen
    // this screen again. Of two quick presses the second starts no run, and doesn't stop the one that the
    // first has started.

    static bool MayStart();
    static bool MayStop();

    void ShowEnd();           // to be called when a run is over
    static bool IsEndSeen();  // to be asked by the screen that gets the keys

    graphic::Region m_client;
    std::vector<graphic::Region> m_regions;
};

}  // namespace screen
