#include "engine/vesko.h"

#include <algorithm>
#include <cmath>

#include "kovra/core/values.h"
#include "mathm/clamp.h"

namespace engine::vesko {

namespace {

/// A limit rises with the speed: offset + slope * rpm.
struct AlertRow {
    double slope;
    double offset;
    int32_t rpm;  // the row holds up to this speed, the last row beyond it too
};

constexpr AlertRow ALERTS[2][4] = {
    {{0, 0.15, 400}, {0.001227, -0.34, 2300}, {0, 2.5, 12000}, {0, 2.5, 32760}},
    {{0, 0.15, 400}, {0.000204, 0.068, 7000}, {0, 1.5, 12000}, {0, 1.5, 32760}},
};

}  // namespace

double getAlert(double rpm, int curve, double scale) {
    const AlertRow* row = ALERTS[curve];
    const AlertRow* last = std::end(ALERTS[curve]) - 1;
    while (row < last && !(rpm <= row->rpm))
        ++row;
    return (row->offset + row->slope * rpm) * scale;
}

uint8_t codePercent(double value, double full) {
    if (!kovra::IsDefinedValue(value)) return 0;
    return mathm::ToInt<uint8_t>(value / full * 255);  // 0 / 0 is 0 too
}

double decodePercent(uint8_t code) {
    return code * 100. / 255;
}

uint8_t temperaturePercent(double celsius) {
    return codePercent(celsius, 100);
}

double vesko(double e1, double e2, double e37, double total, double& unbalance, double& misalignment,
             double& looseness, double& other) {
    const double above = e2 + e37;  // what lies above the running speed
    const double all = e1 + above;
    const bool firstLeads = e1 >= e2;
    const bool isLoose = firstLeads && above >= e1 / 9;
    const bool isMisaligned = e2 > e1 * 0.4444444444444444;

    if (!firstLeads)
        unbalance = 0;
    else if (isLoose)
        unbalance = e1;
    else
        unbalance = isMisaligned ? std::max(e1 - above / 9, 0.) : all;

    misalignment = !firstLeads ? all : isMisaligned ? above : 0;
    looseness = isLoose ? all : 0;
    other = std::max(total - all, 0.);
    return unbalance;
}

void vesko(double e1, double e2, double e37, double total, kovra::VeskoVal& value) {
    vesko(e1, e2, e37, total, value.unbalance, value.misalignment, value.looseness, value.other);
    for (double* part : {&value.unbalance, &value.misalignment, &value.looseness, &value.other})
        *part = std::min(std::sqrt(*part), value.vel);
}

void pie(const kovra::VeskoVal& value, double& unbalance, double& misalignment, double& looseness,
         double& other) {
    unbalance = misalignment = looseness = other = 0;
    const double all = value.vel * value.vel;
    if (all == 0) return;

    const double parts[] = {value.unbalance * value.unbalance, value.misalignment * value.misalignment,
                            value.looseness * value.looseness};
    const double sum = parts[0] + parts[1] + parts[2];
    // The faults share what the other sources leave of the energy.
    const double percent = 100 / all * (sum != 0 ? (all - value.other * value.other) / sum : 1);
    unbalance = parts[0] * percent;
    misalignment = parts[1] * percent;
    looseness = parts[2] * percent;
    other = std::max(100 - (unbalance + misalignment + looseness), 0.);
}

void calcAlerts(kovra::VeskoVal& value, double rpm, double scale) {
    kovra::calcAlerts(value, rpm, scale, scale);
}

void calcPercent(kovra::VeskoVal& value) {
    const double full = 3 * value.velAlert;
    value.velPct = codePercent(value.vel, full);
    value.accPct = codePercent(value.acc, 3 * value.accAlert);
    value.unbalancePct = codePercent(value.unbalance, full);
    value.misalignmentPct = codePercent(value.misalignment, full);
    value.loosenessPct = codePercent(value.looseness, full);
    value.otherPct = codePercent(value.other, full);
}

void calcAlertsAndPercent(kovra::VeskoVal& value, double rpm, double scale) {
    calcAlerts(value, rpm, scale);
    calcPercent(value);
}

void write(base::Output& out, const kovra::VeskoVal& value) {
    kovra::VeskoVal copy = value;
    std::apply([&](auto&... field) { (base::write(out, field), ...); }, copy.Fields());
}

void read(base::Input& in, kovra::VeskoVal& value) {
    std::apply([&](auto&... field) { (base::read(in, field), ...); }, value.Fields());
}

}  // namespace engine::vesko

namespace kovra {

void calcAlerts(VeskoVal& value, double rpm, double velScale, double accScale) {
    value.velAlert = getAlert(rpm, 0, velScale);
    value.accAlert = getAlert(rpm, 1, accScale);
}

void calcAlertsAndPercent(VeskoVal& value, double rpm, double velScale, double accScale) {
    calcAlerts(value, rpm, velScale, accScale);
    engine::vesko::calcPercent(value);
}

void pie(const VeskoVal& value, double& unbalance, double& misalignment, double& looseness, double& other) {
    unbalance = misalignment = looseness = other = 0;
    const double sum = value.unbalance + value.misalignment + value.looseness + value.other;
    if (sum == 0) return;
    unbalance = value.unbalance * 100 / sum;
    misalignment = value.misalignment * 100 / sum;
    looseness = value.looseness * 100 / sum;
    other = std::max(100 - (unbalance + misalignment + looseness), 0.);
}

}  // namespace kovra
