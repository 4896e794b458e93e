// The watch console's window. Its tables say what each message, command and timer does (tables.cpp)
// and which panels there are (panels.cpp). The work is done by small objects, one for each subject,
// which reach each other through the window. All runs on the GUI thread.
#pragma once

#include "app/console/live/live_frame.h"
#include "gui/engine/drawings/img_list.h"
#include "programs/watch/copies/instant_backup.h"
#include "programs/watch/display/layouts.h"
#include "programs/watch/frame/connection.h"
#include "programs/watch/frame/keypad.h"
#include "programs/watch/frame/numbers.h"
#include "programs/watch/frame/settings.h"
#include "programs/watch/pages/drive_choice.h"
#include "programs/watch/playing/instant_playback.h"
#include "programs/watch/playing/sound.h"

namespace zn {

class ZnShl;

class WchFrame : public LiveFrame {
 public:
    explicit WchFrame(ZnShl& shell);

    Layouts layouts{*this};
    WatchConnection connection{*this};
    Settings settings;
    InstantPlayback playback{*this};
    Sound sound{*this};
    WatchKeypad keypad{*this};
    InstantBackup backup{*this};
    DriveChoice drives;

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnExitWin(ExitWinEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnSysKeyPress(KeyEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    int IsAppExit() override;

    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

    void on_back_to_live() override { playback.back_to_live(); }
    void on_views_changed() override;
    void on_full_view() override;
    void on_selected(int camera) override { keypad.report_camera(camera); }
    void on_divided(int division) override;
    void on_mode() override { keypad.report_status(); }
    void on_display(bool on) override;
    void on_replay_shown(AppCtx& recorder, uint64_t cameras) override {
        playback.play(recorder, cameras);
    }
    void on_ptz_camera(bool turns) override { ptz.set_mode(turns); }
    void close_popups() override { sound.close_volume(); }
    void show_bars(bool on) override;
    void show_ptz_panel(bool on) override;

    // Shows whether this PC's recorder is connected. Without it, the console must not look as if it
    // only waited for a login.
    void show_connection(bool connected);

 private:
    void on_front() override;
    void animate_logo();
    void switch_to(ZnApp console, int right);

    ZnShl& shell_;
    ImgList logo_;
};

WchFrame* GetWchFrame();  // null while there is none

}  // namespace zn
