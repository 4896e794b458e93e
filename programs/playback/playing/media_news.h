// Brings what the playback and query processes tell from their threads to the frame, as the
// messages of frame/messages.h. The receiver deletes their records.
#pragma once

#include "client/media/processes/notifications.h"
#include "platform/windows/window.h"

namespace zn {

struct StreamEnd {
    MdEnd end;
    MdEndReason reason;
    uint32_t round;  // in which it was told
};

// A program has one window for this.
void post_news_to(MdProc& process, platform::HWND frame);

// For whoever has stopped a process and waited for it: what it has told before, and what may still
// lie in the frame's queue, is then of an earlier round.
void begin_round();
bool is_of_this_round(const StreamEnd& end);

}  // namespace zn
