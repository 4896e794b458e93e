#include "gui/res/inheritance.h"

#include <algorithm>
#include <span>
#include <utility>

namespace zn::res {
namespace {

// Follows the element names of `below` down from `node`, and gives the parent of the first element
// that they lead to.
Node* first_parent(Node& node, std::span<const std::u16string> below) {
    for (Node& child : node.children) {
        if (child.name != below.front()) continue;
        if (below.size() == 1) return &node;
        if (Node* parent = first_parent(child, below.subspan(1))) return parent;
    }
    return nullptr;
}

}  // namespace

void Bases::resolve(const std::u16string& root_name, Node& table) {
    if (!files_.empty()) resolve(Place{root_name}, table);
}

std::vector<std::u16string> Bases::take_unknown() { return std::exchange(unknown_, {}); }

// `place` is the place of the element's parent. Sets `resolved` before it looks at the base,
// because otherwise two elements that are each other's base would resolve each other for ever.
void Bases::resolve(Place place, Node& element) {
    if (!element.attributes[u"id"] || std::exchange(element.resolved, true)) return;
    place.push_back(element.name);
    const char16_t* const base_id = element.attributes[u"base"];
    if (!base_id) {
        for (Node& child : element.children) resolve(place, child);
        return;
    }
    Node* const base = find(place, base_id);
    if (!base) unknown_.push_back(base_id);
    if (!base || base == &element) return;
    if (base->attributes[u"base"]) resolve(Place(place.begin(), place.end() - 1), *base);
    merge(place, *base, element);
}

void Bases::merge(const Place& place, Node& base, Node& element) {
    element.attributes.inherit(base.attributes);
    for (Node& child : base.children) {
        if (child.attributes[u"base"]) resolve(place, child);
    }
    // Walks a copy, because in a circle of bases `base` and `element` may lie inside each other.
    for (Node& child : std::vector(base.children)) {
        const char16_t* const id = child.attributes[u"id"];
        if (!id) continue;
        auto own = std::ranges::find_if(element.children, [&](const Node& candidate) {
            return same_word(candidate.attributes[u"id"], id);
        });
        if (own == element.children.end()) {
            own = element.children.insert(own, Node{child.name, {}, {}, true});
        } else if (same_word(own->attributes[u"unused"], u"true")) {
            element.children.erase(own);
            continue;
        }
        Place below = place;
        below.push_back(child.name);
        merge(below, child, *own);
    }
}

Node* Bases::find(const Place& place, const char16_t* id) {
    for (auto& [path, root] : files_) {
        Node* const parent =
            root.name == place[0] ? first_parent(root, std::span(place).subspan(1)) : nullptr;
        if (!parent) continue;
        for (Node& candidate : parent->children) {
            if (candidate.name == place.back() && same_word(candidate.attributes[u"id"], id))
                return &candidate;
        }
    }
    return nullptr;
}

}  // namespace zn::res
