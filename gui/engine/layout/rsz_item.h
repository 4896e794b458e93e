// What a rule set is made of: one window in a rectangle, or a row or column of windows.
#pragma once

#include <vector>

#include "gui/engine/layout/rule.h"

namespace zn {

struct RszState {
    uint32_t wnd_id = 0;  // 0: a place that stays empty
    RECT rect{};          // from the last layout, in the parent's client area
};

class RszItem {
 public:
    // With `flicker_free` the parent does not paint under the window.
    RszItem(uint32_t wnd_id, const RcRule& rule, int flicker_free = 1)
        : states_{{wnd_id}}, rule_(rule), flicker_free_(flicker_free) {}
    virtual ~RszItem() = default;

    uint32_t GetRuleId() const { return rule_id_; }  // 0 before the item is in a rule set
    RcRule GetRule() const { return rule_; }
    void SetRule(const RcRule& rule) { rule_ = rule; }

    int GetCount() const { return static_cast<int>(states_.size()); }
    const std::vector<RszState>& states() const { return states_; }
    int FindState(uint32_t wnd_id) const;  // its index, or -1
    int RemState(int index);

    // The item's rectangle with its margins, to which other items snap.
    const RECT& GetResizedRect() const { return rect_; }
    virtual void OnResize(const RECT& rect);

 protected:
    std::vector<RszState> states_;
    RECT rect_{};

 private:
    friend class RszRule;

    RcRule rule_;
    uint32_t rule_id_ = 0;
    bool flicker_free_;
};

class RszGroup : public RszItem {
 public:
    // `interval` is the gap between two windows: 8 means 8 pixels, and Rule(kRuleRatio, 8).word()
    // means 8 thousandths of the length between the margins. When `interval` is 0 and `item_size`
    // is given, the windows have that size, and the gaps take the rest. A single window fills the
    // group in any case.
    RszGroup(const uint32_t* wnd_ids, int count, const RcRule& rule, int horizontal,
             uint32_t interval, uint32_t item_size, const RcRule& margin = {},
             int flicker_free = 1);

    int IsHorz() const { return horizontal_; }
    uint32_t GetInterval() const { return interval_; }
    uint32_t GetItemSize() const { return item_size_; }
    // Both take effect at the next layout. They answer 0 for a window that is not in the group.
    int Swap(uint32_t wnd_id, uint32_t other_wnd_id);
    int SetWndId(uint32_t old_wnd_id, uint32_t new_wnd_id);

    void OnResize(const RECT& rect) override;

 private:
    bool horizontal_;
    uint32_t interval_, item_size_;
    RcRule margin_;
};

}  // namespace zn
