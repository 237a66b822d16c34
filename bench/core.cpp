#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

#include "kovra/core/fields.h"

// Writing and reading back 100,000 small records through the buffered file stream, beside fwrite and fread of
// the same fields one by one. Records may take 3 times as long.

namespace {

constexpr uint32_t count = 100'000;

struct Point : kovra::Record<Point> {
    static const Point def;

    uint32_t id = 0;
    float amplitude = 0;
    float phase = 0;
    double speed = 0;
    kovra::_FILETIME time;
    uint8_t flags = 0;

    auto Fields() { return std::tie(id, amplitude, phase, speed, time, flags); }
};
inline constexpr Point Point::def{};

template <class RoundTrip>
void Measure(benchmark::State& state, RoundTrip roundTrip) {
    const std::string path = std::filesystem::temp_directory_path() / ("kovra" + std::to_string(getpid()));
    for (auto _ : state) {
        if (!roundTrip(path.c_str())) state.SkipWithError("not read back as written");
    }
    std::filesystem::remove(path);
}

bool WriteRecords(const char* path) {
    kovra::StreamFileBuffered file;
    bool ok = file.OpenForWritingTrunc(path);
    for (uint32_t i = 0; ok && i < count; ++i) {
        Point point;
        point.id = i;
        ok = point.Serialize(file);
    }
    return ok && file.Close();
}

bool ReadRecords(const char* path) {
    kovra::StreamFileBuffered file;
    bool ok = file.OpenForReading(path);
    for (uint32_t i = 0; ok && i < count; ++i) {
        Point point;
        ok = point.Deserialize(file) && point.id == i;
    }
    return ok;
}

void Records(benchmark::State& state) {
    Measure(state, [](const char* path) { return WriteRecords(path) && ReadRecords(path); });
}
BENCHMARK(Records)->Unit(benchmark::kMillisecond);

/// Hands the size word and each field of all points to `transfer`.
template <class Transfer>
bool EachField(Transfer transfer) {
    bool ok = true;
    for (uint32_t i = 0; ok && i < count; ++i) {
        Point point;
        point.id = i;
        uint32_t size = point.SizeOf();
        ok = transfer(size) &&
             std::apply([&](auto&... field) { return (... && transfer(field)); }, point.Fields()) &&
             point.id == i;
    }
    return ok;
}

void PlainFields(benchmark::State& state) {
    Measure(state, [](const char* path) {
        std::FILE* file = std::fopen(path, "w+b");
        if (!file) return false;
        const bool ok =
            EachField([=](auto& field) { return std::fwrite(&field, sizeof field, 1, file) == 1; }) &&
            std::fseek(file, 0, SEEK_SET) == 0 &&
            EachField([=](auto& field) { return std::fread(&field, sizeof field, 1, file) == 1; });
        return std::fclose(file) == 0 && ok;
    });
}
BENCHMARK(PlainFields)->Unit(benchmark::kMillisecond);

}  // namespace
