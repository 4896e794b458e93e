#include "gui/engine/layout/rsz_item.h"

#include <utility>

#include "platform/geometry.h"

namespace zn {

using platform::height_of;
using platform::width_of;

namespace {

RECT less_margins(const RECT& rect, const RcRule& margin) {
    const auto pixels = [](Rule side, int basis) {
        return side.IsFixed() || side.IsRatio() ? side.GetBasisValue(basis) : 0;
    };
    const int width = width_of(rect), height = height_of(rect);
    return {rect.left + pixels(margin.left, width), rect.top + pixels(margin.top, height),
            rect.right - pixels(margin.right, width), rect.bottom - pixels(margin.bottom, height)};
}

}  // namespace

int RszItem::FindState(uint32_t wnd_id) const {
    for (int index = 0; index < GetCount(); ++index) {
        if (states_[index].wnd_id == wnd_id) return index;
    }
    return -1;
}

int RszItem::RemState(int index) {
    if (index < 0 || index >= GetCount()) return 0;
    states_.erase(states_.begin() + index);
    return 1;
}

void RszItem::OnResize(const RECT& rect) {
    rect_ = rect;
    for (RszState& state : states_) state.rect = rect;
}

RszGroup::RszGroup(const uint32_t* wnd_ids, int count, const RcRule& rule, int horizontal,
                   uint32_t interval, uint32_t item_size, const RcRule& margin, int flicker_free)
    : RszItem(0, rule, flicker_free),
      horizontal_(horizontal),
      interval_(interval),
      item_size_(item_size),
      margin_(margin) {
    states_.clear();
    for (int i = 0; i < count; ++i) states_.push_back({wnd_ids ? wnd_ids[i] : 0});
}

int RszGroup::Swap(uint32_t wnd_id, uint32_t other_wnd_id) {
    const int one = FindState(wnd_id), other = FindState(other_wnd_id);
    if (one < 0 || other < 0) return 0;
    std::swap(states_[one].wnd_id, states_[other].wnd_id);
    return 1;
}

int RszGroup::SetWndId(uint32_t old_wnd_id, uint32_t new_wnd_id) {
    const int index = FindState(old_wnd_id);
    if (index >= 0) states_[index].wnd_id = new_wnd_id;
    return index >= 0;
}

// Adds the edges up as fractions, and rounds each by itself, so that the last window ends exactly
// with the row.
void RszGroup::OnResize(const RECT& rect) {
    rect_ = rect;
    const int count = GetCount();
    if (count == 0) return;

    const RECT inner = less_margins(rect, margin_);
    const int length = horizontal_ ? width_of(inner) : height_of(inner);
    float gap = GetValueF(interval_, length);
    if (interval_ == 0 && item_size_ != 0 && count > 1)
        gap = (length - static_cast<float>(item_size_) * count) / (count - 1);
    const float each = (length - (count - 1) * gap) / count;

    float edge = horizontal_ ? inner.left : inner.top;
    for (RszState& state : states_) {
        const int from = static_cast<int>(edge + 0.5f), to = static_cast<int>(edge + each + 0.5f);
        state.rect = horizontal_ ? RECT{from, inner.top, to, inner.bottom}
                                 : RECT{inner.left, from, inner.right, to};
        edge = edge + each + gap;
    }
}

}  // namespace zn
