#include <algorithm>

#include "gui/controls/grid/grid_child_ctrl.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

class Grid : public GalleryTest {
 protected:
    static GridChildCtrl& grid() { return the<GridChildCtrl>(u"IDC_GRID"); }
    static std::string cell(int row, int column) {
        return name_of(grid().cell_at(row, column).window);
    }
};

TEST(GridLayout, MergedColumnsShareTheirTitleAndHaveNoGap) {
    const GridLayout layout{{{100}, {.width = 120, .merges = true}, {40}}};
    EXPECT_EQ(layout.title_rect(0), (RECT{0, 0, 90, 25}));
    EXPECT_EQ(layout.title_rect(1), (RECT{100, 0, 250, 25}));
    EXPECT_EQ(layout.title_rect(2), RECT{});
    EXPECT_EQ(layout.cell_rect(0, 1), (RECT{100, 25, 220, 50}));
    EXPECT_EQ(layout.cell_rect(1, 2), (RECT{220, 50, 250, 75}));
}

TEST_F(Grid, CellsReportToThePanelAndTabWalksThem) {
    user.click(cell(1, 4));
    user.key("Tab");  // to the next row's check box, the only control enabled there
    user.key("Space");
    user.key("Tab");
    user.key("End");
    user.key("Tab");
    user.key("Tab");
    user.key("Up");
    EXPECT_EQ(heard(),
              "1/4 2, 1/4 0, 2/4 2, 2/4 0, 3/1 -97 30, 3/1 -98 30, 3/2 -99 9, 3/3 9, 3/3 1");
    EXPECT_NE(user.describe("IDC_GRID").find("checked\nCamera 4\t30\t6\tNormal\t\n"),
              std::string::npos);

    uint32_t number = 0;
    EXPECT_TRUE(grid().GetItemText(3, 2, number));
    EXPECT_EQ(number, 6u);
    EXPECT_FALSE(grid().GetItemCheck(3, 0, number));
    EXPECT_FALSE(grid().SetItemValue(16, 1, 0));
}

TEST_F(Grid, ScrollsUnderItsTitlesAndFollowsTheFocus) {
    const RECT first = user.rect(cell(0, 1));
    grid().cell_at(0, 3).window->ShowWindow(SW_HIDE);
    user.click(cell(0, 1));
    user.wheel(cell(1, 1), -1);
    EXPECT_EQ(user.rect(cell(3, 1)), first);
    EXPECT_FALSE(user.visible(cell(2, 1)));

    user.click(cell(3, 1));
    user.key("Shift+Tab");
    EXPECT_TRUE(user.focused(cell(2, 4)));
    EXPECT_EQ(user.rect(cell(2, 1)), first);
    user.wheel("IDC_GRID", 1);
    EXPECT_TRUE(user.visible(cell(0, 1)));
    EXPECT_FALSE(user.visible(cell(0, 3))) << "its owner has hidden it";
}

TEST_F(Grid, OwnerIsToldOfEachNewCellAndIdsComeBack) {
    std::vector<uint32_t> types, ids;
    gallery().listener = [&](const NMHDR& header) {
        if (header.code != kGridCellMade) return 0;
        const GridCell& made = reinterpret_cast<const NMGRIDCELL&>(header).cell;
        types.push_back(made.type);
        ids.push_back(made.window->GetDlgCtrlID());
        return 0;
    };
    EXPECT_EQ(grid().InsertItem(grid().GetItemCount()), -1);
    EXPECT_EQ(grid().InsertItem(1), 1);
    EXPECT_EQ(types,
              (std::vector<uint32_t>{kLabelCell, kSliderCell, kEditCell, kComboCell, kCheckCell}));
    int row = 0, column = 0;
    EXPECT_TRUE(grid().FindItem(ids[3], row, column));
    EXPECT_EQ(std::pair(row, column), std::pair(1, 3));

    const uint32_t highest = std::ranges::max(ids);
    for (int turn = 0; turn < 100; ++turn) {
        grid().RemItem(1);
        grid().InsertItem(1);
    }
    EXPECT_LT(std::ranges::max(ids), highest + 400);
}

}  // namespace
}  // namespace zn
