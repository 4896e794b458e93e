// What consoles on the recorder's own PC get through shared memory: the live pictures, and
// recordings, with one thread each for playback, for searches and for backups. Recording needs none
// of it, so the recorder also starts without the live pictures, and opens them when it can.
//
// Start it after the threads that record, because the system may not allow enough threads for all.
// Destroy it before the context's shared-memory server is closed.
#pragma once

#include <atomic>
#include <optional>

#include "common/sync/worker.h"

namespace zn {

class DvrSvrCtx;

class LocalStreams {
 public:
    explicit LocalStreams(DvrSvrCtx& ctx) : ctx_(ctx) {}
    ~LocalStreams();
    void Start();

 private:
    bool Open();
    void TryAgain();

    DvrSvrCtx& ctx_;
    std::atomic<bool> stop_ = false;
    Worker playback_{1}, advanced_query_{1}, backup_{1, Worker::kBelowNormal};
    std::optional<Worker> opener_;  // made when Open has failed, to try it again
};

}  // namespace zn
