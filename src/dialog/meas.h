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

    // The notes of some rows.
    void NoteFrequency(double frequency);
    void NoteTime(double seconds);
    void NoteFS();      // the rate that the signal is measured with
    void NoteLen();     // how long one average takes
    void NoteTotLen();  // and all of them
    void NoteDeltaF();  // the distance of a spectrum's lines
};

}  // namespace dialog
