// How a frame is divided among its panels. Plain arithmetic that needs no window.
//
// Docks are cut off the sides of the area one after the other, each with a bar at its inner edge,
// and the workspace takes the rest. A dock has one slot. A slot holds a panel, or a split: a row or
// column of further slots with bars between them.
#pragma once

#include <vector>

#include "gui/engine/layout/rule.h"

namespace zn {

enum DockSide : uint32_t {
    kDockLeft = 1,
    kDockTop = 2,
    kDockRight = 4,
    kDockBottom = 8,
    kDockInner = 16,  // a split
    kDockWorkspace = 0x10000000,
};

struct DockSlot {
    uint32_t panel = 0;  // 0: it holds a split, or keeps a place free
    // Pixels, or a ratio. The ratio of a dock's slot is in thousandths of the whole area. In a
    // split, the slots with a ratio divide what the fixed slots and the bars leave, in proportion
    // to their ratios.
    SzRule size;
    bool draggable = false;  // whether the user can drag the slot's bar
    SIZE min{}, max{};  // without effect while the slot holds a split: the split's own limits count
    bool hidden = false;
    int split = -1;      // the index of the split in the slot, or -1
    RECT rect{}, bar{};  // from the last layout; empty when it takes no room
};

// A dock or a split.
struct DockItem {
    uint32_t side = kDockInner;
    bool stacked = false;  // its bars are horizontal, and lengths are heights
    int bar = 0;           // their thickness
    std::vector<DockSlot> slots;
    int given_up = 0;  // pixels that a dock lends to one that would be too narrow
};

struct SlotPlace {
    int item = -1, slot = -1;
    explicit operator bool() const { return item >= 0; }
};

class DockLayout {
 public:
    // Each answers the index of what it made, or -1. In items(), a split comes after the item
    // that holds it.
    int AddDock(uint32_t side, int bar, DockSlot slot);
    int AddSplit(SlotPlace within, bool stacked, int bar);
    int AddSlot(int split, DockSlot slot);
    // Removes a slot with the split in it, and the splits and the dock that are then left without a
    // panel.
    void Remove(SlotPlace place);

    const std::vector<DockItem>& items() const { return items_; }
    const DockSlot& at(SlotPlace place) const { return items_[place.item].slots[place.slot]; }
    DockSlot& at(SlotPlace place) { return items_[place.item].slots[place.slot]; }
    SlotPlace Find(uint32_t panel) const;
    SlotPlace Holder(int split) const;
    SlotPlace Workspace() const;
    std::vector<uint32_t> Panels() const;

    // Shows or hides a slot with all that lies in it. A split or dock in which nothing is shown
    // takes no room.
    void Show(SlotPlace place, bool show);

    void Arrange(const RECT& area);
    SIZE GetMinSize() const;
    // Makes the ratios of each split add up to a thousand, apart from rounding.
    void Normalise();

    // ---- Dragging a bar, with the rectangles of the last layout
    SlotPlace DraggableBarAt(POINT point) const;
    // Gives each dock that has lent width the size at which it is shown, so that it does not jump
    // when the drag begins.
    void ApplySplitOffsets();
    // The length that a slot gets when its bar is dragged to that position: at least its minimum. A
    // slot in a split gets no more than the next slot can spare. A dock gets no more than the rest
    // of the area can spare, and keeps to its maximum.
    int LengthForBar(SlotPlace place, int at_position) const;
    RECT BarForLength(SlotPlace place, int length) const;
    // In a split the next slot gives what this one gains.
    void SetSize(SlotPlace place, int length);

 private:
    // How many pixels the slots with a ratio divide among themselves in a split, and the sum of
    // their ratios. Slots that take no room don't count.
    struct Shares {
        int pixels, ratios;
    };

    bool is_shown(const DockSlot& slot) const;
    // Whether at least one slot of the split keeps a place free, and no slot holds another split.
    // Such a split has no bars, and its hidden panels leave gaps.
    static bool has_fixed_places(const DockItem& split);
    Shares shares_of(const DockItem& split, int length) const;
    std::vector<int> lengths_in(const DockItem& split, int length) const;
    SlotPlace next_with_room(SlotPlace place) const;
    std::vector<int> slots_with_room(const DockItem& split) const;
    std::vector<int> docks_with_room() const;
    int least(const DockSlot& slot, bool height) const;
    int most(const DockSlot& slot, bool height) const;
    int least_from(int first_dock, bool height) const;
    int greatest_length(SlotPlace place) const;

    void resize_in_split(SlotPlace place, int length);
    void cut_docks();
    void lend_width();
    void arrange_split(DockItem& split, const RECT& rect);
    void erase_item(int index);

    std::vector<DockItem> items_;
    RECT area_{}, rest_{};  // the whole area, and what the docks at the sides leave of it
};

}  // namespace zn
