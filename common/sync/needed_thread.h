// A thread that its owner can't do without. When the system has no thread to give, because the PC
// or its user has too many tasks, the owner doesn't wait: the thread begins as soon as the system
// has one, and the most urgent thread goes first. Only the constructor of a program's first
// NeededThread may wait, because it first makes the thread that begins the delayed ones.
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

    // Waits for the thread's end, as thr_destroy does. False when the thread had not begun, and
    // then it never will. Later calls do nothing and return false.
    bool Join();

    static int waited_for();  // this program's needed threads that have not begun yet

 private:
    friend class LateThreads;
    bool Begin();

    const ThreadProc proc_;
    void* const argument_;
    const int level_;
    Handle thread_ = 0;  // guarded by LateThreads::lock_
};

}  // namespace zn
