// The items of a tree, and the rows that they make when some are folded. It needs no window.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/types.h"

namespace zn {

// A number that is never used again, so that the number of a deleted item finds nothing. 0 is no
// item; it is the parent of the items at the top.
using HTREEITEM = Param;

class TreeItems {
 public:
    struct Item {
        std::u16string text{};
        int image = -1;
        Param data = 0;
        bool checked = false;
    };
    struct Row {
        HTREEITEM item;
        int depth;
    };

    HTREEITEM insert(Item item, HTREEITEM parent);  // as the last child; 0 if `parent` is missing
    bool erase(HTREEITEM item);                     // with all below it
    void clear();

    const Item* find(HTREEITEM item) const;
    Item* find(HTREEITEM item);
    HTREEITEM parent(HTREEITEM item) const;
    HTREEITEM first_child(HTREEITEM item) const;
    HTREEITEM next_sibling(HTREEITEM item) const;

    bool is_folded(HTREEITEM item) const;
    void fold(HTREEITEM item, bool folded);

    const std::vector<Row>& rows() const;
    int row_of(HTREEITEM item) const;  // -1 when it is not shown

 private:
    struct Node {
        Item item{};
        HTREEITEM parent = 0;
        std::vector<HTREEITEM> children{};  // ascending
        bool folded = false;
    };

    const Node& node(HTREEITEM item) const;
    void add_rows(HTREEITEM parent, int depth) const;

    std::map<HTREEITEM, Node> nodes_{{0, {}}};
    HTREEITEM last_ = 0;
    mutable std::vector<Row> rows_;  // emptied by each change, and made again when asked for
};

}  // namespace zn
