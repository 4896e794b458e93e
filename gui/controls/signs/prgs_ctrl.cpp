/*
 * Fills a part of the bar in proportion to the position, and can write the percentage over it.
 * Range does the limiting and the arithmetic for both.
 */
#include "gui/controls/signs/prgs_ctrl.h"

#include "gui/controls/shared/painting.h"
#include "platform/text/format.h"

namespace zn {

void PrgsCtrl::SetRange(int lower, int upper) {
    // Also pulls the position into the new range: at position 80, a range of 0 to 50 leaves 50,
    // which shows as 100%.
    range_.set_ends(lower, upper);
    Redraw(0, 0);
}

// Paints at once, because the job may be one that keeps the thread from painting.
void PrgsCtrl::SetPos(int position) {
    range_.move_to(position);
    Redraw();
}

std::u16string PrgsCtrl::percentage() const {
    // Rounds down, so 100% appears only at the very end: position 2 of 0 to 3 gives 66%. A range
    // with a single value gives 0%.
    return format(u"%d%%", range_.place_of(range_.position(), 100));
}

std::u16string PrgsCtrl::Describe() const { return percentage(); }

void PrgsCtrl::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    RECT done = *event->rect;
    done.right = done.left + range_.place_of(range_.position(), width_of(done));
    if (!is_empty(done)) or_empty(event->drawing).Draw(IDDRI_PGS_THUMB, *event->dc, done);
    if (!looks_enabled(m_hWnd)) paint_veil(*event->dc, done);
    if (IsStyle(progress_style::kText)) {
        // Centred on the whole bar, not on its filled part, so the text stays in place as the bar
        // grows.
        paint_text(*event->dc, GetFontFromId(), GetColorFromId(IDDRI_PGS_TCOLOR), percentage(),
                   *event->rect, kOneLine | DT_CENTER);
    }
}

}  // namespace zn
