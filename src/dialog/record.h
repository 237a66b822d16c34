#pragma once

#include <string>

#include "dialog/recordrows.h"

namespace dialog {

/// Edits how a recording is made.
class Record : public RecordRows {
public:
    /// `folder` is where the recording lies.
    Record(const kovra::RecordParam& param, std::string folder);

    const kovra::RecordParam& Get() const { return m_record.record; }

private:
    void DoMenu() override { AddRecordRows(m_folder, true); }

    const std::string m_folder;
};

}  // namespace dialog
