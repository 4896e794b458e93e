#include "common/xml/nodes.h"

#include <gtest/gtest.h>

#include "platform/text/utf.h"

namespace zn {
namespace {

class XmlNodes : public testing::Test {
 protected:
    void load(std::u16string_view text) {
        loader_.Unload();
        ASSERT_TRUE(loader_.Load(text.data(), text.size() * 2));
    }
    std::u16string path_of(const XmlNode& node) {
        std::u16string path;
        return node.GetNodePath(path) ? path : u"none";
    }

    XmlLoader loader_;
};

TEST_F(XmlNodes, WalksATree) {
    load(u"<?xml v='1'?><skin><a n='1'/>text<b><c n='2'/></b><a n='3'/><a/></skin>");
    const XmlNode root = loader_.GetRootNode();
    EXPECT_EQ(ZnStringW(root.GetName()), u"skin");

    std::u16string names;
    XmlNodeIter iter = root.GetChildNodeIter();
    for (iter.Begin(); !iter.IsEnd(); iter.Next())
        names.append(iter.Current().GetName()).append(u",");
    EXPECT_EQ(names, u"a,,b,a,a,");
    EXPECT_TRUE(iter.Current().IsEmpty());

    XmlNode a = root.GetFirstChildByName(u"a");
    EXPECT_EQ(ZnStringW(a.GetNextSibling().GetAttr(u"n")), u"3");
    EXPECT_EQ(ZnStringW(a.GetAttr(u"n")), u"3");  // GetNextSibling has moved the handle
    EXPECT_FALSE(a.GetNextSibling().IsEmpty());
    EXPECT_TRUE(a.GetNextSibling().IsEmpty());
    EXPECT_EQ(a.GetAttr(u"n"), nullptr);
    EXPECT_EQ(path_of(root.GetFirstChildByName(u"c")), u"/skin/b/c");

    XmlAttrIter attributes = root.GetFirstChildByName(u"c").GetAttrIter();
    attributes.Begin();
    EXPECT_EQ(ZnStringW(attributes.Current().GetName()), u"n");
    EXPECT_EQ(ZnStringW(attributes.Current().GetValue()), u"2");
    attributes.Next();
    EXPECT_TRUE(attributes.IsEnd());
}

TEST_F(XmlNodes, FindsANodeByItsPath) {
    load(u"<r><g><x/></g><g><h/><h><y n='1'/></h></g></r>");
    const XmlNode root = loader_.GetRootNode();
    const struct {
        const char16_t *path, *found;
    } cases[] = {
        {u"g/x", u"/r/g/x"}, {u"/r/g/h/y", u"/r/g/h/y"}, {u"g/../g/./x", u"/r/g/x"},
        {u"g/z", u"none"},   {u"..", u"none"},           {u"", u"none"},
        {u"g/h/x", u"none"}, {u"//r//g", u"/r/g"},       {u"?/[h-k]/y", u"/r/g/h/y"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(path_of(root.GetFirstNodeByPath(c.path)), c.found) << platform::to_utf8(c.path);
    }
}

TEST_F(XmlNodes, ChangesATree) {
    load(u"<a x='1'/>");
    XmlNode a = loader_.GetRootNode();
    XmlNode b = a.AddChildNode(u"b");
    EXPECT_TRUE(b.SetAttr(u"y", u"2"));
    EXPECT_FALSE(b.SetAttr(nullptr, u"2"));
    EXPECT_EQ(ZnStringW(b.AddChildNode(a).GetAttr(u"x")), u"1");
    EXPECT_FALSE(a.DeleteChildNode(1));
    EXPECT_TRUE(a.DeleteChildNode(0));
    EXPECT_FALSE(a.HasChild());

    load(u"<?xml v='1'?>");
    EXPECT_FALSE(loader_.GetRootNode().IsEmpty());
    EXPECT_EQ(ZnStringW(loader_.GetRootNode().GetName()), u"");
    loader_.Unload();
    EXPECT_FALSE(loader_.IsLoad());
    XmlNode none = loader_.GetRootNode();
    EXPECT_TRUE(none.IsEmpty() && none.AddChildNode(u"b").IsEmpty() &&
                none.GetNextSibling().IsEmpty());
    EXPECT_TRUE(none.GetSiblingNodeIter().IsEnd());
}

}  // namespace
}  // namespace zn
