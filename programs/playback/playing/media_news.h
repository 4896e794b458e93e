// The playback and query processes report from threads of their own. This posts their reports to
// the frame, as the messages of frame/messages.h; the receiver deletes the records in them. One
// report goes to the timeline instead, without a message: the time of a picture that playback has
// shown.
#pragma once

#include "client/media/processes/notifications.h"
#include "platform/windows/window.h"

namespace zn {

struct StreamEnd {
    MdEnd end;
    MdEndReason reason;
    uint32_t round;  // in which the process has reported the end; see begin_round()
};

// All processes of a program have the same `frame`.
void post_news_to(MdProc& process, platform::HWND frame);

// Call this after stopping a process and waiting for it. What it has told before may still lie in
// the frame's queue, and belongs to an earlier round from now on.
void begin_round();
bool is_of_this_round(const StreamEnd& end);

}  // namespace zn
