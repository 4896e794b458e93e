#include "platform/desktop/dialogs/push_button.h"

#include "platform/drawing/drawing.h"

namespace platform {
namespace {

constexpr int kRadius = 6;

}  // namespace

void PushButton::paint_event(HDC dc) {
    const bool main = GetDlgCtrlID() == IDOK, enabled = IsWindowEnabled();
    const COLORREF resting = main && enabled ? look::kAccent : look::kRaised,
                   down = main ? look::kAccentDown : look::kAccentDim;
    fill_rect(dc, client(), look::kPanel);
    fill_round_rect(dc, client(), kRadius, is_pressed() ? down : resting);
    if (has_focus()) fill_round_rect(dc, client(), kRadius, look::kText, 1);
    SetTextColor(dc, !enabled ? look::kFaint : main ? look::kWindow : look::kText);
    DrawText(dc, GetWindowText(), client(), DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

void PushButton::press_event(POINT, uint32_t, bool) {
    Invalidate(false);
    take_focus();
}

void PushButton::release_event(POINT at) {
    Invalidate(false);
    if (contains(client(), at)) tell_parent(BN_CLICKED);
}

void PushButton::key_event(uint32_t key) {
    if (key == VK_RETURN || key == VK_SPACE) tell_parent(BN_CLICKED);
}

}  // namespace platform
