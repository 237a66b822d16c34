#pragma once

#include "engine/recorderreport.h"
#include "gui/table.h"
#include "kovra/project/projectrecorder.h"

namespace screen {

/// What the recorder says of a recording: when it was made, how long it is, and what its inputs were.
class RecorderTable : public gui::Table {
public:
    void Show(const kovra::RecordHeader& settings);   // of a recording that is still to be made
    void Show(const engine::RecorderReport& report);  // while it is made
    /// That was made. What was wrong with its inputs only the run that made it knows.
    void Show(const kovra::ProjectRecorder& recording, const engine::RecorderReport& run);
};

}  // namespace screen
