// The reading half of the XML engine.
#include <algorithm>

#include "common/xml/document.h"
#include "common/xml/text/references.h"

namespace zn {
namespace {

constexpr int kDeepest = 4096;  // levels

bool is_blank(char16_t c) { return c > 0 && c <= ' '; }

// Takes every character from U+00C0 on for a letter. Nearly all are, which is enough for the
// suite's files.
bool is_name(char16_t c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
           c == '.' || c == ':' || c == '_' || c >= 0xC0;
}

// Works in the text itself: names, values and texts stay where they stand, each ended by a zero
// over the character after it. That character is still needed, so the parser keeps it in `ch_` and
// never looks back at the place.
class Parser {
 public:
    Parser(XmlTreeNode& root, char16_t* text) : current_(&root), at_(text), ch_(*text) {}

    // False when the elements are nested too deeply.
    bool parse() {
        skip_to('<');  // what stands before the first markup is no content
        while (ch_ && depth_ <= kDeepest) {
            next();
            if (markup()) {
                character_data();
            } else {
                skip_to('<');
            }
        }
        return depth_ <= kDeepest;
    }

    bool complete() const { return depth_ == 0; }

 private:
    void next() {
        if (ch_) ch_ = *++at_;
    }
    void skip_blanks() {
        while (is_blank(ch_)) next();
    }
    void skip_to(char16_t c) {
        while (ch_ && ch_ != c) next();
    }
    void skip_past(char16_t c) {
        skip_to(c);
        next();
    }
    bool at(std::u16string_view text) const {
        if (ch_ != text[0]) return false;
        size_t i = 1;
        while (i < text.size() && at_[i] == text[i]) ++i;
        return i == text.size();
    }
    bool take(std::u16string_view text) {
        if (!at(text)) return false;
        for (size_t i = 0; i < text.size(); ++i) next();
        return true;
    }

    // The text from `start` to here, ended in place by a zero.
    XmlText cut(char16_t* start) {
        *at_ = 0;
        return XmlText::borrowed(start, at_ - start);
    }
    XmlText cut_trimmed(char16_t* start) {
        char16_t* end = at_;
        while (start < end && is_blank(*start)) ++start;
        while (start < end && is_blank(end[-1])) --end;
        *end = 0;
        return XmlText::borrowed(start, end - start);
    }
    // For values and character data, which may hold references.
    XmlText cut_content(char16_t* start) {
        const XmlText text = cut_trimmed(start);
        char16_t* begin = start + (text.c_str() - start);
        return XmlText::borrowed(begin, decode_references(begin, text.view().size()));
    }
    XmlText word() {
        char16_t* start = at_;
        while (is_name(ch_)) next();
        return cut(start);
    }
    // The text up to `end`, without blanks around it. Moves past `end`.
    XmlText trimmed_until(std::u16string_view end) {
        char16_t* start = at_;
        while (ch_ && !at(end)) next();
        XmlText text = cut_trimmed(start);
        take(end);
        return text;
    }

    // Reads what follows a '<'. Returns false at something unknown, and parse() then skips to the
    // next '<'.
    bool markup() {
        if (is_name(ch_)) return element();
        if (ch_ == '/') return end_tag();
        if (ch_ == '?') return instruction();
        if (ch_ != '!') return false;
        next();
        if (take(u"--")) return section(XmlKind::kComment, u"-->");
        if (take(u"[CDATA[")) return section(XmlKind::kCdata, u"]]>");
        if (take(u"[INCLUDE[")) return section(XmlKind::kInclude, u"]]>");
        if (ch_ == '-') return trimmed_until(u"-->"), true;  // a damaged comment
        if (take(u"DOCTYPE")) return document_type();
        if (is_name(ch_) && ch_ != 'D') return declaration();
        return false;
    }

    bool element() {
        current_ = current_->append_child(XmlKind::kElement, word());
        ++depth_;
        attributes(*current_);
        if (ch_ == '/') return end_tag();
        if (ch_ != '>') return false;
        next();
        return true;
    }

