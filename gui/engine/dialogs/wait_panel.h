// Shows that work is under way, and keeps the program's window disabled meanwhile. It runs no
// message loop: _DoWait returns at once. The user can end it only by its stop button. Only programs
// outside the suite use it.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class WaitPanel : public Panel {
 public:
    WaitPanel() : Panel(1, u"IDP_WAIT") {}
    ~WaitPanel() override { _Restore(); }

    // The stop button sends its id to `notify` by WM_COMMAND. 0 when the panel is shown already.
    int _DoWait(const CWnd* notify, int with_stop_button);
    int _Restore();  // 0 when the panel is not shown
    int _IsRun() const { return m_hWnd != nullptr; }
    void SetText(const WndText& text) { SetChildWndText(u"IDC_WAIT_TEXT", text); }

    void OnRelease(ReleaseEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void OnOK() override {}
    void OnCancel() override {}
    const MessageMap* GetMessageMap() const override;

 private:
    void OnStop();
    void enable_owner();

    HWND told_ = nullptr, disabled_ = nullptr;
    int ticks_ = 0;
};

}  // namespace zn
