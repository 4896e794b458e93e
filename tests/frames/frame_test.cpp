// Frames and panels as a program sees them.
#include "gui/engine/frames/frame.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "gui/controls/buttons/button.h"
#include "gui/engine/application/win_app.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/dialogs/print_panel.h"
#include "gui/engine/dialogs/wait_panel.h"
#include "gui/engine/docking/dock_split.h"
#include "gui/engine/panels/scrl_panel.h"
#include "gui/engine/panels/tab_panel.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/driver/testing/meanwhile.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/drawing/colours.h"

namespace zn {
namespace {

constexpr char16_t kUpper[] = u"IDP_SAMPLE_UPPER", kLower[] = u"IDP_SAMPLE_LOWER",
                   kWork[] = u"IDP_SAMPLE_WORK";

struct TestFrame : Frame {
    TestFrame() : Frame(u"res\\znres_sample.xml", u"IDF_SAMPLE") {}
    Panel* OnNewPanel(const char16_t*) override { return new EmptyPanel; }
    int IsAppExit() override { return 0; }
    void OnHelp(HelpEvent*) override { ++helps; }
    int helps = 0;
};

class Frames : public testing::Test {
 protected:
    Frames() {
        frame->Create();
        app.m_pMainWnd = frame;
        frame->ShowWnd(kShowNormal);
        run_pending_messages();
    }
    ~Frames() override {
        if (GetFrame()) frame->DestroyWindow();
    }

    RECT place_of(const CWnd* window) {
        return screen_to_client(window_parent(window->m_hWnd), window_rect(window->m_hWnd));
    }
    RECT place_of(const char16_t* panel) { return place_of(GetPanel(panel)); }

