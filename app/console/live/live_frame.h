// The frame of the consoles that show live cameras. It has the screen and its views, the cameras'
// order, PTZ cameras, and what recorders tell of cameras and alarm contacts. A console adds the
// rest: it overrides the functions for the events that it needs.
#pragma once

#include "app/console/console_frame.h"
#include "app/console/live/camera_order.h"
#include "app/console/live/numbers.h"
#include "app/console/live/ptz_control.h"
#include "app/console/live/screen.h"
#include "app/console/live/views.h"
#include "app/panels/shared/panel_help.h"

namespace zn {

class LiveFrame : public ConsoleFrame {
 public:
    LiveFrame(const char16_t* profile, const char16_t* frame);

    LiveScreen screen{*this};
    LiveViews views{*this};
    CameraOrder order{*this};
    PtzControl ptz{*this};

    // ---- What has happened
    virtual void on_back_to_live() {}   // the views show live pictures from now on: a replay ends
    virtual void on_views_changed() {}  // what the views show has changed: cameras, names or states
    virtual void on_full_view() {}      // a view has become the only one, or one of many
    virtual void on_selected(int) {}    // a camera has been selected, or none: -1
    virtual void on_divided(int) {}     // the user or cycling shows a page with this many views
    virtual void on_mode() {}           // cycling, full screen or PTZ has changed: see AppSts
    // False: the console stops showing pictures, because another console has come to the front or
    // this one is minimised. True: it shows them again.
    virtual void on_display(bool) {}
    // Views now show recordings of these cameras, so the console must play them.
    virtual void on_replay_shown(AppCtx& /*recorder*/, uint64_t /*cameras*/) {}
    virtual void on_ptz_camera(bool) {}  // whether the selected camera can be turned

    // ---- What lies around the display
    // Shows, beside the console's name, what keeps the recorder from recording. Empty when nothing
    // does.
    void show_trouble(const std::u16string& words);
    virtual void close_popups() {}  // the display was clicked or has another size
    virtual void show_bars(bool on);
    virtual void show_ptz_panel(bool) {}

    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnMove(MoveEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnSysCommand(SysCmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

 protected:
    // Creates the display, and calls open(). False when the console cannot run. If that is because
    // of the display, the user has been told.
    bool open_with_display();
    void on_front() override;
    void on_shown() override { on_front(); }
    void on_other_front() override { screen.give_up(); }
};

LiveFrame* GetLiveFrame();  // null while there is none

}  // namespace zn
