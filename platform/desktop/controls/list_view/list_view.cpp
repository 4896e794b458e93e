// The items of a list view and their states.
//
// The parent may do anything when it is told something, so no index or reference is trusted across
// a notification.

#include "platform/desktop/controls/list_view/list_view.h"

#include <algorithm>
#include <utility>

namespace platform {

CListCtrl::CListCtrl() : NativeControl(u"ListView") {}

Param CListCtrl::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_CREATE:
            header_.Create(0, {}, this, 0);
            break;
        case WM_DESTROY:
            DeleteAllItems();
            break;
        case WM_SETFONT:
            header_.SendMessage(message, wParam, lParam);
            break;
        case WM_NOTIFY:
            if (const NMHDR& notice = record_of<NMHDR>(lParam); notice.hwndFrom == header_.m_hWnd) {
                take_header_notice(notice);
            }
            return 0;
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
            right_click(point_of(lParam), message == WM_RBUTTONDOWN);
            return 0;
        case WM_SETREDRAW:
            NativeControl::DefWindowProc(message, wParam, lParam);
            if (wParam)
                redraw_window(m_hWnd, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN);
            return 0;
    }
    return NativeControl::DefWindowProc(message, wParam, lParam);
}

void CListCtrl::items_changed() {
    update_scroll_bars();
    Invalidate(false);
}

int CListCtrl::InsertItem(int index, const std::u16string& text, int image) {
    const LVITEMW item{
        .mask = LVIF_TEXT | LVIF_IMAGE, .iItem = index, .text = text, .iImage = image};
    return InsertItem(&item);
}

int CListCtrl::InsertItem(const LVITEMW* item) {
    if (!item || item->iItem < 0 || item->iSubItem != 0) return -1;
    LVITEMW placed = *item;
    const int index = placed.iItem = std::min(item->iItem, GetItemCount());
    rows_.emplace(rows_.begin() + index);
    for (int* later : {&focused_, &mark_}) *later += *later >= index;
    items_changed();
    SetItem(&placed);
    return index;
}

bool CListCtrl::DeleteItem(int index) {
    if (!has(index)) return false;
    const auto alive = life();
    tell_of_item(LVN_DELETEITEM, {.iItem = index});
    if (!*alive || !has(index)) return false;
    const bool above_the_view = view_kind() == LVS_REPORT && index < GetTopIndex();
    selected_count_ -= (rows_[index].state & LVIS_SELECTED) != 0;
    rows_.erase(rows_.begin() + index);
    for (int* later : {&focused_, &mark_})
        *later = *later == index ? -1 : *later - (*later > index);
    // Rows that somebody is reading stay in their place while older ones above them are deleted.
    if (above_the_view) scroll_to(scrolled() - POINT{0, grid().cell.cy});
    items_changed();
    return true;
}

bool CListCtrl::DeleteAllItems() {
    const auto alive = life();
    focused_ = mark_ = -1;
    while (!rows_.empty()) {
        tell_of_item(LVN_DELETEITEM, {.iItem = GetItemCount() - 1});
        if (!*alive) return false;
        if (!rows_.empty()) rows_.pop_back();
    }
    selected_count_ = 0;
    items_changed();
    return true;
}

// The item as it is shown. The parent is asked for what was left to it.
LVITEMW CListCtrl::shown_item(int index, int column) {
    if (!has(index)) return {.iImage = I_IMAGENONE};
    const Row& row = rows_[index];
    NMLVDISPINFO ask{{},
                     {.iItem = index,
                      .iSubItem = column,
                      .state = row.state,
                      .iImage = row.image,
                      .lParam = row.data}};
    LVITEMW& item = ask.item;
    if (column < std::ssize(row.texts)) item.text = row.texts[column];
    if (item.text == LPSTR_TEXTCALLBACK) item.mask |= LVIF_TEXT, item.text.clear();
    if (column == 0 && row.image == I_IMAGECALLBACK) item.mask |= LVIF_IMAGE;
    const uint32_t asked = item.mask, own_state = row.state;
    if (!asked || !notify_parent(LVN_GETDISPINFO, ask.hdr) || !has(index)) return item;

    const uint32_t looks =
        item.mask & LVIF_STATE ? item.stateMask & (LVIS_CUT | LVIS_OVERLAYMASK) : 0;
    item.state = (own_state & ~looks) | (item.state & looks);
    if (item.mask & LVIF_DI_SETITEM) {
        Row& kept = rows_[index];
        if ((asked & LVIF_TEXT) && column < std::ssize(kept.texts)) kept.texts[column] = item.text;
        if (asked & LVIF_IMAGE) kept.image = item.iImage;
        kept.state = (kept.state & ~looks) | (item.state & looks);
    }
    return item;
}

