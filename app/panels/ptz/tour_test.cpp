#include "app/panels/ptz/tour.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(Tour, ARoundGoesThereAndBackOrStartsOver) {
    constexpr uint32_t kPreset = 1 << 24, kWait = 2 << 24;
    cfgSET_PRESET_TOUR_ITEM tour{.uTourSeq = {kPreset | 4, kWait | 2000, kPreset | 5, kPreset | 6,
                                              kWait | 1000, kWait | 500}};
    cfgSET_PRESET_TOUR all;
    all.items.push_back({.ciCam = 2});
    all.items[0].tours.push_back(tour);
    tour.btRepeatType = 1;
    all.items[0].tours.push_back(tour);

    using Stops = std::vector<TourStop>;
    EXPECT_EQ(tour_round(all, 2, 1), (Stops{{4, 2000}, {5, 300}, {6, 1800}, {5, 300}}));
    EXPECT_EQ(tour_round(all, 2, 2), (Stops{{4, 2000}, {5, 300}, {6, 1800}}));
    EXPECT_EQ(tour_round(all, 2, 3), Stops{});
    EXPECT_EQ(tour_round(all, 0, 1), Stops{});
}

}  // namespace
}  // namespace zn
