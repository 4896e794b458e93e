// The console's recorders and opened backup folders come and go. The window shows the current one.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"

namespace zn {

class PlbFrame;

class Recorders {
 public:
    explicit Recorders(PlbFrame& frame) : frame_(frame) {}

    // Makes the context manager, and logs in to the recorder of this PC.
    void begin();
    void open_backup_folder();
    // The recorder or folder that was current is closed.
    void return_to_local();

    // For g_uLoginMsg.
    void follow_user(Param sender, Param item);
    // A user who may not play recordings loses the recorder.
    void take_rights(AppCtx& context, const Bitmask256& rights);
    // Names have changed, or who may see which camera.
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
    const AppCtx* shown_ = nullptr;  // whose cameras are on the timeline and the display
    uint64_t visible_ = 0;           // of those, to this user
};

// The cameras that its user may see.
uint64_t visible_cameras(const AppCtx& context);

}  // namespace zn
