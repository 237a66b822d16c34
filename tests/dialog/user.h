#pragma once

#include <cstdint>
#include <linux/input-event-codes.h>
#include <string>
#include <vector>

#include "events/keys.h"
#include "graphic/canvas.h"
#include "graphic/color.h"
#include "graphic/picture.h"
#include "gui/dialog.h"
#include "gui/keys.h"
#include "gui/stage.h"
#include "kovra/measure/checks.h"
#include "storage/storage.h"

using Keys = std::vector<uint16_t>;

/// The keys that type a text and confirm it.
inline Keys Typing(const std::string& text) {
    Keys keys;
    for (const char c : text) {
        uint16_t code = KEY_1;
        while (!events::keyLower(code) || *events::keyLower(code) != c)
            code++;
        keys.push_back(code);
    }
    keys.push_back(gui::key::F3);
    return keys;
}

inline Keys operator+(Keys a, const Keys& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

/// While it lives, the root folder stands for the flash disk, so that there is one with free space.
class Disk {
public:
    Disk() { storage::pathdata = "/"; }
    ~Disk() { storage::pathdata = m_path; }

private:
    const std::string m_path = storage::pathdata;
};

/// The rows of a dialog: "caption|value|note", disabled ones with a "-" before them.
inline std::vector<std::string> GetRows(const gui::Dialog& dialog) {
    std::vector<std::string> rows;
    for (int i = 0; i < dialog.GetCount(); i++) {
        const auto& row = static_cast<const gui::Dialog::MenuItem&>(*dialog.GetItem(i));
        rows.push_back((row.m_enabled ? "" : "-") + row.m_caption + "|" + row.m_value + "|" + row.m_note);
    }
    return rows;
}

/// The definition that a new measurement of this kind begins with.
inline kovra::DataCellTypeParam Define(kovra::DataType kind) {
    kovra::DataCellTypeParam definition;
    definition.SetType(kind, kovra::ImperialMetric::Metric, true);
    pelta::RepairDatacell(definition);
    return definition;
}

constexpr uint32_t errorFrame = 0xFF0000;
constexpr uint32_t warningFrame = 0xFF9900;

/// Calls `show`, which opens windows, for a user who goes down so many rows and then presses the keys.
/// Answers whether a box with this frame is shown in the end.
inline bool Use(const std::function<void()>& show, int row, const Keys& keys, uint32_t frame = errorFrame) {
    bool shows = false;
    const auto look = [&shows, frame] {
        const graphic::Filter screen(graphic::canvas::getprimary());
        shows = screen.GetColor(8, 159) == frame;  // the left edge of a box
    };
    Stage::Run(
        [&] {
            Press(Keys(row, gui::key::Down));
            Press(keys);
            show();
        },
        look);
    return shows;
}

/// Opens a dialog for a user who goes down so many rows and then presses the keys. Answers whether a box with
/// this frame is shown in the end.
inline bool Use(gui::Dialog& dialog, int row, const Keys& keys, uint32_t frame = errorFrame) {
    return Use([&dialog] { dialog.DoModal(); }, row, keys, frame);
}
