#include "dialog/balancerrotor.h"

#include "kovra/measure/choices.h"
#include "text/strings.h"
#include "utils/number.h"
#include "utils/unitconverter.h"
#include "wrapper/texts/texts.h"

namespace dialog {

using kovra::Unit;
using pelta::ParamsRotor;
using utils::UnitConverter;

namespace {

struct Units {
    Unit stored;
    Unit shown;
};

Units GetUnits(ParamsRotor param, const kovra::BalancerHead& head) {
    if (param == ParamsRotor::OperatingSpeed) return {Unit::herz, head.speedUnit};
    if (param == ParamsRotor::RotorMass) return {Unit::kilo_gram, head.rotorMassUnit};
    return {Unit::mm, head.radiusUnit};
}

UnitConverter GetConverter(ParamsRotor param, const kovra::BalancerHead& head) {
    const Units units = GetUnits(param, head);
    return {units.stored, units.shown};
}

}  // namespace

void BalancerRotor::DoMenu() {
    using enum ParamsRotor;
    using text::Balancer;

    kovra::BalancerHead& head = m_record;
    const auto add = [&](ParamsRotor id, double& field, const std::string& name, int number,
                         bool (*value2str)(double, text::formater&)) {
        wrapper::caption2str(name, number, GetUnits(id, head).shown, m_caption);
        if (m_value.Length() == 0) value2str(GetConverter(id, head).Convert(field), m_value);
        Row(id, field, value2str)
            .Choices({0})
            .Typed(UserEntryTypes::UnsignedDecimal, text::Common.EnterValue);
    };

    add(OperatingSpeed, head.operatingSpeed, Balancer.OperatingSpeed, 0, wrapper::rotorspeed2str);
    add(RotorMass, head.rotorMass, Balancer.RotorMass, 0, wrapper::rotormass2str);
    if (head.GetPlanesCnt() == 1) {
        add(Radius, head.radius1, Balancer.CorrectionRadius, 0, wrapper::rotorradius2str);
    } else {
        add(RadiusPlane1, head.radius1, Balancer.CorrectionRadius, 1, wrapper::rotorradius2str);
        const double radius = head.GetRadius(1);  // a number, also when "as plane 1" is chosen
        wrapper::rotorradius2str(GetConverter(RadiusPlane2, head).Convert(radius), m_value);
        add(RadiusPlane2, head.radius2, Balancer.CorrectionRadius, 2, wrapper::rotorradius22str);
    }

    const double permissible = m_project.GetPermissibleUnbalance(0, 0, head);
    if (kovra::IsDefinedValue(permissible)) {
        m_note.Add("%s: ", Balancer.PermUnbalance.c_str());
        wrapper::double2str(permissible, m_note);
        m_note.AddC(' ');
        wrapper::unit2str(head.unbalanceUnit, m_note);
    }
    Row(QualityGrade, head.qualityGrade, wrapper::qualitygrade2str).Choices(pelta::menu::rotor_grade);
}

bool BalancerRotor::Type(MenuItem& row, const SubmenuItem&, const std::string& text) {
    const std::optional<double> typed = utils::ToNumber<double>(text);
    return (typed &&
            row.Set(GetConverter(static_cast<ParamsRotor>(row.m_id), m_record).ConvertBack(*typed))) ||
           RefuseEntry(row);
}

}  // namespace dialog
