#include <cmath>
#include <complex>
#include <functional>
#include <gtest/gtest.h>
#include <numbers>
#include <random>

#include "wrapper/run/definitions.h"
#include "wrapper/run/measuring.h"

// Signals whose answer is known on paper, led from the board through every kind of measurement.

namespace {

using namespace definitions;
using engine::Meas;
using kovra::ACSensorParam;
using kovra::DataCellTypeParam;
using kovra::DetectTypes;
using kovra::TrigEnum;
using kovra::Unit;
using std::numbers::pi;
using std::numbers::sqrt2;

constexpr double gravity = 9.80665;  // m/s²

// --- Signals: in mV, from sensors of 100 mV/g where nothing else is said ---

constexpr double speed = 25;  // Hz, of the shaft

/// A cosine with an RMS value in mV, which begins at a phase in degrees.
double Wave(double time, double frequency, double rms, double phase = 0) {
    return sqrt2 * rms * std::cos(2 * pi * frequency * time + phase * pi / 180);
}

struct Signal {
    const char* name;
    std::function<device::Formula::Channels()> make;
    std::vector<ACSensorParam> sensors = std::vector(3, ACSensorParam{.icp = false});
};

const Signal sine = {"a sine", [] {
                         return [](double t) {
                             const double value = Wave(t, 160, 100);
                             return std::array{value, value / 2, value / 4, 0.};
                         };
                     }};

const Signal rotor = {
    "a rotor", [] {
        return [](double t) {
            return std::array{Wave(t, speed, 100, 30) + Wave(t, 2 * speed, 50, -45) + Wave(t, 3 * speed, 20),
                              Wave(t, speed, 50, -30), Wave(t, speed, 20) + Wave(t, 2000, 70), 0.};
        };
    }};

constexpr double gap = -8000;  // mV, what the probes give at rest
const Signal shaft = {"a shaft that moves in a circle of 50 µm",
                      [] {
                          return [](double t) {
                              return std::array{gap + Wave(t, speed, 400 / sqrt2),
                                                gap + Wave(t, speed, 400 / sqrt2, -90), 0., 0.};
                          };
                      },
                      {{.icp = false, .sensitivity = 8, .angle = 0, .unit = Unit::micron},
                       {.icp = false, .sensitivity = 8, .angle = 90, .unit = Unit::micron},
                       {.icp = false}}};

/// The amplitude swings by a half around 1 g, 20 times a second.
const Signal modulated = {"a modulated carrier", [] {
                              return [](double t) {
                                  const double value = 100 * (1 + 0.5 * std::cos(2 * pi * 20 * t)) *
                                                       std::cos(2 * pi * 10007 * t);
                                  return std::array{value, value, value, 0.};
                              };
                          }};

constexpr double hitPeriod = 0.02;  // s
/// A housing that rings at 6 kHz whenever a ball hits it, and begins with 1 g.
const Signal ringing = {"a decaying resonance", [] {
                            return [](double t) {
                                const double since = std::fmod(t, hitPeriod);
                                const double value =
                                    100 * std::exp(-since / 0.003) * std::sin(2 * pi * 6000 * since);
                                return std::array{value, value, value, 0.};
                            };
                        }};

const Signal ultrasound = {
    "ultrasound of 0.5 Pa",
    [] { return [](double t) {
             return std::array{Wave(t, 40000, 100 / sqrt2), 0., 0., 0.};
         }; },
    {{.icp = false, .sensitivity = 200, .unit = Unit::Pascal}, {}, {}}};

// --- What is to come out ---

using Check = std::function<void(const Meas&)>;

constexpr double accuracy = 0.015;

Check Is(double value, double tolerance = accuracy, int signal = 0, int index = 0) {
    return [=](const Meas& meas) {
        EXPECT_NEAR(Value(meas, signal, index), value, std::abs(value) * tolerance)
            << signal << ", " << index;
    };
}
Check Phase(double degrees, int signal = 1, int index = 0) {
    return [=](const Meas& meas) {
        EXPECT_NEAR(Value(meas, signal, index), degrees, 1) << signal << ", " << index;
    };
}
Check Order(int order, double amplitude, double phase) {
    return [=](const Meas& meas) {
        Is(amplitude, accuracy, 0, order)(meas);
        Phase(phase, 1, order)(meas);
    };
}

/// The highest line of a spectrum, without its first two.
Check Highest(double frequency, double amplitude, double tolerance = accuracy) {
    return [=](const Meas& meas) {
        const auto& spectrum = meas.m_sampleSignals.at(0).signal;
        const auto highest = std::max_element(spectrum.begin() + 2, spectrum.end());
        EXPECT_NEAR((highest - spectrum.begin()) * meas.m_param.GetDeltaX(), frequency,
                    meas.m_param.GetDeltaX() / 2);
        EXPECT_NEAR(*highest, amplitude, amplitude * tolerance);
    };
}

/// The extremes of a waveform.
Check Swings(double low, double high, int signal = 0, double tolerance = accuracy) {
    return [=](const Meas& meas) {
        const auto& samples = meas.m_sampleSignals.at(signal).signal;
        const auto [minimum, maximum] = std::minmax_element(samples.begin(), samples.end());
        EXPECT_NEAR(*minimum, low, (high - low) * tolerance);
        EXPECT_NEAR(*maximum, high, (high - low) * tolerance);
    };
}

Check Diagnosis(double velocity, double acceleration, double unbalance) {
    return [=](const Meas& meas) {
        const kovra::VeskoVal& value = meas.m_veskos.at(0).signal;
        EXPECT_NEAR(value.vel, velocity, velocity * accuracy);
        EXPECT_NEAR(value.acc, acceleration, acceleration * accuracy);
        EXPECT_NEAR(value.unbalance, unbalance, unbalance * accuracy);
        EXPECT_NEAR(value.misalignment + value.looseness, 0, unbalance * accuracy);
        EXPECT_NEAR(value.temperature, 25, 0.02);
    };
}

// --- The table ---

struct Case {
    const char* name;
    const Signal* signal;
    DataCellTypeParam definition;
    std::vector<Check> expected;
};

/// 1 g RMS in mm/s.
double Velocity(double frequency) {
    return 1000 * gravity / (2 * pi * frequency);
}
/// 1 g RMS in µm.
double Displacement(double frequency) {
    return 1000 * Velocity(frequency) / (2 * pi * frequency);
}

/// The line that the hits make in the envelope's spectrum, in g RMS. The envelope jumps to 1 g at each hit,
/// and decays with the 4.7 ms of the follower until the next one.
double RingingLine() {
    constexpr double decay = 0.0047;
    const double part = (1 - std::exp(-hitPeriod / decay)) / hitPeriod;
    return sqrt2 * part / std::hypot(1 / decay, 2 * pi / hitPeriod);
}

const Case cases[] = {
    {"RMS", &sine, overall({.stat_unit = Unit::g}), {Is(1)}},
    {"RMS of half the signal", &sine, overall({.stat_channel = 1, .stat_unit = Unit::g}), {Is(0.5)}},
    {"0-P", &sine, overall({.stat_detect = DetectTypes::TrueZeroPeak, .stat_unit = Unit::g}), {Is(sqrt2)}},
    {"P-P",
     &sine,
     overall({.stat_detect = DetectTypes::TruePeakPeak, .stat_unit = Unit::g}),
     {Is(2 * sqrt2)}},
    {"crest", &sine, overall({.stat_detect = DetectTypes::Crest, .stat_unit = Unit::g}), {Is(sqrt2)}},
    {"kurtosis", &sine, overall({.stat_detect = DetectTypes::Kurtosis, .stat_unit = Unit::g}), {Is(1.5)}},
    {"average",
     &sine,
     overall({.stat_detect = DetectTypes::Avg, .stat_unit = Unit::g}),
     {Is(2 * sqrt2 / pi)}},
    {"velocity", &sine, overall({.stat_avg = 2}), {Is(Velocity(160))}},
    {"displacement", &sine, overall({.stat_unit = Unit::micron}), {Is(Displacement(160))}},
    {"waveform", &sine, waveform({.time_unit = Unit::g}), {Swings(-sqrt2, sqrt2)}},
    {"waveform of velocity", &sine, waveform({}), {Swings(-sqrt2 * Velocity(160), sqrt2* Velocity(160))}},
    {"spectrum", &sine, spectrum({.spec_unit = Unit::g}), {Highest(160, 1)}},
    {"spectrum of velocity",
     &sine,
     spectrum({.spec_overlap = 50, .spec_avg = 3}),
     {Highest(160, Velocity(160))}},
    {"spectrum of displacement",
     &sine,
     spectrum({.spec_lowpass = 400, .spec_lines = 400, .spec_unit = Unit::micron}),
     {Highest(160, Displacement(160))}},

    {"speed", &rotor, speeds({}), {Is(60 * speed, 0.002)}},
    {"orders", &rotor, orders({}), {Order(1, 1, 30), Order(2, 0.5, -45), Order(3, 0.2, 0)}},
    {"orders of velocity",
     &rotor,
     orders({.orda_unit = Unit::mm_in_sec, .orda_avg = 2}),
     {Order(1, Velocity(speed), -60), Order(2, 0.5 * Velocity(2 * speed), -135)}},
    {"amplitude and phase", &rotor, vector({}), {Is(1), Phase(30)}},
    {"amplitude and phase of displacement",
     &rotor,
     vector({.aps_channel = 1, .aps_unit = Unit::micron, .aps_revolutions = 8}),
     {Is(0.5 * Displacement(speed)), Phase(150)}},
    {"phase shift", &rotor, phaseShift({}), {Is(0.5), Phase(-60), Is(1, accuracy, 2)}},
    {"diagnosis",
     &rotor,
     diagnosis({.vesko_channel = 2}),
     {Diagnosis(0.2 * Velocity(speed), 0.7, 0.2 * Velocity(speed))}},
    {"DORN", &rotor, dorn({.dorn_channel = 2}), {Swings(-0.7, 0.7)}},
    {"DORN of peaks",
     &rotor,
     dorn({.dorn_channel = 2, .dorn_detect = kovra::DornDetectType::Peak}),
     {Swings(-0.7 * sqrt2, 0.7 * sqrt2)}},
    {"temperature", &rotor, temperature({}), {Is(25, 0.001)}},
    {"DC", &rotor, dc({.dc_channel = 1}), {Is(2500)}},

    {"orbit", &shaft, orbit({}), {Swings(-50, 50), Swings(-50, 50, 1)}},
    {"Smax", &shaft, smax({}), {Is(50)}},
    {"centre line", &shaft, centreLine({}), {Is(500), Is(250, accuracy, 1)}},

    // The follower loses up to a few percent between two peaks of the carrier.
    {"envelope", &modulated, envelopeOverall({}), {Is(std::sqrt(1 + 0.5 * 0.5 / 2), 0.04)}},
    {"envelope's waveform", &modulated, envelopeWaveform({}), {Swings(0.5, 1.5, 0, 0.04)}},
    {"envelope's spectrum",
     &modulated,
     envelopeSpectrum({.espec_postEnvLowpass = 400, .espec_lines = 400}),
     {Highest(20, 0.5 / sqrt2, 0.04)}},
    {"hits",
     &ringing,
     envelopeSpectrum({.espec_postEnvHighpass = 2}),
     {Highest(1 / hitPeriod, RingingLine(), 0.04)}},

    {"ultrasound",
     &ultrasound,
     ultrasoundLevel({}),
     {Is(20 * std::log10(500), 0.003), Is(sqrt2, accuracy, 1)}},
};

class TrueNumbers : public Measuring {
protected:
    void Play(
        device::Formula::Channels channels,
        device::Formula::Turns turns = [](double t) { return speed * t; }) {
        sim.Play(std::make_unique<device::Formula>(std::move(channels), std::move(turns)));
    }
};

struct Stream {
    const char* name;
    int fs;
    bool allChannels;
};

class TrueNumbersOf : public TrueNumbers, public testing::WithParamInterface<Stream> {
protected:
    void Measure(const Signal& signal, const std::vector<const Case*>& rows) {
        if (rows.empty()) return;
        engine::Setup setup = MakeSetup(GetParam().fs);
        if (GetParam().allChannels) setup.stream.chon = {true, true, true, true};
        std::vector<Meas> meases;
        for (const Case* row : rows)
            meases.emplace_back(row->definition);
        SCOPED_TRACE(signal.name);
        ASSERT_NO_FATAL_FAILURE(TrueNumbers::Measure(setup, meases));
        for (size_t i = 0; i < rows.size(); ++i) {
            SCOPED_TRACE(rows[i]->name);
            EXPECT_EQ(meases[i].GetHead().status, 0);
            for (const Check& check : rows[i]->expected)
                check(meases[i]);
        }
    }
};

TEST_P(TrueNumbersOf, EveryKind) {
    for (const Signal* signal : {&sine, &rotor, &shaft, &modulated, &ringing, &ultrasound}) {
        for (int i = 0; i < instrument::GetAcCnt(); ++i)
            *instrument::GetAc(i) = signal->sensors[i];
        for (int i = 0; i < instrument::GetDcCnt(); ++i) {
            *instrument::GetDc(i) = {};
            if (signal == &shaft)
                *instrument::GetDc(i) = {.sensitivity = 10, .angle = 90.f * i, .unit = Unit::micron};
        }
        Play(signal->make());

        // One run measures all that may be measured together: with all channels on, or from a single one.
        std::vector<const Case*> rows[3];
        for (const Case& row : cases) {
            if (row.signal != signal || row.definition.GetFsFromRow() > GetParam().fs) continue;
            const std::vector<uint8_t> channels = row.definition.GetAcChannels();
            if (GetParam().allChannels || channels.empty())
                rows[0].push_back(&row);
            else if (channels.size() == 1)
                rows[channels[0]].push_back(&row);
        }
        for (const auto& run : rows)
            Measure(*signal, run);
    }
}

/// A sine in each band, and a spectrum of each band that has it on its line 32 of 100.
TEST_P(TrueNumbersOf, EveryBand) {
    std::vector<double> frequencies;
    std::vector<Meas> meases;
    for (const float band : {25, 50, 100, 200, 400, 800, 1600, 3200, 6400, 12800, 25600, 90000}) {
        for (const Unit& unit : {Unit::g, Unit::mm_in_sec}) {
            const DataCellTypeParam definition = spectrum(
                {.spec_highpass = band / 25, .spec_lowpass = band, .spec_lines = 100, .spec_unit = unit});
            if (definition.GetFsFromRow() > GetParam().fs) continue;
            meases.emplace_back(definition);
            frequencies.push_back(32 * definition.GetDeltaX());
        }
    }
    Play([frequencies](double t) {
        double value = 0;
        for (size_t i = 0; i < frequencies.size(); i += 2)
            value += Wave(t, frequencies[i], 100);
        return std::array{value, 0., 0., 0.};
    });
    engine::Setup setup = MakeSetup(GetParam().fs);
    if (GetParam().allChannels) setup.stream.chon = {true, true, true, true};
    ASSERT_NO_FATAL_FAILURE(TrueNumbers::Measure(setup, meases));
    for (size_t i = 0; i < meases.size(); i += 2) {
        SCOPED_TRACE(frequencies[i]);
        Is(1, accuracy, 0, 32)(meases[i]);
        Is(Velocity(frequencies[i]), accuracy, 0, 32)(meases[i + 1]);
    }
}

INSTANTIATE_TEST_SUITE_P(, TrueNumbersOf,
                         testing::Values(Stream{"32kHz", 32768, false}, Stream{"32kHz4Channels", 32768, true},
                                         Stream{"64kHz", 65536, false}, Stream{"64kHz4Channels", 65536, true},
                                         Stream{"196kHz", 196608, false}),
                         [](const auto& info) { return info.param.name; });

TEST_F(TrueNumbers, OfNoise) {
    constexpr int fs = 65536;
    Play([random = std::mt19937(1), noise = std::normal_distribution(0., 1000.)](double) mutable {
        return std::array{noise(random), 0., 0., 0.};
    });
    std::vector<Meas> meases;
    meases.emplace_back(overall({.stat_unit = Unit::g, .stat_avg = 10}));
    meases.emplace_back(spectrum({.spec_lines = 400, .spec_unit = Unit::g, .spec_avg = 40}));
    ASSERT_NO_FATAL_FAILURE(Measure(MakeSetup(fs), meases));

    // The power of 10 g RMS spreads evenly up to half the sampling rate.
    const double density = 10 / std::sqrt(fs / 2.);
    // The filters let as much noise through as an ideal filter with this bandwidth.
    const double band = 1000 * (pi / 20) / std::sin(pi / 20) - 10 * (pi / 12) / std::sin(pi / 12);
    Is(density * std::sqrt(band), 0.03)(meases[0]);

    double power = 0;
    for (int i = 25; i < 375; ++i)
        power += std::pow(Value(meases[1], 0, i), 2) / 1.5;  // the window widens each line
    EXPECT_NEAR(std::sqrt(power), density * std::sqrt(350 * meases[1].m_param.GetDeltaX()),
                0.03 * std::sqrt(power));
}

/// The speed grows by half a hertz a second. The second channel tells the speed by its amplitude: 1 g
/// at 100 Hz.
TEST_F(TrueNumbers, OfARunUp) {
    const auto turns = [](double t) { return 20 * t + t * t / 4; };
    Play(
        [turns](double t) {
            return std::array{Wave(turns(t), 1, 100, 30), Wave(t, 2000, 20 + t / 2), 0., 0.};
        },
        turns);
    std::vector<Meas> meases;
    meases.emplace_back(speeds({.speed_unit = Unit::herz}));
    meases.emplace_back(
        overall({.stat_lowpass = 12800, .stat_channel = 1, .stat_ns = 1024, .stat_unit = Unit::g}));
    meases.emplace_back(orders({.orda_avg = 4}));
    meases.emplace_back(vector({.aps_revolutions = 32}));
    ASSERT_NO_FATAL_FAILURE(Measure(MakeSetup(65536), meases));
    const double measured = Value(meases[0]);
    EXPECT_GT(measured, 20.4);
    EXPECT_NEAR(measured, 100 * Value(meases[1]), 0.002 * measured);
    Order(1, 1, 30)(meases[2]);
    Is(1)(meases[3]);
    Phase(30)(meases[3]);
}

/// What Butterworth filters do to a sine.
std::complex<double> Response(double f, double fs, double highpass, double lowpass) {
    const auto sections = [](int order, std::complex<double> s) {
        std::complex<double> response = 1;
        for (int k = 0; k < order / 2; ++k)
            response /= s * s + 2 * std::sin((2 * k + 1) * pi / (2 * order)) * s + 1.;
        return response;
    };
    const auto warped = [fs](double frequency) { return std::tan(pi * frequency / fs); };
    std::complex<double> response = 1;
    if (highpass > 0) response *= sections(6, {0, -warped(highpass) / warped(f)});
    if (lowpass > 0) response *= sections(10, {0, warped(f) / warped(lowpass)});
    return response;
}

/// With the tacho as trigger, signals begin at the mark of the shaft, and are as late as their filters make
/// them.
TEST_F(TrueNumbers, BeginAtTheTrigger) {
    Play([](double t) { return std::array{Wave(t, speed, 100, 30), 0., 0., 0.}; });
    engine::Setup setup = MakeSetup(65536);
    setup.trig.source = TrigEnum::Tacho;

    const struct {
        float band;
        double fs;
        int lines;
    } rows[] = {{400, 1024, 400}, {3200, 8192, 3200}, {25600, 65536, 25600}};  // a line at each hertz
    std::vector<Meas> meases;
    for (const auto& [band, fs, lines] : rows) {
        meases.emplace_back(spectrum({.spec_lowpass = band, .spec_lines = lines, .spec_unit = Unit::g}));
        meases.emplace_back(spectrum({.spec_lowpass = band, .spec_lines = lines}));
        meases.emplace_back(waveform({.time_lowpass = band / 2, .time_ns = 256, .time_unit = Unit::g}));
    }
    ASSERT_NO_FATAL_FAILURE(Measure(setup, meases));
    for (size_t i = 0; i < std::size(rows); ++i) {
        const auto& [band, fs, lines] = rows[i];
        SCOPED_TRACE(band);
        const auto toDegrees = [](std::complex<double> vector) { return std::arg(vector) * 180 / pi; };
        const double sample = 360 * speed / fs;  // degrees; the mark is exact to one sample
        const std::complex<double> highpass = Response(speed, fs, 10, 0) * std::polar(1., pi / 6);
        EXPECT_NEAR(Value(meases[3 * i], 1, 25), toDegrees(highpass), 1 + sample);
        const std::complex<double> integral = highpass * std::polar(1., -pi / 2);
        EXPECT_NEAR(Value(meases[3 * i + 1], 1, 25), toDegrees(integral) - 1.5 * sample, 1 + sample);

        const double rate = meases[3 * i + 2].m_param.GetFsFromRow();
        const std::complex<double> both = Response(speed, rate, 10, band / 2) * std::polar(sqrt2, pi / 6);
        for (int n = 0; n < 256; ++n) {
            const double expected = (both * std::polar(1., 2 * pi * speed * n / rate)).real();
            ASSERT_NEAR(Value(meases[3 * i + 2], 0, n), expected, 0.03 + 2 * pi * speed / rate * sqrt2) << n;
        }
    }
}

/// Behind a trigger the parts of a diagnosis begin and end at different times.
TEST_F(TrueNumbers, OfADiagnosisBehindEachTrigger) {
    Play(rotor.make());
    for (const TrigEnum source :
         {TrigEnum::Manual, TrigEnum::Amplitude, TrigEnum::Tacho, TrigEnum::ManualSequential}) {
        SCOPED_TRACE(static_cast<int>(source));
        engine::Setup setup = MakeSetup(65536);
        setup.trig.source = source;
        std::vector<Meas> meases;
        meases.emplace_back(diagnosis({.vesko_channel = 2}));
        ASSERT_NO_FATAL_FAILURE(Measure(setup, meases));
        Diagnosis(0.2 * Velocity(speed), 0.7, 0.2 * Velocity(speed))(meases[0]);
    }
}

/// At each turn of a slow shaft a blow makes the housing swing for half a second. The window begins with the
/// blow, or with the block when the block begins later.
TEST_F(TrueNumbers, OfABlowAtAnyPretrigger) {
    constexpr double period = 1.5;  // s
    constexpr double swing = 0.5;
    Play(
        [](double t) {
            const double since = std::fmod(t, period);
            return std::array{since < swing ? Wave(since, 50, 100, -90) : 0, 0., 0., 0.};
        },
        [](double t) { return t / period; });
    engine::Setup setup = MakeSetup(32768);
    setup.trig.source = TrigEnum::Tacho;
    for (const int pretrigger : {0, 10, 50, -20}) {
        SCOPED_TRACE(pretrigger);
        setup.trig.pretrig = pretrigger;
        std::vector<Meas> meases;
        for (const auto type : {kovra::SpecWindows::Transient, kovra::SpecWindows::Exponential}) {
            meases.emplace_back(spectrum({.spec_highpass = 1,
                                          .spec_lowpass = 400,
                                          .spec_lines = 400,  // blocks of a second
                                          .spec_window = {.type = type, .length = 1000 * swing},
                                          .spec_unit = Unit::g}));
        }
        ASSERT_NO_FATAL_FAILURE(Measure(setup, meases));
        const double seen = swing + std::min(pretrigger, 0) / 100.;  // s
        const double decay = -std::log(0.05) / swing;
        Is(seen, 0.03, 0, 50)(meases[0]);
        Is((1 - std::exp(-decay * seen)) / decay, 0.03, 0, 50)(meases[1]);
    }
}

/// The shaft's mark has just passed when the measurement begins: the next one is nearly a turn away.
TEST_F(TrueNumbers, OfSlowShafts) {
    for (const double rpm : {36, 45, 60, 75, 90, 119, 150, 300}) {
        SCOPED_TRACE(rpm);
        const double frequency = rpm / 60;
        const auto turns = [frequency](double t) { return frequency * t + 0.01; };
        Play(
            [turns](double t) {
                return std::array{Wave(turns(t), 1, 100, 30) + Wave(t, 160, 100), 0., 0., 0.};
            },
            turns);
        std::vector<Meas> meases;
        meases.emplace_back(speeds({}));
        if (rpm >= 60) {
            meases.emplace_back(vector({}));
            meases.emplace_back(orders({}));
            meases.emplace_back(overall({}));
            meases.emplace_back(diagnosis({}));
        }
        ASSERT_NO_FATAL_FAILURE(Measure(MakeSetup(65536), meases));
        Is(rpm, 0.002)(meases[0]);
        if (rpm < 60) continue;
        Is(1)(meases[1]);
        Phase(30)(meases[1]);
        Order(1, 1, 30)(meases[2]);
        for (const Meas& meas : meases) {
            EXPECT_NEAR(meas.m_head.speed, frequency, 0.002 * frequency);
            const bool isTooSlow = meas.GetVeskoSize() > 0 && meas.m_head.speed < 1;  // for a diagnosis
            EXPECT_EQ(meas.m_head.status, isTooSlow ? kovra::DataHead::LOSPEED : 0);
        }
    }
}

TEST_F(TrueNumbers, AreRecorded) {
    Play(rotor.make());
    kovra::RecordParam record;
    record.recordSettings.length = 2 / 60.f;
    std::vector<Meas> meases;
    meases.emplace_back(recording(record));
    meases.emplace_back(overall({}));
    meases[0].m_recordPath = folder.Path("recording");
    std::filesystem::create_directory(meases[0].m_recordPath);
    ASSERT_NO_FATAL_FAILURE(Measure(MakeSetup(32768), meases));
    const engine::RecorderReport& report = meases[0].m_recorderReports.at(0);
    EXPECT_TRUE(report.finished);
    EXPECT_EQ(report.status, engine::RecorderStat::Ok);
    EXPECT_EQ(report.framesWritten, 16) << "of an eighth of a second";
    EXPECT_EQ(std::filesystem::file_size(folder.Path("recording/data")), report.dataBytesWritten);
    EXPECT_EQ(report.header.param.startTime, meases[1].m_head.time)
        << "both begin when the filters are ready";
}

}  // namespace
