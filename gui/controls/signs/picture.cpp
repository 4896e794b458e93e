/*
 * Shows one of three things, chosen in a fixed order: a colour if one was set, else the current
 * frame of a list that has any, else the skin's item for the state. Describe() and OnDraw() both
 * follow this order and must be changed together. StartAnimation() starts a timer, and each tick
 * in OnTimer() moves on by one frame.
 */
#include "gui/controls/signs/picture.h"

#include <utility>

#include "gui/controls/shared/painting.h"
#include "gui/engine/drawings/img_list.h"
#include "gui/res/vocabulary.h"
#include "platform/text/format.h"

namespace zn {

using namespace picture_style;

void Picture::SetState(int state) {
    // The exchange answers the former state, so setting the same state again paints nothing.
    if (std::exchange(state_, state) != state) Redraw();
}

void Picture::SetColor(COLORREF colour) {
    colour_ = colour;
    Redraw();
}

// Keeps only the pointer, so the list must live until another list or null replaces it. A running
// animation stops here, and the new frames stand still until StartAnimation() is called.
void Picture::SetImgList(const ImgList* frames) {
    StopTimer(kAnimationTimer);
    frames_ = frames;
    frame_ = 0;
    Redraw(0, 0);
}

bool Picture::has_frames() const { return frames_ && frames_->GetCount() > 0; }

int Picture::StartAnimation(uint32_t interval_ms) {
    if (!has_frames()) return 0;
    frame_ = 0;
    Redraw(0, 0);
    // Also 0 when the timer could not be started. The first frame is shown even then.
    return StartTimer(kAnimationTimer, interval_ms) != 0;
}

int Picture::OnTimer(TimerEvent* event) {
    if (event->id != kAnimationTimer) return 0;
    // After the last frame comes the first: of four frames, 3 is followed by 0. The check keeps a
    // list that has become empty from causing a division by zero.
    frame_ = has_frames() ? (frame_ + 1) % frames_->GetCount() : 0;
    Redraw(0, 0);
    return 1;
}

int Picture::OnMouseDblClk(MouseEvent*) {
    Notify(kPictureDblClicked);
    return 0;
}

std::u16string Picture::Describe() const {
    // Tests whether a colour was set, not its value, so black, which is 0, counts as well.
    if (colour_) {
        return format(u"colour #%02X%02X%02X", GetRValue(*colour_), GetGValue(*colour_),
                      GetBValue(*colour_));
    }
    return has_frames() ? format(u"frame %d", frame_) : format(u"state %d", state_);
}

// An item without a size of its own, such as a colour, fills the control.
RECT Picture::place_of(SIZE image) const {
    const RECT all = client();
    if (IsStyle(kStretch) || image.cx <= 0 || image.cy <= 0) return all;
    // Negative when the image is larger than the control. In a width of 100, a centred image of 40
    // begins at 30 and one of 140 at -20, cut equally on both sides.
    const int spare_x = all.right - image.cx, spare_y = all.bottom - image.cy;
    const int left = IsStyle(kCenter) ? spare_x / 2 : IsStyle(kRight) ? spare_x : 0;
    const int top = IsStyle(kVCenter) ? spare_y / 2 : IsStyle(kBottom) ? spare_y : 0;
    return CRect({left, top}, image);
}

void Picture::paint_image(HDC dc, const Drawing& drawing) const {
    const uint32_t of_state = GetDrId(format(u"IDDRI_PIC_STS_%d", state_).c_str());
    // State 0 and others without an item of their own fall back to the common image.
    const uint32_t item = of_state ? of_state : IDDRI_PIC;
    const SIZE size{drawing.GetWidth(item), drawing.GetHeight(item)};
    // A tile without a size would keep the loops below from ever ending.
    if (!IsStyle(kTile) || size.cx <= 0 || size.cy <= 0)
        return drawing.Draw(item, dc, place_of(size));
    const RECT all = client();
    for (int y = 0; y < all.bottom; y += size.cy) {
        for (int x = 0; x < all.right; x += size.cx) drawing.DrawAt(item, dc, {x, y});
    }
}

void Picture::OnDraw(DrawEvent* event) {
    if (IsNativeDraw()) return;
    DrawBkgnd(event);
    if (colour_) {
        fill_rect(*event->dc, *event->rect, *colour_);
    } else if (has_frames()) {
        const RECT place = place_of(frames_->GetSize(frame_));
        frames_->DrawImg(*event->dc, frame_, &place);
    } else {
        paint_image(*event->dc, or_empty(event->drawing));
    }
}

}  // namespace zn
