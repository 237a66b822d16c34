#pragma once

#include <vector>

#include "graphic/picture.h"
#include "screen/screen.h"

namespace screen {

/// Shows drawn pages, which the user leafs through.
class Pictures : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

protected:
    /// Makes all pages. Called again when the menu may have changed how they look; there are never fewer
    /// then.
    virtual void draw(std::vector<graphic::Picture>& pages) = 0;

private:
    void Show(size_t page);

    std::vector<graphic::Picture> m_pages;
    size_t m_page = 0;
};

/// Shows one picture, which its owner keeps, until F1.
class Picture : public Screen {
public:
    explicit Picture(const graphic::Picture& picture) : m_picture(picture) {}

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

private:
    const graphic::Picture& m_picture;
};

}  // namespace screen
