// The XML engine behind every settings file: reads a text into a tree in one pass, and writes a
// tree as text.
//
// The files are not XML by the book: their encoding is called "UNICODE", an ampersand is just a
// character except in the few references of text/references.h, and blanks around values do not
// count. So the reader takes any text that isn't nested too deep, and keeps what it recognised.
// Names are looked up as patterns with * ? and [...].
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zn {

// A terminated text of the tree. It lies in the text that was parsed, or it is a copy of its own.
class XmlText {
 public:
    XmlText() = default;
    explicit XmlText(std::u16string_view text);
    XmlText(XmlText&& other) noexcept { swap(other); }
    XmlText& operator=(XmlText&& other) noexcept { return swap(other), *this; }
    ~XmlText() {
        if (owned_) delete[] text_;
    }
    // `text` ends with a zero after `size` characters, and outlives this.
    static XmlText borrowed(const char16_t* text, size_t size);

    const char16_t* c_str() const { return text_; }  // null when there is no text
    std::u16string_view view() const { return {text_, size_}; }

 private:
    void swap(XmlText& other) noexcept;

    const char16_t* text_ = nullptr;
    uint32_t size_ = 0;
    bool owned_ = false;
};

struct XmlTreeAttr {
    XmlText name;
    XmlText value;
};

enum class XmlKind : uint8_t {
    kDocument = 1,
    kElement,
    kText,
    kCdata,
    kComment,
    kInstruction,
    kInclude,
    kDocumentType,
    kEntity,
    kAttributeList,
    kElementType,
    kNotation,
};

// A name, or a pattern that names several.
class XmlPattern {
 public:
    XmlPattern(std::u16string_view text)
        : text_(text), plain_(text.find_first_of(u"*?[") == text.npos) {}
    bool matches(const XmlText& name) const;
    bool plain() const { return plain_; }

 private:
    std::u16string_view text_;
    bool plain_;
};

struct XmlTreeNode {
    explicit XmlTreeNode(XmlKind kind) : kind(kind) {}
    ~XmlTreeNode();
    XmlTreeNode(const XmlTreeNode&) = delete;
    XmlTreeNode& operator=(const XmlTreeNode&) = delete;

    bool takes_children() const { return kind == XmlKind::kDocument || kind == XmlKind::kElement; }
    XmlTreeNode* append_element(std::u16string_view element_name);
    // Only for building a tree, because it doesn't clear what reach() remembers.
    XmlTreeNode* append_child(XmlKind child_kind, XmlText child_name);
    void remove_child(XmlTreeNode* child);
    void remove_children();
    XmlTreeNode* child_at(size_t index);
    XmlTreeNode* find_child(const XmlPattern& pattern);
    int count_children(std::u16string_view child_name) const;  // no pattern

    // The first element below this one, at any depth, that bears the name.
    XmlTreeNode* find_below(const XmlPattern& pattern);
    // The next later child of the same parent that bears the name.
    XmlTreeNode* find_next(const XmlPattern& pattern);
    // The element that one part of a key path names: the first one of that name below this one, at
    // any depth, or its `index`th later sibling of that name. With `create`, missing elements are
    // appended to this one.
    XmlTreeNode* reach(std::u16string_view child_name, int index, bool create);
    // The element of a whole key path (key_path.h).
    XmlTreeNode* follow(std::u16string_view path, bool create);

    XmlTreeAttr* find_attribute(const XmlPattern& pattern);
    // Returns false when the attribute was missing and had to be appended.
    bool set_attribute(std::u16string_view attribute_name, std::u16string_view value);

    const XmlKind kind;
    XmlText name;
    XmlText text;
    std::vector<XmlTreeAttr> attributes;

    XmlTreeNode* parent = nullptr;  // null for the document
    XmlTreeNode* first_child = nullptr;
    XmlTreeNode* last_child = nullptr;
    XmlTreeNode* previous = nullptr;
    XmlTreeNode* next = nullptr;
    size_t child_count = 0;

 private:
    void forget_reached();

    // Where reach() ended last, so that a walk over "item#0", "item#1" ... does not start from the
    // first item each time. Whatever could change the answer clears it.
    XmlTreeNode* reached_ = nullptr;
    int reached_index_ = 0;
};

class XmlDocument {
 public:
    // Null when the elements are nested deeper than any file of the suite could be.
    static std::unique_ptr<XmlDocument> parse(std::u16string_view text);

    // The text of a file with this document, byte-order mark included.
    std::u16string to_text() const;
    XmlTreeNode* first_element();  // top-level; null when there is none

    XmlTreeNode root{XmlKind::kDocument};
    // False when the text broke off before all its elements were closed.
    bool complete = true;

 private:
    std::unique_ptr<char16_t[]> source_;  // the borrowed texts lie here
};

}  // namespace zn
