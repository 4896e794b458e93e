// The rows of a list of camera states. Each is a row of cells with a text, small images or both.
// The list shows the rows in groups side by side, and fills the first group from top to bottom,
// then the second. Only programs outside the suite use it.
#pragma once

#include <string>
#include <vector>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

// The mask says which fields count; a getter adds to it those that the cell has.
struct tagCSItem {
    static constexpr uint32_t kText = 0x1, kImage = 0x2, kValue = 0x4;
    uint32_t mask = 0;
    std::u16string text{};  // what is beyond 99 characters is cut off
    int image = 0;
    Param value = 0;
};

// The insertions return the new index, or -1. The setters return 1, 0 for a cell that does not
// exist, or -1 when there are no columns.
class StatusTable : public Model {
 public:
    // Notifications. DeleteAllItems sends a single kItemDeleted, with the index -1.
    static constexpr int32_t kItemChanged = -97;
    static constexpr int32_t kItemDeleted = -96;

    int InsertItem(int index, const tagCSItem* item);  // only at the end
    int AddItem(const tagCSItem* item) { return InsertItem(count_of(rows_), item); }
    int InsertSubItem(int index, int column, const tagCSItem* item);
    int AddSubItem(int index, const tagCSItem* item);
    // SetItem adds an item when the index is that after the last one. SetSubItem adds a cell when
    // the column is that after the item's last cell.
    int SetItem(int index, const tagCSItem* item);
    int SetSubItem(int index, int column, const tagCSItem* item);
    int SetItemText(int index, int column, const char16_t* text);
    int SetItemImage(int index, int column, int slot, int image);

    int GetItem(int index, tagCSItem* item) const { return GetSubItem(index, 0, item); }
    int GetSubItem(int index, int column, tagCSItem* item) const;
    std::u16string GetItemText(int index, int column) const;
    std::vector<int> GetItemImages(int index, int column) const;
    int GetItemCount() const { return rows_.empty() ? -1 : count_of(rows_); }

    int DeleteItem(int index);
    void DeleteAllItems();

    int GetMultiColumn() const { return groups_; }
    // The number of rows in a group. It grows with the items, and does not shrink when they are
    // deleted.
    int group_size() const { return group_size_; }

 protected:
    struct Cell {
        uint32_t mask = 0;
        std::u16string text{};
        std::vector<int> images{};
        Param value = 0;
    };

    virtual int column_count() const = 0;
    virtual void tell(int32_t /*code*/, int /*index*/) {}
    void set_groups(int count);
    const std::vector<std::vector<Cell>>& rows() const { return rows_; }

 private:
    const Cell* find(int index, int column) const;
    static void take(Cell& cell, const tagCSItem& item);
    void grow_groups();

    std::vector<std::vector<Cell>> rows_;
    int groups_ = 1, group_size_ = 0;
};

}  // namespace zn
