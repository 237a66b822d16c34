#include "screen/unstored.h"

#include "base/paths.h"
#include "gui/messagebox.h"
#include "instrument/instrument.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

namespace screen {

void TellIfUnstored() {
    // The writing may have failed long ago, and the disk may have room again.
    if (instrument::IsStored() || instrument::StoreAgain()) return;
    gui::ShowError(text::InterfaceError.ErrorWhileWritingSettings,
                   {wrapper::GetReason(kovra::Ret::Write), base::paths::cfgfile});
}

}  // namespace screen
