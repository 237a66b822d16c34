#pragma once

#include <set>
#include <string>
#include <vector>

#include "gui/icon.h"
#include "instrument/global.h"
#include "screen/moduls.h"
#include "screen/screen.h"

namespace screen {

/// The main menu: an icon for each module. It runs for the whole life of the program, below all other
/// screens, and handles the events that they leave to it: of the flash disk, the battery, the power and
/// screenshots.
class Main : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;
    bool UseMenuExtended() const override { return true; }

private:
    using Names = std::set<std::string>;

    void createIcons(const Names& hidden = {});
    void ProcessKey(const events::Event& event);
    void Select(uint16_t key);  // does nothing for keys that are no arrows

    // Other screens.

    class Away;
    void OpenModul(instrument::Modules id);
    void ProcessModul(instrument::Modules id);
    void Run(Factory create, instrument::Modules id);

    // Events of the whole instrument.

    void flash();
    void checkFlash();
    void battery();
    void SaveScreenshot();

    /// Asks whether to switch off, unless something needs the board. An error is always asked about. Without
    /// an answer the instrument switches off.
    void PowerOff(const char* cause, const std::string& error = "");

    // What is done once, as soon as the flash disk is there: imports.cpp.

    void Imports();
    void ImportFiles();
    void UpdateBrand();
    void StartBoard();
    bool AskAboutLoader();
    void ProcessHiddenIcons();

    struct Entry {
        const Modul* modul;
        gui::Icon icon;
    };
    std::vector<Entry> m_icons;
    int m_columns = 3;
    int m_selection = 0;

    bool m_isAway = false;  // another screen runs
    bool m_asksPowerOff = false;
    bool m_flashChecked = false;
    bool m_imported = false;
};

}  // namespace screen
