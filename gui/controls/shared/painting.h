// What nearly every control does when it paints.
#pragma once

#include <string>

#include "gui/engine/engine.h"

namespace zn {

// One line, in the middle of its rectangle's height, cut with an ellipsis.
constexpr uint32_t kOneLine = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS;

// The event's drawing, or an empty one: a control without a skin still shows its texts.
const Drawing& or_empty(const Drawing* drawing);

// Also false for a control inside a disabled one, such as a cell of a grid.
bool looks_enabled(HWND control);
// Whether the control has the focus and must show it. That is only so while the user works with the
// keys: after a click he knows where the focus is.
bool shows_focus(HWND control);
// Dims a place that is disabled, when the skin has no look for that.
void paint_veil(HDC dc, const RECT& rect);
// The given colour, or the one for everything disabled when the control looks disabled.
COLORREF ink_of(HWND control, COLORREF enabled);

// Takes the flags of DrawString. An ampersand is just a character.
void paint_text(HDC dc, HFONT font, COLORREF colour, const std::u16string& text, RECT rect,
                uint32_t format = kOneLine, COLORREF shadow = 0);

// Where something of that height lies when it begins at `left` and is centred between top and
// bottom.
constexpr POINT centred_at(int left, const RECT& rect, int height) {
    return {left, rect.top + (height_of(rect) - height) / 2};
}

// The looks of something that can be pressed, such as a button.
enum class Look { kNormal, kHover, kPressed, kDisabled };
// Each part of a button, such as its icon, has one item for each look. These are the items' ids.
struct LookIds {
    uint32_t normal, hover, pressed, disabled;

    constexpr uint32_t operator[](Look look) const {
        const uint32_t ids[] = {normal, hover, pressed, disabled};
        return ids[static_cast<int>(look)];
    }
};

// Icons of buttons and tabs rise a little under the mouse.
void paint_icon(HDC dc, const Drawing& drawing, uint32_t item, POINT at, Look look);

}  // namespace zn
