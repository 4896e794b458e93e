#include "gui/controls/grid/grid_child_ctrl.h"

#include <algorithm>
#include <utility>

#include "common/text/copy_text.h"
#include "gui/controls/shared/painting.h"

namespace zn {

// ---- Columns

int GridChildCtrl::InsertColumn(int index, int width, const char16_t* title, uint32_t type,
                                uint32_t format) {
    if (index != -1 && !has_column(index)) return -1;
    if (index == -1) index = GetColumnCount();
    layout_.columns.insert(layout_.columns.begin() + index,
                           {width, title ? title : u"", type, format});
    content_changed();
    return index;
}

int GridChildCtrl::RemColumn(int column) {
    if (!has_column(column)) return 0;
    layout_.columns.erase(layout_.columns.begin() + column);
    content_changed();
    return 1;
}

void GridChildCtrl::RemAllColumn() {
    layout_.columns.clear();
    content_changed();
}

int GridChildCtrl::GetColumnWidth(int column) const {
    return has_column(column) ? layout_.columns[column].width : -1;
}

int GridChildCtrl::SetColumnWidth(int column, int width) {
    if (!has_column(column)) return 0;
    layout_.columns[column].width = width;
    content_changed();
    return 1;
}

uint32_t GridChildCtrl::GetColumnType(int column) const {
    return has_column(column) ? layout_.columns[column].type : 0;
}

uint32_t GridChildCtrl::GetColumnFormat(int column) const {
    return has_column(column) ? layout_.columns[column].format : 0;
}

int GridChildCtrl::SetColumnFormat(int column, uint32_t format) {
    if (!has_column(column)) return 0;
    layout_.columns[column].format = format;
    Invalidate(false);
    return 1;
}

int GridChildCtrl::GetColumnText(int column, char16_t* title, int size) const {
    return has_column(column) && copy_text(layout_.columns[column].title, title, size);
}

int GridChildCtrl::SetColumnText(int column, const char16_t* title) {
    if (!has_column(column)) return 0;
    layout_.columns[column].title = title ? title : u"";
    Invalidate(false);
    return 1;
}

void GridChildCtrl::MergeColumn(int column, int merge) {
    if (!has_column(column) || !has_column(column + 1)) return;
    layout_.columns[column].merges = merge;
    content_changed();
}

// ---- Rows

int GridChildCtrl::InsertItem(int index) {
    if (!m_hWnd || (index != -1 && !has_row(index))) return -1;
    if (index == -1) index = GetItemCount();
    std::vector<Slot> slots;
    for (const GridColumn& column : layout_.columns)
        slots.push_back({make_cell(*this, column.type, column.format)});
    rows_.insert(rows_.begin() + index, std::move(slots));
    for (int column = 0; column < GetColumnCount(); ++column) {
        NMGRIDCELL notice{{nullptr, 0, kGridCellMade}, index, column, cell_at(index, column)};
        SendNotify(&notice.hdr);
    }
    content_changed();
    return index;
}

// Takes the row out of the table first, because its cells notify the owner when they end.
int GridChildCtrl::RemItem(int row) {
    if (!has_row(row)) return 0;
    const std::vector<Slot> slots = std::move(rows_[row]);
    rows_.erase(rows_.begin() + row);
    for (const Slot& slot : slots) remove_cell(*this, slot.cell);
    content_changed();
    return 1;
}

void GridChildCtrl::RemAllItem() {
    for (const std::vector<Slot>& slots : std::exchange(rows_, {})) {
        for (const Slot& slot : slots) remove_cell(*this, slot.cell);
    }
    content_changed();
}

int GridChildCtrl::EnableItem(int row, int enable) {
    if (!has_row(row)) return 0;
    for (const Slot& slot : std::vector(rows_[row])) {
        if (slot.cell.type != kCheckCell) enable_window(handle_of(slot.cell.window), enable);
    }
    return 1;
}

void GridChildCtrl::SetItemHeight(int height) {
    layout_.row_height = std::max(1, height);
    content_changed();
}

void GridChildCtrl::GetItemIntv(int& horizontal, int& vertical) const {
    horizontal = layout_.horz_gap;
    vertical = layout_.vert_gap;
}

void GridChildCtrl::SetItemIntv(int horizontal, int vertical) {
    layout_.horz_gap = horizontal;
    layout_.vert_gap = vertical;
    content_changed();
}

// ---- The window

void GridChildCtrl::OnPreInit(PreInitEvent* event) { event->create->style |= WS_CLIPCHILDREN; }

void GridChildCtrl::OnRelease(ReleaseEvent* event) {
    RemAllItem();
    layout_.columns.clear();
    ScrolledCtrl::OnRelease(event);
}

// Hides the cell while it would lie under the titles. A cell that the owner hid while it was in
// view stays hidden.
void GridChildCtrl::place(Slot& slot, int row, int column) {
    CWnd* const window = slot.cell.window;
    if (!window) return;
    const RECT rect =
        has_column(column) ? moved(layout_.cell_rect(row, column), {0, -scrolled()}) : RECT{};
    const bool under_titles = rect.top < layout_.row_height;
    if (under_titles && (window->GetStyle() & WS_VISIBLE)) {
        slot.covered = true;
        window->ShowWindow(SW_HIDE);
    }
    if (rect != screen_to_client(m_hWnd, window_rect(window->m_hWnd))) window->MoveWindow(rect);
    if (!under_titles && std::exchange(slot.covered, false)) window->ShowWindow(SW_SHOWNA);
}

void GridChildCtrl::scroll_event() {
    for (int row = 0; has_row(row); ++row) {
        for (int column = 0; has_row(row) && column < std::ssize(rows_[row]); ++column)
            place(rows_[row][column], row, column);
    }
    Invalidate(false);
}

// Titles have the text colour of a label, if the grid's drawing has one.
void GridChildCtrl::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    for (int index = 0; index < GetColumnCount(); ++index) {
        const GridColumn& column = layout_.columns[index];
        const uint32_t side = column.format & kGridCenter  ? DT_CENTER
                              : column.format & kGridRight ? DT_RIGHT
                                                           : DT_LEFT;
        paint_text(*event->dc, GetFontFromId(), ink_of(m_hWnd, GetColorFromId(IDDRI_LBL_TCOLOR)),
                   column.title, layout_.title_rect(index), kOneLine | side);
    }
}

