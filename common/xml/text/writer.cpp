// The writing half of the XML engine. Its line breaks, tabs and quotes are those of the files that
// recorders and consoles have always exchanged.
#include "common/xml/document.h"
#include "common/xml/text/references.h"

namespace zn {
namespace {

void append_value(std::u16string& out, std::u16string_view value) {
    const bool double_quote = value.find('"') != value.npos;
    const bool single_quote = value.find('\'') != value.npos;
    const char16_t quote = double_quote && !single_quote ? '\'' : '"';
    out += quote;
    append_encoded(out, value, double_quote && single_quote ? u"\"'" : u"");
    out += quote;
}

void append_attributes(std::u16string& out, const XmlTreeNode& node) {
    for (const XmlTreeAttr& attribute : node.attributes) {
        if (!attribute.name.c_str()) continue;
        out += ' ';
        out += attribute.name.view();
        if (!attribute.value.c_str()) continue;
        out += '=';
        append_value(out, attribute.value.view());
    }
}

void append_document_type(std::u16string& out, const XmlTreeNode& node) {
    out += u"<!DOCTYPE";
    for (const XmlTreeAttr& part : node.attributes) {
        out += ' ';
        if (part.name.c_str()) {
            out += part.name.view();
        } else {
            append_value(out, part.value.view());
        }
    }
    if (node.text.c_str()) out.append(u" [").append(node.text.view()).append(u"]");
    out += '>';
}

void append_declaration(std::u16string& out, const XmlTreeNode& node, std::u16string_view start) {
    if (!node.name.c_str()) return;
    out.append(start).append(node.name.view());
    if (!node.text.view().empty()) out.append(u" ").append(node.text.view());
    out += '>';
}

std::u16string_view element_name(const XmlTreeNode& node) {
    return node.name.c_str() ? node.name.view() : u"anonymous";
}

// Appends a node without its children. Of an element with children this is only the start tag.
void append_markup(std::u16string& out, const XmlTreeNode& node) {
    const std::u16string_view text = node.text.view();
    switch (node.kind) {
        case XmlKind::kElement:
            out.append(u"<").append(element_name(node));
            append_attributes(out, node);
            out += node.first_child ? u">" : u"/>";
            break;
        case XmlKind::kInstruction:
            out.append(u"<?").append(node.name.view());
            append_attributes(out, node);
            out += u"?>";
            break;
        case XmlKind::kText:
            append_encoded(out, text, u"<");
            break;
        case XmlKind::kCdata:
            out.append(u"<![CDATA[").append(text).append(u"]]>");
            break;
        case XmlKind::kComment:
            out.append(u"<!--").append(text).append(u"-->");
            break;
        case XmlKind::kInclude:
            out.append(u"<![INCLUDE[").append(text).append(u"]]>");
            break;
        case XmlKind::kDocumentType:
            append_document_type(out, node);
            break;
        case XmlKind::kEntity:
            append_declaration(out, node, u"<!ENTITY ");
            break;
        case XmlKind::kAttributeList:
            append_declaration(out, node, u"<!ATTLIST ");
            break;
        case XmlKind::kElementType:
            append_declaration(out, node, u"<!ELEMENT ");
            break;
        case XmlKind::kNotation:
            append_declaration(out, node, u"<!NOTATION ");
            break;
        case XmlKind::kDocument:
            break;
    }
}

void append_end_tag(std::u16string& out, const XmlTreeNode& node) {
    out.append(u"</").append(element_name(node)).append(u">");
}

}  // namespace

std::u16string XmlDocument::to_text() const {
    std::u16string out = u"\uFEFF";
    int depth = 0;
    for (const XmlTreeNode* node = root.first_child; node;) {
        out.append(depth, '\t');
        append_markup(out, *node);
        const XmlTreeNode* child = node->first_child;
        if (child && (child->next || child->kind != XmlKind::kText)) {
            out += '\n';
            node = child;
            ++depth;
            continue;
        }
        if (child) {  // an element with nothing but a text stays on one line
            append_markup(out, *child);
            append_end_tag(out, *node);
        }
        out += '\n';
        while (!node->next) {
            node = node->parent;
            if (node == &root) return out;
            out.append(--depth, '\t');
            append_end_tag(out, *node);
            out += '\n';
        }
        node = node->next;
    }
    return out;
}

}  // namespace zn
