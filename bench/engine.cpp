#include <atomic>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <thread>

#include "base/paths.h"
#include "device/device.h"
#include "device/simboard.h"
#include "engine/bufferdorn.h"
#include "engine/bufferorda.h"
#include "engine/bufferpshift.h"
#include "engine/buffersmax.h"
#include "engine/bufferspec.h"
#include "engine/buffertime.h"
#include "engine/bufferwideband.h"
#include "engine/codec.h"
#include "events/pc.h"
#include "files.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"
#include "wrapper/run/definitions.h"
#include "wrapper/run/runstart.h"

// What it costs to turn the board's frames into samples, beside a copy of the frame; and what it costs to
// measure with them.

namespace {

constexpr int packets = 1024;

/// A frame of four channels at 65536 Hz, an eighth of a second.
struct Stream {
    explicit Stream(bool highPassOff) {
        param = {.fsc = 65536,
                 .trigDelay = 9,
                 .chon = {true, true, true, true},
                 .order = {0, 1, 2, 3},
                 .calAc = {1, 1, 1, 1},
                 .frameLen = device::GetFrameLen(packets, 4),
                 .highPassOff = highPassOff};
        setup.acs.resize(4);
        frame.Set(8 * packets);
        codec.Set(&raw, &frame, param, setup, true);
        for (uint8_t& byte : raw)
            byte = static_cast<uint8_t>(byte + (&byte - raw.Data()) * 31);
    }

    /// Gives the bytes the number and the checksum of the stream's next frame.
    void Seal() {
        uint8_t* head = raw.Data() + raw.Len() - 16;
        std::memcpy(head, "RXC", 3);
        head[3] = counter++;
        head[15] = device::ChSum(head, 15);
    }

