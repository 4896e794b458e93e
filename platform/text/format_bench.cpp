// A log line of five values, formatted by the suite and by the standard library.
#include "platform/text/format.h"

#include <benchmark/benchmark.h>

#include <cstdio>

namespace platform {
namespace {

// Variables, so that the compiler can't format constants in advance.
int camera = 12, minute = 5;
int64_t position = 62'167'219'200'000;
const char* narrow_name = "Front door";
const char16_t* wide_name = u"Front door";

void keep_values() {
    benchmark::DoNotOptimize(camera);
    benchmark::DoNotOptimize(minute);
    benchmark::DoNotOptimize(position);
}

void BM_Snprintf(benchmark::State& state) {
    char line[256];
    for (auto _ : state) {
        keep_values();
        snprintf(line, sizeof line, "camera %d (%s) lost its signal at %02d, block %lld of %08X",
                 camera, narrow_name, minute, static_cast<long long>(position), camera);
        benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(BM_Snprintf);

void BM_FormatWide(benchmark::State& state) {
    for (auto _ : state) {
        keep_values();
        const std::u16string line =
            format(u"camera %d (%s) lost its signal at %02d, block %I64d of %08X", camera,
                   wide_name, minute, position, camera);
        benchmark::DoNotOptimize(line.data());
    }
}
BENCHMARK(BM_FormatWide);

void BM_FormatNarrow(benchmark::State& state) {
    for (auto _ : state) {
        keep_values();
        const std::string line =
            format("camera %d (%s) lost its signal at %02d, block %I64d of %08X", camera,
                   narrow_name, minute, position, camera);
        benchmark::DoNotOptimize(line.data());
    }
}
BENCHMARK(BM_FormatNarrow);

}  // namespace
}  // namespace platform
