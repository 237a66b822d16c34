#include "dialog/globals.h"

#include "kovra/measure/choices.h"
#include "text/text.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

void Globals::DoMenu() {
    using enum instrument::GlobalParams;
    using enum UserEntryTypes;
    using instrument::Backgrounds;
    using instrument::PhaseRanges;
    using kovra::ImperialMetric;
    using pelta::menu::bools, pelta::menu::speedIds, pelta::menu::valTypes;
    using text::DateFormats;

    instrument::GlobalSettings& s = m_record;
    Row(RouteAutosave, s.routeAutosave, wrapper::onoff2str).Choices(bools);
    Row(RouteAutoforward, s.routeAutoforward, wrapper::onoff2str).Choices(bools);
    Row(CheckRouteSensors, s.checkRouteSensors, wrapper::yesno2str).Choices(bools);
    Row(Language, s.language, wrapper::language2str).Choices(text::getMenu());
    Row(Units, s.units, wrapper::im2str).Choices({ImperialMetric::Metric, ImperialMetric::Imperial});
    Row(ValueType, s.valType, wrapper::valuetype2str).Choices(valTypes);
    Row(SpeedUnit, s.speedUnit, wrapper::unitid2str).Choices(speedIds);
    Row(FreqUnit, s.freqUnit, wrapper::unitid2str).Choices(speedIds);
    Row(PhaseRange, s.phaseRange, wrapper::phaserange2str)
        .Choices({PhaseRanges::PlusMinus180, PhaseRanges::From0To360});
    Row(DateFormat, s.dateFormat, wrapper::dateformat2str)
        .Choices({DateFormats::DayMonthYear, DateFormats::YearMonthDay, DateFormats::MonthDayYear});
    Row(Screenshots, s.screenshots, wrapper::yesno2str).Choices(bools);
    Row(PowerOff, s.poweroff, wrapper::sleep2str).Choices({0}).Typed(SignedInteger);
    Row(Background, s.background, wrapper::background2str).Choices({Backgrounds::Black, Backgrounds::White});
    Row(AnglesCounting, s.anglesAgainstRotation, wrapper::anglescounting2str).Choices(bools);
    Row(Advanced, s.advanced, wrapper::int2str).Typed(UnsignedInteger);
}

bool Globals::Check(Lines& errors) const {
    return wrapper::CheckGlobal(m_record, errors);
}

void Globals::Repair() {
    instrument::RepairGlobal(m_record);
}

}  // namespace dialog
