#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>

#include "wrapper/run/definitions.h"
#include "wrapper/run/measuring.h"

// Recordings of real machines are played through the simulated board. The results are compared with what an
// independent computation has read from the same samples. The recordings are no part of the project: the
// environment variable RECORDINGS names a folder with them and with a README.md, whose table has a row for
// each channel.

namespace {

using namespace definitions;
using engine::Meas;
using kovra::DetectTypes;
using kovra::TrigEnum;
using kovra::Unit;

struct Row {
    int channel = 0;
    double rms = 0;  // g
    double crest = 0;
    double kurtosis = 0;
    double velocity = 0;  // mm/s RMS, 10-1000 Hz
    double envelope = 0;  // Hz, of its highest line

    /// What turns with the shaft comes at whole multiples of its speed, but balls that pass a pit don't.
    bool HasPit(double speed) const {
        const double order = envelope / speed;
        return std::abs(order - std::round(order)) > 0.1;
    }
};

struct Machine {
    double speed = 0;  // Hz
    std::vector<Row> rows;
};

std::map<std::string, Machine> ReadMachines(const std::string& folder) {
    std::map<std::string, Machine> machines;
    std::ifstream table(folder + "/README.md");
    for (std::string line; std::getline(table, line);) {
        char name[100];
        double rpm;
        Row row;
        if (std::sscanf(line.c_str(), "| %99s | %lf | %d | %lf | %lf | %lf | %lf | %lf Hz", name, &rpm,
                        &row.channel, &row.rms, &row.crest, &row.kurtosis, &row.velocity, &row.envelope) != 8)
            continue;
        --row.channel;
        machines[name].speed = rpm / 60;
        machines[name].rows.push_back(row);
    }
    return machines;
}

class Recordings : public Measuring {};

TEST_F(Recordings, AreReadAsOthersReadThem) {
    const char* folder = std::getenv("RECORDINGS");
    if (!folder) GTEST_SKIP() << "RECORDINGS names no folder with recorded machines";
    const std::map<std::string, Machine> machines = ReadMachines(folder);
    ASSERT_FALSE(machines.empty()) << folder;

    const auto wide = [](int channel, DetectTypes detect) {
        return overall({.stat_detect = detect,
                        .stat_highpass = 3,
                        .stat_lowpass = 25600,
                        .stat_channel = static_cast<uint8_t>(channel),
                        .stat_ns = 65536,
                        .stat_unit = Unit::g,
                        .stat_avg = 4});
    };
    for (const auto& [name, machine] : machines) {
        SCOPED_TRACE(name);
        sim.Play(std::make_unique<device::Recording>(std::string(folder) + "/" + name, machine.speed));
        std::vector<Meas> meases;
        for (const Row& row : machine.rows) {
            const auto channel = static_cast<uint8_t>(row.channel);
            meases.emplace_back(wide(channel, DetectTypes::Rms));
            meases.emplace_back(wide(channel, DetectTypes::Crest));
            meases.emplace_back(wide(channel, DetectTypes::Kurtosis));
            meases.emplace_back(overall({.stat_channel = channel, .stat_ns = 8192, .stat_avg = 4}));
            meases.emplace_back(envelopeSpectrum({.espec_preEnvHighpass = 2000,
                                                  .espec_preEnvLowpass = 6400,
                                                  .espec_postEnvLowpass = 800,
                                                  .espec_channel = channel,
                                                  .espec_lines = 1600,
                                                  .espec_avg = 2}));
            meases.emplace_back(diagnosis({.vesko_channel = channel}));
        }
        ASSERT_NO_FATAL_FAILURE(Measure(MakeSetup(65536), meases));

        for (size_t i = 0; i < machine.rows.size(); ++i) {
            const Row& row = machine.rows[i];
            SCOPED_TRACE(row.channel);
            const Meas* meas = &meases[6 * i];
            EXPECT_NEAR(Value(meas[0]), row.rms, 0.03 * row.rms);
            // The highest peak lies in one block only.
            EXPECT_NEAR(Value(meas[1]), row.crest, 0.15 * row.crest);
            EXPECT_NEAR(Value(meas[2]), row.kurtosis, 0.03 * row.kurtosis);
            EXPECT_NEAR(Value(meas[3]), row.velocity, 0.03 * row.velocity);

            const auto& spectrum = meas[4].m_sampleSignals.at(0).signal;
            const double line = meas[4].m_param.GetDeltaX();
            const auto first = spectrum.begin() + std::lround(20 / line);
            const auto highest = std::max_element(first, spectrum.begin() + std::lround(500 / line));
            const double frequency = (highest - spectrum.begin()) * line;
            EXPECT_NEAR(frequency, row.envelope, 1.5 * line);

            const kovra::VeskoVal& value = meas[5].m_veskos.at(0).signal;
            if (row.channel != 0) continue;  // only the first channel's bearing may have a pit
            if (row.HasPit(machine.speed))
                EXPECT_GT(value.acc, value.accAlert);
            else
                EXPECT_LT(value.acc, value.accAlert / 2);
        }

        // The diagnosis is the same whatever triggers it.
        for (const TrigEnum source :
             {TrigEnum::Manual, TrigEnum::Amplitude, TrigEnum::Tacho, TrigEnum::ManualSequential}) {
            SCOPED_TRACE(static_cast<int>(source));
            engine::Setup setup = MakeSetup(65536);
            setup.trig.source = source;
            setup.trig.amplLevel = 0.1f;
            std::vector<Meas> triggered;
            for (const Row& row : machine.rows)
                triggered.emplace_back(diagnosis({.vesko_channel = static_cast<uint8_t>(row.channel)}));
            ASSERT_NO_FATAL_FAILURE(Measure(setup, triggered));
            for (size_t i = 0; i < triggered.size(); ++i) {
                const kovra::VeskoVal& value = triggered[i].m_veskos.at(0).signal;
                const kovra::VeskoVal& free = meases[6 * i + 5].m_veskos.at(0).signal;
                EXPECT_NEAR(value.acc, free.acc, 0.05 * free.acc);
                EXPECT_NEAR(value.vel, free.vel, 0.1 * free.vel);
                EXPECT_NEAR(value.accAlert, free.accAlert, 0.001 * free.accAlert);
                EXPECT_NEAR(triggered[i].m_head.speed, machine.speed, 0.001 * machine.speed);
            }
        }
    }
}

}  // namespace
