#include "services/runtime/thr.h"

#include "common/diagnostics/debug_output.h"
#include "common/sync/objects.h"
#include "common/sync/threads.h"
#include "platform/kernel/objects.h"

namespace zn {

Thr::Thr() : stop_event_(platform::create_event({}, false, false)) {}

Thr::~Thr() { evt_destroy(stop_event_); }

int Thr::create(int, int priority) {
    if (thread_) return 1;
    stopping_ = false;
    evt_no_signal(stop_event_);
    thread_ = thr_create([](void* self) { return static_cast<Thr*>(self)->run(); }, this);
    if (!thread_) return 0;
    set_priority(priority);
    return 1;
}

int Thr::close_wait(uint32_t) {
    if (!thread_) return 1;
    ask_to_stop();
    thr_wait_close(thread_);
    thread_ = 0;
    return 1;
}

int Thr::destroy(uint32_t ms) {
    if (!thread_) return 1;
    ask_to_stop();
    if (!thr_timewait(thread_, ms)) ZnTrace(u"a worker thread has not ended within %u ms\n", ms);
    thr_wait_close(thread_);
    thread_ = 0;
    return 1;
}

int Thr::set_priority(int level) { return thr_set_priority(thread_, level); }

bool Thr::wait_for_stop(int64_t ms) {
    if (!stopping_ && ms != 0) evt_timewait(stop_event_, ms);
    return stopping_;
}

void Thr::ask_to_stop() {
    stopping_ = true;
    evt_signal(stop_event_);
}

}  // namespace zn
