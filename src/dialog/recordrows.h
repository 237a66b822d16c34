#pragma once

#include <optional>
#include <string>

#include "dialog/settings.h"
#include "kovra/measure/datacelltypeparam.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// What the dialogs that edit a recording share: the rows with its settings.
///
/// The size of a recording is limited. How long it can be depends on its rate and inputs, so a length that is
/// too great is cut whenever the rows are built, and the user is told.
class RecordRows : public Settings<kovra::DataCellTypeParam, wrapper::measparam2str> {
public:
    using Settings::Settings;

protected:
    using Id = pelta::ParamsMeas;

    /// Adds the rows; m_record must define a recording. `folder` is where the recording will lie, empty
    /// when there is no disk. With `ownIds` each input has a row id of its own: AC inputs from 1000 on, DC
    /// inputs from 2000 on, the tacho 3000. Without, all inputs share one id.
    void AddRecordRows(const std::string& folder, bool ownIds);

    void OnRows() override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;
    bool Check(Lines& errors) const override;
    void Repair() override;

private:
    struct Frame {
        uint32_t bytes;
        int64_t interval;  // 100 ns ticks
    };
    std::optional<Frame> GetFrame() const;

    void LimitLength(const Frame& frame);
    void NoteSpace(const Frame& frame, const std::string& folder);

    bool m_shortened = false;  // the length was cut, and the user hasn't been told
};

}  // namespace dialog
