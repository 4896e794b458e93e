#include "gui/controls/lists/list_ctrl_ex.h"
#include "gui/controls/lists/log_ctrl.h"
#include "gui/controls/navigation/tab_ctrl.h"
#include "gui/controls/navigation/tree_ctrl.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

using Lists = GalleryTest;
using Navigation = GalleryTest;

POINT in_row(int row, int x) { return {x, 24 * row + 12}; }

TEST_F(Lists, ListBoxAndLog) {
    user.click("IDC_LIST_BOX", in_row(2, 30));
    user.key("Down");
    EXPECT_EQ(the<ListBox>(u"IDC_LIST_BOX").GetSelItem(), 3);
    EXPECT_EQ(heard(), "IDC_LIST_BOX 1, IDC_LIST_BOX 1");

    LogCtrl& log = the<LogCtrl>(u"IDC_LOG");
    log.DeleteItem(0);
    EXPECT_EQ(heard(), "IDC_LOG -99 0");
    EXPECT_TRUE(
        user.describe("IDC_LOG").starts_with("2007/05/03 19:08:09\tEntrance\tVideo loss\n"));
    log.SetDateFmt(u"DD.MM.YYYY");
    EXPECT_TRUE(user.describe("IDC_LOG").starts_with("03.05.2007 19:08:09\t"));
}

TEST_F(Lists, ListGivesItsSelection) {
    user.click("IDC_LIST", in_row(3, 30));
    user.hold("Ctrl", true);
    user.click("IDC_LIST", in_row(6, 30));
    user.hold("Ctrl", false);
    const int* rows = nullptr;
    ASSERT_EQ(the<ListCtrl>(u"IDC_LIST").GetSelItem(rows), 2);
    EXPECT_EQ(std::vector(rows, rows + 3), (std::vector{2, 5, -1}));
    the<ListCtrl>(u"IDC_LIST").DeleteAllItems();
    EXPECT_EQ(the<ListCtrl>(u"IDC_LIST").GetSelItem(rows), 0);
    EXPECT_EQ(rows, nullptr);
}

TEST_F(Lists, OnlyClicksOnTitlesChangeTheOrder) {
    std::vector<std::pair<int, uint32_t>> wanted;
    gallery().listener = [&](const NMHDR& header) {
        const auto& sort = reinterpret_cast<const NMSORT&>(header);
        if (header.code == kSortWanted) wanted.emplace_back(sort.column, sort.type);
        return 0;
    };
    const std::string titles = "IDC_JOBS/class:Header";
    user.double_click(titles, POINT{250, 12});
    user.click(titles, POINT{230, 12});
    user.drag(titles, POINT{50, 12}, titles, POINT{150, 12});
    user.drag(titles, POINT{99, 12}, titles, POINT{80, 12});
    EXPECT_EQ(wanted, (decltype(wanted){{2, 1}, {2, 2}, {2, 1}}));
    EXPECT_EQ(the<ListCtrlEx>(u"IDC_JOBS").header().GetSortIndex(), 2);
    EXPECT_EQ(the<ListCtrlEx>(u"IDC_JOBS").GetColumnWidth(0), 81);
}

TEST_F(Lists, ControlsOfColumnsEditTheSelectedRow) {
    ListCtrlEx& jobs = the<ListCtrlEx>(u"IDC_JOBS");
    for (const auto& [row, end] : {std::pair{1, "Enter"}, {2, "Escape"}}) {
        user.click("IDC_JOBS", in_row(row + 1, 250));
        user.click("IDC_JOB_NAME");
        user.key("End");
        user.type(" 2");
        user.key(end);
        EXPECT_FALSE(user.visible("IDC_JOB_NAME"));
    }
    int used = 0;
    gallery().listener = [&](const NMHDR& header) {
        return used += header.code == kCellCtrlUsed, 0;
    };
    user.click("IDC_JOB_QUALITY");
    user.click("class:ComboLBox", POINT{20, 8});
    EXPECT_EQ(used, 1);

    jobs.DeleteItem(0);
    EXPECT_EQ(jobs.GetItemText(0, 0), u"Entrance 2");
    EXPECT_EQ(jobs.GetItemText(1, 0), u"Loading bay");
    EXPECT_EQ(jobs.GetItemText(1, 1), u"Best");
    EXPECT_EQ(jobs.GetItemData(0), 101);
    EXPECT_EQ(user.pixel("IDC_JOBS", {270, 26}), look::kAccentDim) << "three quarters are done";
    EXPECT_EQ(user.pixel("IDC_JOBS", {280, 26}), look::kPanel);
}

