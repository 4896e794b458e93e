// The frame's life, and how it takes turns with the other consoles.
#include "programs/watch/frame/frame.h"

#include "app/common/application/shell_control.h"
#include "app/common/programs/programs.h"
#include "app/context/consoles/logins.h"
#include "app/panels/consoles/unsaved_settings.h"
#include "app/panels/logins/exit_panel.h"
#include "gui/controls/signs/picture.h"
#include "gui/engine/docking/dock_split.h"
#include "programs/watch/pages/side_tabs.h"

namespace zn {
namespace {

bool is_exit_chord() {
    return is_key_down(VK_MENU) && is_key_down(VK_F4) && is_key_down(VK_SHIFT) &&
           is_key_down(VK_CONTROL);
}

}  // namespace

WchFrame* GetWchFrame() { return dynamic_cast<WchFrame*>(GetFrame()); }

void WchFrame::OnInit(InitEvent* event) {
    LiveFrame::OnInit(event);
    animate_logo();
    if (!open_with_display()) return AppExit(0);
    screen.display().SetAllLogo(1);
    connect_local_recorder();
    screen.fit_to_recorder();
    sound.create();
    StartTimer(kTimerFirstContact, kFirstContactMs);
    ShowZnApp(GetZnAppId(), m_hWnd, 1);
}

void WchFrame::animate_logo() {
    constexpr uint32_t kFrameMs = 100;
    const Panel* const panel = GetPanel(u"IDP_LOGO");
    auto* const logo = panel ? panel->GetCtrl<zn::Picture>(u"IDC_LOGO") : nullptr;
    if (!logo || !GetFuncParamBool(u"ani_logo", 0) || !LoadImgList(u"IDIL_LOGO", &logo_)) return;
    logo->SetImgList(&logo_);
    logo->StartAnimation(kFrameMs);
}

// Logs the user out however the console ends: by its close button, a key or a signal. Only a crash
// keeps the login.
void WchFrame::OnRelease(ReleaseEvent* event) {
    if (is_open()) connection.leave();
    sound.close_volume();
    LiveFrame::OnRelease(event);
}

// The desktop session ends. It takes the screen away, and the program ends without OnRelease().
void WchFrame::OnExitWin(ExitWinEvent*) { connection.leave(); }

int WchFrame::OnKeyPress(KeyEvent* event) {
    if (is_exit_chord()) return AppExit(0), 1;
    return LiveFrame::OnKeyPress(event);
}

int WchFrame::OnSysKeyPress(KeyEvent* event) {
    if (is_exit_chord()) return AppExit(0), 1;
    return LiveFrame::OnSysKeyPress(event);
}

void WchFrame::show_connection(bool connected) {
    StopTimer(kTimerFirstContact);
    if (!screen.show_connection(connected)) return;
    SetTitle(LoadStringW(connected ? u"IDS_WCH_TITLE" : u"IDS_WCH_TITLE_ALONE"));
    show_trouble(connected ? u"" : LoadStringW(u"IDS_WCH_ALONE"));
}

void WchFrame::show_bars(bool on) {
    LiveFrame::show_bars(on);
    if (GetDockSplit()) GetDockSplit()->ShowPanel(u"IDP_CSP", on);
}

void WchFrame::show_ptz_panel(bool on) {
    if (auto* const tabs = find_panel<WchSrpTabPanel>(u"IDP_SRP_TAB"))
        tabs->ShowTab(on ? WchSrpTabPanel::kPtz : WchSrpTabPanel::kStatus);
}

// ---- Other consoles

void WchFrame::on_front() {
    LiveFrame::on_front();
    keypad.report_top_app();
}

void WchFrame::on_views_changed() {
    layouts.follow_cameras();
    sound.follow();
}

void WchFrame::on_full_view() {
    layouts.follow_cameras();
    sound.follow_full_view();
}

void WchFrame::on_divided(int division) {
    layouts.on_divided(division);
    keypad.report_division(division);
}

// The recorder sends the tills' text, which is drawn over the pictures, only while the display is
// on. A receipt may end meanwhile, so the old text is cleared when the display comes back.
void WchFrame::on_display(bool on) {
    if (!on) sound.close_volume();
    if (on && current_ctx()) clear_till_text(*this, *current_ctx());
    if (current_session()) current_session()->SetAskFlags(kAskPos, on ? kAskAdd : kAskRemove);
}

// Keeps the display until the other console is in front: if that one is slow or fails to start, the
// cameras must not be left unwatched.
void WchFrame::switch_to(ZnApp console, int right) {
    if (current_ctx() && !has_right(right)) return;
    views.set_full_screen(false);
    views.end_event_view();
    views.stop_cycling();
    playback.back_to_live();
    show_or_start(GetZnAppId(console));
}

// ---- The end

int WchFrame::IsAppExit() {
    if (!GetCtxMgr() || !GetCtxMgr()->IsLocalVer()) return 1;
    if (!has_right(PMS_SVR_STOP)) {
        MsgBox(LoadStringW(u"IDS_SHUTDOWN_ERR"), LoadStringW(u"IDS_SHUTDOWN"), MB_ICONERROR);
        return 0;
    }
    ExitPanel panel;
    if (panel.DoModal() != IDOK || !may_lose_settings()) return 0;
    if (panel.GetExitType() == ExitPanel::kShutDown) return power_.shut_down(), 0;
    if (shell_.IsStarted()) shell_.ExitWin();
    return 1;
}

}  // namespace zn
