/*
 * Checks how DockLayout cuts an area into panels, shares room inside a split, limits a dragged
 * bar, closes up after hidden or removed panels and comes back from a settings file. Each test
 * gets a fresh layout from the fixture. The helpers call Arrange() before they read a rectangle or
 * look for a bar, because both hold the result of the last arrangement.
 */
#include "gui/engine/docking/dock_layout.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "common/xml/profile.h"
#include "gui/engine/docking/dock_file.h"
#include "gui/res/ids.h"

namespace zn {
namespace {

using testing::ElementsAre;

constexpr RECT kArea{0, 0, 800, 600};
constexpr int kBar = 4;

// The same rule serves both axes, so a slot can go into a dock or split of either direction. Panel
// 0 makes a slot without a panel, to be filled by a split.
DockSlot slot(uint32_t panel, Rule size, SIZE min = {}, SIZE max = {9999, 9999}) {
    return {panel, {size, size}, true, min, max};
}
Rule ratio(int thousandths) { return {kRuleRatio, thousandths}; }

// A side bar of three panels, a bottom dock and the workspace.
class Docks : public testing::Test {
 protected:
    Docks() {
        docks.AddDock(kDockLeft, kBar, slot(0, 200));
        const int side = docks.AddSplit({0, 0}, true, kBar);
        docks.AddSlot(side, slot(clock, 100, {150, 0}, {250, 9999}));
        docks.AddSlot(side, slot(list, ratio(500), {0, 50}));
        docks.AddSlot(side, slot(log, ratio(500), {0, 50}));
        docks.AddDock(kDockBottom, kBar, slot(bottom, ratio(250), {300, 20}));
        docks.AddDock(kDockWorkspace, kBar, slot(work, 0, {100, 100}));
    }

    RECT rect(uint32_t panel, const RECT& area = kArea) {
        docks.Arrange(area);
        return docks.at(docks.Find(panel)).rect;
    }
    std::vector<int> side_heights(int height) {
        std::vector<int> heights;
        for (const uint32_t panel : {clock, list, log}) {
            const RECT found = rect(panel, {0, 0, 800, height});
            heights.push_back(found.bottom - found.top);
        }
        return heights;
    }
    // `to` is where the near edge of the bar should go, not the pointer.
    void drag(POINT bar, int to) {
        docks.Arrange(kArea);
        const SlotPlace place = docks.DraggableBarAt(bar);
        ASSERT_TRUE(place);
        docks.SetSize(place, docks.LengthForBar(place, to));
    }

