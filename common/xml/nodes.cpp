#include "common/xml/nodes.h"

#include <vector>

#include "common/xml/document.h"

namespace zn {

const char16_t* XmlAttr::GetName() const {
    return attribute_ && attribute_->name.c_str() ? attribute_->name.c_str() : u"";
}

const char16_t* XmlAttr::GetValue() const { return attribute_ ? attribute_->value.c_str() : u""; }

const char16_t* XmlNode::GetName() const {
    if (!node_) return nullptr;
    return node_->name.c_str() ? node_->name.c_str() : u"";
}

const char16_t* XmlNode::GetAttr(const char16_t* name) const {
    const XmlTreeAttr* found = node_ && name ? node_->find_attribute({name}) : nullptr;
    return found && !found->value.view().empty() ? found->value.c_str() : nullptr;
}

int XmlNode::SetAttr(const char16_t* name, const char16_t* value) {
    if (!node_ || !name || !value) return 0;
    node_->set_attribute(name, value);
    return 1;
}

int XmlNode::GetNodePath(std::u16string& path) const {
    if (!node_) return 0;
    path.clear();
    for (const XmlTreeNode* node = node_; node->parent; node = node->parent) {
        path.insert(0, node->name.view()).insert(0, u"/");
    }
    if (path.empty()) path = u"/";
    return 1;
}

unsigned XmlNode::GetChildCount() const { return node_ ? node_->child_count : 0; }

XmlNode XmlNode::AddChildNode(const char16_t* name) {
    if (!node_ || !name || !node_->takes_children()) return XmlNode();
    return XmlNode(node_->append_element(name));
}

XmlNode XmlNode::AddChildNode(const XmlNode& like) {
    XmlNode added = like.IsEmpty() ? XmlNode() : AddChildNode(like.GetName());
    if (added.IsEmpty()) return added;
    for (const XmlTreeAttr& attribute : like.node_->attributes) {
        if (attribute.value.c_str()) {
            added.node_->set_attribute(attribute.name.view(), attribute.value.view());
        }
    }
    return added;
}

int XmlNode::DeleteChildNode(int index) {
    XmlTreeNode* child = node_ && index >= 0 ? node_->child_at(index) : nullptr;
    if (!child) return 0;
    node_->remove_child(child);
    return 1;
}

XmlNode XmlNode::GetFirstChildByName(const char16_t* name) const {
    return XmlNode(node_ && name ? node_->find_below({name}) : nullptr);
}

static std::vector<std::u16string_view> split_path(std::u16string_view path) {
    std::vector<std::u16string_view> parts;
    for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find('/', start), path.size());
        if (end > start) parts.push_back(path.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

XmlNode XmlNode::GetFirstNodeByPath(const char16_t* path) const {
    if (!node_ || !path) return XmlNode();
    XmlTreeNode* node = node_;
    while (*path == '/' && node->parent) node = node->parent;

    const std::vector<std::u16string_view> parts = split_path(path);
    for (size_t i = 0; i < parts.size();) {
        if (parts[i] == u"..") {
            if (node->parent) node = node->parent;
            ++i;
        } else if (parts[i][0] == '.') {
            ++i;
            continue;
        } else if (XmlTreeNode* child = node->find_child({parts[i]})) {
            node = child;
            ++i;
        } else if (XmlTreeNode* sibling = node->find_next({node->name.view()})) {
            node = sibling;  // looks for the same part there
        } else {
            // Example: in "a/b/c", this <b> has no <c>, and no other <b> follows it. Goes on in the
            // next <a>, and looks for <b> there.
            if (i == 0 || !node->parent) return XmlNode();
            node = node->parent->find_next({node->parent->name.view()});
            if (!node) return XmlNode();
            --i;
        }
        if (!node->parent) return XmlNode();
    }
    return XmlNode(parts.empty() ? nullptr : node);
}

XmlNode XmlNode::move_to(XmlTreeNode* next) {
    if (!next) return XmlNode();
    node_ = next;
    return *this;
}

XmlNode XmlNode::GetNextSibling() {
    return move_to(node_ ? node_->find_next({node_->name.view()}) : nullptr);
}

XmlNode XmlNode::GetNextSiblingByPos() { return move_to(node_ ? node_->next : nullptr); }

XmlNodeIter XmlNode::GetChildNodeIter() const {
    return XmlNodeIter(node_ ? node_->first_child : nullptr);
}

XmlNodeIter XmlNode::GetSiblingNodeIter() const {
    if (!node_) return XmlNodeIter();
    return XmlNodeIter(node_->parent ? node_->parent->first_child : node_->first_child);
}

XmlAttrIter XmlNode::GetAttrIter() const { return XmlAttrIter(node_); }

void XmlNodeIter::Next() {
    if (node_) node_ = node_->next;
}

int XmlAttrIter::IsEnd() const { return !node_ || index_ >= node_->attributes.size(); }

XmlAttr XmlAttrIter::Current() const {
    return XmlAttr(IsEnd() ? nullptr : &node_->attributes[index_]);
}

int XmlLoader::Load(const char16_t* path) {
    document_ = xml_open(path, 0);
    return IsLoad();
}

int XmlLoader::Load(const char16_t* text, unsigned bytes) {
    document_ = xml_open_mem(text, bytes);
    return IsLoad();
}

void XmlLoader::Unload() {
    xml_close(document_);
    document_ = 0;
}

int XmlLoader::Save() { return xml_save(document_); }

int XmlLoader::SaveAs(const char16_t* path) { return xml_saveas(document_, path); }

XmlNode XmlLoader::GetRootNode() const {
    XmlDocument* document = xml_get_parser(document_);
    if (!document) return XmlNode();
    XmlTreeNode* element = document->first_element();
    return XmlNode(element ? element : &document->root);
}

}  // namespace zn
