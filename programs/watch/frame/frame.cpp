// The frame's life, and how it takes turns with the other consoles.
#include "programs/watch/frame/frame.h"

#include "app/common/application/shell_control.h"
#include "app/common/programs/programs.h"
#include "app/context/consoles/connections.h"
#include "app/panels/logins/exit_panel.h"
#include "gui/controls/signs/picture.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr uint32_t kFirstContactMs = 1500;  // a recorder that has not answered by then is away

bool is_exit_chord() {
    return is_key_down(VK_MENU) && is_key_down(VK_F4) && is_key_down(VK_SHIFT) &&
           is_key_down(VK_CONTROL);
}

bool is_thread_of(ZnApp console, uint32_t thread) {
    const HWND frame = GetZnAppFrameWnd(GetZnAppId(console));
    return frame && window_thread(frame) == thread;
}

}  // namespace

WchFrame* GetWchFrame() { return dynamic_cast<WchFrame*>(GetFrame()); }

WchFrame::WchFrame(ZnShl& shell)
    : FrameCmn(u"res\\znresprofile_std_wch.xml", u"IDFRM_WATCH"), shell_(shell) {}

void WchFrame::OnInit(InitEvent* event) {
    FrameCmn::OnInit(event);
    animate_logo();
    post_message(HWND_BROADCAST, g_uKillDispMsg, GetZnAppId(), 0);
    if (!screen.create() || !connection.open()) return AppExit(0);
    screen.fit_to_recorder();
    sound.create();
    StartTimer(kTimerSweep, kSweepPeriodMs);
    StartTimer(kTimerFirstContact, kFirstContactMs);
    started_ = true;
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

void WchFrame::OnRelease(ReleaseEvent* event) {
    started_ = false;
    lock_.unlock();
    sound.close_volume();
    DestroyCtxMgr();  // the layout is saved as its recorder goes
    screen.display().SetEvtWnd(nullptr);
    screen.display().Destroy();
    FrameCmn::OnRelease(event);
}

void WchFrame::OnSize(SizeEvent* event) {
    FrameCmn::OnSize(event);
    sound.close_volume();
    screen.place();
}

void WchFrame::OnMove(MoveEvent* event) {
    FrameCmn::OnMove(event);
    screen.place();
}

int WchFrame::OnKeyPress(KeyEvent* event) {
    if (event->window == m_hWnd) lock_.type_key(event->key);
    if (is_exit_chord()) return AppExit(0), 1;
    if (event->key == VK_ESCAPE) views.set_full_screen(false);
    return FrameCmn::OnKeyPress(event);
}

int WchFrame::OnSysKeyPress(KeyEvent* event) {
    if (is_exit_chord()) return AppExit(0), 1;
    return FrameCmn::OnSysKeyPress(event);
}

// The desktop has put the window away already, and may bring it back without the keys.
int WchFrame::OnSysCommand(SysCmdEvent* event) {
    if (started_ && event->command == SC_MINIMIZE) screen.give_up();
    if (started_ && event->command == SC_RESTORE) StartTimer(kTimerTakeDisplay, 0);
    return 0;
}

// ---- Other consoles

void WchFrame::OnActivateApp(ActivateAppEvent* event) {
    if (!started_) return;
    if (event->active) return reactivate();
    if (is_thread_of(kAppPlayback, event->thread) || is_thread_of(kAppSetup, event->thread))
        screen.give_up();
}

void WchFrame::reactivate() {
    if (!started_) return;
    if (!GetAppSts()->IsShowBakWnd()) {
        post_message(HWND_BROADCAST, g_uKillDispMsg, GetZnAppId(), 0);
        playback.back_to_live();
    }
    GetAppSts()->SetShowBakWnd(0);
    StartTimer(kTimerTakeDisplay, 0);
    keypad.report_top_app();
}

// The display stays until the other console is in front: one that fails to come up, or takes its
// time, must not leave the cameras unwatched.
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
    if (panel.DoModal() != IDOK) return 0;
    if (panel.GetExitType() == ExitPanel::kShutDown) return power_.shut_down(), 0;
    if (shell_.IsStarted()) shell_.ExitWin();
    return 1;
}

}  // namespace zn
