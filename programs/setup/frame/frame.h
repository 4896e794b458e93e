// The setup console's window: two rows of tabs, one page, and OK and Cancel. Its tables stand in
// tables.cpp, its pages in pages.cpp.
//
// A user who leaves the console comes back to the live view or the playback console, whichever has
// opened this one. The page is removed then, so that the console begins anew, with fresh records,
// when he opens it again.
#pragma once

#include "app/console/console_frame.h"
#include "programs/setup/frame/keypad.h"
#include "programs/setup/frame/recorder_line.h"
#include "programs/setup/preview/live_preview.h"

namespace zn {

class SetupFrame : public ConsoleFrame {
 public:
    SetupFrame();
    ~SetupFrame() override;

    LivePreview preview{*this};
    SetupKeypad keypad{*this, preview};

    // Shows the page of these two tabs, or none if they have no page. First offers to save the
    // changes on the present page.
    void Navigate(int main, int sub);
    void show_connection(bool connected);  // in the caption

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    int IsAppExit() override;
    bool FocusPast(HWND panel, bool backwards) override;
    int OnKeyPress(KeyEvent* event) override;  // of Tab, while no control has the focus
    Panel* OnNewPanel(const char16_t* name) override;
    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

 private:
    void on_front() override;
    void on_shown() override { on_front(); }
    void on_other_front() override;
    void on_other_answer(AppCtx& recorder, const Response& answer) override;

    Param OnMsgHasEdits(Param, Param);
    bool may_leave();
    void show_page(int main, int sub);
    void select_tabs();
    bool go_back();
    void cancel();
    void apply();
    void switch_to(ZnApp console);

    RecorderLine line_;
    int main_ = 0, sub_ = 0;  // which page is shown
};

}  // namespace zn
