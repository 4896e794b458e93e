// A frame that a panel paints around some of its controls, with or without a caption.
#pragma once

#include "gui/engine/desktop.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/layout/rule.h"

namespace zn {

enum class GroupBoxAlign { kLeft, kCenter, kRight };

struct GroupBox {
    // `panel_font` is used when the box has no font of its own.
    void draw(CDC& dc, const RECT& panel, HFONT panel_font, COLORREF text_colour) const;

    std::u16string caption;
    const char16_t* caption_id = nullptr;  // the id of a text of the skin, in place of `caption`
    RcRule rule;
    GroupBoxAlign align = GroupBoxAlign::kLeft;
    DrawingUse drawing;
    CFont font;
};

}  // namespace zn
