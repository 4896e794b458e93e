#include "programs/playback/playing/stills.h"

#include <bit>

#include "app/panels/timeline/shown_day.h"
#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"

namespace zn {
void Stills::begin(MdProcPlb& process, uint64_t cameras, utime time) {
    process_ = &process;
    waiting_ = cameras;
    time_ = time;
    looks_ahead_ = time == midnight_of(time);
    ask();
}

// Asks first for the picture that was the newest at that time, then for one just after it. At
// midnight only for the latter, because the former has the date of the day before.
void Stills::ask() {
    if (!waiting_) return;
    const uint64_t camera = waiting_ & -waiting_;
    const bool asked = looks_ahead_ ? GotoMedia(process_, camera, time_, time_ + kNearCursor, 1, 0)
                                    : StepMedia(process_, camera, time_, time_ - kNearCursor, 0, 1);
    if (!asked) cancel();
}

void Stills::go_on(const MdEnd& end) {
    if (end.no_picture && !looks_ahead_) {
        looks_ahead_ = true;
        return ask();
    }
    if (end.no_picture) {
        const UCAMID camera{static_cast<int32_t>(end.process), std::countr_zero(waiting_)};
        process_->GetMdDisp()->onDispFrame(camera, {});
    }
    begin(*process_, waiting_ & (waiting_ - 1), time_);
}

}  // namespace zn
