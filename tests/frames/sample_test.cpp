// Uses the sample program as its user would.
#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/disks/drives.h"
#include "platform/files/root.h"
#include "platform/geometry.h"

namespace zn {
namespace {

using platform::width_of;
using zntest::Driver;

constexpr RECT kScreen{0, 0, 1280, 720};

class Sample : public testing::Test {
 protected:
    // The middle of a button of the frame's caption bar, counted from the right.
    POINT caption_button(int index) {
        return {width_of(user.rect("IDP_SAMPLE_TOOL")) - 18 - 36 * index, -14};
    }
    void expect_result(const std::string& result) {
        user.wait_until(result, [&] { return user.text("IDC_RESULT") == result; });
    }
    void make_pictures() {
        platform::set_drive({u'D', platform::DriveKind::kFixed, false, false, u"",
                             platform::root_folder() + "/d", 0});
        fs_del_dir(u"D:\\video");
        fs_mak_dir(u"D:\\video\\day1\\night");
        for (const char16_t* file :
             {u"D:\\video\\day1\\a.jpg", u"D:\\video\\day1\\b.jpg", u"D:\\video\\day1\\c.txt"})
            fs_replace_file(file, "abc", 3);
    }
    void enter_name(const std::string& name) {
        user.click("IDC_FILE_NAME");
        user.key("Ctrl+A");
        user.type(name);
        user.key("Enter");
    }

