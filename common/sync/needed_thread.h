// A thread that its owner is nothing without. While the system has none to give, as when somebody
// has used up the tasks of the PC or of its user, neither the owner nor anybody else waits: the
// thread begins as soon as there is one, the most urgent first.
#pragma once

#include "common/sync/threads.h"

namespace zn {

class NeededThread {
 public:
    // `level` as for thr_set_priority.
    NeededThread(ThreadProc proc, void* argument, int level = 3);
    ~NeededThread() { Join(); }
    NeededThread(const NeededThread&) = delete;
    NeededThread& operator=(const NeededThread&) = delete;

    // Waits for its end, as thr_destroy does. False when it had not begun; then it never will.
    bool Join();

    static int waited_for();  // those of this program that have not begun yet

 private:
    friend class LateThreads;
    bool Begin();

    const ThreadProc proc_;
    void* const argument_;
    const int level_;
    Handle thread_ = 0;  // guarded by the late threads' lock
};

}  // namespace zn
