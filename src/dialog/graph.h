#pragma once

#include "dialog/settings.h"
#include "kovra/measure/graphproperties.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits how the graph of a data cell is drawn.
class Graph : public Settings<kovra::GraphProperties, wrapper::gpparam2str> {
public:
    /// `kind` is that of the measurement in the cell.
    Graph(const kovra::GraphProperties& properties, kovra::DataType kind)
        : Settings(properties), m_dataType(kind) {}

    static bool IsEnabled(kovra::DataType kind);  // whether graphs of this kind have settings

private:
    void DoMenu() override;
    void AddRow(pelta::ParamsGp id);
    void Choose(MenuItem& row, const SubmenuItem& choice) override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    const kovra::DataType m_dataType;
};

}  // namespace dialog
