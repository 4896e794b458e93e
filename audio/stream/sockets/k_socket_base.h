// A socket with a thread of its own, which sleeps until there is something to do.
#pragma once

#include <atomic>

#include "common/types.h"

namespace zn {

class CKSocketBase {
 public:
    CKSocketBase();
    virtual ~CKSocketBase();
    CKSocketBase(const CKSocketBase&) = delete;
    CKSocketBase& operator=(const CKSocketBase&) = delete;

    // Ends the thread and closes the socket. The class that has ThreadRun calls it in its
    // destructor: the thread must not outlive what it works on.
    void Destroy();

 protected:
    // Called again and again on the thread, until it answers 0 or the socket is destroyed.
    virtual int ThreadRun() = 0;

    // Takes ownership of the socket, which must not block. False when there can be no thread.
    bool start(int sock);
    int sock() const { return sock_; }

    // For ThreadRun. Sleeps until the socket has one of these events of poll() or has failed,
    // somebody calls wake(), or the time is up. Returns the socket's events.
    int wait(int events, int ms = -1);
    void wake();
    bool is_ending() const { return ending_; }

 private:
    const int wake_;
    int sock_ = -1;
    std::atomic<bool> ending_ = false;
    Handle thread_ = 0;
};

}  // namespace zn
