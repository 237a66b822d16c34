#pragma once

#include <string>
#include <vector>

#include "gui/listbox.h"

namespace screen {

/// The names of the run-ups that were recorded in a project, oldest first.
std::vector<std::string> GetRunups(const std::string& project);

/// The name of a run-up as the user reads it: when it was recorded, or from when to when. A name without such
/// times stays as it is.
std::string GetRunupCaption(const std::string& name);

/// Lists the recorded run-ups. The user chooses one, or deletes some.
class Runups : public gui::Listbox {
public:
    /// Selects the run-up at this position, or the newest when there is none.
    Runups(std::string project, int selected);

    std::string GetName() const;  // the name of the selected run-up; empty when there is none

    bool ProcessEvent(const events::Event& event) override;
    void OnFocus() override;

private:
    void Fill(int selected);
    void Delete();

    const std::string m_project;
    std::vector<std::string> m_names;
};

}  // namespace screen
