#include <benchmark/benchmark.h>
#include <filesystem>
#include <string>
#include <unistd.h>

#include "kovra/project/projectanalyser.h"

// Opening an analyser project, and finding an item in it by its id. A project of ten times as many items may
// take 12 times as long to open, and no longer to find an item.

namespace {

using namespace kovra;

/// A project of `count` items: machines of 3 places with 6 data cells each.
class BenchProject {
public:
    explicit BenchProject(uint32_t count) {
        std::filesystem::create_directories(m_root + "/project");
        ProjectAnalyser project;
        uint32_t parents[LVL_DATA] = {};
        for (uint32_t id = 0; id < count; ++id) {
            const uint32_t place = (id + 21) % 22;
            kovra_item item;
            item.id = id;
            item.data.level = id == 0          ? LVL_ROOT
                              : place == 0     ? LVL_MACHINE
                              : place % 7 == 1 ? LVL_MEASPLACE
                                               : LVL_DATA;
            item.GenerateDefaultName(CODEPAGE_UTF8);
            if (item.data.level < LVL_DATA) parents[item.data.level] = id;
            project.PushItem(&item, item.data.level == LVL_ROOT ? 0 : parents[item.data.level - 1]);
        }
        m_made = project.Save(m_root, "project") == Ret_OK;
    }
    ~BenchProject() { std::filesystem::remove_all(m_root); }

    bool Open(ProjectAnalyser& project) const { return m_made && project.Open(m_root, "project") == Ret_OK; }

private:
    std::string m_root = std::filesystem::temp_directory_path() / ("kovra" + std::to_string(getpid()));
    bool m_made;
};

void Open(benchmark::State& state) {
    const auto count = static_cast<uint32_t>(state.range(0));
    const BenchProject files(count);
    for (auto _ : state) {
        ProjectAnalyser project;
        if (!files.Open(project) || project.GetSize() != count) state.SkipWithError("not opened");
    }
}

void Find(benchmark::State& state) {
    const auto count = static_cast<uint32_t>(state.range(0));
    ProjectAnalyser project;
    if (!BenchProject(count).Open(project)) state.SkipWithError("not opened");
    // The same number of items of either project, all over the tree: else the caches of the processor decide.
    const uint32_t step = count / 1000;
    uint32_t i = 0;
    for (auto _ : state) {
        i = (i + 619) % 1000;
        benchmark::DoNotOptimize(project.GetItem(i * step));
    }
}

BENCHMARK(Open)->Arg(2'000)->Arg(20'000)->Unit(benchmark::kMillisecond);
BENCHMARK(Find)->Arg(2'000)->Arg(20'000);

}  // namespace
