#include "media/image/motion/object_watch.h"

#include <new>

namespace zn {

constexpr utime kSilence = 3000;  // milliseconds after a report

int ObjectWatcher::watch(const uint8_t* frame, VIDDATFMT format, utime time) {
    // Subtracts unsigned numbers, because recordings may hold any time and the difference could
    // overflow.
    const auto passed =
        static_cast<utime>(static_cast<uint64_t>(time) - static_cast<uint64_t>(last_report_));
    if (reported_ && passed < kSilence) return 0;
    reported_ = false;
    if (frames_ == 0) reset();
    const int state = detect(frame, format);
    if (frames_++ == 0 || state == last_state_) return 0;
    last_report_ = time;
    last_state_ = state;
    frames_ = 0;
    reported_ = true;
    return 1;
}

void ObjectWatcher::start_over() {
    reset();
    frames_ = last_state_ = 0;
    reported_ = false;
    last_report_ = 0;
}

HOBJWCH CreateObjWch() { return new (std::nothrow) ObjectWatcher; }

void ResetObjWch(HOBJWCH watcher) {
    if (watcher) watcher->start_over();
}

void ResetObjWchFrameTime(HOBJWCH watcher) {
    if (watcher) watcher->forget_time();
}

int ObjWch(HOBJWCH watcher, const uint8_t* frame, VIDDATFMT format, utime time) {
    return watcher ? watcher->watch(frame, format, time) : 0;
}

}  // namespace zn
