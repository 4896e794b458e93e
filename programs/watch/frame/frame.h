// The watch console's window. It keeps the tables (tables.cpp, panels.cpp), and hands the work to
// small objects by subject, which reach each other through it. All runs on the GUI thread.
#pragma once

#include "app/console/console_frame.h"
#include "app/panels/shared/panel_help.h"
#include "gui/engine/drawings/img_list.h"
#include "programs/watch/cameras/instant_playback.h"
#include "programs/watch/cameras/ptz_control.h"
#include "programs/watch/cameras/sound.h"
#include "programs/watch/cameras/watch_keypad.h"
#include "programs/watch/frame/numbers.h"
#include "programs/watch/recorders/connection.h"
#include "programs/watch/recorders/settings.h"
#include "programs/watch/storage/drive_choice.h"
#include "programs/watch/storage/instant_backup.h"
#include "programs/watch/views/layouts.h"
#include "programs/watch/views/screen.h"
#include "programs/watch/views/views.h"

namespace zn {

class ZnShl;

class WchFrame : public ConsoleFrame {
 public:
    explicit WchFrame(ZnShl& shell);

    Screen screen{*this};
    Views views{*this};
    Layouts layouts{*this};
    Connection connection{*this};
    Settings settings;
    InstantPlayback playback{*this};
    PtzControl ptz{*this};
    Sound sound{*this};
    WatchKeypad keypad{*this};
    InstantBackup backup{*this};
    DriveChoice drives;

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnMove(MoveEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnSysKeyPress(KeyEvent* event) override;
    int OnSysCommand(SysCmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    int IsAppExit() override;

    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

 private:
    void on_front() override;
    void on_shown() override { on_front(); }
    void on_other_front() override { screen.give_up(); }
    void animate_logo();
    void switch_to(ZnApp console, int right);

    ZnShl& shell_;
    ImgList logo_;
};

WchFrame* GetWchFrame();  // null while there is none

}  // namespace zn
