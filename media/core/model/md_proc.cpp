#include "media/core/model/md_proc.h"

#include "common/sync/objects.h"
#include "common/sync/threads.h"
#include "platform/kernel/objects.h"

namespace zn {
namespace {

constexpr uint32_t kModes =
    kProcPlayForward | kProcPlayBackward | kProcStepBackward | kProcStepForward | kProcGoto;

}  // namespace

std::atomic<uint32_t> MdProc::s_uProcIdMgr = 1000;

shstype session_kind(uint32_t flags) {
    return flags & kMediaLive            ? kShsLive
           : flags & kMediaQuery         ? kShsQuery
           : flags & kMediaBackup        ? kShsBackup
           : flags & kMediaAdvancedQuery ? kShsAdvQuery
                                         : kShsNone;
}

MdProc::MdProc(uint32_t type) : id_(s_uProcIdMgr++), type_(type) {}

MdProc::~MdProc() {
    MdProc::Destroy();  // the thread uses what is deleted next
    MdProc::DelSrc();
    MdProc::DelStg();
}

int MdProc::Create() {
    // The events have no names, because no other program uses them.
    if (!run_event_) run_event_ = platform::create_event({}, true, false);
    if (!stop_event_) stop_event_ = platform::create_event({}, true, true);
    if (!idle_event_) idle_event_ = platform::create_event({}, true, true);
    if (!run_event_ || !stop_event_ || !idle_event_) return 0;
    if (!thread_) {
        quit_ = false;
        thread_ = thr_create(
            [](void* self) -> uint32_t {
                static_cast<MdProc*>(self)->run();
                return 0;
            },
            this);
    }
    return thread_ != 0;
}

void MdProc::Destroy() {
    Stop();
    quit_ = true;
    if (run_event_) evt_signal(run_event_);
    if (stop_event_) evt_signal(stop_event_);
    if (thread_) thr_wait_close(thread_);
    thread_ = 0;
    for (Handle* event : {&run_event_, &stop_event_, &idle_event_}) {
        if (*event) evt_destroy(*event);
        *event = 0;
    }
}

uint32_t MdProc::IsState(uint32_t mask, int exact) {
    return exact ? state_ == mask : state_ & mask;
}

// Compares before it sets, because the stream thread may stop the process at the same time, at a
// stream's end.
void MdProc::set_mode(uint32_t clear, uint32_t set) {
    uint32_t old = state_;
    while (!state_.compare_exchange_weak(old, (old & ~clear) | set)) {
    }
}

// Ends the stream thread's pass, which may go on for a while after a stop, and keeps the next one
// from starting.
class MdProc::Replacement {
 public:
    explicit Replacement(MdProc& process) : process_(process) {
        ++process_.replacing_;
        process_.pass_lock_.Lock();
    }
    ~Replacement() {
        --process_.replacing_;
        process_.pass_lock_.Unlock();
    }

 private:
    MdProc& process_;
};

int MdProc::SetSrc(MdSrc* source, int own) {
    if (state_ & kProcRunning) return 0;
    const Replacement guard(*this);
    DelSrc();
    source_ = source;
    own_source_ = own;
    return 1;
}

int MdProc::SetStg(MdStg* storage, int own) {
    if (state_ & kProcRunning) return 0;
    const Replacement guard(*this);
    DelStg();
    storage_ = storage;
    own_storage_ = own;
    return 1;
}

void MdProc::DelSrc() {
    const Replacement guard(*this);
    if (own_source_) delete source_;
    source_ = nullptr;
}

void MdProc::DelStg() {
    const Replacement guard(*this);
    if (own_storage_) delete storage_;
    storage_ = nullptr;
}

void MdProc::SetPlayInfo(uint64_t, int64_t, int64_t, int forward) {
    set_mode(kModes, forward ? kProcPlayForward : kProcPlayBackward);
}

void MdProc::SetStepInfo(uint64_t, int64_t, int64_t, int forward) {
    set_mode(kModes, forward ? kProcStepForward : kProcStepBackward);
}

void MdProc::SetGotoInfo(uint64_t, int64_t, int64_t) { set_mode(kModes, kProcGoto); }

int MdProc::Start(uint64_t cameras) {
    if (!cameras || !source_ || !Create()) return 0;
    onStartStream(cameras);
    set_mode(kProcStopped, kProcRunning);
    evt_no_signal(stop_event_);
    evt_signal(run_event_);
    return 1;
}

void MdProc::Stop(uint64_t cameras) {
    if (!source_) return;
    source_->Stop(cameras);
    if (source_->GetStartCbit() == 0) state_ = kProcStopped;
    // Derived classes withdraw their request in onStopStream. This must happen before
    // stop_when_idle ends the stream thread's pass: otherwise the thread would take the old request
    // for a new one.
    onStopStream(cameras);
    stop_when_idle();
}

void MdProc::Stop() {
    Stop(~uint64_t{0});
    state_ = kProcStopped;
}

void MdProc::Pause(uint64_t cameras) {
    if (!source_) return;
    source_->Pause(cameras);
    stop_when_idle();
}

void MdProc::stop_when_idle() {
    if (source_->GetStartCbit() != 0) return;
    state_ = kProcStopped;
    if (run_event_) evt_no_signal(run_event_);
    if (stop_event_) evt_signal(stop_event_);
}

int MdProc::SetProcId(uint32_t id) {
    if (state_ & kProcRunning) return 0;
    id_ = id;
    return 1;
}

int MdProc::WaitStopped(uint32_t most_ms) const {
    return !idle_event_ || evt_timewait(idle_event_, most_ms);
}

int MdProc::CallbackFunc(uint32_t id, Param a, Param b) {
    const MdProcCallback callback = callback_;
    if (!callback) return 0;
    callback(this, id, a, b);
    return 1;
}

int MdProc::onStop() {
    if (source_) source_->EmptyStream();
    return 1;
}

void MdProc::run() {
    // Checks quit_ after each pass, because a Stop during the pass may have taken back the signal
    // with which Destroy wakes this thread.
    do {
        evt_wait(run_event_);
    } while (run_pass() && !quit_);
    state_ = kProcStopped;
}

// False when the thread is to end.
bool MdProc::run_pass() {
    const CsGuard guard(pass_lock_);
    if (quit_ || !onStart()) return false;
    evt_no_signal(idle_event_);
    stream();
    const int go_on = onStop();
    evt_signal(idle_event_);
    return go_on;
}

// Hands out frames until the process is stopped and nothing is queued any more. Ends earlier when
// onSrcChanged ends the pass, when another thread replaces the source or the storage, and when the
// process is destroyed.
void MdProc::stream() {
    while (!quit_ && !replacing_) {
        int count = 0;
        if (source_ && source_->WaitStream(count) && count > 0) {
            if (!onSrcChanged(count)) return;
        } else if (evt_timewait(stop_event_, 1)) {
            return;
        } else if (source_) {
            onSrcIdle();
        }
    }
}

}  // namespace zn