TEST_F(Navigation, TabsTellOnlyAChangeAndMayBeRefilledMeanwhile) {
    user.click("IDC_CATEGORIES");
    user.key("Right");
    user.key("Right");
    EXPECT_EQ(heard(), "IDC_CATEGORIES -98 2");

    gallery().listener = [](const NMHDR&) {
        the<TabCtrl>(u"IDC_TABS").RemAllItem();
        return the<TabCtrl>(u"IDC_TABS").AddItem(-1, u"Other");
    };
    user.click("IDC_TABS", POINT{400, 20});
    user.click("IDC_TABS", POINT{20, 20});
    EXPECT_EQ(heard(), "IDC_TABS -98 0");
    EXPECT_EQ(user.describe("IDC_TABS"), "Other\n");
}

TEST_F(Navigation, TreeTellsOfAClickBeforeTheBoxChanges) {
    TreeCtrl& tree = the<TreeCtrl>(u"IDC_CHOICES");
    std::vector<bool> seen;
    gallery().listener = [&](const NMHDR& header) {
        return seen.push_back(tree.GetCheck(reinterpret_cast<const NMCTRL&>(header).data)), 0;
    };
    user.click("IDC_CHOICES", in_row(1, 52));
    user.key("Down");
    user.key("Down");
    user.key("Space");
    user.click("IDC_CHOICES", in_row(2, 150));
    EXPECT_EQ(seen, (std::vector{false, true, false}));
    EXPECT_EQ(heard(), "IDC_CHOICES -2 1, IDC_CHOICES -2 1, IDC_CHOICES -2 0");
    EXPECT_EQ(user.describe("IDC_CHOICES"),
              "[ ] Setup\n  [x] Cameras\n    *[ ] Colours\n  [ ] Network\n");

    user.click("IDC_CHOICES", in_row(1, 30));
    EXPECT_EQ(user.describe("IDC_CHOICES"), "[ ] Setup\n  *[x] Cameras\n  [ ] Network\n");
}

TEST_F(Navigation, TreeScrollsFoldsDragsAndForgetsDeletedItems) {
    TreeCtrl& tree = the<TreeCtrl>(u"IDC_TREE");
    const HTREEITEM first = tree.GetRootItem(), second = tree.GetNextSiblingItem(first);
    user.wheel("IDC_TREE", -1);
    user.drag("IDC_TREE", POINT{90, 200}, "IDC_TREE", POINT{100, 200});
    EXPECT_EQ(heard(), "IDC_TREE -456 0");
    const HTREEITEM last = tree.GetSelectedItem();
    EXPECT_EQ(tree.GetParentItem(last), second);
    EXPECT_EQ(tree.GetNextSiblingItem(last), 0);

    tree.DeleteItem(second);
    EXPECT_EQ(tree.GetSelectedItem(), 0);
    EXPECT_FALSE(tree.SetItemText(last, u"Gone"));
    EXPECT_EQ(tree.InsertItem(u"Orphan", 0, 0, second), 0);
    user.double_click("IDC_TREE", in_row(0, 90));
    EXPECT_EQ(heard(), "IDC_TREE -2 0, IDC_TREE -3 0");
    EXPECT_EQ(user.describe("IDC_TREE"), "*Main street shop\n");
}

}  // namespace
}  // namespace zn
