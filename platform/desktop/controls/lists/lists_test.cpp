#include "platform/desktop/controls/lists/combo_box.h"
#include "platform/desktop/controls/test_parent.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/testing/sheet.h"
#include "platform/text/format.h"

namespace platform {
namespace {

using ListsTest = ControlTest;
using Codes = std::vector<uint32_t>;
constexpr char kList[] = "class:ComboLBox";

TEST_F(ListsTest, AListBoxKeepsItsSelectionAndFollowsKeys) {
    CListBox list;
    list.Create(WS_VISIBLE | LBS_NOTIFY | LBS_SORT, {0, 0, 100, 72}, &parent, kId);
    for (const char16_t* text : {u"yard", u"Bay", u"Éclair", u"back"}) list.AddString(text);
    list.SetCurSel(1);
    EXPECT_EQ(list.InsertString(0, u"zoo"), 0);
    EXPECT_EQ(list.InsertString(9, u"nowhere"), LB_ERR);
    EXPECT_EQ(list.Describe(), u"zoo\nback\n*Bay\nyard\nÉclair\n");
    EXPECT_EQ(commands(), Codes{});

    user.click(kIt, POINT{5, 5});
    user.type("é");
    EXPECT_EQ(list.GetTopIndex(), 2);
    keys({"Down", "PageUp", "Up"});
    EXPECT_EQ(list.GetCurSel(), 1);
    EXPECT_EQ(commands(), Codes(4, LBN_SELCHANGE));
    list.DeleteString(1);
    list.DeleteString(0);
    EXPECT_EQ(list.Describe(), u"Bay\nyard\nÉclair\n");
    EXPECT_FALSE(list.GetStyle() & WS_VSCROLL);
}

TEST_F(ListsTest, TheParentMeasuresAndDrawsWhatIsInView) {
    std::u16string drawn;
    parent.handler = [&](uint32_t message, Param, Param lParam) -> std::optional<Param> {
        if (message == WM_MEASUREITEM) record_of<MEASUREITEMSTRUCT>(lParam).itemHeight = 2;
        if (message != WM_DRAWITEM) return {};
        const auto& item = record_of<DRAWITEMSTRUCT>(lParam);
        fill_rect(item.hDC, {0, item.rcItem.top, 1, item.rcItem.bottom},
                  item.itemState & ODS_SELECTED ? zntest::kRed : 0);
        drawn += format(u"%d ", static_cast<int>(item.itemData));
        return 1;
    };
    CListBox list;
    list.Create(LBS_OWNERDRAWFIXED, {0, 0, 50, 5}, &parent, kId);
    for (int i = 0; i < 1000; ++i) list.SetItemData(list.AddString(u""), 10 * i);
    list.SetCurSel(500);
    zntest::Sheet sheet(2, 6);
    list.SendMessage(WM_PAINT, as_param(sheet.m_hDC));
    EXPECT_EQ(drawn, u"4980 4990 5000 ");
    EXPECT_EQ(sheet.rows(), "#. #. #. r. r. ..");
}

TEST_F(ListsTest, AComboBoxChangesOnlyByAChoice) {
    CComboBox box;
    box.Create(WS_VISIBLE | CBS_DROPDOWNLIST, {10, 10, 110, 200}, &parent, kId);
    EXPECT_EQ(height_of(user.rect(kIt)), 22);
    for (int i = 0; i < 50; ++i) box.AddString(format(u"item %d", i));
    box.SetCurSel(1);
    user.wheel(kIt, -1);
    user.click(kIt);
    user.move(kList);
    keys({"Down", "Escape"});
    user.click(kIt);
    user.press(kList, POINT{5, 5});
    user.move(kList, POINT{300, 5});
    user.release();
    user.click("class:ZN window", POINT{300, 5});
    EXPECT_FALSE(user.visible(kList));
    EXPECT_EQ(user.text(kIt), "item 1");
    EXPECT_EQ(commands(),
              (Codes{CBN_SETFOCUS, CBN_DROPDOWN, CBN_CLOSEUP, CBN_DROPDOWN, CBN_CLOSEUP}));

    // The list's scroll bar works, and leaves the list open.
    user.key("Alt+Down");
    const CRect list = user.rect(kList);
    user.press(kList, POINT{list.Width() - 10, list.Height() - 30});
    user.release();
    user.click(kList, POINT{5, 5});
    EXPECT_EQ(user.text(kIt), "item 19");
    EXPECT_EQ(commands(), (Codes{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    user.key("Up");
    EXPECT_EQ(commands(), (Codes{CBN_SELENDOK, CBN_SELCHANGE}));
    box.InsertString(0, u"new");
    EXPECT_EQ(box.GetLBText(box.GetCurSel()), u"item 18");

    parent.MoveWindow(CRect({100, work_area().bottom - 50}, {200, 50}));
    user.key("F4");
    EXPECT_EQ(user.rect(kList).bottom, user.rect(kIt).top);
}

TEST_F(ListsTest, AComboBoxThatCanBeEditedIsOneControlToItsParent) {
    auto box = std::make_unique<CComboBox>();
    box->Create(WS_VISIBLE | CBS_DROPDOWN, {10, 10, 110, 32}, &parent, kId);
    box->AddString(u"Day");
    box->SetFocus();
    keys({"Down", "End"});
    user.type("s");
    EXPECT_EQ(box->GetWindowText(), u"Days");
    EXPECT_EQ(box->GetCurSel(), CB_ERR);
    parent.SetFocus();
    EXPECT_EQ(commands(),
              (Codes{CBN_SETFOCUS, CBN_SELENDOK, CBN_SELCHANGE, CBN_EDITCHANGE, CBN_KILLFOCUS}));

    parent.handler = [&](uint32_t message, Param wParam, Param) -> std::optional<Param> {
        if (message == WM_COMMAND && high_word(wParam) == CBN_SELENDOK) box.reset();
        return {};
    };
    user.click(kIt, POINT{95, 10});
    user.click(kList);
    EXPECT_FALSE(box || capture_window());
}

TEST_F(ListsTest, DigitsLeadToTheNumberThatTheyMake) {
    for (const auto& [typed, number] : {std::pair{"2", 2}, {"22", 22}, {"12", 12}}) {
        CComboBox box;
        box.Create(WS_VISIBLE | CBS_DROPDOWNLIST, {10, 10, 110, 32}, &parent, kId);
        for (int i = 0; i < 60; ++i) box.AddString(format(u"%d s", i));
        box.SetCurSel(15);
        box.SetFocus();
        user.type(typed);
        EXPECT_EQ(box.GetCurSel(), number);
    }
}

TEST_F(ListsTest, TheKeysOfAnOpenListGoOnFromTheTextInTheField) {
    CComboBox box;
    box.Create(WS_VISIBLE | CBS_DROPDOWN, {10, 10, 110, 32}, &parent, kId);
    for (const char16_t* const name : {u"admin", u"ann", u"ben"}) box.AddString(name);
    box.SetWindowText(u"ann");
    box.SetFocus();
    keys({"F4", "Down", "Enter"});
    EXPECT_EQ(box.GetWindowText(), u"ben");
}

}  // namespace
}  // namespace platform
