// A busy day on the timeline: 16 cameras with 5,000 spans each, all in view at 1920 pixels.
#include <benchmark/benchmark.h>

#include "gui/controls/hours/tmln_ctrl.h"
#include "platform/desktop/classes/window_dc.h"
#include "tests/controls/gallery.h"

namespace zn {
namespace {

constexpr int kRows = 16, kSpans = 5000;

TmlnCtrl& timeline_with(int spans) {
    if (!GetFrame()) open_gallery();
    TmlnCtrl& timeline = *gallery().GetCtrl<TmlnCtrl>(u"IDC_TIMELINE");
    for (CWnd* control : gallery().GetWndItems())
        control->ShowWindow(control == &timeline ? SW_SHOW : SW_HIDE);
    timeline.MoveWindow({0, 0, 1920, 400});
    timeline.SetCamCount(kRows);
    timeline.RemAllRecs();
    const utime step = (timeline.GetDayEnd() - timeline.GetDate()) / kSpans;
    for (int i = 0; i < kRows * spans; ++i) {
        const utime start = timeline.GetDate() + i % spans * step;
        timeline.AddRec(i / spans, start, start + step / 2, i * 7 % kTmlnTypeCount);
    }
    return timeline;
}

// For comparison, the empty day shows what the ruler, the names and the ground cost alone.
void paint(benchmark::State& state) {
    TmlnCtrl& timeline = timeline_with(state.range());
    for (auto _ : state) timeline.Redraw();
    RECT seen;
    CClientDC(&timeline).GetClipBox(&seen);
    state.counters["pixels"] = width_of(seen) * height_of(seen);
}
BENCHMARK(paint)->Arg(0)->Arg(kSpans)->Unit(benchmark::kMillisecond);

void fill(benchmark::State& state) {
    for (auto _ : state) timeline_with(kSpans);
}
BENCHMARK(fill)->Unit(benchmark::kMillisecond);

void move_bar_to_next_column(benchmark::State& state) {
    TmlnCtrl& timeline = timeline_with(kSpans);
    int minute = 0;
    for (auto _ : state) {
        timeline.SetThumbBar(timeline.GetDate() + ++minute % 1440 * 60'000);
        timeline.UpdateWindow();
    }
}
BENCHMARK(move_bar_to_next_column)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zn
