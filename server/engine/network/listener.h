// The recorder's port: a thread that accepts connections, and follows the context's port and
// bandwidth when they change.
#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

namespace zn {

class DvrSvrCtx;

// A class that derives from it calls Stop in its destructor.
class DvrSvrHandler {
 public:
    explicit DvrSvrHandler(DvrSvrCtx& ctx);
    virtual ~DvrSvrHandler();

    virtual int Init() { return 1; }
    // 1 when it listens, also when it did before. After 0, ServerLog::failure() says why.
    virtual int Start();
    virtual void Stop();

    DvrSvrCtx& ctx() const { return ctx_; }
    uint16_t port() const { return port_; }  // at which it listens

 protected:
    // On the listener's thread: a socket to take over, and twice a second a turn to tidy up.
    virtual void OnAccept(int socket) = 0;
    virtual void OnPass() = 0;

 private:
    int Listen(uint16_t port);
    void ListenProc();
    void FollowSettings();

    DvrSvrCtx& ctx_;
    std::atomic<uint16_t> port_ = 0;
    std::atomic<bool> stop_ = false;
    const int wake_;  // an eventfd, so that it stops at once
    std::thread thread_;

    // Of that thread.
    int socket_ = -1;
    uint16_t wanted_port_ = 0;
    uint32_t bandwidth_ = 0;
};

}  // namespace zn
