#include "gui/controls/fields/slider_ctrl.h"

#include "gui/controls/shared/painting.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kPagesInRange = 10;
constexpr int kTickLength = 3, kLeastTickGap = 3;

struct Items {
    uint32_t begin, before, after, end, tick, thumb;
};
constexpr Items kEnabled{IDDRI_SLD_THUMBRANGE_BEGIN, IDDRI_SLD_THUMBRANGE1, IDDRI_SLD_THUMBRANGE2,
                         IDDRI_SLD_THUMBRANGE_END,   IDDRI_SLD_TICKMARK,    IDDRI_SLD_THUMB};
constexpr Items kDisabled{IDDRI_SLD_THUMBRANGE_BEGIN_DISABLED, IDDRI_SLD_THUMBRANGE1_DISABLED,
                          IDDRI_SLD_THUMBRANGE2_DISABLED,      IDDRI_SLD_THUMBRANGE_END_DISABLED,
                          IDDRI_SLD_TICKMARK_DISABLED,         IDDRI_SLD_THUMB_DISABLED};

}  // namespace

void SliderCtrl::GetRange(int& least, int& most) const {
    least = range_.least();
    most = range_.most();
}

void SliderCtrl::SetRange(int least, int most) {
    range_.set_ends(least, most);
    Redraw();
}

void SliderCtrl::SetPos(int position) {
    if (range_.clamped(position) == GetPos()) return;
    range_.move_to(position);
    Redraw();
}

void SliderCtrl::SetTickFreq(int distance) {
    tick_distance_ = std::max(1, distance);
    Redraw(0, 0);
}

std::u16string SliderCtrl::Describe() const { return format(u"%d", GetPos()); }

int SliderCtrl::width_of_item(uint32_t item) const {
    return or_empty(GetDrawing(kDrawOwn)).GetWidth(item);
}

int SliderCtrl::origin() const {
    return width_of_item(kEnabled.begin) + width_of_item(kEnabled.thumb) / 2;
}

int SliderCtrl::travel() const {
    return client().right - width_of_item(kEnabled.begin) - width_of_item(kEnabled.thumb) -
           width_of_item(kEnabled.end);
}

int SliderCtrl::middle_of(int position) const {
    return origin() + range_.place_of(position, travel());
}

int SliderCtrl::position_at(int x) const { return range_.position_at(x - origin(), travel()); }

void SliderCtrl::move_and_tell(int position, int32_t code) {
    SetPos(position);
    Notify(code, position);
}

int SliderCtrl::OnMousePress(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) return 0;
    SetFocus();
    StartCapture();
    dragged_to_ = position_at(event->point.x);
    move_and_tell(*dragged_to_, kSliderMoving);
    return 1;
}

int SliderCtrl::OnMouseMove(MouseEvent* event) {
    if (!dragged_to_) return 0;
    if (const int position = position_at(event->point.x); position != *dragged_to_) {
        dragged_to_ = position;
        move_and_tell(position, kSliderMoving);
    }
    return 1;
}

int SliderCtrl::OnMouseRelease(MouseEvent* event) {
    if (!dragged_to_ || !(event->keys & MK_LBUTTON)) return 0;
    OnCancelMode(nullptr);
    move_and_tell(position_at(event->point.x), kSliderReleased);
    return 1;
}

void SliderCtrl::OnCancelMode(CancelModeEvent*) {
    if (dragged_to_) StopCapture();
    dragged_to_.reset();
}

std::optional<int64_t> SliderCtrl::position_after(uint32_t key) const {
    const int64_t now = GetPos(), page = std::max<int64_t>(1, range_.span() / kPagesInRange);
    // clang-format off
    switch (key) {
        case VK_LEFT: case VK_DOWN: return now - 1;
        case VK_RIGHT: case VK_UP: return now + 1;
        case VK_NEXT: return now - page;
        case VK_PRIOR: return now + page;
        case VK_HOME: return range_.least();
        case VK_END: return range_.most();
        default: return {};
    }
    // clang-format on
}

int SliderCtrl::OnKeyPress(KeyEvent* event) {
    const std::optional<int64_t> wanted = position_after(event->key);
    if (!wanted) return DrawnCtrl::OnKeyPress(event);
    const int position = range_.clamped(*wanted);
    move_and_tell(position, kSliderMoving);
    move_and_tell(position, kSliderReleased);
    return 1;
}

// Paints ticks along the lower edge, or none at all when they would be too close together.
void SliderCtrl::paint_ticks(HDC dc, const Drawing& drawing, uint32_t item) const {
    if (range_.span() / tick_distance_ * kLeastTickGap > travel()) return;
    const int bottom = client().bottom;
    for (int64_t position = range_.least(); position <= range_.most(); position += tick_distance_) {
        const int x = middle_of(static_cast<int>(position));
        drawing.Draw(item, dc, {x, bottom - kTickLength, x + 1, bottom});
    }
}

void SliderCtrl::OnDraw(DrawEvent* event) {
    const Drawing& drawing = or_empty(event->drawing);
    const Items& items = looks_enabled(m_hWnd) ? kEnabled : kDisabled;
    const RECT& all = *event->rect;
    const auto piece = [&](uint32_t item, int left, int right) {
        const int height = drawing.GetHeight(item) ? drawing.GetHeight(item) : height_of(all);
        if (right > left)
            drawing.Draw(item, *event->dc,
                         CRect(centred_at(left, all, height), {right - left, height}));
    };
    const int begin = drawing.GetWidth(items.begin), end = all.right - drawing.GetWidth(items.end);
    const int middle = middle_of(GetPos()), thumb = middle - width_of_item(items.thumb) / 2;

    DrawBkgnd(event);
    piece(items.begin, 0, begin);
    piece(items.before, begin, middle);
    piece(items.after, middle, end);
    piece(items.end, end, all.right);
    if (IsStyle(slider_style::kTickMark)) paint_ticks(*event->dc, drawing, items.tick);
    piece(items.thumb, thumb, thumb + width_of_item(items.thumb));
    if (shows_focus(m_hWnd)) event->dc->DrawFocusRect(CRect(all));
}

}  // namespace zn
