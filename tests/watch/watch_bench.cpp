// The watch console at 1920 x 1080 beside a recorder with its first settings. There is no screen,
// so what the window system takes to show the pictures is not in these figures.
#include <benchmark/benchmark.h>
#include <time.h>
#include <unistd.h>

#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

constexpr int kCameras = 16;

double cpu_seconds(pid_t program) {
    clockid_t clock;
    timespec used{};
    if (clock_getcpuclockid(program, &clock) == 0) clock_gettime(clock, &used);
    return used.tv_sec + used.tv_nsec / 1e9;
}

// Looks below the middle of each view, because the name of the suite stands in the middle of an
// empty one.
void wait_for_all_pictures(WatchConsole& watch) {
    for (int position = kCameras - 1; position >= 0; --position) {
        const platform::POINT middle = watch.view(position, 4);
        watch.wait_for_picture({middle.x, middle.y + 80});
    }
}

// The time includes the test's own requests to the console, such as for the colour of a pixel.
void from_the_start_to_sixteen_pictures(benchmark::State& state) {
    WatchConsole watch(kCameras, "1920x1080");
    watch.start();
    for (auto _ : state) {
        state.PauseTiming();
        watch.exit();
        state.ResumeTiming();
        watch.open();
        wait_for_all_pictures(watch);
    }
}
BENCHMARK(from_the_start_to_sixteen_pictures)
    ->Iterations(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void watching_sixteen_cameras(benchmark::State& state) {
    WatchConsole watch(kCameras, "1920x1080");
    watch.start();
    wait_for_all_pictures(watch);
    const pid_t console = watch.console().pid(), recorder = watch.recorder.pid();
    const double console_before = cpu_seconds(console), recorder_before = cpu_seconds(recorder);
    for (auto _ : state) sleep(1);
    const auto percent = [](double seconds) {
        return benchmark::Counter(100 * seconds, benchmark::Counter::kAvgIterations);
    };
    state.counters["percent_of_a_core"] = percent(cpu_seconds(console) - console_before);
    state.counters["the_recorder_takes"] = percent(cpu_seconds(recorder) - recorder_before);
}
BENCHMARK(watching_sixteen_cameras)->Iterations(20)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
