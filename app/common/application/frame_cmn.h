// The base of every program's main frame: the window by which the others find, raise and end it.
//
// The frame ends the program on g_uExitAppMsg with the program's own id. On WM_CLOSE it asks
// IsAppExit first.
//
// One frame of the PC is the active one. A frame that becomes active waits up to 5 seconds until
// the one before it has run OnActivateApp(inactive, the new frame's thread): the consoles of a PC
// share the recorder's media sessions, so one stops before the other starts.
//
// While a console can ask its user, the desktop's session ends only after a user with the right to
// end it has agreed.
#pragma once

#include <chrono>

#include "gui/engine/frames/frame.h"

namespace zn {

class FrameCmn : public Frame {
 public:
    FrameCmn(const char16_t* profile, const char16_t* frame);

    int Create() override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;
    const MessageMap* GetMessageMap() const override;
    int OnQueryExitWin(ExitWinEvent* event) override;

 protected:
    // For a console: asks its user whether the desktop session may end, and returns whether it does
    // ask. Without `also_behind` only the console in front may ask. If it doesn't, all consoles are
    // called again with `also_behind`. The answer goes to all frames as g_uPowerOffMsg.
    virtual bool ask_about_end(bool /*also_behind*/) { return false; }
    // Called when a frame of the PC, perhaps this one, has become the active one. `thread` is that
    // frame's thread.
    virtual void on_frame_active(uint32_t /*thread*/) {}
    // Makes this the active frame of the PC, without moving its window to the front.
    void claim_activation();

 private:
    Param OnMsgExitApp(Param id, Param);
    Param OnMsgRaise(Param, Param);
    Param OnMsgFrameActive(Param thread, Param);
    Param OnMsgAskAboutEnd(Param also_behind, Param);
    Param OnMsgMayEnd(Param agreed, Param);

    bool created_ = false;
    bool active_ = false;  // whether this frame was the last on the PC to become active
    std::chrono::steady_clock::time_point may_end_until_{};
};

// Makes a recorder's model the main frame's subtitle, for a caption bar that has one.
void SetFrameSubTitle(uint16_t model);

}  // namespace zn
