#include <benchmark/benchmark.h>
#include <cstring>

#include "engine/codec.h"

// What it costs to turn the board's frames into samples, beside a copy of the frame.

namespace {

constexpr int packets = 1024;

/// A frame of four channels at 65536 Hz, an eighth of a second.
struct Stream {
    explicit Stream(bool highPass) {
        param = {.fsc = 65536,
                 .trigDelay = 9,
                 .chon = {true, true, true, true},
                 .order = {0, 1, 2, 3},
                 .calAc = {1, 1, 1, 1},
                 .frameLen = device::GetFrameLen(packets, 4),
                 .highPass = highPass};
        setup.acs.resize(4);
        frame.Set(8 * packets);
        codec.Set(&raw, &frame, param, setup, true);
        for (uint8_t& byte : raw)
            byte = static_cast<uint8_t>(byte + (&byte - raw.Data()) * 31);
    }

    void Seal() {  // as the next frame of the stream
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
BENCHMARK(Decode)->ArgName("high-pass")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void Copy(benchmark::State& state) {
    Stream stream(false);
    std::vector<uint8_t> copy(stream.raw.Len());
    for (auto _ : state) {
        std::memcpy(copy.data(), stream.raw.Data(), copy.size());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Copy)->Unit(benchmark::kMicrosecond);

}  // namespace
