/*
 * Places the windows of a frame in two steps, ordinary items first and then the docks inside the
 * offset, and returns both as one list.
 */
#include "gui/engine/docking/dock_rule.h"

namespace zn {

std::vector<RszState> RszDockRule::Arrange(SIZE client) {
    std::vector<RszState> places = arrange_items({0, 0, client.cx, client.cy});
    docks_.Arrange(less_offset(client));
    for (const DockItem& item : docks_.items()) {
        // A slot that holds a split has no panel id, and a hidden one gets no place, so neither
        // yields a window.
        for (const DockSlot& slot : item.slots) {
            if (slot.panel && !slot.hidden) places.push_back({slot.panel, slot.rect});
        }
    }
    return places;
}

void RszDockRule::RecalcLayout(int verify) {
    if (verify) docks_.Normalise();
    OnSize();
}

void RszDockRule::RemAllRule() {
    RszRule::RemAllRule();
    docks_ = {};
}

std::vector<uint32_t> RszDockRule::flicker_free_windows() const {
    std::vector<uint32_t> ids = RszRule::flicker_free_windows();
    for (const uint32_t panel : docks_.Panels()) ids.push_back(panel);
    return ids;
}

}  // namespace zn
