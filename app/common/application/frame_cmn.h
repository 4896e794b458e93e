// The base of every program's main frame: the window by which the others find, raise and end it.
//
// It closes on g_uExitAppMsg with its own id, and asks IsAppExit before any other close. When it
// becomes active, the frame that was so before has run OnActivateApp(inactive, this thread) first:
// the consoles of a PC share the recorder's media sessions, so one stops before the other starts.
//
// While a console can ask its user, the desktop's session ends only after somebody with the right
// has agreed.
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
    // For a console: whether it now asks its user if the desktop may end. At first only the one
    // in front is asked to. Then all frames hear g_uPowerOffMsg.
    virtual bool ask_about_end(bool /*also_behind*/) { return false; }
    // The frame on this thread, which may be this one, has become the active one of the PC.
    virtual void on_frame_active(uint32_t /*thread*/) {}
    // Makes this the active frame, wherever its window lies.
    void claim_activation();

 private:
    Param OnMsgExitApp(Param id, Param);
    Param OnMsgRaise(Param, Param);
    Param OnMsgFrameActive(Param thread, Param);
    Param OnMsgAskAboutEnd(Param also_behind, Param);
    Param OnMsgMayEnd(Param agreed, Param);

    bool created_ = false;
    bool active_ = false;  // the last of the PC's frames to become so
    std::chrono::steady_clock::time_point may_end_until_{};
};

// Makes a recorder's model the main frame's subtitle, for a caption bar that has one.
void SetFrameSubTitle(uint16_t model);

}  // namespace zn
