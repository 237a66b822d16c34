#pragma once

#include <cstdint>
#include <linux/input-event-codes.h>
#include <string>
#include <vector>

#include "graphic/canvas.h"
#include "graphic/color.h"
#include "graphic/picture.h"
#include "gui/dialog.h"
#include "gui/keys.h"
#include "gui/stage.h"

using Keys = std::vector<uint16_t>;

/// The keys that type a number and confirm it.
inline Keys Typing(const std::string& number) {
    Keys keys;
    for (const char c : number)
        keys.push_back(c == '-' ? KEY_KPMINUS : c == '0' ? KEY_0 : KEY_1 + c - '1');
    keys.push_back(gui::key::F3);
    return keys;
}

/// Runs what opens windows, for a user who goes down so many rows and then presses the keys. Answers whether
/// an error is shown in the end.
inline bool Use(const std::function<void()>& show, int row, const Keys& keys) {
    bool error = false;
    const auto look = [&error] {
        const graphic::Filter shown(graphic::canvas::getprimary());
        error = shown.GetColor(8, 159) == 0xFF0000;  // the left edge of a box
    };
    Stage::Run(
        [&] {
            Press(Keys(row, gui::key::Down));
            Press(keys);
            show();
        },
        look);
    return error;
}
