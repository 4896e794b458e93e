// Restarts the PC every `uRestartCycle` days at a set time of day, but not in the middle of an
// event, unless that lasts for a day, nor while a drive hangs.
#pragma once

#include <atomic>

#include "common/sync/worker.h"

namespace zn {

class DvrSvrCtx;
struct cfgSET_SYSTEM;

// The moment of the next restart; 0 for none. Both times are local.
utime next_restart(const cfgSET_SYSTEM& system, utime now);

class RebootWorker {
 public:
    explicit RebootWorker(DvrSvrCtx& context) : context_(context) {}
    // Sets the time of the next restart by the system record, counted from now.
    void SetThrReboot();
    void Stop() { thread_.Stop(); }

 private:
    void Look();

    DvrSvrCtx& context_;
    std::atomic<utime> due_ = 0;
    std::atomic<int> put_off_ = 0;  // times in a row
    Worker thread_{0, Worker::kBelowNormal};
};

}  // namespace zn
