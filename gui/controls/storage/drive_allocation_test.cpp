#include "gui/controls/storage/drive_allocation.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

constexpr uint64_t kGiga = 1 << 30;

struct Drives : DriveAllocation {
    void tell(int32_t code, uint32_t, int entry) override { told.push_back({code, entry}); }
    std::vector<int> widths() const {
        std::vector<int> all;
        for (const Cell& cell : cells(600)) all.push_back(cell.rect.right - cell.rect.left);
        return all;
    }
    std::vector<std::pair<int32_t, int>> told;
};

TEST(DriveAllocation, CellsShareTheBarBySize) {
    Drives drives;
    drives.AddDrive('D', 3, 0, 3);
    EXPECT_EQ(drives.widths(), (std::vector{100, 0}));
    drives.AddDriveAlloc('D', 250 * kGiga, 1, 0, 0);
    EXPECT_EQ(drives.widths(), (std::vector{100, 70, 0}));
    drives.RemAllDrive();
    drives.AddDrive('D', 3, 1000 * kGiga, 3);
    EXPECT_EQ(drives.AddDriveAlloc('D', 250 * kGiga, 1, 0, 0), 0);
    EXPECT_EQ(drives.widths(), (std::vector{100, 125, 375}));
    drives.SetAllocSize('D', 1);
    drives.SetFreeSize('D', 1000 * kGiga - 1);
    EXPECT_EQ(drives.widths(), (std::vector{100, 70, 430}));
    drives.SetAllocSize('D', 1000 * kGiga - 2);
    drives.AddDriveAlloc('D', 1, 1, 0, 0);
    drives.SetFreeSize('D', 1);
    EXPECT_EQ(drives.widths(), (std::vector{100, 400, 70, 30})) << "none lies beyond the edge";

    drives.RemAllDrive();
    drives.ModeChange(Drives::kInformation);
    drives.AddDrive('D', 3, 1000 * kGiga, 400 * kGiga, 3);
    EXPECT_EQ(drives.AddDriveAlloc('D', 1000 * kGiga, 400 * kGiga, 1, 0, 0), 1);
    EXPECT_EQ(drives.widths(), (std::vector{100, 200, 300}));
    EXPECT_EQ(drives.cells(600)[1].text, u"Used: 400.00 GB");
    EXPECT_EQ(drive_size_text(1536), u"1.50 KB");
    EXPECT_EQ(drive_size_text(1023), u"1023.00 Bytes");
}

TEST(DriveAllocation, ListsGoOnNamingTheSameEntries) {
    Drives drives;
    drives.AddDrive('D', 3, 100, 3);
    drives.AddDriveAlloc('D', 10, 0, 1, 0);
    drives.AddDriveAlloc('D', 10, 0, 0, 1);
    drives.AddDriveAlloc('D', 10, 1, 0, 0);
    for (const int entry : {0, 2, Drives::kFreeCell}) drives.SetSelItem('D', entry, 1);
    drives.SetFmtItem('D', 0);
    EXPECT_EQ(drives.GetSelCount(), 2) << "never the system's";

    drives.RemDriveAlloc('D', 1);
    EXPECT_EQ(drives.GetRelCount(), 0);
    EXPECT_TRUE(drives.IsSelItem('D', 1) && drives.IsSelItem('D', Drives::kFreeCell));
    drives.told.clear();
    drives.RemDrive('D');
    EXPECT_EQ(drives.GetSelCount() + drives.GetFmtCount(), 0);
    EXPECT_EQ(drives.told, (decltype(drives.told){{-97, 0}, {-97, 1}, {-97, -1}}));
}

TEST(DriveAllocation, ReleasedDatabaseStepsWithEachPress) {
    Drives drives;
    drives.AddDrive('D', 3, 100, 3);
    drives.AddDriveAlloc('D', 10, 0, 0, 1);
    const struct {
        bool left;
        int32_t code;
        int selected, marked;
    } presses[] = {{true, -96, 1, 0},  {true, -96, 1, 0},  {false, -96, 0, 1},
                   {false, -94, 0, 0}, {false, -96, 0, 0}, {true, -95, 0, 1}};
    for (const auto& [left, code, selected, marked] : presses) {
        drives.press('D', 0, left);
        EXPECT_EQ(drives.told.back().first, code);
        EXPECT_EQ(std::pair(drives.IsSelItem('D', 0), drives.IsRelItem('D', 0)),
                  std::pair(selected, marked));
    }
}

}  // namespace
}  // namespace zn
