// The columns of a list view, and where its items lie.

#include <algorithm>

#include "platform/desktop/controls/list_view/list_view.h"

namespace platform {
namespace {

constexpr int kUsualColumnWidth = 100;
constexpr int kIconCellWidth = 104;
constexpr int kSmallCellWidth = 200;
constexpr int kGap = 4;  // around an image
constexpr int kLinesUnderAnIcon = 2;

}  // namespace

// A column's description has the same fields as a header's item, under other names and bits.
HDITEMW header_item(const LVCOLUMNW& column) {
    constexpr std::pair<uint32_t, uint32_t> kFields[] = {{LVCF_FMT, HDI_FORMAT},
                                                         {LVCF_WIDTH, HDI_WIDTH},
                                                         {LVCF_TEXT, HDI_TEXT},
                                                         {LVCF_IMAGE, HDI_IMAGE},
                                                         {LVCF_ORDER, HDI_ORDER}};
    HDITEMW item{0, column.cx, column.text, column.fmt, 0, column.iImage, column.iOrder};
    for (const auto& [of_column, of_header] : kFields)
        item.mask |= column.mask & of_column ? of_header : 0;
    return item;
}

void CListCtrl::SetExtendedStyle(uint32_t style) {
    extended_style_ = style;
    place_header();
    Invalidate(false);
}

void CListCtrl::SetImageList(const CImageList* images, int kind) {
    (kind == LVSIL_SMALL ? small_images_ : large_images_) = images;
    header_.SetImageList(small_images_);
    items_changed();
}

int CListCtrl::InsertColumn(int column, const std::u16string& title, int format, int width) {
    const LVCOLUMNW description{LVCF_FMT | LVCF_WIDTH | LVCF_TEXT, format,
                                width < 0 ? kUsualColumnWidth : width, title};
    return InsertColumn(column, &description);
}

int CListCtrl::InsertColumn(int column, const LVCOLUMNW* description) {
    if (!description) return -1;
    const HDITEMW item = header_item(*description);
    const int index = header_.InsertItem(column, &item);
    if (index < 0 || index == header_.GetItemCount() - 1) return index;
    for (Row& row : rows_) {
        if (index < std::ssize(row.texts)) row.texts.emplace(row.texts.begin() + index);
    }
    return index;
}

bool CListCtrl::DeleteColumn(int column) {
    if (!header_.DeleteItem(column)) return false;
    for (Row& row : rows_) {
        if (column < std::ssize(row.texts)) row.texts.erase(row.texts.begin() + column);
    }
    items_changed();
    return true;
}

int CListCtrl::GetColumnWidth(int column) const {
    HDITEMW item;
    return header_.GetItem(column, &item) ? item.cxy : 0;
}

bool CListCtrl::SetColumnWidth(int column, int width) {
    HDITEMW item{.mask = HDI_WIDTH};
    if (!header_.GetItem(column, &item)) return false;
    item.cxy = width;
    if (width < 0) {
        int widest = text_width(font(), item.text);
        const int image = column == 0 && images() ? images()->GetIconSize().cx + kGap : 0;
        for (auto [index, end] = items_in_view(); index < end; ++index) {
            widest = std::max(widest, image + text_width(font(), GetItemText(index, column)));
        }
        item.cxy = widest + 2 * kTextPadding;
    }
    return header_.SetItem(column, &item);
}

void CListCtrl::take_header_notice(const NMHDR& notice) {
    const auto column = [&] { return reinterpret_cast<const NMHEADERW&>(notice).iItem; };
    switch (notice.code) {
        case HDN_ITEMCHANGEDW:
            items_changed();
            break;
        case HDN_DIVIDERDBLCLICKW:
            SetColumnWidth(column(), LVSCW_AUTOSIZE);
            break;
        case HDN_ITEMCLICKW:
            tell_of_item(LVN_COLUMNCLICK, {.iSubItem = column()});
            break;
    }
}

void CListCtrl::layout_event() {
    update_scroll_bars();
    place_header();
}

// Windows that lie over cells move with them.
void CListCtrl::scroll_event(POINT by) {
    ScrollWindow(by.x, by.y);
    place_header();
}

void CListCtrl::place_header() {
    constexpr uint32_t kOwnStyles = HDS_BUTTONS | HDS_DRAGDROP;
    change_style_bits(header_.m_hWnd, kOwnStyles,
                      (has_style(LVS_NOSORTHEADER) ? 0 : HDS_BUTTONS) |
                          (extended_style_ & LVS_EX_HEADERDRAGDROP ? HDS_DRAGDROP : 0));
    const RECT rows = view();
    header_.SetWindowPos(HWND_TOP, -scrolled().x, 0, rows.right + scrolled().x, rows.top,
                         SWP_NOACTIVATE | (rows.top > 0 ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

RECT CListCtrl::view() const {
    RECT rows = client();
    if (view_kind() == LVS_REPORT && !has_style(LVS_NOCOLUMNHEADER))
        rows.top = std::max(kRowHeight, line_height());
    return rows;
}

const CImageList* CListCtrl::images() const {
    return view_kind() == LVS_ICON ? large_images_ : small_images_;
}

CListCtrl::Grid CListCtrl::grid() const {
    const SIZE image = images() ? images()->GetIconSize() : CSize();
    const int row = std::max({kRowHeight, line_height(), image.cy});
    const auto filled = [&](SIZE cell, bool by_columns) {
        return Grid{
            cell,
            std::max(1, by_columns ? height_of(view()) / cell.cy : width_of(view()) / cell.cx),
            by_columns};
    };
    switch (view_kind()) {
        case LVS_REPORT:
            return {{header_.GetTotalWidth(), row}, 1, false};
        case LVS_ICON:
            return filled({std::max(kIconCellWidth, image.cx),
                           image.cy + kLinesUnderAnIcon * line_height() + 4 * kGap},
                          false);
        default:
            return filled({kSmallCellWidth, row}, view_kind() == LVS_LIST);
    }
}

SIZE CListCtrl::content_size() {
    const Grid g = grid();
    const int runs = (GetItemCount() + g.run - 1) / g.run;
    return g.by_columns ? SIZE{runs * g.cell.cx, 0}
                        : SIZE{view_kind() == LVS_REPORT ? g.cell.cx : 0, runs * g.cell.cy};
}

RECT CListCtrl::cell_rect(int index) const {
    const Grid g = grid();
    const int run = index / g.run, place = index % g.run;
    return CRect(
        {(g.by_columns ? run : place) * g.cell.cx, (g.by_columns ? place : run) * g.cell.cy},
        g.cell);
}

std::pair<int, int> CListCtrl::items_in_view() const {
    const Grid g = grid();
    const int step = g.by_columns ? g.cell.cx : g.cell.cy,
              start = g.by_columns ? scrolled().x : scrolled().y;
    const int end = start + (g.by_columns ? width_of(view()) : height_of(view()));
    return {start / step * g.run, std::min(GetItemCount(), (end + step - 1) / step * g.run)};
}

int CListCtrl::GetTopIndex() { return items_in_view().first; }

int CListCtrl::GetCountPerPage() {
    const Grid g = grid();
    return g.run *
           std::max(1, g.by_columns ? width_of(view()) / g.cell.cx : height_of(view()) / g.cell.cy);
}

bool CListCtrl::GetSubItemRect(int index, int column, int part, RECT* rect) {
    if (!has(index)) return false;
    RECT cell = moved(cell_rect(index), POINT{0, view().top} - scrolled());
    if (view_kind() == LVS_REPORT && (column > 0 || part != LVIR_BOUNDS)) {
        RECT title;
        if (!header_.GetItemRect(column, &title)) return false;
        cell = {cell.left + title.left, cell.top, cell.left + title.right, cell.bottom};
    }
    *rect = cell;
    if (part == LVIR_BOUNDS) return true;

    const SIZE image = column == 0 && images() ? images()->GetIconSize() : CSize();
    if (view_kind() == LVS_ICON) {
        const CRect icon({(cell.left + cell.right - image.cx) / 2, cell.top + 2 * kGap}, image);
        *rect = part == LVIR_ICON
                    ? RECT(icon)
                    : RECT{cell.left, icon.bottom + kGap, cell.right, cell.bottom - kGap};
    } else if (part == LVIR_ICON) {
        *rect = CRect({cell.left + kTextPadding, (cell.top + cell.bottom - image.cy) / 2}, image);
    } else if (image.cx > 0) {
        rect->left = std::min(cell.right, cell.left + image.cx + kGap);
    }
    return true;
}

int CListCtrl::HitTest(POINT point) {
    if (!contains(view(), point)) return -1;
    const POINT inside = point - POINT{0, view().top} + scrolled();
    for (auto [index, end] = items_in_view(); index < end; ++index) {
        RECT cell = cell_rect(index);
        if (view_kind() == LVS_REPORT) cell.right = INT32_MAX;
        if (contains(cell, inside)) return index;
    }
    return -1;
}

bool CListCtrl::EnsureVisible(int index, bool partly_is_enough) {
    if (!has(index)) return false;
    const auto [first, end] = items_in_view();
    RECT cell = cell_rect(index);
    if (view_kind() == LVS_REPORT) cell.left = cell.right = scrolled().x;
    if (!partly_is_enough || index < first || index >= end) reveal(cell);
    return true;
}

}  // namespace platform
