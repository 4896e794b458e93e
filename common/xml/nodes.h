// Object access to XML documents, for code that walks a tree instead of naming key paths.
//
// XmlNode and XmlAttr don't own what they stand for: they are invalid once the node is removed or
// the document closed. These classes lock nothing, so nobody else may use the document meanwhile.
// Names are patterns with * ? and [...].
#pragma once

#include <string>

#include "common/xml/key_path.h"

namespace zn {

struct XmlTreeAttr;
struct XmlTreeNode;

// Only programs outside the suite use it.
class XmlAttr {
 public:
    explicit XmlAttr(const XmlTreeAttr* attribute = nullptr) : attribute_(attribute) {}
    virtual ~XmlAttr() = default;

    const char16_t* GetName() const;
    const char16_t* GetValue() const;  // null when it was written without a value

 private:
    const XmlTreeAttr* attribute_;
};

class XmlAttrIter;
class XmlNodeIter;

class XmlNode {
 public:
    explicit XmlNode(XmlTreeNode* node = nullptr) : node_(node) {}
    virtual ~XmlNode() = default;

    int IsEmpty() const { return !node_; }
    const char16_t* GetAttr(const char16_t* name) const;  // null also for an empty value

    XmlNode GetFirstChildByName(const char16_t* name) const;  // at any depth

    // ---- Only for programs outside the suite
    const char16_t* GetName() const;  // null only for an empty handle
    int SetAttr(const char16_t* name, const char16_t* value);
    int GetNodePath(std::u16string& path) const;  // "/proj/znset"

    unsigned GetChildCount() const;  // of every kind, texts and comments too
    int HasChild() const { return GetChildCount() > 0; }
    XmlNode AddChildNode(const char16_t* name);
    // Adds an element with the name of `like` and with its attributes that have a value.
    XmlNode AddChildNode(const XmlNode& like);
    int DeleteChildNode(int index);

    // "a/b/../c", from the document when it begins with a slash. Where a node lacks the next part,
    // its siblings of the same name are tried.
    XmlNode GetFirstNodeByPath(const char16_t* path) const;
    // Move this handle to the next sibling and return it. At the last one the handle stays, and the
    // result is empty.
    XmlNode GetNextSibling();  // of the same name
    XmlNode GetNextSiblingByPos();

    XmlNodeIter GetChildNodeIter() const;
    XmlNodeIter GetSiblingNodeIter() const;  // all children of the parent, this one included
    XmlAttrIter GetAttrIter() const;

 private:
    XmlNode move_to(XmlTreeNode* next);

    XmlTreeNode* node_;
};

// for (iter.Begin(); !iter.IsEnd(); iter.Next()) use(iter.Current());
// An iterator is for one walk. What it walks over must not change meanwhile. Only programs outside
// the suite use iterators.
class XmlNodeIter {
 public:
    explicit XmlNodeIter(XmlTreeNode* first = nullptr) : node_(first) {}
    virtual ~XmlNodeIter() = default;
    void Begin() {}
    void Next();
    int IsEnd() const { return !node_; }
    XmlNode Current() const { return XmlNode(node_); }

 private:
    XmlTreeNode* node_;
};

class XmlAttrIter {
 public:
    explicit XmlAttrIter(const XmlTreeNode* node = nullptr) : node_(node) {}
    virtual ~XmlAttrIter() = default;
    void Begin() {}
    void Next() { ++index_; }
    int IsEnd() const;
    XmlAttr Current() const;

 private:
    const XmlTreeNode* node_;
    size_t index_ = 0;
};

// One document, closed without saving when this ends.
class XmlLoader {
 public:
    XmlLoader() = default;
    explicit XmlLoader(const char16_t* path) { Load(path); }
    virtual ~XmlLoader() { Unload(); }
    XmlLoader(const XmlLoader&) = delete;
    XmlLoader& operator=(const XmlLoader&) = delete;

    // These don't close a document that was loaded before: call Unload first.
    int Load(const char16_t* path);
    int IsLoad() const { return document_ != 0; }
    void Unload();
    // The first top-level element; the document itself when it has none.
    XmlNode GetRootNode() const;

    // ---- Only for programs outside the suite
    int Load(const char16_t* text, unsigned bytes);
    int Save();                        // as xml_save
    int SaveAs(const char16_t* path);  // as xml_saveas

 private:
    XmlHandle document_ = 0;
};

}  // namespace zn
