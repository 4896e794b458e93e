#include "gui/controls/navigation/tree_items.h"

#include <algorithm>

namespace zn {

const TreeItems::Node& TreeItems::node(HTREEITEM item) const {
    static const Node none;
    const auto found = nodes_.find(item);
    return found == nodes_.end() ? none : found->second;
}

HTREEITEM TreeItems::insert(Item item, HTREEITEM parent) {
    if (!nodes_.contains(parent)) return 0;
    nodes_[++last_] = {std::move(item), parent};
    nodes_[parent].children.push_back(last_);
    rows_.clear();
    return last_;
}

bool TreeItems::erase(HTREEITEM item) {
    if (!find(item)) return false;
    while (!node(item).children.empty()) erase(node(item).children.back());
    std::erase(nodes_[parent(item)].children, item);
    nodes_.erase(item);
    rows_.clear();
    return true;
}

void TreeItems::clear() {
    nodes_ = {{0, {}}};
    rows_.clear();
}

const TreeItems::Item* TreeItems::find(HTREEITEM item) const {
    return item && nodes_.contains(item) ? &node(item).item : nullptr;
}

TreeItems::Item* TreeItems::find(HTREEITEM item) {
    return item && nodes_.contains(item) ? &nodes_[item].item : nullptr;
}

HTREEITEM TreeItems::parent(HTREEITEM item) const { return node(item).parent; }

HTREEITEM TreeItems::first_child(HTREEITEM item) const {
    return node(item).children.empty() ? 0 : node(item).children.front();
}

HTREEITEM TreeItems::next_sibling(HTREEITEM item) const {
    const std::vector<HTREEITEM>& siblings = node(parent(item)).children;
    const auto next = std::ranges::upper_bound(siblings, item);
    return find(item) && next != siblings.end() ? *next : 0;
}

bool TreeItems::is_folded(HTREEITEM item) const { return node(item).folded; }

void TreeItems::fold(HTREEITEM item, bool folded) {
    if (!find(item) || !first_child(item)) return;
    nodes_[item].folded = folded;
    rows_.clear();
}

void TreeItems::add_rows(HTREEITEM parent, int depth) const {
    for (const HTREEITEM child : node(parent).children) {
        rows_.push_back({child, depth});
        if (!is_folded(child)) add_rows(child, depth + 1);
    }
}

const std::vector<TreeItems::Row>& TreeItems::rows() const {
    if (rows_.empty()) add_rows(0, 0);
    return rows_;
}

int TreeItems::row_of(HTREEITEM item) const {
    const auto found = std::ranges::find(rows(), item, &Row::item);
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

}  // namespace zn
