// Threads as objects: their start, their priority, and the end that others wait for.
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <memory>

#include "platform/kernel/handles.h"
#include "platform/kernel/objects.h"

namespace platform {
namespace {

struct Start {
    uint32_t (*procedure)(void*);
    void* argument;
    Object* thread;
};

// Called when the thread starts and when its priority is set: whichever comes second finds both the
// thread's number and the priority.
bool apply_nice(const Object& thread) {
    return thread.tid == 0 || setpriority(PRIO_PROCESS, thread.tid, thread.nice) == 0;
}

// Signals the thread's end, whether it returns or calls pthread_exit.
struct EndOfThread {
    Object* thread;
    ~EndOfThread() {
        thread->tid = 0;  // another thread may get the number
        thread->record->signal();
        release_object(thread);
    }
};

void* run(void* given) {
    const Start start = *std::unique_ptr<Start>(static_cast<Start*>(given));
    const EndOfThread end{start.thread};
    start.thread->tid = gettid();
    // Also replaces the priority that the thread inherited from its maker, unless that is a lower
    // one and the program has no right to raise it.
    apply_nice(*start.thread);
    start.procedure(start.argument);
    return nullptr;
}

}  // namespace

ObjectHandle start_thread(uint32_t (*procedure)(void* argument), void* argument) {
    Object* const thread = new Object{new ObjectRecord{}, {}};
    thread->record->kind = ObjectKind::kThread;
    thread->record->manual_reset = true;
    thread->holders = 2;  // the handle, and the thread itself
    const ObjectHandle handle = new_handle(thread);
    auto start = std::make_unique<Start>(Start{procedure, argument, thread});
    if (!handle || pthread_create(&thread->thread, nullptr, run, start.get()) != 0) {
        thread->thread = {};
        close_object(handle);
        release_object(thread);
        return 0;
    }
    start.release();
    return handle;
}

bool set_thread_nice(ObjectHandle thread, int nice) {
    const HeldObject held(thread, ObjectKind::kThread);
    if (!held) return false;
    held->nice = nice;
    return apply_nice(*held.get());
}

void let_thread_go(Object& thread) {
    if (!thread.thread) return;  // it could not be started
    const bool ended = thread.record->state & ObjectRecord::kSignalled;
    if (!ended || pthread_join(thread.thread, nullptr) != 0) pthread_detach(thread.thread);
}

}  // namespace platform
