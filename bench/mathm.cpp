#include <array>
#include <benchmark/benchmark.h>
#include <numeric>

#include "engine/filter.h"
#include "mathm/avg.h"
#include "mathm/fft.h"
#include "mathm/fir.h"
#include "mathm/iircoefreader.h"
#include "mathm/orda.h"
#include "shipped.h"

// What the filters and the transforms cost for each sample. To compare with: for a filter the bare loop that
// does the same, for a transform one pass over the samples.

namespace {

constexpr int frame = 65536;
const std::string folder = Shipped("iir/");

std::vector<float> Samples(int count) {
    std::vector<float> samples(count);
    uint32_t state = 1;
    for (float& sample : samples)
        sample = static_cast<float>(state = state * 1664525 + 1013904223) / 4e9f - 0.5f;
    return samples;
}

void PerSample(benchmark::State& state, int count) {
    state.counters["s/sample"] = benchmark::Counter(
        count, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

/// Measures `work`, which reads a block of samples and writes another.
template <class Work>
void OverBlock(benchmark::State& state, int count, Work work) {
    const std::vector<float> in = Samples(count);
    std::vector<float> out(3 * count + 2);
    for (auto _ : state) {
        work(in.data(), out.data());
        benchmark::ClobberMemory();
    }
    PerSample(state, count);
}

void OnePass(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    OverBlock(state, n, [n](const float* in, float* out) {
        for (int i = 0; i < n; ++i)
            out[i] = in[i] * 2;
    });
}
BENCHMARK(OnePass)->Arg(frame);

void IirBareLoop(benchmark::State& state) {
    mathm::IirCoefReader reader;
    if (!reader.Read(folder + "lp.txt", 10000)) return state.SkipWithError("no design");
    std::array<double, 6> before = {}, last = {}, now = {};
    OverBlock(state, frame, [&](const float* in, float* out) {
        for (int i = 0; i < frame; ++i) {
            now[0] = in[i];
            for (int k = 0; k < 5; ++k) {
                const auto& [b0, b1, b2, a0, a1, a2] = reader.GetSections()[k];
                now[k + 1] =
                    b0 * now[k] + b1 * last[k] + b2 * before[k] - a1 * last[k + 1] - a2 * before[k + 1];
            }
            before = last;
            last = now;
            out[i] = static_cast<float>(now[5]);
        }
    });
}
BENCHMARK(IirBareLoop);

void Iir(benchmark::State& state, const char* file) {
    mathm::Iir iir;
    if (!iir.SetCoef(folder + file, 10000)) return state.SkipWithError("no design");
    OverBlock(state, frame, [&](const float* in, float* out) { iir.Process(in, out, frame); });
}
BENCHMARK_CAPTURE(Iir, lowPass, "lp.txt");
BENCHMARK_CAPTURE(Iir, highPass, "hp.txt");
BENCHMARK_CAPTURE(Iir, integration, "ihp.txt");

void IirLoading(benchmark::State& state) {
    mathm::Iir iir;
    for (auto _ : state)
        if (!iir.SetCoef(folder + "ihp.txt", 10000)) state.SkipWithError("no design");
}
BENCHMARK(IirLoading);

void FirBareLoop(benchmark::State& state) {
    const auto factor = static_cast<int>(state.range(0));
    const auto taps = mathm::GetFirTaps(factor);
    const int length = static_cast<int>(taps.size());
    OverBlock(state, frame / factor * factor, [&](const float* in, float* out) {
        for (int i = length; i < frame / factor * factor; i += factor) {
            float sum = 0;
            for (int t = 0; t < length; ++t)
                sum += taps[t] * in[i - t];
            out[i / factor] = sum;
        }
    });
}
BENCHMARK(FirBareLoop)->Arg(2)->Arg(3);

template <class Filter>
void Fir(benchmark::State& state) {
    const auto factor = static_cast<int>(state.range(0));
    const int count = frame / factor * factor;
    Filter filter;
    filter.Set(mathm::GetFirTaps(factor), factor, count);
    OverBlock(state, count, [&](const float* in, float* out) { filter.Process(in, out); });
}
BENCHMARK(Fir<neon::FirDecimator>)->Arg(2)->Arg(3);
BENCHMARK(Fir<neon::FirInterpolator>)->Arg(2)->Arg(3);

void Fft(benchmark::State& state) {
    const auto n = static_cast<int>(state.range(0));
    mathm::Fft fft;
    fft.Set(n, false);
    OverBlock(state, n, [&](const float* in, float* out) {
        fft.Process({in, static_cast<size_t>(n)}, {out, static_cast<size_t>(n) + 2});
    });
}
BENCHMARK(Fft)->RangeMultiplier(16)->Range(1024, 262144)->Arg(65536);

void AverageLines(benchmark::State& state) {
    constexpr int lines = 25600;
    const auto averages = static_cast<uint32_t>(state.range(0));
    const std::vector<float> real = Samples(lines), imaginary(real.rbegin(), real.rend());
    std::vector<float> amplitudes(lines), phases(lines);
    mathm::AvgOrda avg;
    avg.Set(averages, lines, false, 1);
    for (auto _ : state) {
        avg.Process(real.data(), imaginary.data(), amplitudes.data(), phases.data());
        benchmark::ClobberMemory();
    }
    PerSample(state, frame);
}
BENCHMARK(AverageLines)->Arg(1)->Arg(1000);

void Orders(benchmark::State& state) {
    constexpr int revolutions = 4, length = 2621;  // 25 Hz
    const std::vector<float> samples = Samples((revolutions + 3) * length);
    containers::Signal<int> marks;
    for (int i = 0; i < revolutions + 3; ++i)
        marks.push_back(i * length + (i % 2) * static_cast<int>(state.range(0)));
    mathm::Orda orda;
    orda.Set(revolutions, 65536, 3200, false);
    for (auto _ : state)
        orda.Calculate(samples, marks);
    PerSample(state, (revolutions + 2) * length);
}
BENCHMARK(Orders)->ArgName("wander")->Arg(0)->Arg(20);

void Envelope(benchmark::State& state) {
    const std::vector<float> samples = Samples(frame);
    engine::PinSignal in;
    in.data = samples.data();
    in.datalen = in.readylen = frame;
    engine::Enveloper filter;
    if (!filter.Set({&in, 65536})) return state.SkipWithError("not set");
    for (auto _ : state)
        filter.Process();
    PerSample(state, frame);
}
BENCHMARK(Envelope);

void Marks(benchmark::State& state) {
    const std::vector<uint8_t> marks(frame);
    engine::PinTrig in;
    in.data = marks.data();
    in.datalen = in.readylen = frame;
    engine::TrigDelayer delayer;
    engine::DecimatorTrig decimator;
    const engine::PinTrig* out = nullptr;
    if (!delayer.Set({&in, 43}) || !delayer.GetOutput(out) || !decimator.Set({out, 2}))
        return state.SkipWithError("not set");
    for (auto _ : state) {
        delayer.Process();
        decimator.Process();
    }
    PerSample(state, frame);
}
BENCHMARK(Marks);

}  // namespace
