#include "dialog/trigger.h"

#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

void Trigger::DoMenu() {
    using enum pelta::ParamsTrigger;
    using enum UserEntryTypes;
    using kovra::Edges, kovra::RunupModeEnum, kovra::TrigEnum, kovra::TrigModeEnum;
    using namespace pelta::menu;

    kovra::TriggerParam& t = m_record;
    const bool bySpeed = t.runupMode == RunupModeEnum::Speed || t.runupMode == RunupModeEnum::TimeOrSpeed;
    const bool byTime = t.runupMode == RunupModeEnum::Time || t.runupMode == RunupModeEnum::TimeOrSpeed;
    const bool byLevel = t.source == TrigEnum::Amplitude || t.useAmplTacho;
    const bool external = t.source == TrigEnum::External;

    Row(Mode, t.mode, wrapper::retrig2str).Choices({TrigModeEnum::Single, TrigModeEnum::Retrig});
    Row(RunupMode, t.runupMode, wrapper::runupmode2str).Choices(runupmodes);
    Row(SpeedChange, t.speedChange, wrapper::rev2str).Typed(Speed).EnabledIf(bySpeed);
    Row(TimeChange, t.timeChange, wrapper::double2str).Typed(UnsignedDecimal).EnabledIf(byTime);
    Row(Source, t.source, wrapper::trig2str).Choices(trigs);
    Row(UseAmplTacho, t.useAmplTacho, wrapper::yesno2str).Choices(bools);
    wrapper::levelcaption2str(text::TriggerDlg.TresholdLevel, t.amplChannel, m_caption);
    Row(AmplLevel, t.amplLevel, wrapper::amplthlevel2str).Typed(SignedDecimal).EnabledIf(byLevel);
    Row(AmplChannel, t.amplChannel, wrapper::thchannel2str).Choices(channelsAc).EnabledIf(byLevel);
    wrapper::levelcaption2str(text::TriggerDlg.AmplTachoHysteresis, t.amplChannel, m_caption);
    Row(AmplTachoHysteresis, t.amplTachoHysteresis, wrapper::amplthlevel2str)
        .Typed(UnsignedDecimal)
        .EnabledIf(t.useAmplTacho);
    Row(ExternalEdge, t.externalEdge, wrapper::edge2str)
        .Choices({Edges::Rising, Edges::Falling})
        .EnabledIf(external);
    Row(ExternalLevel, t.externalLevel, wrapper::tachothlevel2str)
        .Choices(th_level)
        .Typed(UnsignedDecimal)
        .EnabledIf(external);
    Row(Pretrig, t.pretrig, wrapper::pretrig2str)
        .Choices(pretrigs)
        .Typed(SignedInteger)
        .EnabledIf(t.source != TrigEnum::Freerun);
}

bool Trigger::Check(Lines& errors) const {
    return wrapper::CheckTrigger(m_record, errors);
}

void Trigger::Repair() {
    pelta::RepairTrigger(m_record);
}

}  // namespace dialog
