#include "screen/veskopages.h"

#include <cmath>
#include <gtest/gtest.h>

#include "gui/keys.h"
#include "instrument/modules.h"
#include "screen/bench.h"
#include "screen/session.h"
#include "screen/vesko.h"

namespace {

namespace key = gui::key;

/// What the sensors of 100 mV/g give, in mV. The first two shake at 5 and 10 mm/s RMS. The first also has a
/// tone in each band, of 0.1, 0.3 and 0.6 g RMS; the second a tone of 1 g peak whose amplitude swings by
/// half.
std::array<double, 4> Shake(double time) {
    const auto swing = [time](double frequency) { return std::cos(2 * M_PI * frequency * time); };
    const auto tone = [&](double frequency, double rms) { return 100 * M_SQRT2 * rms * swing(frequency); };
    const auto shake = [&](double frequency, double velocity) {
        return tone(frequency, velocity * 2 * M_PI * frequency / 9806.65);
    };
    return {shake(50, 5) + tone(1203, 0.1) + tone(3007, 0.3) + tone(10007, 0.6),
            shake(25, 10) + 100 * (1 + 0.5 * swing(20)) * swing(10007), 0, 0};
}

TEST(Meter, TellsWhatTheSensorsMeasure) {
    const std::vector<Bench::Step> meter = {
        {key::F3, "5.0 [mm/s] RMS 7.07 [mm/s] True 0-P 0.68 [g] RMS 1.41 [g] True 0-P The beginning of"},
        {key::Up, "1500 RPM Tacho, Alarms: R13"},
        {key::Right, "50: 5"},
        {key::Right, "Demod-Env"},
        {key::Right, "0.1 0.3 0.6 0.5 1.5 5 25.6 kHz Total 0.5-25.6 kHz [g] RMS 0.68 Ch1 ▼,"},
        {key::Right, "15.9 [µm] RMS 22.5 [µm] True 0-P 45.0 [µm] True P-P"},
        {key::Right, "40°C 104°F"},
        {key::Down, "40°C 104°F Ch2 ▲ ▼,"},
        {key::Right, "10 [mm/s] RMS 14.1 [mm/s] True 0-P 0.75 [g] RMS 1.5 [g] True 0-P There is a dangerous"},
        {key::Right, "25: 10"},
        {key::Right, "Demod-Env [g] RMS 1.06"},
        {key::Right, "0 0 0.75 0.5 1.5 5 25.6 kHz Total 0.5-25.6 kHz [g] RMS 0.75"},
        {key::Right, "63.7 [µm] RMS 90.0 [µm] True 0-P 180 [µm] True P-P"},
        {key::Down, "meas ICP Error 3"},
    };
    const std::vector<Bench::Step> diagnosis = {
        {key::F3, "meas ICP Error 3"},
        {key::Up, "Speed 1500 RPM Tacho 10 mm/s RMS 0.75 g RMS"},
        {key::Up, "Speed 1500 RPM Tacho 5.0 mm/s RMS 0.68 g RMS"},
    };
    EXPECT_FALSE(WithDisplay([&] {
        Bench bench(Shake);
        bench.sim.Set({.tempExt = 40, .openIcp = {false, false, true}});
        instrument::SetVesko({.vesko_alarms = kovra::Alarms::R13});
        for (const bool isMeter : {true, false}) {
            screen::Vesko screen(isMeter);
            screen.BeginModeless();
            Bench::Follow(screen, isMeter ? meter : diagnosis);
        }
        return testing::Test::HasFailure();
    }));
}

}  // namespace
