#include "gui/controls/fields/spin_ctrl.h"

#include <utility>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr uint32_t kUp = 1, kDown = 2;  // its regions
constexpr uint32_t kRepeatTimer = 1;
constexpr uint32_t kFirstRepeatMs = 400, kRepeatMs = 80;

struct Half {
    uint32_t region;
    LookIds body, icon;
};
constexpr Half kHalves[] = {
    {kUp,
     {IDDRI_SPIN_UP, IDDRI_SPIN_UP_HOVER, IDDRI_SPIN_UP_PRESSED, IDDRI_SPIN_UP_DISABLED},
     {IDDRI_SPIN_UP_ICON, IDDRI_SPIN_UP_ICON_HOVER, IDDRI_SPIN_UP_ICON_PRESSED,
      IDDRI_SPIN_UP_ICON_DISABLED}},
    {kDown,
     {IDDRI_SPIN_DN, IDDRI_SPIN_DN_HOVER, IDDRI_SPIN_DN_PRESSED, IDDRI_SPIN_DN_DISABLED},
     {IDDRI_SPIN_DN_ICON, IDDRI_SPIN_DN_ICON_HOVER, IDDRI_SPIN_DN_ICON_PRESSED,
      IDDRI_SPIN_DN_ICON_DISABLED}},
};

}  // namespace

HWND SpinCtrl::SetBuddyWnd(HWND buddy, int) {
    if (is_window(buddy)) {
        const RECT beside = screen_to_client(window_parent(m_hWnd), window_rect(buddy));
        MoveWindow({beside.right, beside.top, beside.right + kWidth, beside.bottom});
    }
    return std::exchange(buddy_, buddy);
}

std::u16string SpinCtrl::Describe() const {
    return format(u"%d %d", range_.least(), range_.most());
}

RECT SpinCtrl::half(uint32_t region) const {
    RECT rect = client();
    (region == kUp ? rect.bottom : rect.top) = height_of(client()) / 2;
    return rect;
}

void SpinCtrl::OnInit(InitEvent* event) {
    RegionCtrl::OnInit(event);
    for (const Half& part : kHalves) regions_.AddRgn(part.region, half(part.region));
}

void SpinCtrl::OnSize(SizeEvent* event) {
    RegionCtrl::OnSize(event);
    for (const Half& part : kHalves) regions_.SetRgn(part.region, half(part.region));
}

void SpinCtrl::step() {
    const int by = regions_.GetRgnId() == kUp ? 1 : -1;
    if (!is_window(buddy_)) return void(Notify(kSpinStepped, by));
    int value = range_.least();
    zn::GetWndText(buddy_, value);
    zn::SetWndText(buddy_, range_.clamped(int64_t{value} + by));
}

int SpinCtrl::OnMousePress(MouseEvent* event) {
    if (!regions_.OnRgnMousePress(event)) return 0;
    StartTimer(kRepeatTimer, kFirstRepeatMs);
    step();
    return 1;
}

int SpinCtrl::OnMouseRelease(MouseEvent* event) {
    StopTimer(kRepeatTimer);
    int clicked = 0;
    return regions_.OnRgnMouseRelease(event, &clicked);
}

int SpinCtrl::OnTimer(TimerEvent* event) {
    if (event->id != kRepeatTimer) return 0;
    if (!regions_.IsPressed(0, 0) || capture_window() != m_hWnd) {
        StopTimer(kRepeatTimer);
        return 1;
    }
    StartTimer(kRepeatTimer, kRepeatMs);
    if (regions_.IsPressedHover(0)) step();
    return 1;
}

// The arrows meet in the middle, however high the field is.
void SpinCtrl::OnDraw(DrawEvent* event) {
    const Drawing& drawing = or_empty(event->drawing);
    DrawBkgnd(event, IsWindowEnabled() ? IDDRI_BKGND : IDDRI_BKGND_DISABLED);
    for (const Half& part : kHalves) {
        const Look look = look_of(part.region);
        const RECT rect = half(part.region);
        const uint32_t icon = part.icon[look];
        drawing.Draw(part.body[look], *event->dc, rect);
        drawing.DrawAt(icon, *event->dc,
                       {(rect.right - drawing.GetWidth(icon)) / 2,
                        part.region == kUp ? rect.bottom - drawing.GetHeight(icon) : rect.top});
    }
}

}  // namespace zn
