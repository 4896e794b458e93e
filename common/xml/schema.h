// Maps a plain structure, with lists of further structures in it, onto an element of an XML
// document and back. The recorder's configuration describes each of its records this way.
//
// In memory, a text is an owned char16_t*, several texts are an owned array of such pointers, and a
// list is an XmlList. A structure of zeros is valid and empty. The structure's owner frees what
// reading allocates, with delete[].
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "common/xml/key_path.h"

namespace zn {

struct XmlTreeNode;

// One attribute. Its texts are not copied, so they must be constants.
struct XML_ATTR_ITEM {
    const char16_t* name;
    int32_t type;  // a value type of value_text.h
    int32_t count;
    uint32_t offset;
    const char16_t* default_text;  // what a missing attribute reads as
};

// A list in a structure: `count` structures in a block that was allocated as zero-filled char.
struct XmlList {
    void* items;
    int32_t count;
};

// Read and write the attributes of one element, without lists. Return kXmlDone or kXmlNoDocument.
// Writing makes the elements that are missing.
int xml_get_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   void* structure);
int xml_set_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   const void* structure);

class XmlSchema {
 public:
    // Each structure, of `size` bytes, is stored in one element. The last part of `path` is the
    // name of these elements, and the parts before it lead to their parent. Parts are separated by
    // '\', and there are at least two.
    XmlSchema(std::u16string_view path, size_t size);
    void AddItem(const XML_ATTR_ITEM& item) { items_.push_back(item); }
    // Describes the XmlList at `offset`. Its elements have the last part of the child's path as
    // their name.
    void AddChild(std::unique_ptr<XmlSchema> child, size_t offset);

    // The document that the functions below read and write. The caller closes it.
    void SetDocument(XmlHandle document) { document_ = document; }

    // How many structures the document holds.
    int GetNodeItemCount() const;
    // Reads all structures, one after the other, and returns their number.
    int GetStruct(void* structures) const;
    // Reads one structure. When its element is missing, all fields take their defaults.
    void GetStruct(int index, void* structure) const;
    // Write structures, and save the document if it is a file. The first function removes all that
    // the parent element held, but does nothing for a `count` of 0. The second keeps what else the
    // element has: other attributes and children, and list elements beyond those that it writes.
    void SetStruct(const void* structures, int count);
    void SetStruct(int index, const void* structure);
    // Writes structures into a file, which is made when it is missing.
    void GetXmlFileData(const void* structures, const char16_t* path, int count);

 private:
    struct Child {
        std::unique_ptr<XmlSchema> schema;
        size_t offset;
    };

    void read(XmlTreeNode* element, char* structure) const;
    void write(XmlTreeNode& element, const char* structure) const;

    std::u16string parent_path_;
    std::u16string name_;
    size_t size_;
    std::vector<XML_ATTR_ITEM> items_;
    std::vector<Child> children_;
    XmlHandle document_ = 0;
};

}  // namespace zn
