#include "common/text/command_line.h"

#include <gtest/gtest.h>

#include <string>

namespace zn {
namespace {

// All items as "name=value;".
std::u16string items(ZnCmdArg& line) {
    std::u16string all;
    const char16_t *name, *value;
    for (int i = 0; line.GetItem(i, name, value); ++i) {
        all += std::u16string(name) + u"=" + value + u";";
    }
    return all;
}

TEST(CommandLine, SplitsIntoNamedItems) {
    const struct {
        const char16_t *text, *items;
    } cases[] = {
        {u"app.exe -p 8000 /v \"x y\"", u"app.exe=;p=8000;v=;x y=;"},
        {u"-p -q", u"p=;q=;"},
        {u"-p \"a b\"", u"p=a b;"},
        {u"-p a-b", u"b=;p=a;"},
        {u"-p  a", u"a=;p=;"},
        {u"-q 8000", u"8000=;q=;"},
        {u"-a:1", u"a:1=;"},
        {u"-a -B", u"B=;a=;"},
    };
    ZnCmdArg line;
    EXPECT_EQ(line.Create() + line.Create(), 1);
    line.RegOpt(u"p");
    for (const auto& c : cases) {
        line.SetCmdArg(c.text);
        EXPECT_EQ(items(line), c.items);
        line.RemAllItem();
    }
}

TEST(CommandLine, NamesMayComeTwice) {
    ZnCmdArg line;
    line.SetCmdArg(u"-x");  // does nothing before Create()
    line.Create();
    line.SetCmdArg(u"-x -x");
    EXPECT_EQ(line.GetCount(), 2);
    EXPECT_EQ(line.RemItem(u"x") + line.IsExist(u"x"), 2);
    EXPECT_EQ(line.RemItem(u"x") + line.RemItem(u"x"), 1);
    EXPECT_EQ(line.GetItem(u"x"), nullptr);
}

}  // namespace
}  // namespace zn
