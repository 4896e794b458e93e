// Swallows the desktop's hot keys, so that they don't lead an operator away from the console. A
// word from the file "keys", typed on the frame, locks and unlocks. The desktop's own panels stay
// visible.
#pragma once

#include <cstdint>
#include <string>

#include "common/time/clocks.h"

namespace zn {

class DesktopLock {
 public:
    DesktopLock() = default;
    DesktopLock(const DesktopLock&) = delete;
    DesktopLock& operator=(const DesktopLock&) = delete;
    ~DesktopLock() { unlock(); }

    // For the frame's OnKeyPress, when the event's window is the frame itself.
    void type_key(uint32_t virtual_key, int64_t now_ms = hqtime_now_ms());

    bool is_locked() const { return hook_ != 0; }
    void unlock();

 private:
    void lock();

    std::u16string typed_;
    int64_t last_key_ms_ = 0;
    uint32_t hook_ = 0;
};

}  // namespace zn
