#pragma once

#include <cfloat>
#include <tuple>

#include "base/stream.h"

// The condition diagnosis: what the vibration of one measuring point says about the machine.
namespace kovra {

/// The diagnosis, as results hold it. In files its fields follow one another without a size. Components have
/// the unit of the velocity.
struct VeskoVal {
    double acc = 0;  // RMS; 0 when the sensor can't give it, in older files undefined
    double vel = 0;

    // How bad each value is: 85 at its alert limit, 255 from three times the limit on.
    uint8_t velPct = 0;
    uint8_t accPct = 0;
    uint8_t unbalancePct = 0;
    uint8_t loosenessPct = 0;
    uint8_t misalignmentPct = 0;
    uint8_t otherPct = 0;

    // Alert limits at the speed of the machine.
    double velAlert = 0;
    double accAlert = 0;

    double unbalance = 0;
    double misalignment = 0;
    double looseness = 0;
    double other = 0;              // vibration from sources that don't turn with the machine
    double temperature = DBL_MAX;  // degrees Celsius
    uint8_t temperaturePct = 0;

    auto Fields() {
        return std::tie(acc, vel, velPct, accPct, unbalancePct, loosenessPct, misalignmentPct, otherPct,
                        velAlert, accAlert, unbalance, misalignment, looseness, other, temperature,
                        temperaturePct);
    }
    static constexpr uint32_t SizeOf() { return 79; }
};

}  // namespace kovra

namespace engine::vesko {

/// The alert limit at a speed in revolutions per minute. Curve 0 is that of the velocity, 1 of the
/// acceleration.
double getAlert(double rpm, int curve, double scale);

uint8_t codePercent(double value, double full);  // 255 for `full` and more
double decodePercent(uint8_t code);              // 100 for 255
uint8_t temperaturePercent(double celsius);

/// Finds out what shakes the machine, from the energies at the running speed, at twice the speed, at three to
/// seven times the speed, and of the whole spectrum. No component becomes greater than the velocity.
void vesko(double e1, double e2, double e37, double total, kovra::VeskoVal& value);

/// Gives the components as energies, not bounded by the velocity. Answers the unbalance.
double vesko(double e1, double e2, double e37, double total, double& unbalance, double& misalignment,
             double& looseness, double& other);

/// The shares of the components in the energy, in percent.
void pie(const kovra::VeskoVal& value, double& unbalance, double& misalignment, double& looseness,
         double& other);

void calcAlerts(kovra::VeskoVal& value, double rpm, double scale);
void calcPercent(kovra::VeskoVal& value);
void calcAlertsAndPercent(kovra::VeskoVal& value, double rpm, double scale);

void write(base::Output& out, const kovra::VeskoVal& value);
void read(base::Input& in, kovra::VeskoVal& value);

}  // namespace engine::vesko

namespace kovra {

using engine::vesko::getAlert;

// As in engine::vesko, with a scale for each limit.
void calcAlerts(VeskoVal& value, double rpm, double velScale, double accScale);
void calcAlertsAndPercent(VeskoVal& value, double rpm, double velScale, double accScale);

/// The shares of the components in their sum, in percent.
void pie(const VeskoVal& value, double& unbalance, double& misalignment, double& looseness, double& other);

}  // namespace kovra
