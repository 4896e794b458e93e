// A frame that a panel paints around some of its controls; without a caption, a card.
#pragma once

#include "gui/engine/desktop.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/layout/rule.h"

namespace zn {

enum class GroupBoxAlign { kLeft, kCenter, kRight };

struct GroupBox {
    // The font and colour are for what it has none of its own.
    void draw(CDC& dc, const RECT& panel, HFONT panel_font, COLORREF text_colour) const;

    std::u16string caption;
    const char16_t* caption_id = nullptr;  // a text of the skin, in its place
    RcRule rule;
    GroupBoxAlign align = GroupBoxAlign::kLeft;
    DrawingUse drawing;
    CFont font;
};

}  // namespace zn
