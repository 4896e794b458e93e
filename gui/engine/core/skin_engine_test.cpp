#include "gui/engine/core/children.h"
#include "gui/engine/core/test_windows.h"
#include "gui/engine/exchange/clip.h"
#include "gui/engine/input/rgn_capture.h"
#include "gui/engine/panels/panel.h"
#include "gui/engine/popups/tool_tip_ctrl.h"
#include "platform/desktop/controls/edit/edit.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/windows/clock.h"

namespace zntest {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A control with two regions, which overlap from x = 20 to 30.
class Knob : public DrawnCtrl {
 public:
    Knob() : DrawnCtrl(kCtrlSts, u"Knob") {}
    ~Knob() override { notes.push_back("knob deleted"); }

    RgnCapture regions;

    void OnInit(InitEvent* event) override {
        DrawnCtrl::OnInit(event);
        regions.SetOwner(this);
        const POINT corners[] = {{20, 0}, {60, 0}, {60, 20}, {20, 20}};
        regions.AddRgn(2, corners, 4);
        regions.AddRgn(1, RECT{0, 0, 30, 20});
    }
    int OnMousePress(MouseEvent* event) override { return regions.OnRgnMousePress(event); }
    int OnMouseMove(MouseEvent* event) override { return regions.OnRgnMouseMove(event); }
    void OnCaptureChanged(CaptureChangedEvent* e) override { regions.OnRgnCaptureChanged(e); }
    int OnMouseRelease(MouseEvent* event) override {
        int clicked = 0;
        regions.OnRgnMouseRelease(event, &clicked);
        if (clicked) click();
        return 1;
    }
    int OnKeyPress(KeyEvent* event) override {
        return event->key == VK_SPACE ? (click(), 0) : DrawnCtrl::OnKeyPress(event);
    }
    int OnReflectNotify(NotifyEvent* event) override {
        if (event->header->code != NM_CLICK) return DrawnCtrl::OnReflectNotify(event);
        return event->result = 1;
    }

 private:
    void click() {
        SendCommand(BN_CLICKED);
        if (!m_hWnd) notes.push_back("knob outlived its window");
    }
};

class Engine : public WithWindows {
 protected:
    Engine() {
        open(
            uR"(<panel_table id="ENGINE"><panel id="IDP_ENGINE">
            <control id="IDC_KNOB" type="stsctrl" drid="IDB_BTN" tooltip="IDS_CANCEL"/>
            <control id="IDC_FRAMED" type="stsctrl" drid="IDL_WINDOW" brd_rc="10,8,10,8"
                     brd_drid="IDDR_RIM" scrl_drid="IDDR_SCROLL"/></panel></panel_table>
            <drawing_table id="ENGINE"><drawing id="IDDR_RIM">
              <drawing_item id="IDDRI_BORDER" refid="IDB_FIELD"/></drawing></drawing_table>)");
        knob = panel->adopt(new Knob, u"IDC_KNOB", {10, 10, 106, 42});
    }

