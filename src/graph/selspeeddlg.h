#pragma once

#include <memory>
#include <string>
#include <utility>

#include "graph/curves.h"
#include "gui/listbox.h"

namespace gui {

/// The question which speed a machine runs at: the spectrum that was measured for it, and the candidates
/// below. DoModal gives 1 when one was chosen, and GetSel which.
class SelSpeedDlg : public Window {
public:
    /// The result must outlive the window.
    SelSpeedDlg(std::string title, const engine::Meas& result);

    void AddItem(std::unique_ptr<ListItem> item) { m_list.AddItem(std::move(item)); }
    void SetSel(int index) { m_list.SetSel(index); }
    int GetSel() const { return m_list.GetSel(); }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override { m_list.EndModeless(); }
    void OnFocus() override { m_list.OnFocus(); }
    void OnRefresh() override;

private:
    std::string m_title;
    graph::CellObjectsForSpec m_spectrum;
    Listbox m_list;
};

}  // namespace gui
