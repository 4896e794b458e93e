// Connects the console to recorders, and opens backup folders. The window shows the current one of
// them.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"

namespace zn {

class PlbFrame;

class Recorders {
 public:
    explicit Recorders(PlbFrame& frame) : frame_(frame) {}

    // Connects the recorder of this PC.
    void begin();
    void open_backup_folder();
    // Closes the current recorder or folder, and shows the recorder of this PC.
    void return_to_local();

    // For g_uLoginMsg: takes over the login of the console that has sent it.
    void follow_user(Param sender, Param item);
    // Disconnects the recorder if its user may not play recordings.
    void take_rights(AppCtx& context, const Bitmask256& rights);
    // Call this when names of cameras have changed, or which cameras the user may see.
    void show_cameras(const AppCtx& context);

    // ---- The context manager's events
    static void on_added(const ipkey& key);
    void on_logged_in(const ipkey& key);
    static void on_login_failed(const ipkey& key, const LoginFailure& failure);
    void on_media_connected(const ipkey& key, const MediaConnected& connected);
    void on_current_changed(const ipkey& key, const ipkey& before);
    void on_removed(const AppCtx& context);

 private:
    void show(const AppCtx& context);
    void show_none();

    PlbFrame& frame_;
    const AppCtx* shown_ = nullptr;  // the recorder on timeline and display
    uint64_t visible_ = 0;           // the cameras of shown_ that the user may see
};

// The recorder's cameras that the user may see.
uint64_t visible_cameras(const AppCtx& context);

}  // namespace zn
