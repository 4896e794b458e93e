#include "gui/engine/layout/rsz_rule.h"

#include <algorithm>

#include "gui/engine/layout/defer_wnd_pos.h"

namespace zn {

int RszRule::InsertRule(int index, std::unique_ptr<RszItem> item) {
    if (!item || item->rule_.IsNotDefined()) return -1;
    // The value of a side that snaps to another item is that item's index. Replaces it by the
    // item's rule id, because indexes change when items come and go.
    RcRule& rule = item->rule_;
    for (Rule* side : {&rule.left, &rule.top, &rule.right, &rule.bottom}) {
        if (!side->IsSnap()) continue;
        const int target = side->value();
        side->SetValue(target >= 0 && target < GetCount() ? items_[target]->rule_id_ : 0);
    }
    if (index < 0 || index > GetCount()) index = GetCount();
    item->rule_id_ = ++last_rule_id_;
    items_.insert(items_.begin() + index, std::move(item));
    return index;
}

int RszRule::AddRule(uint32_t wnd_id, const RcRule& rule, int flicker_free) {
    return InsertRule(-1, std::make_unique<RszItem>(wnd_id, rule, flicker_free));
}

int RszRule::AddRule(const uint32_t* wnd_ids, int count, const RcRule& rule, int horizontal,
                     uint32_t interval, uint32_t item_size, const RcRule& margin,
                     int flicker_free) {
    return InsertRule(-1, std::make_unique<RszGroup>(wnd_ids, count, rule, horizontal, interval,
                                                     item_size, margin, flicker_free));
}

int RszRule::RemRule(uint32_t rule_id) {
    return std::erase_if(items_, [=](const auto& item) { return item->rule_id_ == rule_id; });
}

int RszRule::RemWnd(uint32_t wnd_id) {
    RszItem* const item = GetRszItemFromWndId(wnd_id);
    if (!item) return 0;
    item->RemState(item->FindState(wnd_id));
    if (item->GetCount() == 0) RemRule(item->rule_id_);
    return 1;
}

void RszRule::RemAllRule() {
    items_.clear();
    last_rule_id_ = 0;
}

RszItem* RszRule::GetRszItem(uint32_t rule_id) const {
    for (const auto& item : items_) {
        if (item->rule_id_ == rule_id) return item.get();
    }
    return nullptr;
}

RszItem* RszRule::GetRszItemFromWndId(uint32_t wnd_id) const {
    for (const auto& item : items_) {
        if (item->FindState(wnd_id) >= 0) return item.get();
    }
    return nullptr;
}

RECT RszRule::less_offset(SIZE client) const {
    return {offset_.left, offset_.top, std::max(offset_.left, client.cx - offset_.right),
            std::max(offset_.top, client.cy - offset_.bottom)};
}

// Nothing when a side snaps to an item that is gone.
std::optional<RECT> RszRule::rect_of(RcRule rule, const RECT& area) const {
    const auto snap = [this](Rule& side, int32_t RECT::* edge, int origin) {
        if (!side.IsSnap()) return true;
        const RszItem* const target = GetRszItem(side.value());
        if (target) side.SetValue(target->rect_.*edge - origin);
        return target != nullptr;
    };
    if (!snap(rule.left, &RECT::right, area.left) || !snap(rule.top, &RECT::bottom, area.top) ||
        !snap(rule.right, &RECT::left, area.left) || !snap(rule.bottom, &RECT::top, area.top))
        return std::nullopt;
    return RcRuleToRect(rule, area);
}

std::vector<RszState> RszRule::arrange_items(const RECT& area) {
    std::vector<RszState> places;
    for (const auto& item : items_) {
        const std::optional<RECT> rect = rect_of(item->rule_, area);
        if (!rect || item->rule_.IsNotDefined()) continue;
        item->OnResize(*rect);
        places.insert(places.end(), item->states_.begin(), item->states_.end());
    }
    return places;
}

std::vector<RszState> RszRule::Arrange(SIZE client) { return arrange_items(less_offset(client)); }

void RszRule::OnSize() {
    const HWND main = CWnd::handle_of(main_);
    if (!main) return;
    const RECT client = client_rect(main);
    DeferWndPos batch;
    for (const RszState& place : Arrange({client.right, client.bottom})) {
        if (place.wnd_id) batch.DeferWnd(child_by_id(main, place.wnd_id), place.rect);
    }
}

std::vector<uint32_t> RszRule::flicker_free_windows() const {
    std::vector<uint32_t> ids;
    for (const auto& item : items_) {
        for (const RszState& state : item->states_) {
            if (item->flicker_free_ && state.wnd_id) ids.push_back(state.wnd_id);
        }
    }
    return ids;
}

void RszRule::OnClipping(CDC* dc) const {
    const HWND main = CWnd::handle_of(main_);
    if (!main || !dc) return;
    for (const uint32_t id : flicker_free_windows()) {
        const HWND child = child_by_id(main, id);
        if (!(window_style(child) & WS_VISIBLE)) continue;
        const RECT rect = screen_to_client(main, window_rect(child));
        dc->ExcludeClipRect(&rect);
    }
}

}  // namespace zn
