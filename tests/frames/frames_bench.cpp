// What a user waits for: a new frame window until it is painted, and each step while he sizes it.
#include <benchmark/benchmark.h>

#include "gui/engine/frames/frame.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/res_mgr.h"

namespace zn {
namespace {

constexpr char16_t kProfile[] = u"res\\znres_sample.xml";

struct PlainFrame : Frame {
    PlainFrame() : Frame(kProfile, u"IDF_SAMPLE") {
        Create();
        ShowWnd(kShowNormal);
    }
    Panel* OnNewPanel(const char16_t*) override { return new EmptyPanel; }
};

void read_the_skin(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(ResMgr().Load(kProfile));
}
BENCHMARK(read_the_skin)->Unit(benchmark::kMillisecond);

void build_and_paint(benchmark::State& state) {
    for (auto _ : state) (new PlainFrame)->DestroyWindow();
}
BENCHMARK(build_and_paint)->Unit(benchmark::kMillisecond);

void size_by_steps(benchmark::State& state, CWnd& window) {
    int step = 0;
    for (auto _ : state) {
        step = (step + 3) % 120;
        window.MoveWindow({0, 0, 1800 + step, 960 + step});
        window.UpdateWindow();
    }
    window.DestroyWindow();
}

void size_a_frame(benchmark::State& state) { size_by_steps(state, *new PlainFrame); }
BENCHMARK(size_a_frame)->Unit(benchmark::kMillisecond);

// For comparison: a window that only fills itself.
void size_a_bare_window(benchmark::State& state) {
    CDialog window;
    window.CreateIndirect({WS_POPUP | WS_VISIBLE}, nullptr);
    size_by_steps(state, window);
}
BENCHMARK(size_a_bare_window)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zn
