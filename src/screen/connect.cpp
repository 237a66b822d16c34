#include "screen/connect.h"

#include "base/brand.h"
#include "base/calibration.h"
#include "base/lg.h"
#include "graphic/color.h"
#include "graphic/fonts.h"
#include "graphic/polar.h"
#include "gui/messagebox.h"
#include "gui/symbols.h"
#include "instrument/global.h"
#include "stdutils/stdutils.h"
#include "text/strings.h"
#include "text/text.h"
#include "wrapper/texts/exceptions.h"
#include "wrapper/texts/times.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace {

bool CreateFonts(const std::string& file) {
    bool done = true;
    for (int slot = 0; slot <= graphic::fonts::maxfont(); slot++)
        done &= graphic::fonts::createfont(slot, file.c_str(), graphic::fonts::getheight(slot), -1);
    base::lg::text(base::lg::trace, "initializing symbols");
    gui::symbols::init(1);
    base::lg::text(base::lg::trace, "symbols initialized");
    return done;
}

std::string DateText(const kovra::TimeInfo& date) {
    text::formaterex out(32);
    wrapper::date2str(date, out);
    return out.Finish();
}

void ShowFileError(const std::string& path) {
    gui::ShowError(text::Messages.ErrSavingFile, {path, wrapper::GetSystemReason()});
}

}  // namespace

void Connect() {
    base::brand::onColor = graphic::color::SetBrand;
    base::calibration::dateText = DateText;
    base::calibration::outOfDateText = [] { return text::Messages.CalibrationOutOfDate; };
    stdutils::report = ShowFileError;
    text::createFonts = CreateFonts;
    graphic::Polar::phaseByRange = instrument::recalcPhaseByRange;

    instrument::setBackground = [](instrument::Backgrounds background) {
        background == instrument::Backgrounds::White ? graphic::color::setWhite()
                                                     : graphic::color::setBlack();
    };
    wrapper::ShowException = [](const std::string& caption, const std::exception& exception) {
        gui::ShowError(caption, {exception.what()});
    };
}

}  // namespace screen
