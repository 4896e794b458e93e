#include "client/media/display/model/cells.h"

#include <gtest/gtest.h>

#include "platform/geometry.h"

namespace zn {
namespace {

using namespace platform;

TEST(Cells, LieWhereTheGridIsCut) {
    const struct {
        int division, position;
        RECT cell;
    } cases[] = {
        {4, 0, {0, 0, 401, 300}},      {4, 3, {401, 300, 800, 600}},  {9, 4, {266, 200, 532, 400}},
        {16, 6, {401, 150, 602, 300}}, {16, 0, {0, 0, 201, 150}},     {13, 4, {602, 150, 800, 300}},
        {6, 0, {0, 0, 532, 400}},      {6, 2, {532, 200, 800, 400}},  {10, 1, {401, 0, 800, 300}},
        {10, 2, {0, 300, 201, 450}},   {33, 5, {266, 100, 400, 200}}, {33, 9, {0, 200, 133, 300}},
    };
    for (const auto& [division, position, cell] : cases) {
        EXPECT_EQ(cell_rect({100, 50, 900, 650}, division, position), moved(cell, {100, 50}))
            << division << ' ' << position;
    }
    EXPECT_FALSE(cell_rect({0, 0, 800, 600}, 6, 6));
    EXPECT_FALSE(cell_rect({0, 0, 800, 600}, 8, 0));
}

TEST(Cells, OfEveryDivisionCoverTheDisplayOnce) {
    constexpr RECT kDisplay{0, 0, 1657, 955};
    for (int division = 1; division <= 64; ++division) {
        if (!is_division(division)) continue;
        int area = 0;
        for (int position = 0; position < division; ++position) {
            const RECT cell = *cell_rect(kDisplay, division, position);
            area += width_of(cell) * height_of(cell);
            for (int other = 0; other < position; ++other) {
                EXPECT_TRUE(is_empty(intersection(cell, *cell_rect(kDisplay, division, other))));
            }
        }
        EXPECT_EQ(area, kDisplay.right * kDisplay.bottom) << division;
    }
}

}  // namespace
}  // namespace zn
