#include <gtest/gtest.h>

#include <memory>

#include "media/image/motion/motion_detection.h"
#include "media/image/motion/motion_tracking.h"
#include "media/image/motion/object_watch.h"
#include "media/image/testing/scene.h"

using namespace zn;
using zntest::Car;
using zntest::Scene;

namespace {

using Bytes = std::vector<uint8_t>;
using Detector = std::unique_ptr<MotionDetector>;

constexpr uint16_t kFull = 0x1004, kSmall = 0x1002;  // 704 x 480, 352 x 240

// A zone that watches every block of a grid.
void add_zone(HMOTDET detector, int zone, int columns, int rows, int sensitivity) {
    const Bytes row(columns, 1);
    const std::vector<const uint8_t*> map(rows, row.data());
    SetMotDetZone(detector, zone, 1);
    SetMotDetBlk(detector, zone, map.data(), columns, rows);
    SetMotDetSens(detector, zone, sensitivity);
}

template <class T>
std::unique_ptr<T> with_zone(T* detector, int columns, int rows, int sensitivity) {
    add_zone(detector, 0, columns, rows, sensitivity);
    return std::unique_ptr<T>(detector);
}

TEST(Motion, IsFoundWhereSomethingMovesAndNotWhereTheLightChanges) {
    Scene scene(kFull);
    const Detector detector = with_zone(CreateMotDet(), 16, 16, 70);
    const auto detect = [&](const std::vector<Car>& cars) {
        return MotDet(detector.get(), scene.frame(cars).data(), scene.format);
    };
    EXPECT_EQ(detect({}), 0);
    for (int i = 0; i < 20; ++i, ++scene.light) EXPECT_EQ(detect({}), 0) << i;

    // The car covers nearly all of columns 5 to 7 and rows 8 to 10. A block has 44 x 30 pixels.
    const Car car = {222, 242, 130, 86};
    EXPECT_EQ(detect({car}), 1);
    for (int row = 0; row < 16; ++row) {
        for (int column = 0; column < 16; ++column) {
            const bool inside = row >= 8 && row <= 10 && column >= 5 && column <= 7;
            EXPECT_EQ(GetMotDet(detector.get(), 0, row, column) > 0, inside) << row << column;
        }
    }
    EXPECT_EQ(detect({car}), 0);  // it parked
}

// A grey picture. `change` is added to the luma sum of the cell of 4 x 4 pixels at the top left.
Bytes grey(int change, bool packed = false) {
    Bytes picture(352 * 240 * 2, 100);
    for (int i = 0; i < 16; ++i) {
        const int part = change / 16 + (i < change % 16);
        const int at = i / 4 * 352 + i % 4;
        picture[packed ? 2 * at : at] += static_cast<uint8_t>(part);
    }
    return picture;
}

TEST(Motion, ACellMovesAboveTheThreshold) {
    const struct {
        int sensitivity, threshold;
    } cases[] = {{100, 4}, {50, 610}, {1, 1874}, {101, 0}, {-1, 0}};
    for (const auto& [sensitivity, threshold] : cases) {
        SCOPED_TRACE(sensitivity);
        for (const bool packed : {false, true}) {
            const VIDDATFMT format = {kSmall, uint16_t(packed ? 0x1000 : 0x1004)};
            const Detector detector = with_zone(CreateMotDet(), 4, 4, sensitivity);
            EXPECT_EQ(MotDet(detector.get(), grey(0).data(), format), 0);
            EXPECT_EQ(MotDet(detector.get(), grey(threshold, packed).data(), format), 0);
            EXPECT_EQ(MotDet(detector.get(), grey(0).data(), format), 0);
            EXPECT_EQ(MotDet(detector.get(), grey(threshold + 1, packed).data(), format), 1);
            EXPECT_EQ(GetMotDet(detector.get(), 0, 0, 0), 1);
            EXPECT_EQ(GetMotDetDiffVal(detector.get(), 0, 0, 0), threshold + 1);
            EXPECT_EQ(GetMotDetDiffVal(detector.get(), 0, 0, 1), 0);
            EXPECT_EQ(GetMotDetDiffVal(detector.get(), 0, 4, 0), -1);
        }
    }
}

TEST(Motion, BlocksEndAtTheNearestCell) {
    // 16 rows of blocks on 120 rows of cells: they begin at 0, 8, 15, 23 ...
    const Detector detector = with_zone(CreateMotDet(), 16, 16, 100);
    const VIDDATFMT format = {kFull, 0x1008};
    for (const auto& [cell_row, block_row] : {std::pair{7, 0}, {8, 1}, {14, 1}, {15, 2}, {22, 2}}) {
        Bytes picture(704 * 480, 100);
        ResetMotDet(detector.get());
        EXPECT_EQ(MotDet(detector.get(), picture.data(), format), 0);
        picture[cell_row * 4 * 704] = 200;
        EXPECT_EQ(MotDet(detector.get(), picture.data(), format), 1);
        EXPECT_EQ(GetMotDet(detector.get(), 0, block_row, 0), 1) << cell_row;
    }
    // More blocks than cells: some are empty, and none reaches beyond the frame.
    add_zone(detector.get(), 0, 255, 255, 100);
    const VIDDATFMT smallest = {0x1001, 0x1008};
    MotDet(detector.get(), Bytes(176 * 120, 100).data(), smallest);
    EXPECT_EQ(MotDet(detector.get(), Bytes(176 * 120, 200).data(), smallest), 1);
}

TEST(Motion, ABlockWithManyMovingCellsCountsTo255) {
    const Detector detector = with_zone(CreateMotDet(), 1, 1, 100);
    const VIDDATFMT format = {0x0021, 0x1008};  // 160 x 120: 40 cells in a row
    Bytes picture(160 * 120, 100);
    MotDet(detector.get(), picture.data(), format);
    // 256 cells move: kept in a byte, that count would become 0.
    std::fill_n(picture.begin(), 24 * 160, 120);
    for (int y = 24; y < 28; ++y) std::fill_n(&picture[y * 160], 64, 120);
    EXPECT_EQ(MotDet(detector.get(), picture.data(), format), 1);
    EXPECT_EQ(GetMotDet(detector.get(), 0, 0, 0), 255);
}

TEST(Motion, EveryResetTakesTheNextFrameAsReference) {
    const VIDDATFMT format = {kSmall, 0x1008};
    const Bytes dark = grey(0), bright(352 * 240, 200);
    const Detector detector = with_zone(CreateMotDet(), 4, 4, 50);
    const HMOTDET d = detector.get();
    EXPECT_EQ(MotDet(d, dark.data(), format), 0);
    EXPECT_EQ(MotDet(d, bright.data(), format), 1);
    ResetMotDet(d);
    EXPECT_EQ(MotDet(d, dark.data(), format), 0);
    add_zone(d, 1, 3, 3, 50);
    EXPECT_EQ(MotDet(d, bright.data(), format), 0);
    EXPECT_EQ(MotDet(d, dark.data(), {0x1001, 0x1008}), 0);  // another size
    EXPECT_EQ(MotDet(d, bright.data(), format), 0);

    SetMotDetSens(d, 0, 0);
    SetMotDetZone(d, 1, 0);
    EXPECT_EQ(MotDet(d, dark.data(), format), 0);  // nothing is watched
    SetMotDetSens(d, 0, 50);
    EXPECT_EQ(MotDet(d, bright.data(), format), 0);
    EXPECT_EQ(MotDet(d, dark.data(), format), 1);

    // A frame that cannot be read changes nothing.
    EXPECT_EQ(MotDet(d, bright.data(), {kSmall, 0x2000}), 0);
    EXPECT_EQ(MotDet(d, bright.data(), {0x020F, 0x1008}), 0);
    EXPECT_EQ(MotDet(d, dark.data(), format), 0);
}

TEST(Motion, HoldersShareTheirDetector) {
    ZnMotDet first;
    EXPECT_EQ(first.SetSens(0, 50), 0);
    EXPECT_EQ(first.Detect(grey(0).data(), {kSmall, 0x1008}), 0);
    first.Init();
    first.SetZone(3, 1);
    ZnMotDet second = first;
    EXPECT_EQ(second.IsZone(3), 1);
    EXPECT_EQ(second.GetZoneCount(), 1);
    second.Destroy();
}

TEST(MotionTracking, PointsToTheStrongestObjectOrToAll) {
    const std::unique_ptr<MotionTracker, void (*)(HMOTTRK)> tracker(CreateMotTrk(), DestroyMotTrk);
    const VIDDATFMT format = {kSmall, 0x1008};
    const Bytes still(352 * 240, 100);
    const auto track = [&](std::vector<Car> blocks, uint32_t mode) {
        ResetMotTrk(tracker.get());
        MotTrk(tracker.get(), still.data(), format);
        Bytes frame = still;
        for (const Car& b : blocks) {
            for (int y = b.y * 8; y < (b.y + b.height) * 8; ++y)
                std::fill_n(&frame[y * 352 + b.x * 8], b.width * 8, 200);
        }
        MotTrk(tracker.get(), frame.data(), format);
        POINT point{-1, -1};
        return GetMotTrkVec(tracker.get(), point, mode) ? point : POINT{-999, point.x + point.y};
    };
    EXPECT_EQ(track({}, 0), (POINT{-999, 0}));
    EXPECT_EQ(track({{20, 14, 4, 1}}, 0), (POINT{0, 8}));
    // Two objects: three blocks around column 11, and one in column 31. Mode 0 points to the
    // stronger one, mode 2 to their weighted middle.
    EXPECT_EQ(track({{10, 10, 3, 1}, {31, 10, 1, 1}}, 0), (POINT{11 * 8 - 176, 40}));
    EXPECT_EQ(track({{10, 10, 3, 1}, {31, 10, 1, 1}}, 2), (POINT{16 * 8 - 176, 40}));
    // Blocks that touch at a corner are one object, those with a gap are two.
    EXPECT_EQ(track({{10, 5, 1, 1}, {11, 6, 1, 1}}, 0), (POINT{11 * 8 - 176, 120 - 6 * 8}));
    EXPECT_EQ(track({{10, 5, 1, 1}, {12, 5, 1, 1}}, 0), (POINT{10 * 8 - 176, 120 - 5 * 8}));
}

TEST(ObjectWatch, ReportsChangesThreeSecondsApart) {
    const auto watcher = with_zone(CreateObjWch(), 4, 4, 50);
    const VIDDATFMT format = {kSmall, 0x1008};
    const Bytes dark = grey(0), bright(352 * 240, 200);
    bool is_bright = false;
    const auto moving = [&](utime time) {
        is_bright = !is_bright;
        return ObjWch(watcher.get(), (is_bright ? bright : dark).data(), format, time);
    };
    // ObjWch returns 1 when movement has begun or ended.
    EXPECT_EQ(moving(9'900), 0);  // the first frame is only kept, to compare the next with it
    EXPECT_EQ(moving(10'000), 1);
    EXPECT_EQ(moving(9'000), 0);
    EXPECT_EQ(moving(12'999), 0);
    EXPECT_EQ(moving(13'000), 0);  // also only kept: the first frame after the three seconds
    EXPECT_EQ(moving(13'100), 0);
    const auto still = [&](utime time) { return ObjWch(watcher.get(), dark.data(), format, time); };
    EXPECT_EQ(still(13'200), 1);

    ResetObjWchFrameTime(watcher.get());
    EXPECT_EQ(moving(13'400), 0);
    EXPECT_EQ(moving(13'500), 1);
}

}  // namespace
