// Paints a list view, of which the parent may paint parts itself.

#include <algorithm>

#include "platform/desktop/controls/list_view/list_view.h"
#include "platform/desktop/input/last_press.h"

namespace platform {
namespace {

void mark_focus(HDC dc, const RECT& rect) {
    const COLORREF colour = keys_lead() ? look::kText : look::kFaint;
    Draw3dRect(dc, rect, colour, colour);
}

}  // namespace

void CListCtrl::SetBkColor(COLORREF colour) {
    background_ = colour;
    set_scroll_bar_look(m_hWnd, {.background = colour});
    Invalidate(false);
}

void CListCtrl::SetTextColor(COLORREF colour) {
    text_colour_ = colour;
    Invalidate(false);
}

Param CListCtrl::ask_to_draw(NMLVCUSTOMDRAW& record, uint32_t stage) {
    Param answer = CDRF_DODEFAULT;
    record.nmcd.dwDrawStage = stage;
    notify_parent(NM_CUSTOMDRAW, record.nmcd.hdr, &answer);
    return answer;
}

void CListCtrl::paint_event(HDC dc) {
    const RECT rows = view();
    IntersectClipRect(dc, rows.left, rows.top, rows.right, rows.bottom);
    fill_rect(dc, rows, background_);
    NMLVCUSTOMDRAW all{{{}, 0, dc, rows, -1, 0, 0}, text_colour_, background_, 0};
    const Param answer = ask_to_draw(all, CDDS_PREPAINT);
    if (answer & CDRF_SKIPDEFAULT) return;
    for (auto [index, end] = items_in_view(); index < end; ++index) {
        const SavedDc saved(dc);
        paint_item(dc, index, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (view_kind() == LVS_REPORT && (extended_style_ & LVS_EX_GRIDLINES)) paint_grid_lines(dc);
    if (focused_ < 0 && has_focus() && keys_lead()) mark_focus(dc, rows);
}

void CListCtrl::paint_item(HDC dc, int index, bool parent_asks) {
    RECT bounds;
    if (!GetItemRect(index, &bounds)) return;
    if (view_kind() == LVS_REPORT) bounds.right = std::max(bounds.right, client().right);
    const bool selected = GetItemState(index, LVIS_SELECTED),
               focused = index == focused_ && has_focus();
    NMLVCUSTOMDRAW item{{{},
                         0,
                         dc,
                         bounds,
                         index,
                         (selected ? CDIS_SELECTED : 0) | (focused ? CDIS_FOCUS : 0),
                         GetItemData(index)},
                        IsWindowEnabled() ? text_colour_ : look::kFaint,
                        background_,
                        0};
    const Param answer = parent_asks ? ask_to_draw(item, CDDS_ITEMPREPAINT) : CDRF_DODEFAULT;
    if (answer & CDRF_SKIPDEFAULT) return;

    const COLORREF chosen =
        has_focus() || has_style(LVS_SHOWSELALWAYS) ? look::kAccentDim : look::kRaised;
    fill_rect(dc, bounds, selected ? chosen : item.clrTextBk);
    for (int column = 0; column < (view_kind() == LVS_REPORT ? header_.GetItemCount() : 1);
         ++column) {
        NMLVCUSTOMDRAW cell = item;
        cell.iSubItem = column;
        if (!GetSubItemRect(index, column, LVIR_LABEL, &cell.nmcd.rc)) return;
        if ((answer & CDRF_NOTIFYSUBITEMDRAW) &&
            (ask_to_draw(cell, CDDS_ITEMPREPAINT | CDDS_SUBITEM) & CDRF_SKIPDEFAULT))
            continue;
        if (!selected && cell.clrTextBk != item.clrTextBk)
            fill_rect(dc, cell.nmcd.rc, cell.clrTextBk);
        paint_cell(dc, index, column, cell);
    }
    // The item with the focus gets a frame when the selection doesn't show which one it is, and
    // whenever the user works with the keys.
    if (focused && (keys_lead() || !(selected && selected_count_ == 1))) mark_focus(dc, bounds);
}

void CListCtrl::paint_cell(HDC dc, int index, int column, const NMLVCUSTOMDRAW& cell) {
    const RECT& label = cell.nmcd.rc;
    if (is_empty(label)) return;
    const LVITEMW item = shown_item(index, column);
    if (RECT icon; column == 0 && images() && GetItemRect(index, &icon, LVIR_ICON)) {
        images()->Draw(dc, item.iImage, {icon.left, icon.top},
                       (item.state & LVIS_OVERLAYMASK) | (item.state & LVIS_CUT ? ILD_BLEND50 : 0));
    }
    platform::SetTextColor(dc, cell.clrText);
    if (view_kind() == LVS_ICON) {
        DrawText(dc, item.text, inflated(label, -kTextPadding / 2, 0),
                 DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
        return;
    }
    HDITEMW title;
    if (view_kind() == LVS_REPORT) header_.GetItem(column, &title);
    DrawText(dc, item.text, inflated(label, -kTextPadding, 0), cell_format(title.fmt));
}

void CListCtrl::paint_grid_lines(HDC dc) {
    const RECT rows = view();
    const int height = grid().cell.cy;
    for (int y = rows.top + height - scrolled().y % height; y <= rows.bottom; y += height) {
        fill_rect(dc, {rows.left, y - 1, rows.right, y}, look::kLine);
    }
    RECT title;
    for (int column = 0; header_.GetItemRect(column, &title); ++column) {
        const int x = title.right - scrolled().x;
        fill_rect(dc, {x - 1, rows.top, x, rows.bottom}, look::kLine);
    }
}

}  // namespace platform
