// The web watch console's window: the live cameras of one recorder, for one user. The recorder's
// web page opens VornWebDVR, which starts this console once the user has logged in there.
#pragma once

#include "app/console/live/live_frame.h"
#include "app/context/recorders/events.h"
#include "programs/webwatch/recorder_line.h"

namespace zn {

class WebWchFrame : public LiveFrame {
 public:
    explicit WebWchFrame(RecorderAddress recorder);

    // Shows in the caption whether there is a connection. Without one, a plate that says so
    // replaces the pictures.
    void show_connection(bool connected);

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

    void show_bars(bool on) override;
    void show_ptz_panel(bool on) override;

 protected:
    void OnDrawCap(CDC* dc, const RECT& rect, const char16_t* title) override;

 private:
    void connect(int retries);
    void on_logged_in(const ipkey& key);
    void on_login_failed(const LoginFailure& failure);
    void on_media(const ipkey& key, const MediaConnected& media);
    void on_removed(AppCtx& recorder);

    const RecorderAddress recorder_;
    bool keeps_trying_ = false;
};

}  // namespace zn
