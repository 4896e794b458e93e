#include "platform/desktop/controls/lists/list_box.h"

#include <algorithm>

#include "platform/drawing/drawing.h"

namespace platform {

int CListBox::AddString(const std::u16string& text) {
    if (!owner().sorts) return InsertString(-1, text);
    const auto place = std::ranges::upper_bound(
        items_, in_lower_case(text), {}, [](const Item& item) { return in_lower_case(item.text); });
    return InsertString(static_cast<int>(place - items_.begin()), text);
}

int CListBox::InsertString(int index, const std::u16string& text) {
    if (index == -1) index = GetCount();
    if (index < 0 || index > GetCount()) return LB_ERR;
    items_.insert(items_.begin() + index, {text});
    if (selected_ >= index) ++selected_;
    items_changed();
    return index;
}

int CListBox::DeleteString(int index) {
    if (!has(index)) return LB_ERR;
    const bool above_the_view = m_hWnd && index < GetTopIndex();
    items_.erase(items_.begin() + index);
    selected_ = selected_ == index ? -1 : selected_ - (selected_ > index);
    // Items that somebody is reading stay in their place while older ones above them are deleted.
    if (above_the_view) scroll_to(scrolled() - POINT{0, GetItemHeight()});
    items_changed();
    return GetCount();
}

void CListBox::ResetContent() {
    items_.clear();
    selected_ = -1;
    items_changed();
}

void CListBox::items_changed() {
    update_scroll_bars();
    Invalidate(false);
}

std::u16string CListBox::GetText(int index) const { return has(index) ? items_[index].text : u""; }
Param CListBox::GetItemData(int index) const { return has(index) ? items_[index].data : LB_ERR; }

int CListBox::SetItemData(int index, Param data) {
    if (!has(index)) return LB_ERR;
    items_[index].data = data;
    return 0;
}

int CListBox::SetCurSel(int index) {
    selected_ = has(index) ? index : -1;
    if (m_hWnd && selected_ >= 0) {
        reveal(
            {scrolled().x, index * GetItemHeight(), scrolled().x, (index + 1) * GetItemHeight()});
    }
    Invalidate(false);
    return selected_;
}

int CListBox::GetTopIndex() { return scrolled().y / GetItemHeight(); }

int CListBox::GetItemHeight() {
    if (item_height_ > 0) return item_height_;
    const Owner asker = owner();
    const int line =
        font_metrics(reinterpret_cast<HFONT>(send_message(asker.window, WM_GETFONT, 0, 0)))
            .tmHeight;
    if (!asker.draws) return std::max(kRowHeight, line);
    MEASUREITEMSTRUCT measure{asker.type, window_id(asker.window), 0, 0, line};
    send_message(window_parent(asker.window), WM_MEASUREITEM, measure.CtlID, as_param(&measure));
    return item_height_ = std::max(1, measure.itemHeight);
}

CRect CListBox::GetItemRect(int index) {
    return {POINT{0, index * GetItemHeight()} - scrolled(), {client().right, GetItemHeight()}};
}

std::u16string CListBox::Describe() const {
    std::u16string lines;
    for (int i = 0; i < GetCount(); ++i)
        lines += (i == selected_ ? u"*" : u"") + items_[i].text + u'\n';
    return lines;
}

Param CListBox::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_SETFONT) forget_item_height();
    if (message == WM_PAINT) paints_on_callers_ground_ = wParam && owner().draws;
    return NativeControl::DefWindowProc(message, wParam, lParam);
}

CListBox::Owner CListBox::owner() const {
    return {m_hWnd, ODT_LISTBOX, has_style(LBS_OWNERDRAWFIXED), has_style(LBS_SORT)};
}

SIZE CListBox::content_size() { return {0, items_.empty() ? 0 : GetCount() * GetItemHeight()}; }
SIZE CListBox::scroll_step() { return {kRowHeight, GetItemHeight()}; }

void CListBox::paint_item(HDC dc, int index, const RECT& rect, uint32_t state) {
    const Owner asker = owner();
    if (window_style(asker.window) & WS_DISABLED) state |= ODS_DISABLED;
    if (asker.draws) {
        const SavedDc saved(dc);
        const DRAWITEMSTRUCT item{asker.type,
                                  window_id(asker.window),
                                  index,
                                  ODA_DRAWENTIRE,
                                  state,
                                  asker.window,
                                  dc,
                                  rect,
                                  has(index) ? items_[index].data : 0};
        send_message(window_parent(asker.window), WM_DRAWITEM, item.CtlID, as_param(&item));
        return;
    }
    if (state & ODS_SELECTED) fill_rect(dc, rect, look::kAccentDim);
    DrawText(dc, GetText(index), inflated(rect, -kTextPadding, 0),
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CListBox::paint_items(HDC dc) {
    if (items_.empty()) return;
    for (int index = GetTopIndex(); has(index) && GetItemRect(index).top < client().bottom;
         ++index) {
        const uint32_t state =
            index != selected_ ? 0 : ODS_SELECTED | (has_focus() ? ODS_FOCUS : 0);
        paint_item(dc, index, GetItemRect(index), state);
    }
}

void CListBox::paint_event(HDC dc) {
    const COLORREF ground = ask_colours(WM_CTLCOLORLISTBOX, dc, look::kPanel);
    if (!paints_on_callers_ground_) fill_rect(dc, client(), ground);
    paint_items(dc);
}

int CListBox::item_at(POINT point) {
    const int index = (point.y + scrolled().y) / GetItemHeight();
    return contains(client(), point) && has(index) ? index : -1;
}

int CListBox::item_after_key(uint32_t key, int from, int page) const {
    return index_after_key(key, from, GetCount(), {1, 1, std::max(1, page - 1)});
}

int CListBox::item_after_typing(char16_t letter, int from) {
    return typing_.find(letter, from, GetCount(), [this](int index) { return GetText(index); });
}

// Returns false when the control was destroyed meanwhile.
bool CListBox::choose(int index) {
    if (!has(index)) return true;
    const bool changes = index != selected_;
    SetCurSel(index);
    return !changes || !has_style(LBS_NOTIFY) || tell_parent(LBN_SELCHANGE);
}

void CListBox::press_event(POINT at, uint32_t, bool twice) {
    const int index = item_at(at);
    if (take_focus() && choose(index) && twice && index >= 0 && has_style(LBS_NOTIFY))
        tell_parent(LBN_DBLCLK);
}

void CListBox::move_event(POINT at) {
    if (!is_pressed()) return;
    const int y = std::clamp(at.y, -1, client().bottom) + scrolled().y;
    choose(y / GetItemHeight());
}

void CListBox::key_event(uint32_t key) {
    choose(item_after_key(key, selected_, client().bottom / GetItemHeight()));
}
void CListBox::character_event(char16_t letter) { choose(item_after_typing(letter, selected_)); }

}  // namespace platform
