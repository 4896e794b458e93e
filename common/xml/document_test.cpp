/*
 * Checks the XML tree from outside: texts are parsed and written back, trees built by hand are
 * sent through text and compared, and damaged or very deep input is tried. Small helpers convert
 * from and to UTF-8, so that cases can be plain strings. The last test changes one tree step by
 * step and asks reach() again after each change.
 */
#include "common/xml/document.h"

#include <gtest/gtest.h>

#include "platform/text/utf.h"

namespace zn {
namespace {

std::unique_ptr<XmlDocument> parse(const std::string& text) {
    return XmlDocument::parse(platform::to_utf16(text));
}

// Drops the byte-order mark that to_text() puts in front. The input must be one that parse()
// accepts, because a null result is not checked here.
std::string written(const std::string& text) {
    return platform::to_utf8(parse(text)->to_text().substr(1));
}

// What is read is written back, apart from blanks, lines and quotes.
TEST(XmlDocument, WritesBackWhatItRead) {
    const struct {
        const char* read;
        const char* written;
    } cases[] = {
        {"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>",
         "<?xml version=\"1.0\" encoding=\"UNICODE\"?>\n"},
        {"<a><b/></a>", "<a>\n\t<b/>\n</a>\n"},
        {"<a x=' 1 ' y z=\"\"> text </a>", "<a x=\"1\" y z=\"\">text</a>\n"},
        {"<a b=\"1\"c='2'/>", "<a b=\"1\" c=\"2\"/>\n"},
        {"<a n=\"1\" n=\"2\"/>", "<a n=\"1\" n=\"2\"/>\n"},
        {"<a>x &amp; y &lt;</a>", "<a>x &amp; y &lt;</a>\n"},
        {"<a><!-- note --><b>1</b><!----><c/></a>",
         "<a>\n\t<!--note-->\n\t<b>1</b>\n\t<!---->\n\t<c/>\n</a>\n"},
        {"<a><![CDATA[ <b> ]]></a>", "<a>\n\t<![CDATA[<b>]]>\n</a>\n"},
        // An end tag closes the innermost open element, whatever name the tag has.
        {"<a><b></c></d><e/>", "<a>\n\t<b/>\n</a>\n<e/>\n"},
        {"</x><a/>", "<a/>\n"},
        {"<!DOCTYPE skin SYSTEM \"x.dtd\" [<!ENTITY a \"[]\">]><a/>",
         "<!DOCTYPE skin SYSTEM \"x.dtd\" [<!ENTITY a \"[]\">]>\n<a/>\n"},
        {"<!ENTITY % n 'a>b'><!ELEMENT e (f) ><!ATTLIST e><!NOTATION n x>",
         "<!ENTITY %n 'a>b'>\n<!ELEMENT e (f)>\n<!ATTLIST e>\n<!NOTATION n x>\n"},
        {"no markup at all", ""},
        // A value that the file's end cuts off is dropped, because a "3" may have been a "30".
        {"<a b=\"cut", "<a b/>\n"},
    };
    for (const auto& c : cases) EXPECT_EQ(written(c.read), c.written) << c.read;
}

// A user may type anything into a camera's name.
TEST(XmlDocument, KeepsEveryValueAndText) {
    // The reader trims raw blanks around a value, so " x " comes back whole only if the writer
    // protects its blanks.
    const std::u16string_view texts[] = {
        u"say \"hi\"", u"it's",      u"\"it's\" <a> & &amp;",
        u"&#34;",      u"&#38;#34;", u"a<b>c",
        u"&",          u"&#3",       u" x ",
        u" \t\r\n",    u"\n&\n",
    };
    for (const std::u16string_view text : texts) {
        XmlDocument document;
        XmlTreeNode* element = document.root.append_child(XmlKind::kElement, XmlText(u"a"));
        element->set_attribute(u"value", text);
        element->append_child(XmlKind::kText, {})->text = XmlText(text);
        const auto read = XmlDocument::parse(document.to_text());
        const XmlTreeNode* again = read->first_element();
        ASSERT_EQ(again->attributes.size(), 1u);
        EXPECT_EQ(again->attributes[0].value.view(), text);
        EXPECT_EQ(again->first_child->text.view(), text);
    }
    EXPECT_EQ(written("<a v='\"' w='&#34;&#39;' x='&#38;#60;'/>"),
              "<a v='\"' w=\"&#34;&#39;\" x=\"&#38;#60;\"/>\n");
}

TEST(XmlDocument, TakesDeepFilesOnlyToABound) {
    const auto nested = [](size_t levels) {
        std::string text;
        for (size_t i = 0; i < levels; ++i) text += "<a>";
        return text;
    };
    // These elements are never closed, which makes a document incomplete but not null. Only the
    // depth decides here.
    EXPECT_TRUE(parse(nested(4096)));
    EXPECT_FALSE(parse(nested(100'000)));

    // A tree that is not parsed may be deeper, and needs no deep stack either.
    XmlDocument document;
    XmlTreeNode* node = &document.root;
    for (int i = 0; i < 200'000; ++i) node = node->append_child(XmlKind::kElement, XmlText(u"a"));
    // No element has this name, so the search goes down all 200,000 levels and climbs back by the
    // parent pointers.
    EXPECT_FALSE(document.root.find_below({u"b"}));
}

TEST(XmlDocument, ReadsAnyDamagedFile) {
    const std::string text =
        "<?xml version=\"1.0\"?><a b='1'><!--c--><d>&#34;</d><![CDATA[e]]></a>"
        "<!DOCTYPE f [g]><!ENTITY h 'i'>";
    const size_t opened = text.find("<a"), closed = text.find("</a");
    for (size_t i = 0; i < text.size(); ++i) {
        // "<a" stands at 21, so a prefix of 22 characters has only its "<" and no open element,
        // while one of 23 opens it. "</a" stands at 63, and from 65 characters on the prefix has
        // "</", which is enough to close the element.
        EXPECT_EQ(parse(text.substr(0, i))->complete, i <= opened + 1 || i > closed + 1) << i;
        for (const char c :
             {'\0', '<', '>', '"', '\'', '/', '!', '?', '-', '[', ']', ' ', 'x', '&'}) {
            std::string changed = text;
            changed[i] = c;
            parse(changed)->to_text();
        }
    }
}

// reach() remembers its place in a walk over "item#0", "item#1" ... Changes of the tree must not
// make it give a wrong element.
TEST(XmlTreeNode, ReachesTheNamedElementAfterEveryChange) {
    const auto document =
        parse("<list><other><x/></other><item n='0'/><x/><item n='1'/><item n='2'/></list>");
    XmlTreeNode* list = document->first_element();
    const auto number = [&](int index) {
        XmlTreeNode* item = list->reach(u"item", index, false);
        return item ? std::u16string(item->attributes[0].value.view()) : u"none";
    };
    EXPECT_EQ(number(2), u"2");
    // Going back from 2 to 1 can't use the remembered place, so reach() counts from the first item
    // again.
    EXPECT_EQ(number(1), u"1");
    EXPECT_EQ(number(3), u"none");
    // Child 1 is the item with n='0', as "other" is child 0. The items behind it each move up by
    // one.
    list->remove_child(list->child_at(1));
    EXPECT_EQ(number(1), u"2");
    // The new item lies inside "other", before the items of the list, so it becomes number 0. It
    // has no later sibling of its name, hence no number 1.
    list->first_child->append_element(u"item")->set_attribute(u"n", u"deep");
    EXPECT_EQ(number(0), u"deep");
    EXPECT_EQ(number(1), u"none");

    // Nothing is called "new" yet: the first one is appended as number 0, then four more up to
    // number 4.
    XmlTreeNode* fifth = list->reach(u"new", 4, true);
    EXPECT_EQ(list->count_children(u"new"), 5);
    EXPECT_EQ(list->last_child, fifth);
    EXPECT_EQ(list->reach(u"new", 0, true), fifth->previous->previous->previous->previous);
    EXPECT_EQ(list->reach(u"ne?", 1, false), list->reach(u"new", 1, false));
    // The remembered element is deleted here, so reach() must have forgotten it before the next
    // call.
    list->remove_children();
    EXPECT_EQ(number(0), u"none");
}

}  // namespace
}  // namespace zn
