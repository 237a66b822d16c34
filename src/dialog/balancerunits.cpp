#include "dialog/balancerunits.h"

#include <algorithm>
#include <iterator>

#include "kovra/measure/choices.h"
#include "text/strings.h"
#include "wrapper/texts/texts.h"

namespace dialog {

using kovra::Unit;

namespace {

std::vector<Unit> GetAmplitudeUnits() {
    std::vector<Unit> units;
    std::ranges::copy_if(pelta::menu::bal_ampl_units, std::back_inserter(units), [](const Unit& unit) {
        return unit.CheckImperialMetric(instrument::GetGlobal().units);
    });
    return units;
}

}  // namespace

void BalancerUnits::DoMenu() {
    using enum pelta::ParamsBalancerUnits;
    using namespace pelta::menu;

    kovra::BalancerHead& head = m_record;
    Row(Amplitude, head.amplitudeUnit, wrapper::unit2str).Choices(GetAmplitudeUnits());
    Row(ValueType, head.valueType, wrapper::valuetype2str).Choices(valTypes);
    Row(Speed, head.speedUnit, wrapper::unit2str).Choices(bal_speed_units);
    Row(Mass, head.massUnit, wrapper::unit2str).Choices(bal_mass_units);
    Row(RotorMass, head.rotorMassUnit, wrapper::unit2str).Choices(bal_rotor_mass_units);
    Row(Radius, head.radiusUnit, wrapper::unit2str).Choices(bal_radius_units);
    Row(Unbalance, head.unbalanceUnit, wrapper::unit2str).Choices(bal_unbalance_units);
}

}  // namespace dialog
