#include "gui/engine/dialogs/files/file_browser.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/testing/stick.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using platform::to_utf8;
using Verdict = FileBrowser::Verdict;

// D: is the folder C:\disks\d, and R: is C:\disks\r, which holds the recordings.
class Browsing : public testing::Test {
 protected:
    Browsing() {
        fs_del_dir(u"C:\\disks");
        add_drive(u'D', u"C:\\disks\\d");
        add_drive(u'R', u"C:\\disks\\r");
        fs_mak_dir(u"D:\\day1");
        for (const auto& [file, size] : {std::pair{u"D:\\a.jpg", 1},
                                         {u"D:\\B.JPG", 3},
                                         {u"D:\\c.txt", 2},
                                         {u"D:\\hidden.jpg", 1},
                                         {u"R:\\video", 1}})
            fs_replace_file(file, "abc", size);
        fs_attr_set(u"D:\\hidden.jpg", kAttrHidden);
        browser.excluded_drives = 1 << ('R' - 'A');
        browser.filters = parse_filters(u"JPG (*.jpg)|*.jpg|All (*.*)|*.*||");
        browser.list(u"D:\\");
    }

    static void add_drive(char16_t letter, const char16_t* folder) {
        fs_mak_dir(folder);
        platform::set_drive({letter, platform::DriveKind::kFixed, false, false, u"",
                             platform::native_path(folder), 0});
    }

    std::string names() const {
        std::string all;
        for (const FileEntry& entry : browser.entries()) all += to_utf8(entry.name) + ' ';
        return all;
    }

    FileBrowser browser;
};

TEST_F(Browsing, FiltersSortsAndFindsTheWayBack) {
    ASSERT_EQ(browser.filters.size(), 2u);
    EXPECT_EQ(names(), "day1 a.jpg B.JPG c.txt ");
    browser.sort_by(1);
    EXPECT_EQ(names(), "day1 B.JPG c.txt a.jpg ");
    browser.sort_by(1);
    EXPECT_EQ(names(), "a.jpg c.txt B.JPG day1 ");
    browser.sort_by(0);
    browser.flags = kFileShowHidden;
    browser.choose_filter(0);
    EXPECT_EQ(names(), "day1 a.jpg B.JPG hidden.jpg ");

    ASSERT_TRUE(browser.list(u"D:\\day1") && browser.list(u"C:\\"));
    fs_del_dir(u"D:\\day1");
    browser.go_back();
    EXPECT_EQ(to_utf8(browser.folder()), "D:\\");
    EXPECT_FALSE(browser.can_go_back());
}

TEST_F(Browsing, JudgesWhatWasTyped) {
    const struct {
        FilePanelType type;
        const char16_t* typed;
        Verdict::Kind verdict;
        const char* path = "";
    } cases[] = {
        {kFileOpen, u"a.jpg", Verdict::kChosen, "D:\\a.jpg"},
        {kFileOpen, u"", Verdict::kRefused},
        {kFileOpen, u"none.jpg", Verdict::kRefused},
        {kFileOpen, u"day1", Verdict::kListed},
        {kFileOpen, u"R:\\video", Verdict::kRefused},
        {kFileSave, u"new", Verdict::kChosen, "D:\\new"},
        {kFileSave, u"a", Verdict::kChosenIfReplaced, "D:\\a"},
        {kFileSave, u"a.jpg", Verdict::kChosenIfReplaced, "D:\\a"},
        {kFileSave, u"a.JPG", Verdict::kChosenIfReplaced, "D:\\a"},
        {kFileSave, u"", Verdict::kRefused},
        {kFileSave, u".jpg", Verdict::kRefused},
        {kFileSave, u"none\\a", Verdict::kRefused},
        {kFileSave, u"C:\\disks\\d\\..\\r\\a", Verdict::kRefused},
        {kFileFolder, u"", Verdict::kChosen, "D:\\"},
        {kFileFolder, u"day1", Verdict::kChosen, "D:\\day1"},
        {kFileFolder, u"/usr/lib", Verdict::kChosen, "Z:\\usr\\lib"},
        {kFileFolder, u"a.jpg", Verdict::kRefused},
    };
    browser.choose_filter(0);
    for (const auto& given : cases) {
        SCOPED_TRACE(std::to_string(given.type) + ' ' + to_utf8(given.typed));
        browser.type = given.type;
        browser.list(u"D:\\");
        const Verdict verdict = browser.confirm(given.typed, {});
        EXPECT_EQ(verdict.kind, given.verdict);
        EXPECT_EQ(verdict.paths.empty() ? "" : to_utf8(verdict.paths[0]), given.path);
    }
    browser.type = kFileSave;
    browser.filters = parse_filters(u"BMP (*.bmp)|*.bmp|JPG (*.jpg)|*.jpg||");
    EXPECT_THAT(browser.confirm(u"new.jpg", {}).paths, testing::ElementsAre(u"D:\\new"));
    EXPECT_EQ(browser.filter(), 1);
}

