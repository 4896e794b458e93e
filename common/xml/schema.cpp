#include "common/xml/schema.h"

#include <utility>

#include "common/text/value_text.h"
#include "common/xml/open_document.h"

namespace zn {

static void read_items(XmlTreeNode* element, std::span<const XML_ATTR_ITEM> items,
                       void* structure) {
    for (const XML_ATTR_ITEM& item : items) {
        const XmlTreeAttr* found = element ? element->find_attribute({item.name}) : nullptr;
        void* values = static_cast<char*>(structure) + item.offset;
        if (item.type == kValueText && item.count > 1) {
            values = *static_cast<char16_t***>(values) = new char16_t*[item.count]();
        }
        Str2Data(item.type, found ? found->value.c_str() : nullptr, values, item.count,
                 item.default_text);
    }
}

static void write_items(XmlTreeNode& element, std::span<const XML_ATTR_ITEM> items,
                        const void* structure) {
    std::u16string text;
    for (const XML_ATTR_ITEM& item : items) {
        Data2Str(item.type, text, static_cast<const char*>(structure) + item.offset, item.count);
        element.set_attribute(item.name, text);
    }
}

int xml_get_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   void* structure) {
    const HeldDocument held(document);
    if (!held) return kXmlNoDocument;
    read_items(held.element(path), items, structure);
    return kXmlDone;
}

int xml_set_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   const void* structure) {
    const HeldDocument held(document);
    XmlTreeNode* element = held.element(path, true);
    if (!element) return kXmlNoDocument;
    write_items(*element, items, structure);
    return kXmlDone;
}

XmlSchema::XmlSchema(std::u16string_view path, size_t size) : size_(size) {
    const size_t last = path.rfind('\\');
    parent_path_ = path.substr(0, last);
    name_ = path.substr(last + 1);
}

void XmlSchema::AddChild(std::unique_ptr<XmlSchema> child, size_t offset) {
    children_.push_back({std::move(child), offset});
}

int XmlSchema::GetNodeItemCount() const {
    const HeldDocument held(document_);
    const XmlTreeNode* parent = held.element(parent_path_.c_str(), false);
    return parent ? parent->count_children(name_) : 0;
}

int XmlSchema::GetStruct(void* structures) const {
    const HeldDocument held(document_);
    const int count = GetNodeItemCount();
    for (int i = 0; i < count; ++i) GetStruct(i, static_cast<char*>(structures) + i * size_);
    return count;
}

void XmlSchema::GetStruct(int index, void* structure) const {
    if (!document_ || index < 0) return;
    const HeldDocument held(document_);
    XmlTreeNode* parent = held.element(parent_path_.c_str(), false);
    read(parent ? parent->reach(name_, index, false) : nullptr, static_cast<char*>(structure));
}

void XmlSchema::SetStruct(const void* structures, int count) {
    const HeldDocument held(document_);
    XmlTreeNode* parent = count > 0 ? held.element(parent_path_.c_str(), true) : nullptr;
    if (!parent) return;
    parent->remove_children();
    for (int i = 0; i < count; ++i) {
        write(*parent->reach(name_, i, true), static_cast<const char*>(structures) + i * size_);
    }
    xml_save(document_);
}

void XmlSchema::SetStruct(int index, const void* structure) {
    const HeldDocument held(document_);
    XmlTreeNode* parent = index >= 0 ? held.element(parent_path_.c_str(), true) : nullptr;
    if (!parent) return;
    write(*parent->reach(name_, index, true), static_cast<const char*>(structure));
    xml_save(document_);
}

void XmlSchema::GetXmlFileData(const void* structures, const char16_t* path, int count) {
    if (!structures || !path || count < 1) return;
    const XmlHandle file = xml_open(path, 1);
    const XmlHandle before = std::exchange(document_, file);
    SetStruct(structures, count);
    document_ = before;
    xml_close(file);
}

void XmlSchema::read(XmlTreeNode* element, char* structure) const {
    read_items(element, items_, structure);
    for (const Child& child : children_) {
        const XmlSchema& schema = *child.schema;
        const int count = element ? element->count_children(schema.name_) : 0;
        char* block = count ? new char[count * schema.size_]() : nullptr;
        for (int i = 0; i < count; ++i) {
            schema.read(element->reach(schema.name_, i, false), block + i * schema.size_);
        }
        *reinterpret_cast<XmlList*>(structure + child.offset) = {block, count};
    }
}

void XmlSchema::write(XmlTreeNode& element, const char* structure) const {
    write_items(element, items_, structure);
    for (const Child& child : children_) {
        const XmlSchema& schema = *child.schema;
        const auto& list = *reinterpret_cast<const XmlList*>(structure + child.offset);
        for (int i = 0; i < list.count; ++i) {
            schema.write(*element.reach(schema.name_, i, true),
                         static_cast<const char*>(list.items) + i * schema.size_);
        }
    }
}

}  // namespace zn
