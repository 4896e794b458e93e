// What the tree adds to drawing, in a frame as full as a console's: 20 panels of 25 controls.
#include <benchmark/benchmark.h>

#include <deque>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/drawing/picture.h"

namespace platform {
namespace {

constexpr RECT kFrame{0, 0, 1920, 1080}, kPanel{0, 0, 384, 270}, kControl{0, 0, 72, 48};

// The place of the nth in rows of five.
RECT nth(const RECT& size, int n) { return moved(size, {n % 5 * size.right, n / 5 * size.bottom}); }

struct Plain : CWnd {
    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message == WM_PAINT) fill_rect(CPaintDC(this), kFrame, look::kPanel);
        if (message == WM_LBUTTONDOWN || message == WM_LBUTTONUP) Invalidate();
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

struct Console {
    Console() {
        frame.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, kFrame, nullptr, 0);
        for (int p = 0; p < 20; ++p) {
            Plain& panel = inner.emplace_back();
            panel.Create(nullptr, nullptr, WS_VISIBLE, nth(kPanel, p), &frame, 0);
            for (int c = 0; c < 25; ++c) {
                inner.emplace_back().Create(nullptr, nullptr, WS_VISIBLE, nth(kControl, c), &panel,
                                            0);
            }
        }
        run_pending_messages();
    }
    Plain frame;
    std::deque<Plain> inner;
};

void click_painted_and_idle(benchmark::State& state) {
    Console console;
    set_cursor_position({10, 10});
    for (auto _ : state) {
        for (const bool down : {true, false}) make_button_input(MK_LBUTTON, down);
        run_pending_messages();
        update_idle_windows();
    }
}
BENCHMARK(click_painted_and_idle);

void paint_all(benchmark::State& state) {
    Console console;
    for (auto _ : state) console.frame.RedrawWindow();
}
BENCHMARK(paint_all);

// For comparison with paint_all: the same fills without windows.
void fill_all(benchmark::State& state) {
    const HDC dc =
        make_dc({std::make_shared<Picture>(kFrame.right, kFrame.bottom), {}, kFrame, {}});
    for (auto _ : state) {
        fill_rect(dc, kFrame, look::kPanel);
        for (int p = 0; p < 20; ++p) {
            const RECT panel = nth(kPanel, p);
            fill_rect(dc, panel, look::kPanel);
            for (int c = 0; c < 25; ++c)
                fill_rect(dc, moved(nth(kControl, c), {panel.left, panel.top}), look::kPanel);
        }
    }
    DeleteDC(dc);
}
BENCHMARK(fill_all);

}  // namespace
}  // namespace platform
