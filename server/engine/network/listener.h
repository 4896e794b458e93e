// The recorder's port: a thread that accepts connections, and follows the context's port and
// bandwidth when they change. While another program has that port, it listens at a free one, where
// the consoles of this PC find it.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "common/sync/needed_thread.h"

namespace zn {

class DvrSvrCtx;

bool is_free(uint16_t port);  // whether a program of the recorder could listen at it now

// A derived class must call Stop in its destructor.
class DvrSvrHandler {
 public:
    explicit DvrSvrHandler(DvrSvrCtx& ctx);
    virtual ~DvrSvrHandler();

    virtual int Init() { return 1; }
    // Always returns 1. A port that cannot be opened is told in the log, and tried again.
    virtual int Start();
    virtual void Stop();

    DvrSvrCtx& ctx() const { return ctx_; }
    uint16_t port() const;  // at which it listens

 protected:
    // Called on the listener's thread: OnAccept with a socket to take over, and OnPass at least
    // twice a second, to tidy up.
    virtual void OnAccept(int socket) = 0;
    virtual void OnPass() = 0;

 private:
    bool Listen(uint16_t port);
    void ListenElsewhere();
    void ListenProc();
    void FollowSettings();
    void TryAgain();

    DvrSvrCtx& ctx_;
    std::atomic<bool> stop_ = false;
    const int wake_;  // an eventfd with which Stop wakes the thread
    std::optional<NeededThread> thread_;

    // Only for the listener's thread, and for Start and Stop while it doesn't run.
    int socket_ = -1;
    bool published_ = false;
    uint16_t wanted_port_ = 0;
    int64_t taken_at_ = 0;  // when the wanted port was last seen taken
    uint32_t bandwidth_ = 0;
};

}  // namespace zn
