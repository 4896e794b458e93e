/*
 * Helpers that let a control paint itself by its surroundings: the disabled state of its parents,
 * whether the keys are in use, and whether it has a drawing at all.
 */
#include "gui/controls/shared/painting.h"

#include "platform/desktop/input/last_press.h"

namespace zn {

const Drawing& or_empty(const Drawing* drawing) {
    // Shared by the callers and kept until the program ends, so the returned reference stays
    // valid.
    static const Drawing empty(0, kDrawOwn);
    return drawing ? *drawing : empty;
}

bool looks_enabled(HWND control) {
    const HWND around = window_parent(control);
    // Climbs from parent to parent while these are of kWndCtrl, so one disabled ancestor in that
    // chain is enough to make the control look disabled.
    return !IsStyle(control, WS_DISABLED) &&
           (!IsWndType(around, kWndCtrl) || looks_enabled(around));
}

bool shows_focus(HWND control) { return keys_lead() && IsFocus(control); }

void paint_veil(HDC dc, const RECT& rect) {
    constexpr int kOpacity = 150;
    fill_rect(dc, rect, look::kPanel, kOpacity);
}

COLORREF ink_of(HWND control, COLORREF enabled) {
    return looks_enabled(control) ? enabled : look::kFaint;
}

// The rectangle is taken by value because DrawString gets its address and must not change the
// caller's.
void paint_text(HDC dc, HFONT font, COLORREF colour, const std::u16string& text, RECT rect,
                uint32_t format, COLORREF shadow) {
    if (text.empty() || is_empty(rect)) return;
    const SavedDc saved(dc);
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, colour);
    DrawString(dc, text.c_str(), static_cast<int>(text.size()), &rect, format | DT_NOPREFIX,
               shadow);
}

void paint_icon(HDC dc, const Drawing& drawing, uint32_t item, POINT at, Look look) {
    // Only the hover look shifts the icon, by one pixel up and to the left.
    drawing.DrawAt(item, dc, look == Look::kHover ? at - POINT{1, 1} : at);
}

}  // namespace zn