    // Closes the open element, whatever name the tag has.
    bool end_tag() {
        skip_past('>');
        if (depth_ > 0) {
            current_ = current_->parent;
            --depth_;
        }
        return true;
    }

    void attributes(XmlTreeNode& node) {
        for (skip_blanks(); is_name(ch_); skip_blanks()) {
            XmlTreeAttr attribute{word(), {}};
            skip_blanks();
            if (ch_ == '=') {
                next();
                skip_blanks();
                if (ch_ == '"' || ch_ == '\'') attribute.value = quoted();
            }
            node.attributes.push_back(std::move(attribute));
        }
    }

    XmlText quoted() {
        const char16_t quote = ch_;
        next();
        char16_t* start = at_;
        skip_to(quote);
        if (!ch_) return {};  // the text broke off: "3" may have been "30"
        XmlText value = cut_content(start);
        next();
        return value;
    }

    bool instruction() {
        next();
        if (!is_name(ch_)) return false;
        attributes(*current_->append_child(XmlKind::kInstruction, word()));
        while (ch_ && !at(u"?>")) next();
        take(u"?>");
        return true;
    }

    bool section(XmlKind kind, std::u16string_view end) {
        current_->append_child(kind, {})->text = trimmed_until(end);
        return true;
    }

    // <!DOCTYPE name word "string" [ ... ]>
    bool document_type() {
        XmlTreeNode* node = current_->append_child(XmlKind::kDocumentType, {});
        for (skip_blanks(); is_name(ch_) || ch_ == '"' || ch_ == '\''; skip_blanks()) {
            XmlTreeAttr part;
            if (is_name(ch_)) {
                part.name = word();
                part.value = XmlText(part.name.view());
            } else {
                part.value = quoted();
            }
            node->attributes.push_back(std::move(part));
        }
        if (ch_ == '[') {
            next();
            char16_t* start = at_;
            for (int open = 1; ch_; next()) {
                open += (ch_ == '[') - (ch_ == ']');
                if (open == 0) break;
            }
            node->text = cut(start);
            next();
        }
        skip_past('>');
        return true;
    }

    // <!ENTITY % name "text">
    bool declaration() {
        const std::u16string_view what = word().view();
        XmlTreeNode* node = current_->append_child(what == u"ATTLIST"    ? XmlKind::kAttributeList
                                                   : what == u"ELEMENT"  ? XmlKind::kElementType
                                                   : what == u"NOTATION" ? XmlKind::kNotation
                                                                         : XmlKind::kEntity,
                                                   {});
        skip_blanks();
        if (ch_ == '%') {
            next();
            skip_blanks();
            node->name = XmlText(u"%" + std::u16string(word().view()));
        } else if (is_name(ch_)) {
            node->name = word();
        }
        skip_blanks();
        char16_t* start = at_;
        for (char16_t quote = 0; ch_ && (quote || ch_ != '>'); next()) {
            if (node->kind != XmlKind::kEntity) continue;
            if (ch_ == quote) {
                quote = 0;
            } else if (!quote && (ch_ == '"' || ch_ == '\'')) {
                quote = ch_;
            }
        }
        node->text = cut_trimmed(start);
        next();
        return true;
    }

    void character_data() {
        skip_blanks();
        if (!ch_ || ch_ == '<') return;
        char16_t* start = at_;
        skip_to('<');
        current_->append_child(XmlKind::kText, {})->text = cut_content(start);
    }

    XmlTreeNode* current_;
    int depth_ = 0;  // elements that are open
    char16_t* at_;
    char16_t ch_;
};

}  // namespace

std::unique_ptr<XmlDocument> XmlDocument::parse(std::u16string_view text) {
    auto document = std::make_unique<XmlDocument>();
    document->source_ = std::make_unique<char16_t[]>(text.size() + 1);
    std::copy(text.begin(), text.end(), document->source_.get());
    Parser parser(document->root, document->source_.get());
    if (!parser.parse()) return nullptr;
    document->complete = parser.complete();
    return document;
}

}  // namespace zn
