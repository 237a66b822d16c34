#include "dialog/vesko.h"

#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

void Vesko::DoMenu() {
    using enum UserEntryTypes;
    using Id = pelta::ParamsMeas;
    using kovra::Alarms;
    namespace menu = pelta::menu;

    kovra::VeskoParam& v = m_record;
    Row(Id::ChannelAc, v.vesko_channel, wrapper::channel2str).Choices(menu::channelsAc);
    Row(Id::VelFmin, v.vesko_velHighpass, wrapper::freq2str)
        .Choices(menu::fmins_with_integration)
        .Typed(Frequency);
    Row(Id::AccFmin, v.vesko_accHighpass, wrapper::freq2str).Choices(menu::fmins_acc).Typed(Frequency);
    if (m_meter)
        Row(Id::Alarms, v.vesko_alarms, wrapper::alarms2str)
            .Choices({Alarms::Maker, Alarms::R13, Alarms::F13, Alarms::R24, Alarms::F24, Alarms::None});
    if (m_meter && v.vesko_alarms != Alarms::Maker) return;  // the other standards have fixed limits
    Row(Id::VelLimitCoef, v.vesko_velLimitCoef, wrapper::double2str).Typed(SignedDecimal);
    Row(Id::AccLimitCoef, v.vesko_accLimitCoef, wrapper::double2str).Typed(SignedDecimal);
}

bool Vesko::Check(Lines& errors) const {
    return wrapper::CheckVesko(m_record, errors);
}

void Vesko::Repair() {
    pelta::RepairVesko(m_record);
}

}  // namespace dialog