bool GridChildCtrl::takes_focus(const Slot& slot) {
    const auto& [cell, covered] = slot;
    return cell.window && cell.type != kLabelCell && cell.window->IsWindowEnabled() &&
           (covered || (cell.window->GetStyle() & WS_VISIBLE));
}

void GridChildCtrl::focus_cell(int row, HWND cell) {
    reveal(row * layout_.row_height, (row + 1) * layout_.row_height);
    set_focus(cell);
}

// Moves the focus to the next cell that takes input, or without `from` to the first. False when
// there is none.
bool GridChildCtrl::move_focus(HWND from, int direction) {
    std::vector<std::pair<HWND, int>> stops;  // with their rows
    for (int row = 0; has_row(row); ++row) {
        for (const Slot& slot : rows_[row]) {
            if (takes_focus(slot)) stops.emplace_back(slot.cell.window->m_hWnd, row);
        }
    }
    if (direction < 0) std::ranges::reverse(stops);
    auto next = stops.begin();
    if (from) next = std::ranges::find(stops, from, &std::pair<HWND, int>::first);
    if (next == stops.end() || (from && ++next == stops.end())) return false;
    focus_cell(next->second, next->first);
    return true;
}

// Moves the focus up or down, but not from sliders and combo boxes: they need these keys
// themselves.
bool GridChildCtrl::move_along_column(HWND from, int direction) {
    int row = 0, column = 0;
    if (!FindItem(window_id(from), row, column)) return false;
    const uint32_t type = cell_at(row, column).type;
    if (type == kSliderCell || type == kComboCell) return false;
    while (has_row(row += direction)) {
        if (column < std::ssize(rows_[row]) && takes_focus(rows_[row][column]))
            return focus_cell(row, rows_[row][column].cell.window->m_hWnd), true;
    }
    return true;
}

int GridChildCtrl::OnKeyPress(KeyEvent* event) {
    const bool leaves = is_key_down(VK_CONTROL), is_tab = event->key == VK_TAB;
    if (is_tab && !leaves && move_focus(focus_window(), is_key_down(VK_SHIFT) ? -1 : 1)) return 1;
    if ((event->key == VK_UP && move_along_column(event->window, -1)) ||
        (event->key == VK_DOWN && move_along_column(event->window, 1)))
        return 1;
    return ScrolledCtrl::OnKeyPress(event);
}

// Passes the focus on to the first cell, except when it comes from one of the cells: a cell that is
// scrolled away gives the focus to the grid, which must not scroll back then.
void GridChildCtrl::OnFocusIn(FocusEvent* event) {
    if (!IsChild(event->other)) move_focus(nullptr, 1);
}

int GridChildCtrl::OnNotify(NotifyEvent* event) {
    SendParentNotify(event);
    return 1;
}

int GridChildCtrl::OnCommand(CmdEvent* event) {
    SendParentCmd(event);
    return 1;
}

}  // namespace zn
