// The base of every program's main frame: the window by which the others find, raise and end it.
//
// It closes on g_uExitAppMsg with its own id, and asks IsAppExit before any other close. When it
// becomes active, the frame that was so before has run OnActivateApp(inactive, this thread) first:
// the consoles of a PC share the recorder's media sessions, so one stops before the other starts.
#pragma once

#include "gui/engine/frames/frame.h"

namespace zn {

class FrameCmn : public Frame {
 public:
    FrameCmn(const char16_t* profile, const char16_t* frame);

    int Create() override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;
    const MessageMap* GetMessageMap() const override;

 protected:
    // The frame on this thread, which may be this one, has become the active one of the PC.
    virtual void on_frame_active(uint32_t /*thread*/) {}
    // Makes this the active frame, wherever its window lies.
    void claim_activation();

 private:
    Param OnMsgExitApp(Param id, Param);
    Param OnMsgRaise(Param, Param);
    Param OnMsgFrameActive(Param thread, Param);

    bool created_ = false;
    bool active_ = false;  // the last of the PC's frames to become so
};

// Makes a recorder's model the main frame's subtitle, for a caption bar that has one.
void SetFrameSubTitle(uint16_t model);

}  // namespace zn
