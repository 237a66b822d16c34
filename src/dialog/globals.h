#pragma once

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "gui/dialog.h"
#include "instrument/global.h"

namespace dialog {

/// Edits a copy of the settings that hold for the whole instrument.
class Globals : public gui::Dialog {
public:
    explicit Globals(const instrument::GlobalSettings& settings) : m_settings(settings) {}

    const instrument::GlobalSettings& Get() const { return m_settings; }

private:
    void DoMenu() override;
    void DoSubmenu(const MenuItem& row) override { m_choices.at(row.m_id)(); }
    void ProcessEntry(MenuItem& row, const SubmenuItem& choice) override;
    void ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    /// Adds the row of a setting. The user chooses one of the values, or types a number where there is a type
    /// for it.
    template <class T, class ValueText>
    void Row(instrument::GlobalParams id, T& setting, ValueText value2str,
             const std::vector<std::type_identity_t<T>>& values,
             std::optional<UserEntryTypes> typed = std::nullopt);

    void Check(const instrument::GlobalSettings& before);

    instrument::GlobalSettings m_settings;
    std::map<int, std::function<void()>> m_choices;  // by row id: adds the row's choices
};

}  // namespace dialog
