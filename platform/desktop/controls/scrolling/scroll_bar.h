// One scroll bar without its window: its numbers, and where its parts lie.
#pragma once

#include "platform/desktop/controls/scrolling/scroll_bars.h"
#include "platform/geometry.h"

namespace platform {

struct ScrollBar {
    static constexpr int kNoPart = -1;
    static constexpr int kParts[] = {SB_LINEUP, SB_LINEDOWN, SB_PAGEUP, SB_PAGEDOWN, SB_THUMBTRACK};

    void take(const SCROLLINFO& info);
    int last_position() const;
    bool is_needed() const { return last_position() > least; }

    RECT part_rect(int part, const RECT& whole, const ScrollBarLook& look) const;
    int part_at(POINT point, const RECT& whole, const ScrollBarLook& look) const;
    // The scroll position that puts the thumb's start at `pixel`.
    int position_at(int pixel, const RECT& whole, const ScrollBarLook& look) const;
    int along(POINT point) const { return upright ? point.y : point.x; }

    bool operator==(const ScrollBar&) const = default;

    bool upright;
    bool shown = false;
    bool thumb_is_held = false;  // then the thumb shows `tracked`
    int least = 0, most = 0, page = 0, position = 0, tracked = 0;

 private:
    struct Track;
    Track track(const RECT& whole, const ScrollBarLook& look) const;
};

// Draws a part in the suite's own look, over a background that is painted already.
void draw_scroll_part(const NMSCROLLBARDRAW& part);

}  // namespace platform
