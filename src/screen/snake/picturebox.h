#pragma once

#include <string>

#include "gui/window.h"

namespace gui {

/// Shows a picture until F1 is pressed. DoModal gives the code of the key that closed it.
class PictureBox : public Window {
public:
    explicit PictureBox(std::string path) : m_path(std::move(path)) {}

    void SetQuitOnAnyKey(bool any) { m_anyKey = any; }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

private:
    const std::string m_path;
    bool m_anyKey = false;
    graphic::Picture m_picture;
};

}  // namespace gui