    Driver user{"znsample", {}, {"ZORVANE_SCREENS=1280x720"}};
};

TEST_F(Sample, IsSizedMaximisedMadeFullScreenAndClosed) {
    user.drag("main", POINT{1002, 300}, "main", POINT{0, 300});
    const RECT normal = user.rect("main");
    EXPECT_EQ(width_of(normal), 640);
    EXPECT_EQ(user.rect("IDP_SAMPLE_WORK").right, normal.right - 4);

    user.click("main", caption_button(1));
    EXPECT_EQ(user.rect("IDP_SAMPLE_TOOL"), (RECT{0, 28, 1280, 76}));
    user.click("IDC_FULL");
    EXPECT_EQ(user.rect("IDP_SAMPLE_TOOL"), (RECT{0, 0, 1280, 48}));
    user.click("IDC_FULL");
    EXPECT_EQ(user.rect("main"), kScreen);
    user.double_click("main", POINT{200, -14});
    EXPECT_EQ(user.rect("main"), normal);

    user.click("main", caption_button(0));
    EXPECT_EQ(user.wait_for_end(), 0);
}

TEST_F(Sample, BarsAreDraggedAndADockedPanelIsClosed) {
    user.drag("main", POINT{266, 300}, "main", POINT{302, 300});
    EXPECT_EQ(width_of(user.rect("IDP_SAMPLE_UPPER")), 300);
    user.drag("main", POINT{302, 300}, "main", POINT{900, 300});
    EXPECT_EQ(width_of(user.rect("IDP_SAMPLE_UPPER")), 400);

    user.click("IDP_SAMPLE_LOWER", POINT{376, -22});
    user.wait_gone("IDP_SAMPLE_LOWER");
    EXPECT_EQ(user.rect("IDP_SAMPLE_UPPER").bottom, user.rect("IDP_SAMPLE_WORK").bottom);
}

TEST_F(Sample, ClosingAQuestionNeverSaysYes) {
    const std::pair<std::function<void()>, const char*> answers[] = {
        {[&] { user.click("text:No"); }, "7"},
        {[&] { user.key("Escape"); }, "2"},
        {[&] { user.key("Tab"), user.key("Enter"); }, "7"},
        {[&] { user.key("Enter"); }, "6"},
        {[&] { user.close("IDP_MSGBOX"); }, "2"},
        {[&] { user.click("text:Yes"); }, "6"},
        {[&] { user.click("IDP_MSGBOX", POINT{374, -22}); }, "2"},
    };
    for (const auto& [answer, result] : answers) {
        user.click("IDC_ASK");
        user.wait_for("IDP_MSGBOX");
        answer();
        expect_result(result);
    }
}

TEST_F(Sample, ChangesItsLanguage) {
    user.click("IDC_LANGUAGE");
    EXPECT_EQ(user.text("IDC_CANCEL"), "Abbrechen");
    user.click("IDC_ASK");
    user.click("text:Nein");
    user.click("IDC_LANGUAGE");
    EXPECT_EQ(user.text("IDC_CANCEL"), "Cancel");
}

TEST_F(Sample, OpensSeveralFiles) {
    make_pictures();
    user.click("IDC_OPEN");
    user.wait_text("IDC_FILE_LIST", "b.jpg\t3 Bytes\tJPG File");
    user.click("IDC_FILE_OPEN");
    user.wait_text("IDP_MSGBOX", "no such file");
    user.key("Enter");

    enter_name("*.txt");
    user.wait_text("IDC_FILE_LIST", "c.txt");
    enter_name("*.jpg");
    user.click("IDC_FILE_LIST", POINT{60, 36});
    user.key("Ctrl+A");
    user.click("IDC_FILE_OPEN");
    expect_result("D:\\video\\day1\\a.jpg;D:\\video\\day1\\b.jpg;");
}

TEST_F(Sample, AsksBeforeAFileIsReplaced) {
    make_pictures();
    user.click("IDC_SAVE");
    enter_name("a.jpg");
    user.wait_for("IDP_MSGBOX");
    user.key("Escape");
    enter_name("a");
    user.click("text:Yes");
    expect_result("D:\\video\\day1\\a;");
}

TEST_F(Sample, TheTypeMayBeChangedWhenTheSelectedFileHasGone) {
    make_pictures();
    user.click("IDC_SAVE");
    user.click("IDC_FILE_LIST", POINT{60, 36 + 2 * 24});
    user.wait_text("IDC_FILE_LIST", "*b.jpg");
    fs_del_dir(u"D:\\video");  // as when a stick is pulled out
    user.click("IDC_FILE_TYPE");
    user.key("Home");
    user.key("Enter");
    EXPECT_EQ(user.text("IDC_FILE_NAME"), "b");
    EXPECT_EQ(user.describe("IDC_FILE_LIST"), "");
}

TEST_F(Sample, MakesDeletesAndChoosesFolders) {
    make_pictures();
    user.click("IDC_FOLDER");
    user.wait_text("IDC_FILE_LIST", "*day1");
    user.click("IDC_FILE_DEL");
    user.click("text:Yes");
    user.wait_until("the folder to go", [] { return !fs_is_exist(u"D:\\video\\day1"); });

    user.click("IDC_FILE_NEW");
    user.wait_for("IDP_INPUT");
    user.type("day2");
    user.key("Enter");
    user.wait_text("IDC_FILE_LIST", "*day2");
    user.click("IDC_FILE_OPEN");
    expect_result("D:\\video\\day2;");
}

TEST_F(Sample, SavesInTheFolderThatWasJustMade) {
    make_pictures();
    user.click("IDC_SAVE");
    user.click("IDC_FILE_NEW");
    user.wait_for("IDP_INPUT");
    user.type("Evidence");
    user.key("Enter");
    user.wait_text("IDC_FILE_LIST", "*Evidence");
    enter_name("thief");
    user.wait_until("the folder", [&] { return user.describe("IDC_FILE_LIST").empty(); });
    user.click("IDC_FILE_OPEN");
    expect_result("D:\\video\\day1\\Evidence\\thief;");
}

TEST(BrokenSkin, IsNamedInPlaceOfAnEmptyWindow) {
    fs_replace_file(u"C:\\broken.xml", "<znres><prof", 12);
    Driver user("znsample", {"IDF_SAMPLE", "C:\\broken.xml"});
    user.wait_text("active", "broken.xml");
    user.key("Enter");
    user.wait_for_end();
}

}  // namespace
}  // namespace zn
