// From a key to the painted list: a long list compared with a short one.

#include <benchmark/benchmark.h>

#include "platform/desktop/controls/list_view/list_view.h"
#include "platform/text/format.h"

namespace platform {
namespace {

void fill(CListCtrl& list, int rows) {
    for (int i = 0; i < rows; ++i) {
        list.InsertItem(i, format(u"2026/03/14 14:31:%d", i));
        list.SetItemText(i, 1, u"Motion detected");
    }
}

void step_up(benchmark::State& state) {
    const int rows = static_cast<int>(state.range(0));
    const RECT place{0, 0, 800, 600};
    CWnd frame;
    frame.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, place, nullptr, 0);
    CListCtrl list;
    list.Create(WS_VISIBLE | LVS_REPORT, place, &frame, 1);
    for (const int column : {0, 1}) list.InsertColumn(column, u"Title", LVCFMT_LEFT, 300);
    fill(list, rows);
    for (auto _ : state) {
        const int at = list.GetSelectionMark();
        list.SendMessage(WM_KEYDOWN, at <= 0 ? VK_END : VK_UP);
        frame.UpdateWindow();
    }
}
BENCHMARK(step_up)->Arg(1'000)->Arg(100'000)->MeasureProcessCPUTime();

}  // namespace
}  // namespace platform
