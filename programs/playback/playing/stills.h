// Brings all views to the moment of the cursor. The recorder answers a step or a go-to with one
// picture of one camera, so this asks for a picture of each other camera, one after the other.
#pragma once

#include "client/media/processes/notifications.h"
#include "common/time/utime.h"

namespace zn {

class MdProcPlb;

// How far from the cursor a camera's picture may lie. A camera that has none so near was
// not recording at that moment.
constexpr utime kNearCursor = 2 * kSecond;

class Stills {
 public:
    // The process must be stopped and have a display.
    void begin(MdProcPlb& process, uint64_t cameras, utime time);
    // Call this each time when the process has ended a request.
    void go_on(const MdEnd& end);
    void cancel() { waiting_ = 0; }
    bool is_running() const { return waiting_ != 0; }

 private:
    void ask();

    MdProcPlb* process_ = nullptr;
    uint64_t waiting_ = 0;  // cameras without their picture; the lowest is being asked for
    utime time_ = 0;
    bool looks_ahead_ = false;
};

}  // namespace zn