TEST_F(Browsing, TheRecordingsCannotBeReachedOrDeletedByAnyWay) {
    ASSERT_EQ(symlink(platform::native_path(u"R:\\").c_str(),
                      platform::native_path(u"D:\\day1\\link").c_str()),
              0);
    for (const char16_t* way : {u"R:\\", u"C:\\disks\\r", u"D:\\day1\\link"})
        EXPECT_FALSE(browser.list(way)) << to_utf8(way);

    EXPECT_TRUE(browser.remove(browser.entries()[browser.find(u"D:\\day1")]));
    browser.list(u"C:\\");
    EXPECT_FALSE(browser.remove(browser.entries()[browser.find(u"C:\\disks")]));
    browser.list(u"");
    EXPECT_EQ(browser.find(u"R:\\"), -1);
    EXPECT_FALSE(browser.remove(browser.entries()[browser.find(u"D:\\")]));
    EXPECT_TRUE(fs_is_exist(u"R:\\video") && fs_is_exist(u"D:\\a.jpg"));
}

TEST_F(Browsing, TheSuitesOwnFoldersCannotBeDeleted) {
    const std::u16string root = platform::suite_path(platform::root_folder());
    for (const std::u16string& own :
         {std::u16string(u"C:\\zorvane\\setup"), root + u"\\registry"}) {
        fs_mak_dir(own.c_str());
        ASSERT_TRUE(browser.list(platform::folder_above(own)));
        EXPECT_FALSE(browser.remove(browser.entries()[browser.find(own)])) << to_utf8(own);
    }
}

const zntest::Part stick_user("has a stick", [](zntest::Channel& parent) -> int {
    const std::string stick = zntest::mount_stick();
    parent.say(stick.empty() ? "may not mount" : "mounted");
    if (stick.empty()) return 0;
    FileBrowser browser;
    browser.list(u"U:\\");
    for (const auto& [type, typed, path] :
         {std::tuple{kFileSave, u"a", u"U:\\ONE\\a"}, {kFileFolder, u"", u"U:\\ONE\\"}}) {
        browser.type = type;
        EXPECT_EQ(browser.confirm(typed, {}).paths, std::vector<std::u16string>{path});
    }
    EXPECT_EQ(browser.make_folder(u"b"), u"U:\\ONE\\b");
    browser.list(u"U:\\");
    EXPECT_FALSE(browser.remove(browser.entries()[0]));
    EXPECT_TRUE(fs_is_dir(u"U:\\ONE\\b"));
    return testing::Test::HasFailure();
});

TEST(FileBrowser, WritesOntoTheStickAndNotBesideIt) {
    zntest::Process user("has a stick");
    if (user.hear() != "mounted") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(user.wait(), 0);
}

TEST(FileEntries, WriteSizes) {
    EXPECT_EQ(to_utf8(size_text(1023)), "1023 Bytes");
    EXPECT_EQ(to_utf8(size_text(1536)), "1.50 KB");
    EXPECT_EQ(to_utf8(size_text(uint64_t{5} << 40)), "5.00 TB");
}

}  // namespace
}  // namespace zn
