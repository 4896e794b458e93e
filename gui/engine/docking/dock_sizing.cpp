// Turns the dragging of a bar into new sizes.
#include <algorithm>

#include "gui/engine/docking/axis.h"
#include "platform/geometry.h"

namespace zn {

SlotPlace DockLayout::DraggableBarAt(POINT point) const {
    for (int item = 0; item < std::ssize(items_); ++item) {
        for (int slot = 0; slot < std::ssize(items_[item].slots); ++slot) {
            const SlotPlace place{item, slot};
            if (at(place).draggable && platform::contains(at(place).bar, point)) return place;
        }
    }
    return {};
}

void DockLayout::ApplySplitOffsets() {
    for (const int index : docks_with_room()) {
        DockItem& dock = items_[index];
        if (dock.given_up > 0) SetSize({index, 0}, axis_of(dock).length(dock.slots[0].rect));
        dock.given_up = 0;
    }
}

SlotPlace DockLayout::next_with_room(SlotPlace place) const {
    const std::vector<int> slots = slots_with_room(items_[place.item]);
    const auto next = std::ranges::upper_bound(slots, place.slot);
    return next == slots.end() ? SlotPlace{} : SlotPlace{place.item, *next};
}

// How long the slot can get. Only the next slot, or the workspace, shrinks for it, and neither
// shrinks below its least length.
int DockLayout::greatest_length(SlotPlace place) const {
    const DockItem& item = items_[place.item];
    const Axis axis = axis_of(item);
    const int now = axis.length(at(place).rect);
    if (item.side == kDockInner) {
        const SlotPlace next = next_with_room(place);
        return next ? now + axis.length(at(next).rect) - least(at(next), axis.height) : now;
    }
    // The dock can grow at the cost of the workspace, which fills rest_.
    int room = now + axis.length(rest_) - least_from(place.item + 1, axis.height);
    // least_from() counts not only the workspace but also the later docks on this axis. They lie
    // outside rest_, so what was subtracted for them is added again.
    for (const int index : docks_with_room()) {
        const DockItem& later = items_[index];
        if (index <= place.item || !at_a_side(later) || later.stacked != item.stacked) continue;
        const DockSlot& slot = later.slots[0];
        room += later.bar +
                (axis.of(slot.size).IsFixed() ? axis.length(slot.rect) : least(slot, axis.height));
    }
    return std::min(room, most(at(place), axis.height));
}

int DockLayout::LengthForBar(SlotPlace place, int at_position) const {
    const DockItem& item = items_[place.item];
    const Axis axis = axis_of(item);
    const RECT& rect = at(place).rect;
    const int wanted = at_far_side(item) ? axis.end(rect) - item.bar - at_position
                                         : at_position - axis.begin(rect);
    return std::max(std::min(wanted, greatest_length(place)), least(at(place), axis.height));
}

RECT DockLayout::BarForLength(SlotPlace place, int length) const {
    const DockItem& item = items_[place.item];
    const Axis axis = axis_of(item);
    const RECT& rect = at(place).rect;
    const int begin =
        at_far_side(item) ? axis.end(rect) - length - item.bar : axis.begin(rect) + length;
    return axis.strip(rect, begin, begin + item.bar);
}

void DockLayout::SetSize(SlotPlace place, int length) {
    if (items_[place.item].side == kDockInner) return resize_in_split(place, length);
    const Axis axis = axis_of(items_[place.item]);
    Rule& size = axis.of(at(place).size);
    if (!size.IsRatio()) {
        size.SetValue(length);
    } else if (axis.length(area_) > 0) {
        size.SetValue(DivideRoundOff(length * 1000, axis.length(area_)));
    }
}

// All ratios are worked out anew from the lengths, so that no other bar moves.
void DockLayout::resize_in_split(SlotPlace place, int length) {
    const SlotPlace next = next_with_room(place);
    if (!next) return;
    DockItem& split = items_[place.item];
    const Axis axis = axis_of(split);
    const int gain = length - axis.length(at(place).rect);
    const auto new_length = [&](int index) {
        return axis.length(split.slots[index].rect) + (index == place.slot  ? gain
                                                       : index == next.slot ? -gain
                                                                            : 0);
    };

    for (const int index : {place.slot, next.slot}) {
        Rule& size = axis.of(split.slots[index].size);
        if (!size.IsRatio()) size.SetValue(new_length(index));
    }
    const Shares shares = shares_of(split, axis.length(at(Holder(place.item)).rect));
    for (const int index : slots_with_room(split)) {
        Rule& size = axis.of(split.slots[index].size);
        if (size.IsRatio() && shares.pixels > 0)
            size.SetValue(
                static_cast<int>(1.0 * new_length(index) / shares.pixels * shares.ratios + 0.5));
    }
}

}  // namespace zn