    const uint32_t clock = Id(u"IDP_CLOCK"), list = Id(u"IDP_LIST"), log = Id(u"IDP_LOG"),
                   bottom = Id(u"IDP_BOTTOM"), work = Id(u"IDP_WORK");
    DockLayout docks;
};

TEST_F(Docks, AreCutOffTheSidesInTheirOrder) {
    EXPECT_EQ(rect(clock), (RECT{0, 0, 200, 100}));
    EXPECT_EQ(rect(bottom), (RECT{204, 450, 800, 600}));
    EXPECT_EQ(rect(work), (RECT{204, 0, 800, 446}));
    // The width is that of the left dock, its bar and the bottom panel. The height comes from the
    // side bar, whose 208 exceed the 124 of bottom dock, bar and workspace.
    EXPECT_EQ(docks.GetMinSize(), (SIZE{200 + kBar + 300, 100 + 50 + 50 + 2 * kBar}));
}

TEST_F(Docks, ASplitSharesWhatIsLeftAndHeedsMinimums) {
    // 400 less two bars and the clock's 100 leaves 292, which the equal ratios halve.
    EXPECT_THAT(side_heights(400), ElementsAre(100, 146, 146));
    docks.SetSize(docks.Find(list), 100);
    // Of the 292 shared pixels the list now has 100 and the log 192, so the ratios become 342 and
    // 658 thousandths.
    EXPECT_EQ(docks.at(docks.Find(list)).size.cy, ratio(342));
    EXPECT_EQ(docks.at(docks.Find(log)).size.cy, ratio(658));
    EXPECT_THAT(side_heights(400), ElementsAre(100, 100, 192));
    // The ratios share 110 here. The list's part would be about 38, so its minimum of 50 applies
    // and the log gets the other 60.
    EXPECT_THAT(side_heights(218), ElementsAre(100, 50, 60));
    // With both ratio slots at their minimum, the fixed clock has to give way: 188 - 8 - 100 = 80.
    EXPECT_THAT(side_heights(188), ElementsAre(80, 50, 50));
}

TEST_F(Docks, ABarStopsWhereAPanelWouldGetTooSmallOrTooLarge) {
    drag({202, 300}, 230);
    EXPECT_EQ(rect(clock).right, 230);
    drag({232, 300}, 300);
    // The limits of 150 and 250 belong to the clock inside the split, yet they hold for the whole
    // left dock.
    EXPECT_EQ(rect(clock).right, 250);
    drag({252, 300}, 0);
    EXPECT_EQ(rect(clock).right, 150);
    drag({400, 448}, -50);
    EXPECT_EQ(rect(work).bottom, 100);
    // The clock takes room from its neighbour alone: the list falls from 246 to 50, the clock
    // gains those 196, and the log stays as it was.
    drag({50, 102}, 600);
    EXPECT_THAT(side_heights(600), ElementsAre(296, 50, 246));
}

TEST_F(Docks, ARatioDockLendsWidthToOneThatNeedsIt) {
    docks.at({0, 0}).size.cx = ratio(500);
    // Half of 480 would be 240, but the bottom panel needs 300. The left dock shrinks to 176, and
    // its bar takes the next 4.
    EXPECT_EQ(rect(bottom, {0, 0, 480, 600}).left, 180);
    // Writes the reduced width into the ratio, so the next arrangement must arrive at the same
    // 176.
    docks.ApplySplitOffsets();
    EXPECT_EQ(rect(clock, {0, 0, 480, 600}).right, 176);
}

TEST_F(Docks, OthersTakeTheRoomOfWhatIsHiddenOrRemoved) {
    docks.Show(docks.Find(list), false);
    // One bar goes with the hidden panel: 400 - 4 - 100 = 296.
    EXPECT_THAT(side_heights(400), ElementsAre(100, 0, 296));
    for (const uint32_t panel : {clock, log}) docks.Show(docks.Find(panel), false);
    EXPECT_EQ(rect(work).left, 0);
    docks.Show(docks.Find(log), true);
    EXPECT_EQ(rect(log), (RECT{0, 0, 200, 600}));

    // Each panel is looked up just before its removal, since indices may shift. The emptied split
    // and its dock must go too, which leaves the bottom dock and the workspace.
    for (const uint32_t panel : {log, list, clock}) docks.Remove(docks.Find(panel));
    EXPECT_EQ(docks.items().size(), 2u);
    EXPECT_EQ(rect(work), (RECT{0, 0, 800, 446}));
}

TEST_F(Docks, ComeBackFromAFileByTheirNames) {
    // A split in a dock that is not the first, and another split inside that one.
    const int inner = docks.AddSplit(docks.Find(bottom), false, kBar);
    // The outer slot now holds the split. It gives up its id so that Find() leads to the slot
    // inside.
    docks.at(docks.Find(bottom)).panel = 0;
    docks.AddSlot(inner, slot(bottom, ratio(700)));
    docks.AddSlot(inner, slot(0, ratio(300)));
    docks.AddSlot(docks.AddSplit({inner, 1}, true, kBar), slot(Id(u"IDP_DEEP"), ratio(1000)));
    docks.Show(docks.Find(list), false);
    fs_del_file(u"docks.xml");
    ProfileXml file;
    ASSERT_EQ(file.Open(u"docks.xml", 1), kXmlDone);
    EXPECT_FALSE(read_docks(file));
    ASSERT_TRUE(write_docks(file, {docks, {1, 2, 3, 4}, kBar}));
    // Replaces a stored panel number. The layout must still come back whole, so reading cannot
    // depend on that number.
    const unsigned of_another_run = 7;
    file.SetUint(u"frame\\docksplit\\dock#2", u"id", &of_another_run, 1);

    std::optional<StoredDocks> read = read_docks(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->offset, (RECT{1, 2, 3, 4}));
    ASSERT_THAT(read->layout.Panels(), testing::UnorderedElementsAreArray(docks.Panels()));
    read->layout.Arrange(kArea);
    for (const uint32_t panel : docks.Panels())
        EXPECT_EQ(read->layout.at(read->layout.Find(panel)).rect, rect(panel));

    // Item 9 is outside this layout of six items, so the whole file has to be refused.
    const SIZE nowhere{9, 1};
    file.SetSize(u"frame\\docksplit\\split#0", u"inner", &nowhere, 1);
    EXPECT_FALSE(read_docks(file));
}

}  // namespace
}  // namespace zn
