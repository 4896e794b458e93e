// Measures how long it takes to paint a whole window, and to draw a line of text. For comparison,
// memcpy copies as many bytes as the window has.

#include <benchmark/benchmark.h>

#include <cstring>

#include "platform/testing/sheet.h"
#include "platform/text/format.h"

namespace platform {
namespace {

constexpr CRect kScreen{0, 0, 1920, 1080};

// Both sheets are made and filled before the loop, so only `draw` is timed. ClobberMemory makes
// the compiler treat the written pixels as read, so it cannot drop the work.
template <class Draw>
void on_screen(benchmark::State& state, Draw draw) {
    zntest::Sheet target(kScreen.right, kScreen.bottom), source(kScreen.right, kScreen.bottom);
    fill_gradient(source, kScreen, {}, 0, {0, 480}, zntest::kWhite);
    for (auto _ : state) {
        draw(target, source);
        benchmark::ClobberMemory();
    }
}

using zntest::Sheet;
// One copy from row 0 takes in the whole picture, which needs rows that follow each other without
// gaps: 1920 * 1080 pixels of 4 bytes, or 8,294,400 bytes.
BENCHMARK_CAPTURE(on_screen, memcpy, [](Sheet& to, Sheet& from) {
    memcpy(to.picture->row(0), from.picture->row(0),
           sizeof(Pixel) * kScreen.right * kScreen.bottom);
});
BENCHMARK_CAPTURE(on_screen, blit, [](Sheet& to, Sheet& from) {
    to.BitBlt(0, 0, kScreen.right, kScreen.bottom, &from, 0, 0);
});
BENCHMARK_CAPTURE(on_screen, fill, [](Sheet& to, Sheet&) { fill_rect(to, kScreen, look::kPanel); });
BENCHMARK_CAPTURE(on_screen, tiles, [](Sheet& to, Sheet& from) {
    tile_picture(to, kScreen, *from.picture, {0, 0, 2, 2});
});
BENCHMARK_CAPTURE(on_screen, stretch, [](Sheet& to, Sheet& from) {
    draw_picture(to, kScreen, *from.picture, {0, 0, 704, 480});
});
BENCHMARK_CAPTURE(on_screen, card,
                  [](Sheet& to, Sheet&) { fill_round_rect(to, kScreen, 8, look::kPanel); });

// With a step of 0 the line ends in 14:31:0 in every pass; with 1 it ends in 1, 2, 3, so no pass
// repeats an earlier line of its run.
void text(benchmark::State& state, int step) {
    Sheet sheet(400, 20);
    int number = 0;
    for (auto _ : state)
        TextOut(sheet, 0, 0, format(u"[C01] Main street 14:31:%d", number += step));
}
// Counts the processor time of all threads, not just of the one that calls TextOut.
BENCHMARK_CAPTURE(text, known, 0)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(text, new, 1)->MeasureProcessCPUTime();

}  // namespace
}  // namespace platform
