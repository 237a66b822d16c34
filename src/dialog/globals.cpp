#include "dialog/globals.h"

#include "gui/messagebox.h"
#include "kovra/measure/Pelta_Menus.h"
#include "text/strings.h"
#include "text/text.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

using instrument::GlobalSettings;

void Globals::DoMenu() {
    using enum instrument::GlobalParams;
    using instrument::Backgrounds;
    using instrument::PhaseRanges;
    using kovra::ImperialMetric;
    using pelta::menu::bools, pelta::menu::speedIds, pelta::menu::valTypes;
    using text::DateFormats;

    GlobalSettings& s = m_settings;
    Row(RouteAutosave, s.routeAutosave, wrapper::onoff2str, bools);
    Row(RouteAutoforward, s.routeAutoforward, wrapper::onoff2str, bools);
    Row(CheckRouteSensors, s.checkRouteSensors, wrapper::yesno2str, bools);
    Row(Language, s.language, wrapper::language2str, text::getMenu());
    Row(Units, s.units, wrapper::im2str, {ImperialMetric::Metric, ImperialMetric::Imperial});
    Row(ValueType, s.valType, wrapper::valuetype2str, valTypes);
    Row(SpeedUnit, s.speedUnit, wrapper::unitid2str, speedIds);
    Row(FreqUnit, s.freqUnit, wrapper::unitid2str, speedIds);
    Row(PhaseRange, s.phaseRange, wrapper::phaserange2str,
        {PhaseRanges::PlusMinus180, PhaseRanges::From0To360});
    Row(DateFormat, s.dateFormat, wrapper::dateformat2str,
        {DateFormats::DayMonthYear, DateFormats::YearMonthDay, DateFormats::MonthDayYear});
    Row(Screenshots, s.screenshots, wrapper::yesno2str, bools);
    Row(PowerOff, s.poweroff, wrapper::sleep2str, {0}, UserEntryTypes::SignedInteger);
    Row(Background, s.background, wrapper::background2str, {Backgrounds::Black, Backgrounds::White});
    Row(AnglesCounting, s.anglesAgainstRotation, wrapper::anglescounting2str, bools);
    Row(Advanced, s.advanced, wrapper::int2str, {}, UserEntryTypes::UnsignedInteger);
}

template <class T, class ValueText>
void Globals::Row(instrument::GlobalParams id, T& setting, ValueText value2str,
                  const std::vector<std::type_identity_t<T>>& values, std::optional<UserEntryTypes> typed) {
    wrapper::globalparam2str(id, m_caption);
    value2str(setting, m_value);
    Add(static_cast<int>(id), &setting);

    m_choices[static_cast<int>(id)] = [=, this] {
        for (const T& value : values) {
            text::formaterex words(64);
            value2str(value, words);
            AddSub(words.Finish(), value);
        }
        if (typed) AddSubEntry(text::Common.User, *typed);
    };
}

void Globals::ProcessEntry(MenuItem& row, const SubmenuItem& choice) {
    const GlobalSettings before = m_settings;
    Dialog::ProcessEntry(row, choice);
    Check(before);
}

void Globals::ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    const GlobalSettings before = m_settings;
    Dialog::ProcessUserEntry(row, choice, text);
    Check(before);
}

/// Tells the user what is wrong with his entry, and takes it back.
void Globals::Check(const GlobalSettings& before) {
    std::vector<std::string> errors;
    if (!wrapper::CheckGlobal(m_settings, errors)) {
        gui::Messagebox::Show(graphic::color::err, gui::Messagebox::Ok, text::Common.Error, &errors);
        m_settings = before;
    }
    instrument::RepairGlobal(m_settings);
}

}  // namespace dialog
