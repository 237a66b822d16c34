#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <unistd.h>

#include "base/paths.h"
#include "graph/cellobjects.h"
#include "graph/recorder.h"
#include "graph/results.h"
#include "graphic/canvas.h"
#include "graphic/fonts.h"

// The counter "ratio" must stay below 2: it compares the drawing of a graph with one pass over its samples
// and the drawing of the same graph without samples, taken together.

namespace {

using kovra::DataType;

constexpr graphic::Region SCREEN{0, 0, 233, 278};

struct Graph {
    Graph(DataType type, const graphic::Region& region) : objects(graph::CellObjects::Create(type)) {
        objects->Init(store);
        objects->Split(region);
    }

    void SetParams(kovra::DataCellTypeParam definition) {
        store.SetParam(definition);
        objects->SetParams(definition);
    }

    engine::Meas store;
    std::unique_ptr<graph::CellObjects> objects;
};

double Seconds(const std::function<void()>& run) {
    const auto begin = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

/// The smallest and largest of all samples, as a plain loop finds them.
void Pass(const engine::Meas& store) {
    const auto [min, max] = std::ranges::minmax(store.m_sampleSignals.at(0).signal);
    benchmark::DoNotOptimize(min + max);
}

void TimeSignal(benchmark::State& state) {
    graphic::Picture picture;
    picture.Create(SCREEN.Width(), SCREEN.Height());
    graphic::Painter painter(picture.GetSurface());
    Graph full(DataType::Time, SCREEN);
    Graph empty(DataType::Time, SCREEN);
    kovra::DataCellTypeParam definition = Definition(DataType::Time);
    const int32_t samples = 400'000;
    definition.SetNs(&samples);
    full.SetParams(definition);
    empty.SetParams(definition);
    FillTime(full.store, definition);

    double draw = 0;
    double yardstick = 0;
    for (auto _ : state) {
        yardstick += Seconds([&] { Pass(full.store); });
        yardstick += Seconds([&] { empty.objects->Draw(painter); });
        const double seconds = Seconds([&] { full.objects->Draw(painter); });
        state.SetIterationTime(seconds);
        draw += seconds;
    }
    state.counters["ratio"] = draw / yardstick;
}
BENCHMARK(TimeSignal)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Draws three cells on one screen, which must take less than 2 ms.
void ThreeSpectra(benchmark::State& state) {
    graphic::Picture picture;
    picture.Create(SCREEN.Width(), SCREEN.Height());
    graphic::Painter painter(picture.GetSurface());
    kovra::DataCellTypeParam definition = Definition(DataType::Spec);
    const int32_t lines = 25'600;
    definition.SetLines(&lines);
    std::vector<std::unique_ptr<Graph>> graphs;
    for (int i = 0; i < 3; ++i) {
        graphs.push_back(
            std::make_unique<Graph>(DataType::Spec, graphic::Region{0, 93 * i, 233, 93 * i + 92}));
        graphs.back()->SetParams(definition);
        graphs.back()->objects->SetProperties({.peaksList = true});
        FillSpectrum(graphs.back()->store, definition);
    }
    for (auto _ : state) {
        for (const auto& graph : graphs)
            graph->objects->Draw(painter);
    }
}
BENCHMARK(ThreeSpectra)->Unit(benchmark::kMicrosecond);

/// A recording loads: 5 million points are there, and ten times a second there are more.
void RecorderPreview(benchmark::State& state) {
    constexpr int points = 5'000'000;
    constexpr int more = 100'000;
    const graphic::Region region{0, 100, 233, 289};
    graphic::Picture picture;
    picture.Create(234, 290);
    graphic::Painter painter(picture.GetSurface());
    std::vector<float> lowest(points);
    std::vector<float> highest(points);
    for (int i = 0; i < points; ++i) {
        highest[i] = static_cast<float>(4 + Vibration(i * 1e-5));
        lowest[i] = -highest[i];
    }
    graph::RecPreview full;
    graph::RecPreview empty;
    for (graph::RecPreview* graph : {&full, &empty}) {
        graph->set("AC1", 2 * points);
        graph->setUnit(kovra::Unit::g, 1, 0);
    }
    wrapper::RecorderPreviewBuffer buffer{lowest, highest};
    full.setBuffer(buffer);
    full.redraw(painter, region);

    double draw = 0;
    double yardstick = 0;
    for (auto _ : state) {
        buffer.m_min.assign(lowest.begin(), lowest.begin() + more);
        buffer.m_max.assign(highest.begin(), highest.begin() + more);
        yardstick += Seconds([&] {
            benchmark::DoNotOptimize(*std::ranges::min_element(buffer.m_min));
            benchmark::DoNotOptimize(*std::ranges::max_element(buffer.m_max));
        });
        yardstick += Seconds([&] { empty.redraw(painter, region); });
        full.setBuffer(buffer);
        const double seconds = Seconds([&] { full.redraw(painter, region); });
        state.SetIterationTime(seconds);
        draw += seconds;
    }
    state.counters["ratio"] = draw / yardstick;
}
BENCHMARK(RecorderPreview)->UseManualTime()->Iterations(50)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
    setenv("DFBARGS", "system=dummy,mode=240x320,quiet", 1);
    base::paths::fontsdir = "/usr/share/fonts/truetype/dejavu";
    if (!graphic::start(argc, argv) || !graphic::canvas::createprimary() || !graphic::fonts::init()) {
        std::fputs("The graphics do not start.\n", stderr);
        return 1;
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    std::fflush(nullptr);
    _exit(0);  // the display library aborts in its exit handlers
}
