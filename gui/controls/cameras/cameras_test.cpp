#include <gtest/gtest.h>

#include "gui/controls/cameras/motion_zones.h"
#include "gui/controls/cameras/status_table.h"

namespace zn {
namespace {

TEST(MotionZones, BlocksCarryOverOnlyByWholeFactors) {
    MotionZones zones;
    EXPECT_FALSE(zones.SetZoneCount(0));
    uint64_t masks[32] = {0b1111, 0b0111};
    zones.SetBlockCount(0, 32, 0, 0);
    zones.SetBlock(0, masks, 32);
    const auto first_rows_at = [&](int n) {
        zones.SetBlockCount(0, n, 0, 0);
        zones.GetBlock(0, masks, 32);
        return std::array{masks[0], masks[1], masks[2]};
    };
    using Rows = std::array<uint64_t, 3>;
    EXPECT_EQ(first_rows_at(16), (Rows{0b1, 0, 0}));
    EXPECT_EQ(first_rows_at(32), (Rows{0b11, 0b11, 0}));
    EXPECT_EQ(first_rows_at(22), Rows{});
}

TEST(MotionZones, GridsOfOtherSizesMeetOnlyWhereBothHaveBlocks) {
    MotionZones zones;
    zones.SetBlockCount(0, 2, 1, 0, 0);
    zones.SetAll(0);
    uint8_t first[3] = {0, 9, 9}, second[3] = {9, 9, 9}, *const grid[] = {first, second};
    zones.SetBlock(0, grid, 1, 2);
    zones.SetTestBlock(0, grid, 3, 2);
    zones.SetBlock(1, grid, 3, 2);
    zones.GetBlock(0, grid, 3, 2);
    EXPECT_EQ((std::array<int, 4>{first[0], first[1], first[2], second[0]}),
              (std::array{0, 1, 0, 0}));
}

struct Table : StatusTable {
    using StatusTable::set_groups;
    int column_count() const override { return columns; }
    int columns = 0;
};

TEST(StatusTable, TakesItemsOnceItHasColumns) {
    Table table;
    tagCSItem item{tagCSItem::kText, std::u16string(150, u'x')};
    EXPECT_EQ(table.AddItem(&item), -1);
    EXPECT_EQ(table.GetItemCount(), -1);
    table.columns = 1;
    table.set_groups(2);
    for (int index = 0; index < 7; ++index) EXPECT_EQ(table.AddItem(&item), index);
    EXPECT_EQ(table.AddSubItem(0, &item), -1);
    EXPECT_EQ(table.GetItemText(6, 0).size(), 99u);
    table.DeleteItem(6);
    EXPECT_EQ(table.group_size(), 4);

    EXPECT_FALSE(table.SetItemImage(0, 0, 1, 5));
    EXPECT_TRUE(table.SetItemImage(0, 0, 0, 5) && table.SetItemImage(0, 0, 1, 6));
    EXPECT_EQ(table.GetItemImages(0, 0), (std::vector{5, 6}));
}

}  // namespace
}  // namespace zn
