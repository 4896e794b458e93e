#include "platform/desktop/controls/scrolling/scroll_bar.h"

#include <algorithm>

#include "platform/drawing/drawing.h"

namespace platform {
namespace {

constexpr int kThumbThickness = 6;
constexpr int kArrowSize = 16;

}  // namespace

// In pixels along the bar.
struct ScrollBar::Track {
    int first, start, thumb_start, thumb_end, end, last;
    int travel() const { return end - start - (thumb_end - thumb_start); }
};

void ScrollBar::take(const SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) least = info.nMin, most = std::max(info.nMin, info.nMax);
    if (info.fMask & SIF_PAGE) page = std::max(0, info.nPage);
    if (info.fMask & SIF_POS) position = info.nPos;
    position = std::clamp(position, least, last_position());
}

int ScrollBar::last_position() const {
    return static_cast<int>(std::max<int64_t>(least, int64_t{most} - std::max(page - 1, 0)));
}

ScrollBar::Track ScrollBar::track(const RECT& whole, const ScrollBarLook& look) const {
    const int first = along({whole.left, whole.top}), last = along({whole.right, whole.bottom});
    const int arrow = std::min(look.arrow_length, (last - first) / 2);
    const int start = first + arrow, end = last - arrow, room = end - start;
    if (!is_needed() || room < look.least_thumb) return {first, start, end, end, end, last};
    const double share = page / (1.0 * most - least + 1);
    const int thumb = std::clamp(static_cast<int>(room * share), look.least_thumb, room);
    const double way =
        (1.0 * (thumb_is_held ? tracked : position) - least) / (1.0 * last_position() - least);
    const int thumb_start =
        start + static_cast<int>((room - thumb) * std::clamp(way, 0.0, 1.0) + 0.5);
    return {first, start, thumb_start, thumb_start + thumb, end, last};
}

RECT ScrollBar::part_rect(int part, const RECT& whole, const ScrollBarLook& look) const {
    const Track t = track(whole, look);
    const auto span = [&](int from, int to) {
        return upright ? RECT{whole.left, from, whole.right, to}
                       : RECT{from, whole.top, to, whole.bottom};
    };
    switch (part) {
        case SB_LINEUP:
            return span(t.first, t.start);
        case SB_PAGEUP:
            return span(t.start, t.thumb_start);
        case SB_THUMBTRACK:
            return span(t.thumb_start, t.thumb_end);
        case SB_PAGEDOWN:
            return span(t.thumb_end, t.end);
        default:
            return span(t.end, t.last);
    }
}

int ScrollBar::part_at(POINT point, const RECT& whole, const ScrollBarLook& look) const {
    for (const int part : kParts) {
        if (is_needed() && contains(part_rect(part, whole, look), point)) return part;
    }
    return kNoPart;
}

int ScrollBar::position_at(int pixel, const RECT& whole, const ScrollBarLook& look) const {
    const Track t = track(whole, look);
    if (t.travel() <= 0) return position;
    const double way = std::clamp(1.0 * (pixel - t.start) / t.travel(), 0.0, 1.0);
    return static_cast<int>(least +
                            static_cast<int64_t>(way * (1.0 * last_position() - least) + 0.5));
}

void draw_scroll_part(const NMSCROLLBARDRAW& part) {
    const bool upright = part.bar == SB_VERT,
               arrow = part.part == SB_LINEUP || part.part == SB_LINEDOWN;
    const COLORREF colour = part.state == CDIS_SELECTED   ? look::kAccent
                            : part.state == CDIS_DISABLED ? look::kLine
                            : part.state == CDIS_HOT      ? (arrow ? look::kText : look::kMuted)
                                                          : (arrow ? look::kMuted : look::kFaint);
    if (part.bar == SB_BOTH) return;
    if (arrow) {
        constexpr const char16_t* kArrows[2][2] = {{u"chevron_left", u"chevron_right"},
                                                   {u"expand_less", u"expand_more"}};
        draw_symbol(part.hdc, part.rect, kArrows[upright][part.part], kArrowSize, colour);
    } else if (part.part == SB_THUMBTRACK) {
        const int spare =
            ((upright ? width_of(part.rect) : height_of(part.rect)) - kThumbThickness) / 2;
        fill_round_rect(part.hdc, inflated(part.rect, upright ? -spare : 0, upright ? 0 : -spare),
                        kThumbThickness / 2, colour);
    }
}

}  // namespace platform
