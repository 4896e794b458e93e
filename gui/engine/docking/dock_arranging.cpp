// Turns the sizes of docks and slots into rectangles.
#include <algorithm>

#include "gui/engine/docking/axis.h"
#include "platform/geometry.h"

namespace zn {

void DockLayout::Arrange(const RECT& area) {
    area_ = area;
    for (DockItem& item : items_) {
        item.given_up = 0;
        for (DockSlot& slot : item.slots) slot.rect = slot.bar = {};
    }
    cut_docks();
    lend_width();
    cut_docks();
    for (DockItem& item : items_) {
        for (const DockSlot& slot : item.slots) {
            if (slot.split >= 0 && is_shown(slot)) arrange_split(items_[slot.split], slot.rect);
        }
    }
}

void DockLayout::cut_docks() {
    rest_ = area_;
    for (const int index : docks_with_room()) {
        DockItem& dock = items_[index];
        DockSlot& slot = dock.slots[0];
        if (!at_a_side(dock)) {
            slot.rect = rest_;
            continue;
        }
        const Axis axis = axis_of(dock);
        const int wanted = axis.of(slot.size).GetBasisValue(axis.length(area_));
        const int length =
            std::min(std::max(wanted, least(slot, axis.height)), most(slot, axis.height)) -
            dock.given_up;
        const int begin = axis.begin(rest_), end = axis.end(rest_);
        if (at_far_side(dock)) {
            slot.rect = axis.strip(rest_, end - length, end);
            slot.bar = axis.strip(rest_, end - length - dock.bar, end - length);
            rest_ = axis.strip(rest_, begin, axis.begin(slot.bar));
        } else {
            slot.rect = axis.strip(rest_, begin, begin + length);
            slot.bar = axis.strip(rest_, begin + length, begin + length + dock.bar);
            rest_ = axis.strip(rest_, axis.end(slot.bar), end);
        }
    }
}

// A top or bottom dock that is too narrow gets what the docks left and right of it can spare, if
// their width is a ratio.
void DockLayout::lend_width() {
    const std::vector<int> docks = docks_with_room();
    const auto spare = [this](const DockItem& dock) {
        return platform::width_of(dock.slots[0].rect) - least(dock.slots[0], false);
    };
    for (auto needy = docks.rbegin(); needy != docks.rend(); ++needy) {
        if (!items_[*needy].stacked) continue;
        int lacking = -spare(items_[*needy]);
        for (auto other = needy; other != docks.rend() && lacking > 0; ++other) {
            DockItem& lender = items_[*other];
            if (!at_a_side(lender) || lender.stacked || !lender.slots[0].size.cx.IsRatio())
                continue;
            const int share = std::clamp(spare(lender), 0, lacking);
            lender.given_up = std::max(lender.given_up, share);
            lacking -= share;
        }
    }
}

DockLayout::Shares DockLayout::shares_of(const DockItem& split, int length) const {
    const int bar = has_fixed_places(split) ? 0 : split.bar;
    Shares shares{length + bar, 0};
    for (const int index : slots_with_room(split)) {
        const Rule size = axis_of(split).of(split.slots[index].size);
        shares.pixels -= bar + (size.IsRatio() ? 0 : size.value());
        shares.ratios += size.IsRatio() ? size.value() : 0;
    }
    return shares;
}

// The lengths of those slots that take room. With the bars they add up to `length`. When `length`
// is too short for all minimums, the first slot gets less than its minimum.
std::vector<int> DockLayout::lengths_in(const DockItem& split, int length) const {
    const Shares shares = shares_of(split, length);
    std::vector<int> lengths, minimums, ratios;
    int left_over = shares.pixels;
    for (const int index : slots_with_room(split)) {
        const Rule size = axis_of(split).of(split.slots[index].size);
        minimums.push_back(least(split.slots[index], split.stacked));
        lengths.push_back(size.value());
        if (!size.IsRatio()) continue;
        ratios.push_back(lengths.size() - 1);
        const double part = shares.ratios > 0 ? 1.0 * size.value() / shares.ratios : 0;
        left_over -= lengths.back() = static_cast<int>(part * shares.pixels + 0.5);
    }
    const int last = std::ssize(lengths) - 1;
    lengths[ratios.empty() ? last : ratios.back()] += left_over;
    if (has_fixed_places(split)) return lengths;

    // A slot that is too short takes from the next one with a ratio, or else from the last slot.
    // Then, from the last slot backwards, each that is still too short takes from the one before
    // it.
    const auto grow = [&](int slot, int from) {
        const int lacking = std::max(minimums[slot] - lengths[slot], 0);
        lengths[slot] += lacking;
        lengths[from] -= lacking;
    };
    for (int slot = 0; slot < last; ++slot) {
        const auto next_ratio = std::ranges::upper_bound(ratios, slot);
        grow(slot, next_ratio == ratios.end() ? last : *next_ratio);
    }
    for (int slot = last; slot > 0; --slot) grow(slot, slot - 1);
    return lengths;
}

void DockLayout::arrange_split(DockItem& split, const RECT& rect) {
    const Axis axis = axis_of(split);
    const std::vector<int> slots = slots_with_room(split);
    const std::vector<int> lengths = lengths_in(split, axis.length(rect));
    int edge = axis.begin(rect);
    for (size_t i = 0; i < slots.size(); ++i) {
        DockSlot& slot = split.slots[slots[i]];
        const int bar = i + 1 < slots.size() && !has_fixed_places(split) ? split.bar : 0;
        slot.rect = axis.strip(rect, edge, edge + lengths[i]);
        slot.bar = axis.strip(rect, edge + lengths[i], edge + lengths[i] + bar);
        edge = axis.end(slot.bar);
    }
}

}  // namespace zn
