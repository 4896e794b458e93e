// What the cells of a grid show, by row and column.

#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/grid/grid_child_ctrl.h"

namespace zn {
namespace {

// Calls `work` if the cell is a `Control`, and returns whether it is one.
template <class Control, class Work>
int with(const GridCell& cell, Work work) {
    Control* const control = cell.as<Control>();
    if (control) work(*control);
    return control != nullptr;
}

std::u16string value_of(const GridCell& cell) {
    if (!cell.window) return {};
    const bool has_state = cell.as<Button>() || cell.as<SliderCtrl>();
    return has_state ? cell.window->Describe() : cell.window->GetWindowText();
}

}  // namespace

GridCell GridChildCtrl::cell_at(int row, int column) const {
    const bool exists = has_row(row) && column >= 0 && column < std::ssize(rows_[row]);
    return exists ? rows_[row][column].cell : GridCell();
}

int GridChildCtrl::FindItem(uint32_t id, int& row, int& column) const {
    for (row = 0; has_row(row); ++row) {
        for (column = 0; column < std::ssize(rows_[row]); ++column) {
            const CWnd* const window = rows_[row][column].cell.window;
            if (window && window->GetDlgCtrlID() == id) return 1;
        }
    }
    row = column = -1;
    return 0;
}

std::u16string GridChildCtrl::Describe() const {
    std::u16string lines;
    for (const std::vector<Slot>& slots : rows_) {
        for (const Slot& slot : slots)
            lines += value_of(slot.cell) + (&slot == &slots.back() ? u'\n' : u'\t');
    }
    return lines;
}

HWND GridChildCtrl::text_cell(int row, int column) const {
    const GridCell cell = cell_at(row, column);
    return cell.type == kLabelCell || cell.type == kEditCell ? handle_of(cell.window) : nullptr;
}

int GridChildCtrl::GetItemText(int row, int column, WndTextTarget target) const {
    const HWND cell = text_cell(row, column);
    return cell && zn::GetWndText(cell, target);
}

int GridChildCtrl::GetItemText(int row, int column, char16_t* text, int size) const {
    const HWND cell = text_cell(row, column);
    return cell && zn::GetWndText(cell, text, size);
}

int GridChildCtrl::SetItemText(int row, int column, const WndText& text) {
    const HWND cell = text_cell(row, column);
    return cell && zn::SetWndText(cell, text);
}

int GridChildCtrl::GetItemRange(int row, int column, int& least, int& most) const {
    return with<SliderCtrl>(cell_at(row, column), [&](auto& it) { it.GetRange(least, most); });
}

int GridChildCtrl::SetItemRange(int row, int column, int least, int most) {
    return with<SliderCtrl>(cell_at(row, column), [&](auto& it) { it.SetRange(least, most); });
}

int GridChildCtrl::GetItemValue(int row, int column, int& value) const {
    return with<SliderCtrl>(cell_at(row, column), [&](auto& it) { value = it.GetPos(); });
}

int GridChildCtrl::SetItemValue(int row, int column, int value) {
    return with<SliderCtrl>(cell_at(row, column), [&](auto& it) { it.SetPos(value); });
}

int GridChildCtrl::GetItemCurSel(int row, int column, int& item) const {
    return with<ComboBox>(cell_at(row, column), [&](auto& it) { item = it.GetCurSel(); });
}

int GridChildCtrl::SetItemCurSel(int row, int column, int item) {
    return with<ComboBox>(cell_at(row, column), [&](auto& it) { it.SetCurSel(item); });
}

int GridChildCtrl::GetItemData(int row, int column, int item, int& data) const {
    return with<ComboBox>(cell_at(row, column),
                          [&](auto& it) { data = static_cast<int>(it.GetItemData(item)); });
}

int GridChildCtrl::GetItemData(int row, int column, int item, uint16_t& data) const {
    int whole = 0;
    const int found = GetItemData(row, column, item, whole);
    data = static_cast<uint16_t>(whole);
    return found;
}

int GridChildCtrl::GetItemState(int row, int column, uint32_t& states) const {
    return with<Button>(cell_at(row, column), [&](auto& it) { states = it.GetState(); });
}

int GridChildCtrl::SetItemState(int row, int column, uint32_t states) {
    return with<Button>(cell_at(row, column), [&](auto& it) { it.SetState(states); });
}

int GridChildCtrl::GetItemCheck(int row, int column, uint32_t& check) const {
    return with<Button>(cell_at(row, column), [&](auto& it) { check = it.GetCheck(); });
}

int GridChildCtrl::SetItemCheck(int row, int column, uint32_t check) {
    return with<Button>(cell_at(row, column), [&](auto& it) { it.SetCheck(check); });
}

}  // namespace zn