    device::StreamParam param;
    engine::Setup setup;
    containers::Signal<uint8_t> raw;
    engine::Frame frame;
    engine::Codec codec;
    uint8_t counter = 0;
};

void Decode(benchmark::State& state) {
    Stream stream(state.range(0));
    for (auto _ : state) {
        stream.Seal();
        if (!stream.codec.Decode(false, 0)) state.SkipWithError("not decoded");
    }
}
BENCHMARK(Decode)->ArgName("high-pass-off")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void Copy(benchmark::State& state) {
    Stream stream(false);
    std::vector<uint8_t> copy(stream.raw.Len());
    for (auto _ : state) {
        std::memcpy(copy.data(), stream.raw.Data(), copy.size());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Copy)->Unit(benchmark::kMicrosecond);

// --- Whole measurements, from four channels at 65536 Hz ---

double CpuSeconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// A simulated board that adds up its own processor time, so that Measure can leave it out.
class Board : public device::SimBoard {
public:
    int read(uint8_t* bytes, int count) override {
        const double begin = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        const int taken = SimBoard::read(bytes, count);
        cpuSeconds = cpuSeconds + CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - begin;
        return taken;
    }
    std::atomic<double> cpuSeconds = 0;
};

/// An instrument with a simulated board, which lives as long as the program.
class Instrument {
public:
    static Instrument& Get() {
        static Instrument instrument;
        return instrument;
    }
    Board board;

private:
    Instrument() {
        base::paths::init(m_folder.Path("bin/kovra"));
        events::pc::UseGpioFolder(m_folder.Path());
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        device::bridge = &board;
        device::timeScale = 0.05;
        instrument::init();
        for (int i = 0; i < instrument::GetAcCnt(); ++i) {
            instrument::GetAc(i)->icp = false;
            instrument::GetAc(i)->angle = static_cast<float>(90 * (i % 2));
        }
        device::Start();
        while (!device::isInitialized())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ~Instrument() { device::Stop(); }

    const TempFolder m_folder;
};

using namespace definitions;
using kovra::Unit;
using Definitions = std::vector<kovra::DataCellTypeParam>;

/// Measures again and again. An iteration is a second of the signal; its time is the processor time that the
/// program needs for it, without the simulated board.
void Measure(benchmark::State& state, const Definitions& definitions) {
    Board& board = Instrument::Get().board;
    engine::Setup setup = wrapper::GetRunSetup();
    setup.trig.mode = kovra::TrigModeEnum::Retrig;
    setup.stream.fsc = 65536;
    setup.stream.chon = {true, true, true, true};
    std::vector<engine::Meas> meases;
    for (const auto& definition : definitions)
        meases.emplace_back(definition);

    wrapper::RunStart start(setup, [&](const std::string&, const wrapper::Lines& lines) {
        state.SkipWithError(lines.empty() ? "not started" : lines[0].c_str());
    });
    bool isReady = start.Check();
    for (engine::Meas& meas : meases)
        isReady = isReady && start.Prepare(meas);
    isReady = isReady && start.Create();
    for (engine::Meas& meas : meases)
        isReady = isReady && start.Register(meas);
    if (!isReady || !start.Launch()) return;

    engine::Engine& engine = *engine::Engine::getInstance();
    const auto read = [&engine](auto engine::Engine::Status::*value) {
        const auto lock = engine.LockEndpoints();
        return engine.m_status.*value;
    };
    while (read(&engine::Engine::Status::settling))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const auto cpuSeconds = [&] { return CpuSeconds(CLOCK_PROCESS_CPUTIME_ID) - board.cpuSeconds; };

    double all = 0;
    bool isLate = false;
    auto next = std::chrono::steady_clock::now();
    for (auto _ : state) {
        const double begin = cpuSeconds();
        next += std::chrono::duration_cast<std::chrono::nanoseconds>(
            device::Scaled(std::chrono::duration<double>(1)));
        std::this_thread::sleep_until(next);
        const double seconds = cpuSeconds() - begin;
        state.SetIterationTime(seconds);
        all += seconds;
        isLate |= read(&engine::Engine::Status::settling);
    }
    if (isLate) state.SkipWithError("the engine was late, and dropped frames");
    engine::Engine::destroyInstance();
    state.counters["x real time"] = static_cast<double>(state.iterations()) / all;
}

void Twelve(benchmark::State& state) {
    Measure(state, {
                       overall({}),
                       overall({.stat_lowpass = 12800, .stat_channel = 1, .stat_unit = Unit::g}),
                       overall({.stat_channel = 2, .stat_unit = Unit::micron}),
                       spectrum({}),
                       spectrum({.spec_lowpass = 6400, .spec_channel = 1, .spec_lines = 6400}),
                       spectrum({.spec_lowpass = 25600, .spec_lines = 25600, .spec_unit = Unit::g}),
                       envelopeSpectrum({}),
                       orders({}),
                       vector({.aps_channel = 1}),
                       orbit({}),
                       diagnosis({}),
                       diagnosis({.vesko_channel = 1}),
                   });
}
BENCHMARK(Twelve)->UseManualTime()->Iterations(100)->Unit(benchmark::kMillisecond);

// --- What a buffer costs for each of its samples (the filters are measured in mathm.cpp) ---

/// A frame at 65536 Hz, of a shaft that turns 32 times a second.
struct Samples {
    static constexpr int count = 8192;

    Samples() {
        uint32_t random = 1;
        for (int i = 0; i < count; ++i) {
            values[i] = static_cast<float>(random = random * 1664525 + 1013904223) / 4e9f - 0.5f;
            pulses[i] = i % 2048 == 0;
        }
        signal.Set(values, count);
        signal2.Set(values, count);
        trig.Set(marks, count);
        tacho.Set(pulses, count);
    }
    engine::Inputs One() const { return {.signal = &signal, .trig = &trig, .tacho = &tacho}; }
    engine::Inputs Two() const {
        return {.signal = &signal, .signal2 = &signal2, .trig = &trig, .tacho = &tacho};
    }

    float values[count];
    uint8_t marks[count] = {};
    uint8_t pulses[count];
    engine::StartPointSignal signal, signal2;
    engine::StartPointTrig trig, tacho;
};
const Samples samples;

template <class Buffer>
void Collect(benchmark::State& state, const typename Buffer::Params& params) {
    engine::Frame frame;
    frame.Set(Samples::count);
    Buffer buffer;
    buffer.frame = &frame;
    if (!buffer.Set(params)) return state.SkipWithError("not set");
    buffer.Reset();
    for (auto _ : state) {
        buffer.Retrig();
        buffer.Process();
    }
    state.counters["s/sample"] = benchmark::Counter(
        Samples::count, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

const engine::Blocks blocks = {.in = samples.One(), .ns = 4096};
const engine::Revolutions revolutions = {
    .in = samples.One(), .fsc = 65536, .flp = 3200, .L0 = 4, .minSpeedHz = 1};

void Spectrum(benchmark::State& state) {
    const int ns = static_cast<int>(state.range(0));
    mathm::SpecWindow window;
    window.SetAsHanning(ns);
    Collect<engine::BufferSpec>(
        state, {.blocks = {.in = samples.One(), .ns = ns}, .lines = ns * 100 / 256, .window = &window});
}
BENCHMARK(Spectrum)->Arg(4096)->Arg(65536);

void Overall(benchmark::State& state) {
    Collect<engine::BufferWideband>(state, {.blocks = blocks});
}
BENCHMARK(Overall);

void Waveform(benchmark::State& state) {
    Collect<engine::BufferTime>(state, {.blocks = blocks});
}
BENCHMARK(Waveform);

void Dorn(benchmark::State& state) {
    Collect<engine::BufferDorn>(state, {.blocks = blocks, .fsin = 65536, .dornfs = 4096});
}
BENCHMARK(Dorn);

void Smax(benchmark::State& state) {
    Collect<engine::BufferSmax>(state, {.blocks = {.in = samples.Two(), .ns = 4096}, .angle2 = 90});
}
BENCHMARK(Smax);

void Orders(benchmark::State& state) {
    Collect<engine::BufferOrda>(state, {.revolutions = revolutions});
}
BENCHMARK(Orders);

void PhaseShift(benchmark::State& state) {
    engine::Revolutions two = revolutions;
    two.in = samples.Two();
    Collect<engine::BufferPshift>(state, {.revolutions = two});
}
BENCHMARK(PhaseShift);

}  // namespace
