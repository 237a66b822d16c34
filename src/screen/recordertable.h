#pragma once

#include "engine/recorderreport.h"
#include "gui/table.h"
#include "kovra/project/projectrecorder.h"

namespace screen {

/// What the recorder says of a recording: when it was made, how long it is, and what its inputs were.
class RecorderTable : public gui::Table {
public:
    /// Shows a recording that is still to be made.
    void Show(const kovra::RecordHeader& settings);
    /// Shows a recording that is being made.
    void Show(const engine::RecorderReport& report);
    /// Shows a recording that has been made. Only the report of its run knows what was wrong with its AC and
    /// DC inputs.
    void Show(const kovra::ProjectRecorder& recording, const engine::RecorderReport& run);
};

}  // namespace screen
