#include "gui/controls/cameras/status_table.h"

#include <algorithm>

namespace zn {
namespace {

constexpr size_t kLongestText = 99;

}  // namespace

const StatusTable::Cell* StatusTable::find(int index, int column) const {
    return element_at(rows_, index) ? element_at(rows_[index], column) : nullptr;
}

void StatusTable::take(Cell& cell, const tagCSItem& item) {
    cell.mask |= item.mask;
    if (item.mask & tagCSItem::kText) cell.text = item.text.substr(0, kLongestText);
    if (item.mask & tagCSItem::kValue) cell.value = item.value;
    if (!(item.mask & tagCSItem::kImage)) return;
    if (cell.images.empty()) cell.images.emplace_back();
    cell.images[0] = item.image;
}

void StatusTable::set_groups(int count) {
    groups_ = std::max(count, 1);
    group_size_ = 0;
    grow_groups();
}

void StatusTable::grow_groups() {
    group_size_ = std::max(group_size_, (count_of(rows_) + groups_ - 1) / groups_);
    on_change();
}

int StatusTable::InsertItem(int index, const tagCSItem* item) {
    if (!item || index != count_of(rows_) || column_count() == 0) return -1;
    take(rows_.emplace_back(1)[0], *item);
    grow_groups();
    return index;
}

int StatusTable::InsertSubItem(int index, int column, const tagCSItem* item) {
    if (!item || !element_at(rows_, index)) return -1;
    std::vector<Cell>& row = rows_[index];
    if (column < 0 || column >= column_count() || column > count_of(row)) return -1;
    take(*row.emplace(row.begin() + column), *item);
    return on_change(), column;
}

int StatusTable::AddSubItem(int index, const tagCSItem* item) {
    return element_at(rows_, index) ? InsertSubItem(index, count_of(rows_[index]), item) : -1;
}

int StatusTable::SetItem(int index, const tagCSItem* item) {
    if (column_count() == 0) return -1;
    return index == count_of(rows_) ? InsertItem(index, item) >= 0 : SetSubItem(index, 0, item);
}

int StatusTable::SetSubItem(int index, int column, const tagCSItem* item) {
    if (!item || !element_at(rows_, index)) return 0;
    if (column_count() == 0) return -1;
    if (!find(index, column)) return InsertSubItem(index, column, item) >= 0;
    take(rows_[index][column], *item);
    on_change();
    return tell(kItemChanged, index), 1;
}

int StatusTable::SetItemText(int index, int column, const char16_t* text) {
    const tagCSItem item{tagCSItem::kText, text ? text : u""};
    return find(index, column) ? SetSubItem(index, column, &item) : 0;
}

int StatusTable::SetItemImage(int index, int column, int slot, int image) {
    if (!find(index, column) || slot < 0 || image < 0) return 0;
    if (column_count() == 0) return -1;
    Cell& cell = rows_[index][column];
    if (slot > count_of(cell.images)) return 0;
    if (slot == count_of(cell.images)) cell.images.emplace_back();
    cell.images[slot] = image;
    cell.mask |= tagCSItem::kImage;
    on_change();
    return tell(kItemChanged, index), 1;
}

int StatusTable::GetSubItem(int index, int column, tagCSItem* item) const {
    const Cell* const cell = find(index, column);
    if (!cell || !item) return 0;
    *item = {item->mask | cell->mask, cell->text, cell->images.empty() ? 0 : cell->images[0],
             cell->value};
    return 1;
}

std::u16string StatusTable::GetItemText(int index, int column) const {
    return find(index, column) ? find(index, column)->text : u"";
}

std::vector<int> StatusTable::GetItemImages(int index, int column) const {
    return find(index, column) ? find(index, column)->images : std::vector<int>{};
}

int StatusTable::DeleteItem(int index) {
    if (!element_at(rows_, index)) return 0;
    rows_.erase(rows_.begin() + index);
    on_change();
    return tell(kItemDeleted, index), 1;
}

void StatusTable::DeleteAllItems() {
    rows_.clear();
    on_change();
    tell(kItemDeleted, -1);
}

}  // namespace zn
