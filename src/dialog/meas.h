#pragma once

#include "dialog/recordrows.h"

namespace dialog {

/// Edits a measurement definition, or only shows it.
class Meas : public RecordRows {
public:
    using RecordRows::RecordRows;

private:
    void DoMenu() override;
    void AddRow(Id id);
    void Choose(MenuItem& row, const SubmenuItem& choice) override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    // Each writes a part of a row's note.
    void NoteFrequency(double frequency);
    void NoteTime(double seconds);
    void NoteFS();      // the rate that the signal is measured with
    void NoteLen();     // how long one average takes
    void NoteTotLen();  // how long all averages take
    void NoteDeltaF();  // how long a spectrum takes, and the distance of its lines
};

}  // namespace dialog
