// How long an owner waits for the playback console in a window of 1920 x 1080. The times include
// what zntest::Driver takes to click and to look at the window.
#include <benchmark/benchmark.h>

#include "store/blockdb/formats.h"
#include "tests/playback/playback_console.h"

namespace zntest {
namespace {

// The last picture before a key frame lies at noon. It takes longest to decode.
void from_a_click_to_the_pictures(benchmark::State& state) {
    constexpr VIDDATFMT kLargest{0x1114, kCapturedYvu};
    const int division = state.range(0);
    PlaybackConsole console(
        {.cameras = 16, .seconds = 3, .format = kLargest, .start = noon() - 1900}, "1920x1080");
    console.GoToDay(noon());
    if (division == 4) console->click("IDC_DIV_04");
    for (auto _ : state) {
        state.PauseTiming();
        console.GoTo(noon() + kHour);
        console.WaitForCamera(-1, division - 1, division);
        state.ResumeTiming();
        console.ClickNoon();
        console.WaitForCamera(division - 1, division - 1, division);
    }
    console.WaitForCursor(noon());
}
BENCHMARK(from_a_click_to_the_pictures)
    ->Arg(4)
    ->Arg(16)
    ->Iterations(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void a_day_of_16_cameras_with_5000_spans_each(benchmark::State& state) {
    constexpr VIDDATFMT kSmallest{0x1111, kCapturedYvu};
    // Takes turns between two kinds of events, so that each picture is a span of its own.
    const auto by_turns = [](int, int number, tagZNBFRAME& frame) {
        frame.type = number % 2 ? kRecMotion : kRecAlarm;
        return true;
    };
    PlaybackConsole console(
        {.cameras = 16, .seconds = 5000, .tick = kSecond, .format = kSmallest, .vary = by_turns},
        "1920x1080");
    console.GoToDay(noon());
    for (auto _ : state) {
        console->key("Enter");  // in the date field, so that the console asks for this day again
        console.WaitUntilIdle();
    }
    console->wait_text("IDC_TMLN", "Camera 16 on 5000");
}
BENCHMARK(a_day_of_16_cameras_with_5000_spans_each)
    ->Iterations(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zntest
