#include "common/xml/document.h"

#include <algorithm>
#include <utility>

#include "common/text/wildcard.h"
#include "platform/text/scan.h"

namespace zn {

XmlText::XmlText(std::u16string_view text) : size_(text.size()), owned_(true) {
    char16_t* copy = new char16_t[text.size() + 1];
    *std::copy(text.begin(), text.end(), copy) = 0;
    text_ = copy;
}

XmlText XmlText::borrowed(const char16_t* text, size_t size) {
    XmlText made;
    made.text_ = text;
    made.size_ = size;
    return made;
}

void XmlText::swap(XmlText& other) noexcept {
    std::swap(text_, other.text_);
    std::swap(size_, other.size_);
    std::swap(owned_, other.owned_);
}

bool XmlPattern::matches(const XmlText& name) const {
    if (!name.c_str()) return false;
    return plain_ ? name.view() == text_ : name_match(text_, name.view());
}

// Only elements are found by name. Instructions and declarations have names, too, but nothing can
// be written into them.
static bool is_named(const XmlTreeNode& node, const XmlPattern& pattern) {
    return node.kind == XmlKind::kElement && pattern.matches(node.name);
}

static void delete_all(XmlTreeNode* first) {
    while (first) {
        XmlTreeNode* node = first;
        first = node->next;
        // Takes the node's children into the row instead of deleting them by recursion: a deep tree
        // would need a deep stack.
        if (node->first_child) {
            node->last_child->next = first;
            first = std::exchange(node->first_child, nullptr);
        }
        delete node;
    }
}

XmlTreeNode::~XmlTreeNode() { delete_all(first_child); }

XmlTreeNode* XmlTreeNode::append_child(XmlKind child_kind, XmlText child_name) {
    auto* child = new XmlTreeNode(child_kind);
    child->name = std::move(child_name);
    child->parent = this;
    child->previous = last_child;
    (last_child ? last_child->next : first_child) = child;
    last_child = child;
    ++child_count;
    return child;
}

XmlTreeNode* XmlTreeNode::append_element(std::u16string_view element_name) {
    // Each node above this one may remember an element that reach() has found below it. If that
    // element has the same name, the new one may come before it, so reach() must search again.
    for (XmlTreeNode* above = parent; above; above = above->parent) {
        if (above->reached_ && above->reached_->name.view() == element_name) {
            above->reached_ = nullptr;
        }
    }
    return append_child(XmlKind::kElement, XmlText(element_name));
}

void XmlTreeNode::remove_child(XmlTreeNode* child) {
    forget_reached();
    (child->previous ? child->previous->next : first_child) = child->next;
    (child->next ? child->next->previous : last_child) = child->previous;
    --child_count;
    delete child;
}

void XmlTreeNode::remove_children() {
    forget_reached();
    delete_all(std::exchange(first_child, nullptr));
    last_child = nullptr;
    child_count = 0;
}

void XmlTreeNode::forget_reached() {
    for (XmlTreeNode* node = this; node; node = node->parent) node->reached_ = nullptr;
}

XmlTreeNode* XmlTreeNode::child_at(size_t index) {
    XmlTreeNode* child = index < child_count ? first_child : nullptr;
    while (child && index--) child = child->next;
    return child;
}

XmlTreeNode* XmlTreeNode::find_child(const XmlPattern& pattern) {
    XmlTreeNode* child = first_child;
    while (child && !is_named(*child, pattern)) child = child->next;
    return child;
}

int XmlTreeNode::count_children(std::u16string_view child_name) const {
    int count = 0;
    for (const XmlTreeNode* child = first_child; child; child = child->next) {
        count += child->kind == XmlKind::kElement && child->name.view() == child_name;
    }
    return count;
}

XmlTreeNode* XmlTreeNode::find_below(const XmlPattern& pattern) {
    XmlTreeNode* node = first_child;
    while (node && !is_named(*node, pattern)) {
        if (node->first_child) {
            node = node->first_child;
            continue;
        }
        while (!node->next && node->parent != this) node = node->parent;
        node = node->next;
    }
    return node;
}

XmlTreeNode* XmlTreeNode::find_next(const XmlPattern& pattern) {
    XmlTreeNode* node = next;
    while (node && !is_named(*node, pattern)) node = node->next;
    return node;
}

XmlTreeNode* XmlTreeNode::reach(std::u16string_view child_name, int index, bool create) {
    const XmlPattern pattern(child_name);

    XmlTreeNode* node = reached_;
    int at = reached_index_;
    if (!node || at > index || node->name.view() != child_name) {
        node = find_below(pattern);
        at = 0;
        if (!node && create) node = append_element(child_name);
    }
    // Remembers the place for the next call, which then need not count from the first child again.
    // That works only for direct children, and only when `child_name` is a plain name: the index
    // for a pattern such as "item*" also counts children of other names.
    const bool row = node && node->parent == this && pattern.plain();
    for (; node && at < index; ++at) {
        XmlTreeNode* following = node->find_next(pattern);
        node = !following && create ? append_element(child_name) : following;
    }
    if (row && node) {
        reached_ = node;
        reached_index_ = at;
    }
    return node;
}

XmlTreeNode* XmlTreeNode::follow(std::u16string_view path, bool create) {
    XmlTreeNode* node = path.empty() ? nullptr : this;
    while (node && !path.empty()) {
        // A separator at the start belongs to the name.
        const std::u16string_view part = path.substr(0, path.find_first_of(u"./\\", 1));
        path.remove_prefix(std::min(part.size() + 1, path.size()));
        const size_t sign = part.find('#');
        int index = 0;
        if (sign != part.npos) {
            platform::scan(std::u16string(part.substr(sign + 1)).c_str(), u"%d", &index);
        }
        node = node->reach(part.substr(0, sign), index, create);
    }
    return node;
}

XmlTreeAttr* XmlTreeNode::find_attribute(const XmlPattern& pattern) {
    for (XmlTreeAttr& attribute : attributes) {
        if (pattern.matches(attribute.name)) return &attribute;
    }
    return nullptr;
}

bool XmlTreeNode::set_attribute(std::u16string_view attribute_name, std::u16string_view value) {
    XmlTreeAttr* found = find_attribute(attribute_name);
    if (found) {
        found->value = XmlText(value);
    } else {
        attributes.push_back({XmlText(attribute_name), XmlText(value)});
    }
    return found;
}

XmlTreeNode* XmlDocument::first_element() {
    XmlTreeNode* node = root.first_child;
    while (node && node->kind != XmlKind::kElement) node = node->next;
    return node;
}

}  // namespace zn
