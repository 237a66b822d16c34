#pragma once

#include "gui/dialog.h"
#include "screen/snake/param.h"

namespace gui {

/// Edits a copy of parameters that describe themselves.
class ParamDialog : public Dialog {
public:
    explicit ParamDialog(const param::Structure& params);

    /// Adds a row that runs a function.
    void AddFunctionItem(const std::string& label, std::function<void()> function);

    const param::Structure& Get() const { return *m_params; }

private:
    void DoMenu() override;
    void DoSubmenu(const MenuItem& row) override;

    const std::unique_ptr<param::Structure> m_params;
    std::vector<std::pair<std::string, std::function<void()>>> m_functions;  // each with its label
};

}  // namespace gui
