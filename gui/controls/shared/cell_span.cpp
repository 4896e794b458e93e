/*
 * Keeps a span as two cells in whatever order the user reached them, and sorts or clamps them only
 * in the results it hands out and around a key's step.
 */
#include "gui/controls/shared/cell_span.h"

#include <algorithm>

#include "platform/windows/keys.h"

namespace zn {

platform::RECT CellSpan::cells() const {
    // The one added makes right and bottom exclusive: from start (3, 1) back to end (1, 1) the
    // result is {1, 1, 4, 2}, three cells in one row.
    return {std::min(start.x, end.x), std::min(start.y, end.y), std::max(start.x, end.x) + 1,
            std::max(start.y, end.y) + 1};
}

CellSpan CellSpan::within(platform::POINT size) const {
    const auto nearest = [&](platform::POINT cell) {
        // Without the inner max, an empty grid would give std::clamp an upper bound below its
        // lower one, which is undefined. It yields cell 0 instead.
        return platform::POINT{std::clamp(cell.x, 0, std::max(size.x - 1, 0)),
                               std::clamp(cell.y, 0, std::max(size.y - 1, 0))};
    };
    return {nearest(start), nearest(end)};
}

// Clamps before the step, too: if ten columns became five, an end at 9 first becomes 4, so that
// Left reaches 3.
bool CellSpan::follow(uint32_t key, bool extends, platform::POINT size) {
    using namespace platform;
    *this = within(size);
    // clang-format off
    switch (key) {
        case VK_LEFT: --end.x; break;
        case VK_RIGHT: ++end.x; break;
        case VK_UP: --end.y; break;
        case VK_DOWN: ++end.y; break;
        case VK_HOME: end.x = 0; break;
        case VK_END: end.x = size.x; break;
        case VK_PRIOR: end.y = 0; break;
        case VK_NEXT: end.y = size.y; break;
        default: return false;
    }
    // clang-format on
    if (!extends) start = end;
    *this = within(size);
    return true;
}

}  // namespace zn