    WinApp app;
    TestFrame* const frame = new TestFrame;
    zntest::Driver user;
};

TEST_F(Frames, ShowStatesLeadBackToWhereTheyBegan) {
    const RECT normal = window_rect(frame->m_hWnd), client = client_rect(frame->m_hWnd);
    const RECT screen = primary_monitor().rcMonitor;
    const struct {
        std::vector<ShowState> requests;
        ShowState state;
    } cases[] = {
        {{kShowFullScreen, kShowNormal}, kShowNormal},
        {{kShowMaximized, kShowMinimized, kShowNormal}, kShowMaximized},
        {{kShowMaximized, kShowFullScreen, kShowNormal}, kShowMaximized},
        {{kShowFullScreen, kShowMinimized, kShowNormal}, kShowFullScreen},
        {{kShowFullScreen, kShowMaximized}, kShowMaximized},
        {{kShowMinimized, kShowMaximized}, kShowMaximized},
    };
    for (const auto& given : cases) {
        for (const ShowState state : given.requests) frame->ShowWnd(state);
        EXPECT_EQ(frame->GetShowWndState(), given.state);
        EXPECT_FALSE(frame->GetStyle() & WS_MINIMIZE);
        EXPECT_EQ(client_rect(frame->m_hWnd) == screen, given.state == kShowFullScreen);
        frame->ShowWnd(kShowNormal);
        EXPECT_EQ(window_rect(frame->m_hWnd), normal);
        EXPECT_EQ(client_rect(frame->m_hWnd), client);
    }
}

TEST_F(Frames, ExitsUnaskedOrWhenTheFrameAgrees) {
    AppExit(1);
    run_pending_messages();
    ASSERT_EQ(GetFrame(), frame);
    AppExit(0);
    EXPECT_TRUE(frame->IsSetAppExit());
    run_pending_messages();
    EXPECT_EQ(GetFrame(), nullptr);
}

TEST_F(Frames, AnotherFrameElementUsesThePanelsAgain) {
    Panel* const upper = GetPanel(kUpper);
    ASSERT_TRUE(frame->SaveLayoutPreset(u"layout.xml"));
    frame->LoadFrame(u"IDF_SAMPLE_PLAIN", 0);
    run_pending_messages();
    EXPECT_EQ(CRect(window_rect(frame->m_hWnd)).Size(), (SIZE{800, 600}));
    // The caption is 28 pixels high, the status bar 24.
    EXPECT_EQ(place_of(frame->GetWorkspace()), (RECT{0, 0, 800, 600 - 28 - 24}));
    EXPECT_FALSE(upper->IsShowWnd());
    EXPECT_FALSE(frame->LoadLayoutPreset(u"layout.xml"));

    frame->LoadFrame(u"IDF_SAMPLE", 0);
    run_pending_messages();
    EXPECT_EQ(GetPanel(kUpper), upper);
    EXPECT_TRUE(upper->IsShowWnd());
}

TEST_F(Frames, APresetBringsTheDocksBack) {
    DockSplit& docks = *frame->GetDockSplit();
    docks.ShowPanel(kLower, 0);
    const RECT upper = place_of(kUpper);
    ASSERT_TRUE(frame->SaveLayoutPreset(u"layout.xml"));
    EXPECT_FALSE(frame->SaveLayoutPreset(u"Q:\\layout.xml"));

    docks.ShowPanel(kLower, 1);
    EXPECT_FALSE(docks.ChangePanel(kUpper, kWork));
    EXPECT_TRUE(docks.ChangePanel(kUpper, kLower));
    EXPECT_TRUE(docks.ChangeDocking(kWork, u"IDP_SAMPLE_TABS", 0));
    EXPECT_EQ(frame->GetWorkspace(), GetPanel(u"IDP_SAMPLE_TABS"));
    ASSERT_TRUE(frame->LoadLayoutPreset(u"layout.xml"));
    EXPECT_EQ(place_of(kUpper), upper);
    EXPECT_FALSE(GetPanel(kLower)->IsShowWnd() || GetPanel(u"IDP_SAMPLE_TABS")->IsShowWnd());

    docks.ClosePanel(kUpper, 1);
    EXPECT_EQ(GetPanel(kUpper), nullptr);
    EXPECT_FALSE(frame->LoadLayoutPreset(u"layout.xml"));
    EXPECT_EQ(place_of(kWork).left, 0);
}

TEST_F(Frames, AnOutlineIsAppliedAtTheReleaseAndNotWhenCancelled) {
    frame->GetDockSplit()->SetTrackingContent(0);
    for (const bool cancel : {true, false}) {
        user.press("main", POINT{266, 300});
        user.move("main", POINT{302, 300});
        EXPECT_EQ(place_of(kUpper).right, 264);
        if (cancel) frame->SendMsg(WM_CANCELMODE);
        user.release();
        EXPECT_EQ(place_of(kUpper).right, cancel ? 264 : 300);
    }
}

TEST_F(Frames, TabKeepsToTheOrderOfTheInnermostPanel) {
    Panel& outer = *GetPanel(kUpper);
    frame->GetDockSplit()->ClosePanel(kWork, 1);
    Panel& inner = *add_child_panel(outer, kWork);
    inner.ShowWindow(SW_SHOW);
    outer.AddTabOrder(kWork);
    EXPECT_EQ(inner.InsertTabOrder(7, u"IDC_OK"), -1);
    inner.GetWndItem(u"IDC_FIRST")->EnableWindow(false);
    inner.GetWndItem(u"IDC_SECOND")->SetFocus();
    for (const auto& [key, control] : {std::pair{"Tab", "IDC_OK"},
                                       {"Tab", "IDC_CANCEL"},
                                       {"Tab", "IDC_SECOND"},
                                       {"Escape", "IDC_SECOND"},
                                       {"Shift+Tab", "IDC_CANCEL"}}) {
        user.key(key);
        EXPECT_TRUE(user.focused(control)) << key << ' ' << control;
    }
}

TEST_F(Frames, ATabPanelShowsOnePage) {
    TabPanel tabs;
    tabs.Create(frame, u"IDP_SAMPLE_TABS");
    tabs.MoveWindow({0, 0, 300, 200});
    tabs.AddTab(0, u"IDP_SAMPLE_PAGE", u"IDC_TAB_1", 0);
    tabs.AddTab(1, u"IDP_WITHOUT_A_RULE", u"IDC_TAB_2", 1);
    EXPECT_FALSE(tabs.AddTab(1, kUpper, nullptr, 0));
    EXPECT_TRUE(tabs.SwitchTab(0, 0));
    EXPECT_FALSE(tabs.SwitchTab(0, 0) || tabs.SwitchTab(5, 0));
    EXPECT_EQ(place_of(u"IDP_SAMPLE_PAGE"), (RECT{0, 32, 300, 200}));
    EXPECT_FALSE(GetPanel(u"IDP_WITHOUT_A_RULE")->IsShowWnd());

    EXPECT_TRUE(tabs.SwitchTab(1, 1));
    EXPECT_EQ(GetPanel(u"IDP_SAMPLE_PAGE"), nullptr);
    EXPECT_EQ(place_of(u"IDP_WITHOUT_A_RULE"), (RECT{0, 0, 300, 200}));
    EXPECT_EQ(tabs.GetCurGroupCtrl(u"IDC_TAB_1"), Id(u"IDC_TAB_2"));
}

TEST_F(Frames, AScrollPanelStopsAtTheEndOfItsContentAlsoWhenItGrows) {
    ScrlPanel panel;
    panel.Create(frame, u"IDP_SAMPLE_PAGE");
    panel.MoveWindow({0, 0, 300, 200});
    panel.SetScrlRect(0, 500);
    const CWnd* const end = panel.GetWndItem(u"IDC_PAGE_END");
    panel.SendMsg(WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(place_of(end).bottom, 490);
    for (int i = 0; i < 3; ++i) panel.SendMsg(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_EQ(place_of(end).bottom, 200);
    panel.SendMsg(WM_MOUSEWHEEL, make_param(0, WHEEL_DELTA));
    EXPECT_EQ(place_of(end).bottom, 240);
    panel.MoveWindow({0, 0, 300, 400});
    EXPECT_EQ(place_of(end).bottom, 400);
}

TEST_F(Frames, AWaitPanelGivesTheProgramBackHoweverItEnds) {
    WaitPanel panel;
    const std::function<void()> endings[] = {[&] { panel._Restore(); },
                                             [&] { panel.DestroyWindow(); },
                                             [&] { user.click("IDC_WAIT_STOP"); }};
    for (const auto& end : endings) {
        ASSERT_TRUE(panel._DoWait(frame, 1));
        user.key("Escape");
        user.close("IDP_WAIT");
        panel.OnCapClose();
        EXPECT_TRUE(panel.IsShowWnd());
        EXPECT_FALSE(frame->IsWindowEnabled() || panel._DoWait(frame, 1));
        end();
        EXPECT_TRUE(frame->IsWindowEnabled());
        EXPECT_FALSE(panel._Restore());
    }
}

TEST_F(Frames, AMessageBoxGrowsStaysOpenForHelpAndMayEndByItself) {
    std::u16string text;
    for (int i = 0; i < 80; ++i) text += u"Many words. ";
    const zntest::Meanwhile meanwhile([&] {
        EXPECT_EQ(user.text("IDP_MSGBOX"), "Zorvane sample");
        EXPECT_FALSE(user.visible("IDC_MSGBOX_3") || user.visible("IDC_MSGBOX_ICON"));
        EXPECT_LT(width_of(user.rect("IDP_MSGBOX")), 700);
        EXPECT_GT(height_of(user.rect("IDC_MSGBOX_TEXT")), 150);
        user.click("text:Help");
        user.click("text:Cancel");
    });
    EXPECT_EQ(frame->MsgBox(text.c_str(), nullptr, MB_OKCANCEL | MB_HELP), IDCANCEL);
    EXPECT_EQ(frame->helps, 1);
    EXPECT_EQ(MsgBoxTimer(nullptr, u"Soon gone", 20, IDNO, nullptr, MB_YESNO), IDNO);
}

TEST_F(Frames, EnterAnswersAMessageBoxWithItsDefaultButton) {
    for (const auto& [flags, answer] : {std::pair{0u, IDYES}, {MB_DEFBUTTON2, IDNO}}) {
        const zntest::Meanwhile meanwhile([&] {
            user.move("IDC_MSGBOX_TEXT");  // a button under the mouse is brighter
            EXPECT_EQ(user.pixel("focus", {8, 8}), platform::look::kAccent);
            user.key("Enter");
        });
        EXPECT_EQ(frame->MsgBox(u"Format?", nullptr, MB_YESNO | flags), answer);
    }
}

struct Report : PrintPanel {
    int OnBeginPrint(CDC*, tagPrintInfo* info) override { return info->page_count = 5; }
    int OnPagePrint(CDC*, tagPrintInfo* info) override { return ++pages, info->current_page < 1; }
    void OnEndPrint(CDC*, tagPrintInfo*) override { ++ends; }
    int pages = 0, ends = 0;
};

TEST_F(Frames, PrintsUntilAPageSaysNoAndTellsOfAJobThatFails) {
    Report report;
    EXPECT_FALSE(report.Print());
    fs_mak_dir(u"C:\\prints");
    const zntest::Meanwhile meanwhile([&] {
        user.click("active/class:Edit");
        user.key("Ctrl+A");
        user.type("C:\\prints\\report.pdf");
        user.key("Enter");
    });
    ASSERT_EQ(report.DoModal(), IDOK);
    EXPECT_TRUE(report.Print());
    EXPECT_EQ(report.pages, 2);
    EXPECT_TRUE(fs_is_exist(u"C:\\prints\\report.pdf"));

    fs_del_dir(u"C:\\prints");
    EXPECT_FALSE(report.Print());
    EXPECT_EQ(report.ends, 2);
}

}  // namespace
}  // namespace zn
