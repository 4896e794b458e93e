#include "gui/controls/map/map_items.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(MapView, CentresASmallPictureAndScrollsALargeOne) {
    const MapView small({2000, 1000}, 0.5, {1200, 800}, {});
    EXPECT_EQ(small.whole, (RECT{100, 150, 1100, 650}));
    EXPECT_EQ(small.to_map({110, 160}), (POINT{20, 20}));
    const MapView large({2000, 100}, 2, {1200, 800}, {400, 0});
    EXPECT_EQ(large.to_window({250, 10}), (POINT{100, 320}));
}

TEST(MapItems, SelectionStaysWithItsItem) {
    MapItems items;
    for (const Param data : {10, 11, 12}) items.AddItem(5, {}, 0, data);
    EXPECT_EQ(items.InsertItem(5, 3, {}, 0, 0), -1);
    items.SetSelItem(5, 1);
    const auto selected = [&] {
        uint32_t type = 0;
        int index = 0;
        items.GetSelItem(type, index);
        return items.GetItemData(type, index);
    };
    items.RemItem(5, 0);
    EXPECT_EQ(selected(), 11);
    items.InsertItem(5, 0, {}, 0, 9);
    EXPECT_EQ(selected(), 11);
    items.RemItem(5, 1);
    EXPECT_EQ(selected(), 0);
    items.RemItem(5, 0);
    items.RemItem(5, 0);
    EXPECT_FALSE(items.IsExistType(5));
}

}  // namespace
}  // namespace zn