    Knob* knob;
};

TEST_F(Engine, CommandsGoFromTheFrameOverItsTargetsToItsPanelsByTheirIds) {
    NotingWindow target(kWndCtrl, "target");
    frame.adopt(new NotingWindow(kWndPanel, "first"), 10, {});
    frame.adopt(new NotingWindow(kWndPanel | 1, "odd"), 11, {});
    panel->adopt(new NotingWindow(kWndPanel, "inner"), 5, {});
    frame.adopt(new NotingWindow(kWndPanel, "removed meanwhile"), 30, {});
    EXPECT_TRUE(frame.AddCmdTarget(&target));
    EXPECT_FALSE(frame.AddCmdTarget(&target));
    panel->also = [&] { frame.RemWnd(30, 1), SendCmd(NotingWindow::kCommand, 2); };

    EXPECT_EQ(SendBroadCmd(NotingWindow::kCommand, 1), 0);
    EXPECT_THAT(take_notes(), ElementsAre("frame command 1", "target command 1", "first command 1",
                                          "frame command 2", "panel command 1", "inner command 1"));
    EXPECT_EQ(SendCmd(NotingWindow::kCommand), 1);
    EXPECT_EQ(SendCmd(NotingWindow::kCommand + 1), 0);
    EXPECT_THAT(take_notes(), ElementsAre("frame command 0"));
}

TEST_F(Engine, KeysReachEachWindowAboveOnceAndNotificationsTheirSenderFirst) {
    knob->SetFocus();
    for (const char* key : {"A", "A", "F2"}) {
        user.key(key);
        EXPECT_THAT(take_notes(), ElementsAre("panel key", "frame key"));
    }
    EXPECT_EQ(knob->Notify(NM_CLICK), 1);
    EXPECT_EQ(knob->Notify(NM_DBLCLK), 2);
    EXPECT_THAT(take_notes(), ElementsAre("panel notify"));
}

TEST_F(Engine, AControlMayRemoveItsOwnPanelByMouseOrByKey) {
    for (const bool by_key : {false, true}) {
        panel->also = [&] { frame.RemWnd(20, 1); };
        knob->SetFocus();
        by_key ? user.key("Space") : user.click("IDC_KNOB", POINT{5, 5});
        std::erase(notes, "frame key");
        EXPECT_THAT(take_notes(),
                    ElementsAre("panel click", "knob outlived its window", "knob deleted"));
        EXPECT_EQ(registered_panel(20), nullptr);
        panel = frame.adopt(new NotingWindow(kWndPanel, "panel"), 20, {0, 0, 300, 200});
        knob = panel->adopt(new Knob, u"IDC_KNOB", {10, 10, 106, 42});
    }
}

TEST_F(Engine, AnIdIsTakenUntilItsWindowHasEnded) {
    Knob second;
    second.Create(WS_VISIBLE, {}, panel, Id(u"IDC_KNOB"));
    EXPECT_FALSE(panel->AddWnd(&second));
    delete knob;
    EXPECT_EQ(panel->GetWndItem(u"IDC_KNOB"), nullptr);
    EXPECT_EQ(panel->GetWndItem(u"IDC_KNOB", 1), &second);
    EXPECT_TRUE(panel->AddWnd(&second));

    int number = 5;
    uint64_t large = 0;
    panel->SetChildWndText(u"IDC_KNOB", u"none");
    EXPECT_TRUE(second.GetWndText(number));
    EXPECT_EQ(number, 5);
    second.SetWndText(UINT64_MAX);
    second.GetWndText(large);
    EXPECT_EQ(large, UINT64_MAX);
}

TEST_F(Engine, RegionsFollowTheMouse) {
    RgnCapture& regions = knob->regions;
    regions.SetPressed(1, 1);
    user.move("IDC_KNOB", POINT{25, 5});
    EXPECT_EQ(regions.GetState(1), kRgnHover);
    user.press("IDC_KNOB", POINT{25, 5});
    EXPECT_EQ(regions.GetState(1), kRgnPressed);
    user.move("IDC_KNOB", POINT{200, 5});
    EXPECT_FALSE(regions.IsPressedHover(1));
    user.release();
    EXPECT_EQ(regions.GetState(1), kRgnLatched);
    user.right_click("IDC_KNOB", POINT{5, 5});

    regions.SetDisabled(2, 1);
    user.move("IDC_KNOB", POINT{50, 5});
    EXPECT_EQ(regions.GetState(2), kRgnHover);
    user.click("IDC_KNOB", POINT{50, 5});
    user.move("IDC_KNOB", POINT{200, 5});
    EXPECT_EQ(capture_window(), nullptr);

    user.press("IDC_KNOB", POINT{5, 5});
    CWnd::ReleaseCapture();
    user.release();
    EXPECT_THAT(take_notes(), IsEmpty());
}

TEST_F(Engine, PaintsTheParentUnderCornersAndBorderAndScrollBarsFromTheSkin) {
    EXPECT_EQ(user.pixel("IDC_KNOB", {0, 0}), look::kPanel);
    EXPECT_EQ(user.pixel("IDC_KNOB", {48, 16}), look::kRaised);
    panel->GetDrawing(kDrawOwn)->SetColor(IDDRI_BKGND, look::kWarn);
    panel->Redraw();
    EXPECT_EQ(user.pixel("IDC_KNOB", {0, 0}), look::kWarn);

    Knob* const framed = panel->adopt(new Knob, u"IDC_FRAMED", {120, 10, 280, 190});
    EXPECT_EQ(client_rect(framed->m_hWnd), (RECT{0, 0, 140, 164}));
    EXPECT_EQ(user.pixel("IDC_FRAMED", {-10, 50}), look::kFaint);
    framed->EnableScrlBar();
    set_scroll_info(framed->m_hWnd, SB_VERT, {0, SIF_ALL, 0, 99, 50, 0, 0});
    framed->GetDrawing(kDrawScrlBar)->SetColor(IDDRI_SB_VT_BKGND, look::kDanger);
    EXPECT_EQ(user.pixel("IDC_FRAMED", {132, 120}), look::kDanger);
    EXPECT_EQ(user.pixel("IDC_FRAMED", {132, 40}), look::kFaint);
}

TEST_F(Engine, ANativeControlThatIsTakenOverLoadsItsSkinAndChoosesItsOwnColours) {
    struct Field : NativeCtrl<CEdit> {
        Field() : Skinned(kCtrlEdit) {}
        HBRUSH OnCtlColor(CtlColorEvent*) override { return brush; }
        CBrush brush{look::kWarn};
    } field;
    field.Create(WS_CHILD | WS_VISIBLE, {10, 60, 200, 92}, panel, 8);
    EXPECT_EQ(user.pixel("#8", {100, 16}), look::kWarn);

    Knob skin;
    const HWND plain = open_window({u"ZNGUI_Knob",
                                    u"",
                                    WS_CHILD | WS_VISIBLE,
                                    0,
                                    {10, 100, 110, 132},
                                    panel->m_hWnd,
                                    Id(u"IDC_FRAMED"),
                                    nullptr});
    CtrlSkinEngine::SubclassWnd(CWnd::FromHandle(plain), &skin);
    EXPECT_EQ(client_rect(plain), (RECT{0, 0, 80, 16}));
}

TEST_F(Engine, NonClientAreasAddUpFromTheOutside) {
    frame.SetBorder({1, 2, 3, 4});
    frame.SetNcArea(kNcCapBar, {0, 28, 0, 0});
    RECT inside_border, client, unset;
    frame.GetNonClientRect(&inside_border, &client, kNcBorder);
    frame.GetNcAreaAllSize(&unset, 5);
    EXPECT_EQ(inside_border, (RECT{1, 2, 397, 296}));
    EXPECT_EQ(client, (RECT{1, 30, 397, 296}));
    EXPECT_EQ(unset, RECT{});
}

TEST_F(Engine, ADropDownStaysOnTheScreenAndClosesBeforeAClickOutsideIsHandled) {
    auto* const drop = new Knob;
    drop->Create(WS_POPUP, {}, panel, 0);
    drop->SetWndText(u"drop");
    const RECT room = work_area(), anchor = CRect({room.right - 60, room.bottom - 40}, {50, 20});
    knob->ShowDropWnd(drop, CRect({anchor.left, anchor.bottom}, {100, 80}), &anchor);
    EXPECT_EQ(window_rect(drop->m_hWnd), CRect({anchor.right - 100, anchor.top - 80}, {100, 80}));
    user.click("text:drop", POINT{90, 70});
    EXPECT_THAT(take_notes(), IsEmpty());
    user.click("IDC_KNOB", POINT{5, 5});
    EXPECT_THAT(take_notes(), ElementsAre("knob deleted", "panel click"));
}

TEST_F(Engine, ADropDownClosesWhenAnotherProgramComesToTheFront) {
    auto* const drop = new Knob;
    drop->Create(WS_POPUP, {0, 0, 50, 40}, panel, 0);
    knob->ShowDropWnd(drop, nullptr, nullptr);
    frame.SendMsg(WM_ACTIVATEAPP, 0);
    run_pending_messages();
    EXPECT_THAT(take_notes(), ElementsAre("knob deleted"));
}

TEST_F(Engine, APanelDropsBelowItsAnchorAndClosesAfterTheRunningMessage) {
    auto* const drop = new Panel(1);
    drop->Create(panel, 9);
    drop->MoveWindow({0, 0, 50, 40});
    const HWND window = drop->m_hWnd;
    panel->ShowDropPanel(drop, panel->m_hWnd, knob, DropPlace::kBelow);
    EXPECT_EQ(window_rect(window), (RECT{110, 142, 160, 182}));
    drop->PostDestroyDropWnd();
    EXPECT_TRUE(is_visible(window));
    run_pending_messages();
    EXPECT_FALSE(is_window(window));
}

TEST_F(Engine, AControlIsAskedForTheTipOfItsCallbackTool) {
    struct Asked : Knob {
        int OnNotify(NotifyEvent* event) override {
            if (regions.GetRgnId() == 2)
                reinterpret_cast<NMTTDISPINFOW*>(event->header)->text = u"two";
            return 1;
        }
    };
    TestClock clock;
    ToolTipCtrl* const tips = knob->GetToolTipCtrl();
    tips->AddCallbackTool(panel->adopt(new Asked, 9, {10, 100, 110, 132}));
    for (const int x : {5, 50, 5}) {
        user.move("#9", POINT{x, 5});
        for (int tick = 0; tick < 7; ++tick) clock.advance(100), run_pending_messages();
        EXPECT_EQ(tips->IsWindowVisible(), x == 50);
    }
}

TEST_F(Engine, ATipComesWhenThePointerRestsAndGoesByItself) {
    TestClock clock;
    const auto shown_after = [&](int ms) {
        clock.advance(ms);
        run_pending_messages();
        return knob->GetToolTipCtrl()->IsWindowVisible();
    };
    frame.LoadDrawing(u"IDDR_TOOLTIP", kDrawToolTip);
    knob->SetFocus();
    user.move("IDC_KNOB", POINT{5, 5});
    EXPECT_FALSE(shown_after(400));
    user.move("IDC_KNOB", POINT{6, 5});
    EXPECT_FALSE(shown_after(400));
    EXPECT_TRUE(shown_after(100));
    EXPECT_EQ(user.text("class:ZNGUI_ToolTips"), "Cancel");
    EXPECT_TRUE(knob->IsFocus());
    EXPECT_FALSE(shown_after(5000));
    user.move("IDC_KNOB", POINT{7, 5});
    EXPECT_FALSE(shown_after(500));

    for (const bool by_press : {true, false}) {
        user.move("IDC_KNOB", POINT{200, 5});
        user.move("IDC_KNOB", POINT{5, 5});
        EXPECT_TRUE(shown_after(500));
        by_press ? user.click("IDC_KNOB", POINT{5, 5}) : user.move("IDC_KNOB", POINT{350, 250});
        EXPECT_FALSE(shown_after(100));
    }
}

TEST_F(Engine, ADropBringsItsDataAndAMoveCanBePastedOnce) {
    struct Target : Knob {
        uint32_t OnDragEnter(HDRAG, uint32_t, CPoint) override { return DROPEFFECT_COPY; }
        uint32_t OnDragOver(HDRAG, uint32_t, CPoint) override { return DROPEFFECT_COPY; }
        void OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint) override {
            EXPECT_EQ(GetDragData<int64_t>(drag, GetClipFormat(u"Camera")), nullptr);
            SetWndText(*GetDragData<int32_t>(drag, GetClipFormat(u"Camera")));
        }
    };
    panel->adopt(new Target, 9, {200, 100, 300, 200})->EnableDropTarget(1);
    RegClipFormat(u"Camera");
    EXPECT_EQ(RegClipFormat(u"Camera"), 0u);
    const uint32_t format = GetClipFormat(u"Camera");
    const int32_t camera = 12;
    const HDRAG drag = CreateDrag();
    ASSERT_TRUE(SetDragData(drag, format, &camera, sizeof camera));
    user.press("IDC_KNOB", POINT{80, 25});
    set_cursor_position({350, 250});
    make_button_input(MK_LBUTTON, false);
    EXPECT_EQ(StartDrag(drag, DROPEFFECT_COPY), DROPEFFECT_COPY);
    EXPECT_EQ(user.text("#9"), "12");

    for (const int is_copy : {1, 0}) {
        SetClip(drag, is_copy);
        DestroyDrag(OpenClip(format));
        const HCLIP again = OpenClip(format);
        EXPECT_EQ(again != nullptr, is_copy);
        DestroyDrag(again);
    }
    DestroyDrag(drag);
}

}  // namespace
}  // namespace zntest
