#include "gui/engine/dialogs/wait_panel.h"

#include <utility>

#include "gui/controls/signs/prgs_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kStop[] = u"IDC_WAIT_STOP", kProgress[] = u"IDC_WAIT_PRGS";
constexpr uint32_t kAnimationTimer = 0x4000, kTickMs = 40;
constexpr int kFull = 100, kStep = 2;

}  // namespace

const MessageMap* WaitPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(), {on_command(kStop, &WaitPanel::OnStop)}};
    return &map;
}

int WaitPanel::_DoWait(const CWnd* notify, int with_stop_button) {
    if (_IsRun() || !Create(nullptr, GetWndId())) return 0;
    told_ = handle_of(notify);
    SetResizing(0);
    if (!with_stop_button) RemWnd(kStop, 1);
    if (auto* const bar = GetCtrl<PrgsCtrl>(kProgress)) {
        bar->ModifyStyle(progress_style::kText, 0);
        bar->SetRange(0, kFull);
        bar->SetPos(kFull);
    }
    ticks_ = 0;
    StartTimer(kAnimationTimer, kTickMs);

    // An owner that a modal box already keeps disabled is not noted, because it must stay disabled
    // afterwards.
    const HWND owner = window_owner(m_hWnd);
    if (owner && !enable_window(owner, false)) disabled_ = owner;
    ShowWindow(SW_SHOW);
    UpdateWindow();  // the caller may not come back to its loop for a while
    return 1;
}

// Called before the panel is destroyed. If its owner were still disabled then, another program's
// window would become the active one.
void WaitPanel::enable_owner() {
    if (disabled_) enable_window(std::exchange(disabled_, nullptr), true);
}

int WaitPanel::_Restore() {
    if (!_IsRun()) return 0;
    enable_owner();
    set_foreground_window(window_owner(m_hWnd));
    return DestroyWindow();
}

void WaitPanel::OnRelease(ReleaseEvent* event) {
    enable_owner();
    Panel::OnRelease(event);
}

void WaitPanel::OnStop() {
    const auto alive = life();
    zn::SendMsg(told_, WM_COMMAND, Id(kStop));
    if (*alive) _Restore();
}

// The bar runs to and fro.
int WaitPanel::OnTimer(TimerEvent* event) {
    if (event->id != kAnimationTimer) return Panel::OnTimer(event);
    ticks_ = (ticks_ + kStep) % (2 * kFull);
    if (auto* const bar = GetCtrl<PrgsCtrl>(kProgress)) bar->SetPos(std::abs(kFull - ticks_));
    return 1;
}

}  // namespace zn
