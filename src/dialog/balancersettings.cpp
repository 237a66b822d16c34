#include "dialog/balancersettings.h"

#include "kovra/measure/choices.h"
#include "text/strings.h"
#include "wrapper/texts/texts.h"

namespace dialog {

BalancerSetup::BalancerSetup(const kovra::ProjectBalancer& project)
    : head(project.GetHead()), planesCnt(head.GetPlanesCnt()) {
    for (int plane = 0; plane < 2; plane++) {
        const kovra::BalancerPlane* params = project.GetPlanesParams(plane);
        if (params && plane < planesCnt) planes[plane] = *params;
        removeTrial[plane] = !(head.keepTrials & 1 << plane);
    }
}

void BalancerSettings::DoMenu() {
    using enum pelta::ParamsBalancer;
    using enum UserEntryTypes;
    using enum kovra::BalancerMachine;
    using kovra::BalancerLook, kovra::BalancerRotation, kovra::BalancerStopMode;
    using namespace pelta::menu;
    using text::Common;

    kovra::BalancerHead& head = m_record.head;
    const bool two = head.GetPlanesCnt() == 2;

    Row(Planes, m_record.planesCnt, wrapper::balplanes2str).Choices({1, 2});
    if (!two)
        Row(Image, head.machine, wrapper::balmachine2str)
            .Choices({IntermediateRotor1, OverhungRotor1, Undefined1});
    if (!two && head.HasLooks())
        Row(Look, head.look, wrapper::ballook2str).Choices({BalancerLook::Left, BalancerLook::Right});
    Row(two ? RotationPlane1 : Rotation, head.rotation, wrapper::balrotation2str)
        .Choices({BalancerRotation::Cw, BalancerRotation::Ccw, BalancerRotation::Undefined});

    Row(two ? ChannelPlane1 : Channel, m_record.planes[0].channel, wrapper::channel2str).Choices(channelsAc);
    if (two) Row(ChannelPlane2, m_record.planes[1].channel, wrapper::channel2str).Choices(channelsAc);
    Row(two ? RemoveTrialPlane1 : RemoveTrial, m_record.removeTrial[0], wrapper::yesno2str).Choices(bools);
    if (two) Row(RemoveTrialPlane2, m_record.removeTrial[1], wrapper::yesno2str).Choices(bools);

    Row(CorrectionWeights, head.removal, wrapper::balweights2str).Choices(bal_masses);
    Row(two ? ComponentsPlane1 : Components, head.blades1, wrapper::balblades2str)
        .Choices(bal_blades)
        .Typed(UnsignedInteger, Common.EnterNumber);
    if (two) {
        wrapper::balblades2str(head.GetBlades(1), m_value);  // a number, also when "as plane 1" is chosen
        Row(ComponentsPlane2, head.blades2, wrapper::balcomponents2str)
            .Choices(bal_blades2)
            .Typed(UnsignedInteger, Common.EnterNumber);
    }

    Row(MeasMode, head.stopMode, wrapper::balmode2str)
        .Choices({BalancerStopMode::OnlineMeter, BalancerStopMode::Single});
    Row(Avg, head.averages, wrapper::avg2str).Choices(avgs).Typed(UnsignedInteger);
    Row(Resolution, head.resolutionIndex, wrapper::resolutionbyindex2str).Choices(aps_resolutions);
}

/// Takes two rows into the head, which keeps them in another form: the number of planes, and what becomes of
/// the trial weights.
void BalancerSettings::Repair() {
    auto& [head, planes, removeTrial, planesCnt] = m_record;
    if (planesCnt == 2 && head.GetPlanesCnt() != 2) head.machine = kovra::BalancerMachine::Undefined2;
    if (planesCnt == 1 && head.GetPlanesCnt() != 1) {
        head.machine = kovra::BalancerMachine::Undefined1;
        removeTrial[1] = true;
    }
    for (int plane = 0; plane < 2; plane++) {
        const uint8_t bit = 1 << plane;
        head.keepTrials = removeTrial[plane] ? head.keepTrials & ~bit : head.keepTrials | bit;
    }
}

}  // namespace dialog
