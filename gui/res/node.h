// A skin file as plain values: what inheritance works on, and what elements are built from. Inside
// the library only.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace zn::res {

// Ignores case. Null equals nothing.
bool same_word(const char16_t* a, const char16_t* b);
std::vector<std::u16string> split(const char16_t* text, std::u16string_view separators);

// An attribute with an empty value counts as absent, and is not kept.
class Attributes {
 public:
    const char16_t* operator[](std::u16string_view name) const;  // null when absent
    void set(std::u16string_view name, std::u16string_view value);
    // Adds the attributes of `other` that are absent here.
    void inherit(const Attributes& other);
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }

 private:
    std::vector<std::pair<std::u16string, std::u16string>> pairs_;
};

struct Node {
    std::u16string name;
    Attributes attributes;
    std::vector<Node> children;
    bool resolved = false;  // its inheritance is done, or under way

    // The first one of that name, at any depth.
    const Node* find(std::u16string_view child_name) const;
};

// The root element; nothing when the file is missing, is no XML, or breaks off.
std::optional<Node> read_skin_file(const std::u16string& path);

}  // namespace zn::res
