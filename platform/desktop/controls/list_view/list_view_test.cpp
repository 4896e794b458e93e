#include "platform/desktop/controls/list_view/list_view.h"

#include "platform/desktop/controls/test_parent.h"
#include "platform/text/format.h"

namespace platform {
namespace {

struct ListViewTest : ControlTest {
    // Opens the list with room for its header and four rows.
    void open(uint32_t style, int rows) {
        list.Create(WS_VISIBLE | style, {0, 0, 440, 120}, &parent, kId);
        list.InsertColumn(0, u"Name", LVCFMT_LEFT, 100);
        list.InsertColumn(1, u"Size", LVCFMT_RIGHT, 100);
        for (int i = 0; i < rows; ++i) list.SetItemData(list.InsertItem(i, format(u"%d", i)), i);
    }
    static POINT row(int number) { return {150, 36 + 24 * number}; }
    std::vector<int> selected() const {
        std::vector<int> all;
        for (int i = -1; (i = list.GetNextItem(i, LVNI_SELECTED)) >= 0;) all.push_back(i);
        return all;
    }

    std::u16string told;
    CListCtrl list;
};

TEST_F(ListViewTest, BothBarsGoWhenAllFitsWithoutThem) {
    open(LVS_REPORT, 5);
    list.SetColumnWidth(1, 340);
    EXPECT_EQ(list.GetStyle() & (WS_HSCROLL | WS_VSCROLL), WS_HSCROLL | WS_VSCROLL);
    list.DeleteItem(0);
    EXPECT_EQ(list.GetStyle() & (WS_HSCROLL | WS_VSCROLL), 0u);
    for (int size = 0; size < 500; size += 3) list.MoveWindow({0, 0, size, size / 3});
    EXPECT_EQ(list.GetStyle() & (WS_HSCROLL | WS_VSCROLL), 0u);
}

TEST_F(ListViewTest, MouseAndKeysSelectOneOrSeveral) {
    open(LVS_REPORT, 20);
    user.click(kIt, row(1));
    keys({"Shift+Down", "Shift+Down", "Ctrl+Down", "Ctrl+Down", "Ctrl+Space"});
    EXPECT_EQ(selected(), (std::vector{1, 2, 3, 5}));
    EXPECT_EQ(list.GetTopIndex(), 2);
    user.hold("Ctrl", true);
    user.click(kIt, row(0));
    user.hold("Ctrl", false);
    list.DeleteItem(1);
    list.InsertItem(0, u"new");
    EXPECT_EQ(selected(), (std::vector{3, 5}));
    keys({"End", "PageUp"});
    EXPECT_EQ(selected(), std::vector{16});
    user.type("12");
    EXPECT_EQ(selected(), std::vector{12});

    // Small icons stand in rows of two. The items of LVS_LIST stand in columns of four.
    list.ModifyStyle(LVS_TYPEMASK, LVS_SMALLICON);
    keys({"Down", "Right"});
    EXPECT_EQ(selected(), std::vector{15});
    list.ModifyStyle(LVS_TYPEMASK, LVS_LIST);
    keys({"Left", "Up"});
    EXPECT_EQ(selected(), std::vector{10});
    CRect cell;
    list.GetItemRect(10, &cell);
    EXPECT_EQ(list.HitTest(cell.CenterPoint()), 10);
}

TEST_F(ListViewTest, TellsItsParentInOrder) {
    open(LVS_REPORT | LVS_SINGLESEL, 3);
    for (const auto& [code, name] : {std::pair{LVN_ITEMCHANGED, u'c'},
                                     {NM_CLICK, u'k'},
                                     {NM_DBLCLK, u'd'},
                                     {LVN_DELETEITEM, u'x'}}) {
        on_notice<NMLISTVIEW>(code, [this, name = name](NMLISTVIEW& n) {
            told += name + format(u"%d:%d ", static_cast<int>(n.lParam), n.uNewState);
            return 0;
        });
    }
    user.click(kIt, row(1));
    user.double_click(kIt, row(2));
    EXPECT_EQ(std::exchange(told, u""), u"c1:3 k1:0 c1:1 c1:0 c2:3 k2:0 d2:0 ");
    list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    list.DestroyWindow();
    EXPECT_EQ(told, u"c2:1 c0:2 x2:0 x1:0 x0:0 ");
}

TEST_F(ListViewTest, AsksOnlyForWhatIsInViewAndLetsItsParentDraw) {
    open(LVS_REPORT, 0);
    on_notice<NMLVDISPINFO>(LVN_GETDISPINFO, [&](NMLVDISPINFO& ask) {
        told += ask.item.text = format(u"%d ", ask.item.iItem);
        ask.item.mask |= LVIF_DI_SETITEM;
        return 0;
    });
    on_notice<NMLVCUSTOMDRAW>(NM_CUSTOMDRAW, [](NMLVCUSTOMDRAW& draw) {
        if (!(draw.nmcd.dwDrawStage & CDDS_SUBITEM)) return CDRF_NOTIFYSUBITEMDRAW;
        if (draw.iSubItem == 0) return CDRF_DODEFAULT;
        fill_rect(draw.nmcd.hdc, draw.nmcd.rc, look::kWarn);
        return CDRF_SKIPDEFAULT;
    });
    for (int i = 0; i < 5000; ++i) list.InsertItem(i, LPSTR_TEXTCALLBACK);
    list.EnsureVisible(4003);
    EXPECT_EQ(user.pixel(kIt, row(0)), look::kWarn);
    EXPECT_EQ(user.pixel(kIt, {150, 1}), look::kRaised);
    list.RedrawWindow();
    EXPECT_EQ(told, u"4000 4001 4002 4003 ");

    on_notice<NMLISTVIEW>(LVN_ITEMCHANGED, [&](NMLISTVIEW&) { return list.DeleteAllItems(); });
    user.click(kIt, row(1));
    EXPECT_EQ(selected(), std::vector<int>{});
}

TEST_F(ListViewTest, ColumnsAreSizedMovedAndClickedThroughAHeaderThatWasTakenOver) {
    open(LVS_REPORT, 1);
    list.SetExtendedStyle(LVS_EX_HEADERDRAGDROP);
    CHeaderCtrl taker;
    ASSERT_TRUE(taker.SubclassWindow(list.GetHeaderCtrl()->m_hWnd));
    on_notice<NMLISTVIEW>(LVN_COLUMNCLICK,
                          [&](NMLISTVIEW& n) { return told += format(u"%d", n.iSubItem), 0; });
    const std::string header = "class:Header";
    user.drag(header, POINT{101, 10}, header, POINT{401, 10});
    EXPECT_TRUE(list.GetStyle() & WS_HSCROLL);
    user.drag(header, POINT{420, 10}, header, POINT{20, 10});
    user.click(header, POINT{50, 10});
    EXPECT_EQ(taker.Describe(), u"Size 100\nName 400\n");
    EXPECT_EQ(told, u"1");

    list.SendMessage(WM_HSCROLL, SB_LINERIGHT);
    CRect cell;
    list.GetSubItemRect(0, 0, LVIR_LABEL, &cell);
    EXPECT_EQ(cell, CRect(76, 24, 476, 48));
    EXPECT_EQ(user.rect(header).left, user.rect(kIt).left - 24);
    EXPECT_TRUE(list.DeleteColumn(1));
    EXPECT_EQ(user.rect(header).left, user.rect(kIt).left);
}

TEST_F(ListViewTest, AColumnFollowsTheMouseAlsoWhereTheListIsScrolledToItsEnd) {
    open(LVS_REPORT, 1);
    list.SetColumnWidth(1, 500);
    for (int i = 0; i < 10; ++i) list.SendMessage(WM_HSCROLL, SB_LINERIGHT);
    const std::string header = "class:Header";
    user.press(header, POINT{598, 10});
    for (int i = 0; i < 10; ++i) {
        const int moved = user.rect(kIt).left + 438 - 2 * (i + 1) - user.rect(header).left;
        user.move(header, POINT{moved, 10});
    }
    user.release();
    EXPECT_EQ(list.GetColumnWidth(1), 480);
}

}  // namespace
}  // namespace platform
