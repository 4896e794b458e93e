// Recordings for the consoles on the recorder's own PC, through shared memory: one thread each for
// playback, for searches and for backups, with readers of its own.
//
// The threads run for as long as the object lives. It is made when the context's shared-memory
// server listens, and destroyed before that is closed.
#pragma once

#include <atomic>

#include "common/sync/worker.h"

namespace zn {

class DvrSvrCtx;

class LocalStreams {
 public:
    explicit LocalStreams(DvrSvrCtx& ctx);
    ~LocalStreams();

 private:
    DvrSvrCtx& ctx_;
    std::atomic<bool> stop_ = false;
    Worker playback_{1}, advanced_query_{1}, backup_{1, Worker::kBelowNormal};
};

}  // namespace zn
