// Maps a plain structure, with lists of further structures in it, onto an element of an XML
// document and back. The recorder's configuration describes each of its records this way.
//
// In memory a text is an owned char16_t*, several texts an owned array of them, a list an XmlList,
// and a structure of zeros a valid empty one. What reading allocates, the structure's owner frees
// with the array delete.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "common/xml/key_path.h"

namespace zn {

struct XmlTreeNode;

// One attribute. The texts are not copied: constants.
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

// The attributes of one element, without lists. 1 when there is no document; writing makes the
// elements that are missing.
int xml_get_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   void* structure);
int xml_set_struct(XmlHandle document, const char16_t* path, std::span<const XML_ATTR_ITEM> items,
                   const void* structure);

class XmlSchema {
 public:
    // Of structures of `size` bytes, each kept in an element that the key path names. The path has
    // at least two parts, separated by '\'.
    XmlSchema(std::u16string_view path, size_t size);
    void AddItem(const XML_ATTR_ITEM& item) { items_.push_back(item); }
    // The XmlList at `offset`. Its elements bear the last part of the child's path.
    void AddChild(std::unique_ptr<XmlSchema> child, size_t offset);

    // What the functions below read and write. It stays the caller's.
    void SetDocument(XmlHandle document) { document_ = document; }

    // How many structures the document holds.
    int GetNodeItemCount() const;
    // Reads all of them into consecutive structures; their number.
    int GetStruct(void* structures) const;
    // Without such an element all fields take their defaults.
    void GetStruct(int index, void* structure) const;
    // These save a document that is a file. The first removes all that the parent element holds;
    // the second keeps what the element has besides, and the list elements beyond those that it
    // writes.
    void SetStruct(const void* structures, int count);
    void SetStruct(int index, const void* structure);
    // Writes them into a file, which is made when it is missing.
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
