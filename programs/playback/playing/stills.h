// The recorder answers a step or a go-to with one picture of one camera. So that no view shows
// another moment than the cursor's, this then asks for those of the others, one after the other.
#pragma once

#include "client/media/processes/notifications.h"
#include "common/time/utime.h"

namespace zn {

class MdProcPlb;

// A camera that has no picture as near as this was not recording then.
constexpr utime kNearCursor = 2 * kSecond;

class Stills {
 public:
    // The process is stopped, and has a display.
    void begin(MdProcPlb& process, uint64_t cameras, utime time);
    // At the end of each of its requests.
    void go_on(const MdEnd& end);
    void cancel() { waiting_ = 0; }
    bool is_running() const { return waiting_ != 0; }

 private:
    void ask();

    MdProcPlb* process_ = nullptr;
    uint64_t waiting_ = 0;  // the lowest of them is being asked for
    utime time_ = 0;
    bool looks_ahead_ = false;
};

}  // namespace zn
