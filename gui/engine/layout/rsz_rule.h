// The rule set of a skinned window: it places the window's children whenever its size changes.
#pragma once

#include <memory>
#include <optional>

#include "gui/engine/desktop.h"
#include "gui/engine/layout/rsz_item.h"

namespace zn {

class RszRule {
 public:
    virtual ~RszRule() = default;

    void SetMainWnd(CWnd* window) { main_ = window; }
    CWnd* GetMainWnd() const { return main_; }
    // What the layout keeps free at the four edges of the client area.
    void SetOffset(const RECT& offset) { offset_ = offset; }
    const RECT& GetOffset() const { return offset_; }
    RECT less_offset(SIZE client) const;

    // All answer the new item's index, or -1 for a rule that is not defined. The value of a side
    // that snaps to another item (kRuleSnap) is that item's index, so the other item is added
    // first. InsertRule puts the item before the one at `index`, or at the end when there is none.
    int InsertRule(int index, std::unique_ptr<RszItem> item);
    int AddRule(uint32_t wnd_id, const RcRule& rule, int flicker_free = 1);
    int AddRule(const uint32_t* wnd_ids, int count, const RcRule& rule, int horizontal,
                uint32_t interval, uint32_t item_size, const RcRule& margin = {},
                int flicker_free = 1);

    int RemRule(uint32_t rule_id);
    int RemWnd(uint32_t wnd_id);  // removes its item, too, when that was the item's last window
    virtual void RemAllRule();

    int GetCount() const { return static_cast<int>(items_.size()); }
    RszItem* GetRszItem(uint32_t rule_id) const;
    RszItem* GetRszItemFromWndId(uint32_t wnd_id) const;

    // Where each window belongs in a client area of that size. Needs no window.
    virtual std::vector<RszState> Arrange(SIZE client);
    // Moves the windows to their places, all at once.
    void OnSize();
    // Does the same as OnSize. With `verify`, a frame's rule set first makes the ratios in each of
    // its splits add up, which is needed after docks have been changed.
    virtual void RecalcLayout(int /*verify*/) { OnSize(); }
    void OnClipping(CDC* dc) const;

 protected:
    std::vector<RszState> arrange_items(const RECT& area);
    virtual std::vector<uint32_t> flicker_free_windows() const;

 private:
    std::optional<RECT> rect_of(RcRule rule, const RECT& area) const;

    std::vector<std::unique_ptr<RszItem>> items_;  // in the order of layout
    uint32_t last_rule_id_ = 0;
    CWnd* main_ = nullptr;
    RECT offset_{};
};

}  // namespace zn