bool CListCtrl::GetItem(LVITEMW* item) {
    if (!item || !has(item->iItem) || item->iSubItem < 0) return false;
    const Row& row = rows_[item->iItem];
    item->state = row.state;
    item->lParam = row.data;
    if (item->mask & (LVIF_TEXT | LVIF_IMAGE)) {
        LVITEMW shown = shown_item(item->iItem, item->iSubItem);
        item->text = std::move(shown.text);
        item->iImage = shown.iImage;
    }
    return true;
}

bool CListCtrl::SetItem(const LVITEMW* item) {
    if (!item || !has(item->iItem) || item->iSubItem < 0) return false;
    if (item->iSubItem > 0 && item->iSubItem >= header_.GetItemCount()) return false;
    Row& row = rows_[item->iItem];
    if (item->mask & LVIF_TEXT) {
        if (std::ssize(row.texts) <= item->iSubItem) row.texts.resize(item->iSubItem + 1);
        row.texts[item->iSubItem] = item->text;
    }
    Invalidate(false);
    if (item->iSubItem > 0) return true;
    if (item->mask & LVIF_IMAGE) row.image = item->iImage;
    if (item->mask & LVIF_PARAM) row.data = item->lParam;
    if (item->mask & LVIF_STATE) change_state(item->iItem, item->state, item->stateMask);
    return true;
}

std::u16string CListCtrl::GetItemText(int index, int column) {
    return column < 0 ? u"" : shown_item(index, column).text;
}

bool CListCtrl::SetItemText(int index, int column, const std::u16string& text) {
    const LVITEMW item{.mask = LVIF_TEXT, .iItem = index, .iSubItem = column, .text = text};
    return SetItem(&item);
}

Param CListCtrl::GetItemData(int index) const { return has(index) ? rows_[index].data : 0; }

bool CListCtrl::SetItemData(int index, Param data) {
    const LVITEMW item{.mask = LVIF_PARAM, .iItem = index, .lParam = data};
    return SetItem(&item);
}

uint32_t CListCtrl::GetItemState(int index, uint32_t mask) const {
    return has(index) ? rows_[index].state & mask : 0;
}

bool CListCtrl::SetItemState(int index, uint32_t state, uint32_t mask) {
    if (index != -1) return has(index) && change_state(index, state, mask);
    if ((state & mask & LVIS_FOCUSED) ||
        ((state & mask & LVIS_SELECTED) && has_style(LVS_SINGLESEL)))
        return false;
    for (int each = 0; has(each); ++each) {
        if (!change_state(each, state, mask)) return false;
    }
    return true;
}

// Returns false when the control was destroyed meanwhile. If another item loses a state that only
// one can have, the parent is told of that first.
bool CListCtrl::change_state(int index, uint32_t state, uint32_t mask) {
    state &= mask;
    if ((state & LVIS_SELECTED) && selected_count_ > 0 && has_style(LVS_SINGLESEL)) {
        const int other = GetNextItem(-1, LVNI_SELECTED);
        if (other != index && !change_state(other, 0, LVIS_SELECTED)) return false;
    }
    if ((state & LVIS_FOCUSED) && focused_ != index && !change_state(focused_, 0, LVIS_FOCUSED))
        return false;
    if (!has(index)) return true;

    const uint32_t before = rows_[index].state, after = (before & ~mask) | state;
    if (after == before) return true;
    rows_[index].state = after;
    selected_count_ += ((after & LVIS_SELECTED) != 0) - ((before & LVIS_SELECTED) != 0);
    if ((before ^ after) & LVIS_FOCUSED) focused_ = after & LVIS_FOCUSED ? index : -1;
    Invalidate(false);
    return tell_of_item(
        LVN_ITEMCHANGED,
        {.iItem = index, .uNewState = after, .uOldState = before, .uChanged = LVIF_STATE});
}

bool CListCtrl::tell_of_item(int32_t code, NMLISTVIEW record) {
    record.lParam = GetItemData(record.iItem);
    return notify_parent(code, record.hdr);
}

int CListCtrl::GetNextItem(int index, uint32_t states) const {
    for (int next = std::max(index, -1) + 1; has(next); ++next) {
        if ((rows_[next].state & states) == states) return next;
    }
    return -1;
}

std::u16string CListCtrl::Describe() const {
    auto& asking = const_cast<CListCtrl&>(*this);  // GetItemText may store what the parent answers
    std::u16string lines;
    for (int index = 0; has(index); ++index) {
        if (GetItemState(index, LVIS_SELECTED)) lines += u'*';
        lines += asking.GetItemText(index, 0);
        for (int column = 1; column < header_.GetItemCount(); ++column)
            lines += u'\t' + asking.GetItemText(index, column);
        lines += u'\n';
    }
    return lines;
}

}  // namespace platform
