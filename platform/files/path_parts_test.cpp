#include "platform/files/path_parts.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

template <class Text>
struct Row {
    Text path, folder, name, above;
};

template <class Text>
void expect_parts(const std::vector<Row<Text>>& rows) {
    for (const Row<Text>& row : rows) {
        const auto what = testing::PrintToString(row.path);
        EXPECT_EQ(platform::folder_of(row.path), row.folder) << what;
        EXPECT_EQ(platform::name_of(row.path), row.name) << what;
        EXPECT_EQ(platform::folder_above(row.path), row.above) << what;
    }
}

}  // namespace

TEST(PathParts, OfEveryKindOfPath) {
    expect_parts<std::u16string>({
        {u"C:\\a\\b.c", u"C:\\a\\", u"b.c", u"C:\\a"},
        {u"C:\\a", u"C:\\", u"a", u"C:\\"},
        {u"C:\\", u"C:\\", u"", u""},
        {u"C:\\a\\b\\", u"C:\\a\\b\\", u"", u"C:\\a\\b"},
        {u"C:/a/b", u"C:/a/", u"b", u"C:/a"},
        {u"C:a", u"C:", u"a", u"C:"},
        {u"\\a", u"\\", u"a", u"\\"},
        {u"12:30", u"", u"12:30", u""},
        {u"", u"", u"", u""},
    });
    expect_parts<std::string>({
        {"/a/b", "/a/", "b", "/a"},
        {"/a", "/", "a", "/"},
        {"/", "/", "", ""},
        {"/a/", "/a/", "", "/a"},
        {"a\\b", "", "a\\b", ""},
    });
}
