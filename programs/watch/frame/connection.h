// Handles the recorders that connect and disconnect, and the users who log in and out. The current
// recorder is the one of this PC.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"

namespace zn {

class WchFrame;

class WatchConnection {
 public:
    explicit WatchConnection(WchFrame& frame) : frame_(frame) {}

    // The context manager's events
    void on_added(const ipkey& key);
    void on_logged_in(const ipkey& key);
    void on_login_failed(const LoginFailure& failure);
    void on_media(const ipkey& key, const MediaConnected& media);
    void on_removed(AppCtx& recorder);

    void log_in_or_out();
    void take_rights(AppCtx& recorder, const PKB_USER_PMS_RSP& answer);
    void leave();  // logs the user out, because the console ends

 private:
    void log_in();
    void log_out();
    void show_user(AppCtx& local);
    void show_nobody();

    WchFrame& frame_;
};

}  // namespace zn
