// What the docks hold, and the limits that follow from it.
#include "gui/engine/docking/dock_layout.h"

#include <algorithm>

#include "gui/engine/docking/axis.h"

namespace zn {
namespace {

constexpr int kNoLimit = 9999999;
constexpr int kWhole = 1000;

bool keeps_a_place_free(const DockSlot& slot) { return !slot.panel && slot.split < 0; }

template <class Test>
SlotPlace find_slot(const std::vector<DockItem>& items, Test test) {
    for (int item = 0; item < std::ssize(items); ++item) {
        for (int slot = 0; slot < std::ssize(items[item].slots); ++slot) {
            if (test(items[item], items[item].slots[slot])) return {item, slot};
        }
    }
    return {};
}

}  // namespace

int DockLayout::AddDock(uint32_t side, int bar, DockSlot slot) {
    if (side == kDockInner) return -1;
    items_.push_back({side, side == kDockTop || side == kDockBottom, bar, {slot}});
    return std::ssize(items_) - 1;
}

int DockLayout::AddSplit(SlotPlace within, bool stacked, int bar) {
    if (!within || within.item >= std::ssize(items_) || within.slot < 0 ||
        within.slot >= std::ssize(items_[within.item].slots) || at(within).split >= 0)
        return -1;
    at(within).split = std::ssize(items_);
    items_.push_back({kDockInner, stacked, bar, {}});
    return at(within).split;
}

int DockLayout::AddSlot(int split, DockSlot slot) {
    if (split < 0 || split >= std::ssize(items_) || items_[split].side != kDockInner) return -1;
    items_[split].slots.push_back(slot);
    return std::ssize(items_[split].slots) - 1;
}

// Erases the splits in the item first. They stand after it in the list, so its own index stays
// valid.
void DockLayout::erase_item(int index) {
    for (int slot = 0; slot < std::ssize(items_[index].slots); ++slot) {
        if (const int split = at({index, slot}).split; split >= 0) erase_item(split);
    }
    items_.erase(items_.begin() + index);
    for (DockItem& item : items_) {
        for (DockSlot& slot : item.slots) {
            if (slot.split >= index) slot.split = slot.split == index ? -1 : slot.split - 1;
        }
    }
}

void DockLayout::Remove(SlotPlace place) {
    if (at(place).split >= 0) erase_item(at(place).split);
    std::vector<DockSlot>& slots = items_[place.item].slots;
    slots.erase(slots.begin() + place.slot);
    if (!std::ranges::all_of(slots, keeps_a_place_free)) return;
    if (const SlotPlace holder = Holder(place.item)) return Remove(holder);
    erase_item(place.item);
}

SlotPlace DockLayout::Find(uint32_t panel) const {
    return find_slot(items_, [=](auto&, auto& slot) { return panel && slot.panel == panel; });
}

SlotPlace DockLayout::Holder(int split) const {
    return find_slot(items_, [=](auto&, auto& slot) { return slot.split == split; });
}

SlotPlace DockLayout::Workspace() const {
    return find_slot(items_, [](auto& item, auto&) { return item.side == kDockWorkspace; });
}

std::vector<uint32_t> DockLayout::Panels() const {
    std::vector<uint32_t> panels;
    for (const DockItem& item : items_) {
        for (const DockSlot& slot : item.slots) {
            if (slot.panel) panels.push_back(slot.panel);
        }
    }
    return panels;
}

void DockLayout::Show(SlotPlace place, bool show) {
    DockSlot& slot = at(place);
    slot.hidden = !show;
    if (slot.split < 0) return;
    for (int inner = 0; inner < std::ssize(items_[slot.split].slots); ++inner)
        Show({slot.split, inner}, show);
}

bool DockLayout::is_shown(const DockSlot& slot) const {
    if (slot.split < 0) return !slot.hidden;
    return std::ranges::any_of(items_[slot.split].slots, [this](const DockSlot& inner) {
        return !keeps_a_place_free(inner) && is_shown(inner);
    });
}

bool DockLayout::has_fixed_places(const DockItem& split) {
    return std::ranges::any_of(split.slots, keeps_a_place_free) &&
           std::ranges::all_of(split.slots, [](const DockSlot& slot) { return slot.split < 0; });
}

std::vector<int> DockLayout::slots_with_room(const DockItem& split) const {
    std::vector<int> indexes;
    for (int slot = 0; slot < std::ssize(split.slots); ++slot) {
        if (has_fixed_places(split) || is_shown(split.slots[slot])) indexes.push_back(slot);
    }
    return indexes;
}

std::vector<int> DockLayout::docks_with_room() const {
    std::vector<int> indexes;
    for (int item = 0; item < std::ssize(items_); ++item) {
        if (items_[item].side != kDockInner && is_shown(at({item, 0}))) indexes.push_back(item);
    }
    return indexes;
}

int DockLayout::least(const DockSlot& slot, bool height) const {
    const Axis axis{height};
    if (slot.split < 0) return axis.of(slot.min);
    const DockItem& split = items_[slot.split];
    int sum = -split.bar, largest = 0;
    for (const int index : slots_with_room(split)) {
        const DockSlot& inner = split.slots[index];
        const Rule size = axis.of(inner.size);
        const int own = least(inner, height);
        sum += split.bar + (size.IsFixed() ? size.value() : has_fixed_places(split) ? 0 : own);
        largest = std::max(largest, own);
    }
    return split.stacked == height ? std::max(sum, 0) : largest;
}

int DockLayout::most(const DockSlot& slot, bool height) const {
    const Axis axis{height};
    if (slot.split < 0) return axis.of(slot.max);
    const DockItem& split = items_[slot.split];
    int sum = -split.bar, smallest = kNoLimit;
    for (const int index : slots_with_room(split)) {
        const DockSlot& inner = split.slots[index];
        const Rule size = axis.of(inner.size);
        const int own = std::min(most(inner, height), kNoLimit);
        sum = std::min(sum + split.bar + (size.IsFixed() ? size.value() : own), kNoLimit);
        smallest = std::min(smallest, own);
    }
    return split.stacked == height ? std::max(sum, 0) : smallest;
}

// Goes from the last dock to the first. For widths, a dock at the top or bottom spans all the
// docks after it, so the larger need counts. A dock at the left or right lies next to them, so the
// needs add up. For heights it is the other way round.
int DockLayout::least_from(int first_dock, bool height) const {
    const std::vector<int> docks = docks_with_room();
    int total = 0;
    for (auto index = docks.rbegin(); index != docks.rend() && *index >= first_dock; ++index) {
        const DockItem& dock = items_[*index];
        int need = least(dock.slots[0], height);
        if (at_a_side(dock) && dock.stacked != height) {
            total = std::max(total, need);
            continue;
        }
        const Rule size = Axis{height}.of(dock.slots[0].size);
        if (at_a_side(dock) && size.IsFixed()) need = std::max(need, size.value());
        total += need + (index == docks.rbegin() ? 0 : dock.bar);
    }
    return total;
}

SIZE DockLayout::GetMinSize() const { return {least_from(0, false), least_from(0, true)}; }

void DockLayout::Normalise() {
    for (DockItem& split : items_) {
        if (split.side != kDockInner) continue;
        const Axis axis = axis_of(split);
        int sum = 0;
        for (DockSlot& slot : split.slots) {
            if (axis.of(slot.size).IsRatio()) sum += axis.of(slot.size).value();
        }
        for (DockSlot& slot : split.slots) {
            Rule& size = axis.of(slot.size);
            if (size.IsRatio() && sum > 0) size.SetValue(size.value() * kWhole / sum);
        }
    }
}

}  // namespace zn
