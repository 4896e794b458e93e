/*
 * Turns a skin file into a tree of nodes that own their texts. read_skin_file() parses the file,
 * and node_of() copies the elements and attributes out of the document, which ends with the call.
 * In Attributes, a name occurs at most once and no value is empty; set() and inherit() both keep
 * it so, and lookups rely on it to treat null as the only sign of absence.
 */
#include "gui/res/node.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "common/text/value_text.h"
#include "common/xml/document.h"
#include "platform/files/paths.h"

namespace zn::res {
namespace {

Node node_of(const XmlTreeNode& element) {
    Node node{std::u16string(element.name.view()), {}, {}};
    for (const XmlTreeAttr& attribute : element.attributes) {
        node.attributes.set(attribute.name.view(), attribute.value.view());
    }
    for (const XmlTreeNode* child = element.first_child; child; child = child->next) {
        // Only elements become nodes; text and other kinds of content are dropped.
        if (child->kind == XmlKind::kElement) node.children.push_back(node_of(*child));
    }
    return node;
}

}  // namespace

bool same_word(const char16_t* a, const char16_t* b) { return a && b && str_cmpnc(a, b) == 0; }

std::vector<std::u16string> split(const char16_t* text, std::u16string_view separators) {
    const std::u16string_view all = text ? text : u"";
    std::vector<std::u16string> words;
    // Skips runs of separators, so no word is empty. "a, b" with the separators ", " gives "a" (0
    // to 1), then "b" from 3 to the end; the next search starts at npos and ends the loop.
    for (size_t start, end = 0; (start = all.find_first_not_of(separators, end)) != all.npos;) {
        end = all.find_first_of(separators, start);
        words.emplace_back(all.substr(start, end - start));
    }
    return words;
}

const char16_t* Attributes::operator[](std::u16string_view name) const {
    for (const auto& [own_name, value] : pairs_) {
        if (own_name == name) return value.c_str();
    }
    return nullptr;
}

void Attributes::set(std::u16string_view name, std::u16string_view value) {
    // Erasing first lets the last of several equal names win, and makes an empty value remove the
    // attribute.
    std::erase_if(pairs_, [&](const auto& pair) { return pair.first == name; });
    if (!value.empty()) pairs_.emplace_back(name, value);
}

void Attributes::inherit(const Attributes& other) {
    for (const auto& pair : other.pairs_) {
        if (!(*this)[pair.first]) pairs_.push_back(pair);
    }
}

const Node* Node::find(std::u16string_view child_name) const {
    for (const Node& child : children) {
        if (child.name == child_name) return &child;
        // Goes depth first: a match deep inside an earlier child comes before a later direct
        // child.
        if (const Node* below = child.find(child_name)) return below;
    }
    return nullptr;
}

// Reads the file itself: xml_open would put a copy of a damaged file into the skin's folder.
std::optional<Node> read_skin_file(const std::u16string& path) {
    std::ostringstream bytes;
    bytes << std::ifstream(platform::find_path(path), std::ios::binary).rdbuf();
    // Takes the bytes as UTF-16 units in the machine's byte order. The division leaves out an odd
    // last byte: 7 bytes give 3 units.
    std::u16string text(bytes.view().size() / 2, 0);
    bytes.view().copy(reinterpret_cast<char*>(text.data()), text.size() * 2);
    const auto document = XmlDocument::parse(text);
    // A file that breaks off can still have a first element, so `complete` is checked as well.
    if (!document || !document->complete || !document->first_element()) return {};
    return node_of(*document->first_element());
}

}  // namespace zn::res
