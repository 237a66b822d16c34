#pragma once

#include <string>
#include <vector>

#include "graphic/geometry.h"
#include "gui/menubox.h"
#include "gui/window.h"
#include "kovra/core/Kovra_Ret.h"

namespace screen {

/// What all screens of the instrument share: the menu under F2, the flash disk, bands to lay their content
/// out in, and boxes for errors.
class Screen : public gui::Window {
public:
    /// Handles all keys. What a screen doesn't use itself it leaves to this one, for the lamp and the
    /// thermometer.
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override = 0;

    // The global entries of its menu.
    virtual bool UseMenuTrigger() const { return true; }
    virtual bool UseMenuSensors() const { return true; }
    virtual bool UseMenuExtended() const { return false; }  // what concerns the instrument as a whole

    /// Adds the entries of the menu. A screen adds its own ones first and then calls this one for the global
    /// ones, see menu.h.
    virtual void SetMenu(gui::Menubox& menu);
    /// Does what an entry says. A screen handles its own ids and leaves the others to this one.
    virtual void ProcessMenu(int id);

    /// Runs the menu; for key F2.
    void Menu();

    /// The data folder on the flash disk. Waits for the disk, and lets the user take it back from a PC;
    /// throws a storage::ExceptionStorage when that leads nowhere.
    static std::string GetStorage();

    // Each shows an error, of which the first line is the heading.
    static void InterfaceError(kovra::Ret code);
    static void InterfaceError(const std::string& text, kovra::Ret code);
    static void InternalError(const std::string& text);

    /// Makes a folder that is missing; false, when the user has seen why, if that fails.
    static bool prepareDirectory(const std::string& path);

protected:
    /// Makes the canvas over the whole client area.
    void CreateClientCanvas();
    void FillBackground();

    /// Adds bands of so many pixels from the top down. What is left below them is the client region.
    void createRegions(unsigned count, int height);

    graphic::Region m_client;
    std::vector<graphic::Region> m_regions;
};

}  // namespace screen
