#include "platform/desktop/dialogs/busy_indicator.h"

#include "platform/drawing/drawing.h"
#include "platform/text/format.h"

namespace platform {
namespace {

constexpr int kBlocks = 20, kGap = 1, kRadius = 2;
constexpr uint32_t kTimer = 1, kPeriod = 100;

}  // namespace

bool BusyIndicator::Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id) {
    return NativeControl::Create(style, rect, parent, id) && SetTimer(kTimer, kPeriod) != 0;
}

Param BusyIndicator::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message != WM_TIMER) return NativeControl::DefWindowProc(message, wParam, lParam);
    if (lit_ + step_ < 0 || lit_ + step_ >= kBlocks) step_ = -step_;
    lit_ += step_;
    Invalidate(false);
    return 0;
}

std::u16string BusyIndicator::Describe() const { return format(u"%d", lit_); }

void BusyIndicator::paint_event(HDC dc) {
    const RECT all = client();
    fill_rect(dc, all, look::kPanel);
    for (int i = 0; i < kBlocks; ++i) {
        const RECT block{i * all.right / kBlocks + kGap, 0, (i + 1) * all.right / kBlocks,
                         all.bottom};
        fill_round_rect(dc, block, kRadius, i == lit_ ? look::kAccent : look::kHover);
    }
    SetTextColor(dc, look::kText);
    DrawText(dc, GetWindowText(), all, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
}

}  // namespace platform
