#include "platform/desktop/controls/list_view/header.h"

#include <algorithm>
#include <utility>

#include "platform/text/format.h"

namespace platform {
namespace {

constexpr char16_t kColumnsProperty[] = u"ZN columns";
constexpr int kEdgeReach = 4;  // how near the mouse must be to grip an edge

}  // namespace

uint32_t cell_format(int fmt) {
    const int side = fmt & HDF_JUSTIFYMASK;
    return DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS |
           (side == HDF_RIGHT    ? DT_RIGHT
            : side == HDF_CENTER ? DT_CENTER
                                 : DT_LEFT);
}

CHeaderCtrl::CHeaderCtrl() : NativeControl(u"Header") {}

// The columns of the object that made the window. This object may have been attached to that window
// later, and then has no columns of its own.
std::vector<HDITEMW>& CHeaderCtrl::columns() const {
    const Param shared = window_property(m_hWnd, kColumnsProperty);
    return shared ? record_of<std::vector<HDITEMW>>(shared) : own_columns_;
}

int CHeaderCtrl::InsertItem(int index, const HDITEMW* item) {
    if (index < 0 || !item) return -1;
    const int count = GetItemCount();
    index = std::min(index, count);
    columns().insert(columns().begin() + index, HDITEMW{.iOrder = count});
    move_column(index, index);
    SetItem(index, item);
    return index;
}

bool CHeaderCtrl::DeleteItem(int index) {
    if (!has(index)) return false;
    move_column(index, GetItemCount() - 1);
    columns().erase(columns().begin() + index);
    Invalidate(false);
    return true;
}

bool CHeaderCtrl::GetItem(int index, HDITEMW* item) const {
    if (!has(index)) return false;
    const uint32_t mask = item->mask;
    *item = columns()[index];
    item->mask = mask;
    return true;
}

bool CHeaderCtrl::SetItem(int index, const HDITEMW* item) {
    if (!has(index)) return false;
    HDITEMW& column = columns()[index];
    const HDITEMW before = column;
    if (item->mask & HDI_WIDTH) column.cxy = std::max(0, item->cxy);
    if (item->mask & HDI_TEXT) column.text = item->text;
    if (item->mask & HDI_FORMAT) column.fmt = item->fmt;
    if (item->mask & HDI_LPARAM) column.lParam = item->lParam;
    if (item->mask & HDI_IMAGE) column.iImage = item->iImage;
    if (item->mask & HDI_ORDER) move_column(index, std::clamp(item->iOrder, 0, GetItemCount() - 1));
    // Without a change nothing is told, because some parents set the widths whenever they paint.
    if (column == before) return true;
    Invalidate(false);
    tell(HDN_ITEMCHANGEDW, index);
    return true;
}

void CHeaderCtrl::move_column(int index, int order) {
    const int from = columns()[index].iOrder;
    for (HDITEMW& other : columns()) {
        if (other.iOrder > from) --other.iOrder;
        if (other.iOrder >= order) ++other.iOrder;
    }
    columns()[index].iOrder = order;
}

bool CHeaderCtrl::GetItemRect(int index, RECT* rect) const {
    const std::vector<HDITEMW>& all = columns();
    if (index < 0 || index >= std::ssize(all)) return false;
    int left = 0;
    for (const HDITEMW& other : all) left += other.iOrder < all[index].iOrder ? other.cxy : 0;
    *rect = {left, 0, left + all[index].cxy, client().bottom};
    return true;
}

int CHeaderCtrl::GetTotalWidth() const {
    int width = 0;
    for (const HDITEMW& column : columns()) width += column.cxy;
    return width;
}

std::u16string CHeaderCtrl::Describe() const {
    std::vector<HDITEMW> ordered = columns();
    std::ranges::sort(ordered, {}, &HDITEMW::iOrder);
    std::u16string lines;
    for (const HDITEMW& column : ordered)
        lines += format(u"%s %d\n", column.text.c_str(), column.cxy);
    return lines;
}

Param CHeaderCtrl::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_CREATE)
        set_window_property(m_hWnd, kColumnsProperty, as_param(&own_columns_));
    if (message == WM_SETCURSOR && edge_at(screen_to_client(m_hWnd, cursor_position()).x) >= 0) {
        set_cursor(LoadCursor(IDC_SIZEWE));
        return 1;
    }
    return NativeControl::DefWindowProc(message, wParam, lParam);
}

void CHeaderCtrl::paint_event(HDC dc) {
    fill_rect(dc, client(), look::kRaised);
    SetTextColor(dc, IsWindowEnabled() ? look::kMuted : look::kFaint);
    for (int index = 0; index < GetItemCount(); ++index) {
        const HDITEMW& column = columns()[index];
        CRect cell;
        GetItemRect(index, &cell);
        if (is_pressed() && index == pressed_column_ && has_style(HDS_BUTTONS))
            fill_rect(dc, cell, look::kHover);
        cell.DeflateRect(kTextPadding, 0);
        if (images_ && images_->Draw(dc, column.iImage,
                                     {cell.left, (cell.bottom - images_->GetIconSize().cy) / 2})) {
            cell.left += images_->GetIconSize().cx + kTextPadding / 2;
        }
        DrawText(dc, column.text, cell, cell_format(column.fmt));
    }
}

int CHeaderCtrl::column_at(int x) const {
    RECT cell;
    for (int index = 0; GetItemRect(index, &cell); ++index) {
        if (x >= cell.left && x < cell.right) return index;
    }
    return -1;
}

// The column whose right edge is near `x`, or -1. A column of width 0 has the same edge as the one
// before it. Just right of that edge, the column of width 0 is found, so that it can be widened
// again.
int CHeaderCtrl::edge_at(int x) const {
    int found = -1;
    RECT cell;
    for (int index = 0; GetItemRect(index, &cell); ++index) {
        if (std::abs(x - cell.right) <= kEdgeReach && (found < 0 || x > cell.right)) found = index;
    }
    return found;
}

void CHeaderCtrl::tell(int32_t code, int index) {
    if (!has(index)) return;
    HDITEMW column = columns()[index];
    column.mask = HDI_WIDTH;
    NMHEADERW notice{{}, index, &column};
    notify_parent(code, notice.hdr);
}

void CHeaderCtrl::press_event(POINT at, uint32_t, bool twice) {
    const int edge = edge_at(at.x);
    pressed_column_ = edge < 0 ? column_at(at.x) : -1;
    dragged_edge_ = twice ? -1 : edge;
    if (edge >= 0) grip_ = columns()[edge].cxy - client_to_screen(m_hWnd, at).x;
    Invalidate(false);
    if (twice) tell(HDN_DIVIDERDBLCLICKW, edge);
}

void CHeaderCtrl::move_event(POINT at) {
    const HDITEMW width{.mask = HDI_WIDTH, .cxy = client_to_screen(m_hWnd, at).x + grip_};
    if (is_pressed()) SetItem(dragged_edge_, &width);
}

void CHeaderCtrl::release_event(POINT at) {
    Invalidate(false);
    if (dragged_edge_ >= 0) return tell(HDN_ENDTRACKW, dragged_edge_);
    const int target = column_at(at.x);
    if (target < 0) return;
    if (target != pressed_column_ && has_style(HDS_DRAGDROP)) {
        const HDITEMW place{.mask = HDI_ORDER, .iOrder = columns()[target].iOrder};
        SetItem(pressed_column_, &place);
    } else if (target == pressed_column_ && contains(client(), at) && has_style(HDS_BUTTONS)) {
        tell(HDN_ITEMCLICKW, target);
    }
}

}  // namespace platform
