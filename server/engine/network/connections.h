// The threads that serve the connections, one each: a console that does not read, or a request that
// takes long, holds up nobody else.
//
// The port is open to everybody, so a stranger (a remote peer before its login) has only some
// seconds, and loses its thread to newer ones when there are too many. A peer that the recorder has
// called has no such time limit, but newer strangers can take its thread, too. Otherwise a monitor
// that never hangs up would gather connections, because the recorder calls it anew at each event.
#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <thread>

namespace zn {

class ZnClient;
class ZnSvrHandler;

class Connections {
 public:
    explicit Connections(ZnSvrHandler& handler) : handler_(handler) {}

    void Open();
    // Ends all and waits for their threads. No more are taken until Open.
    void Close();

    // Takes the socket over. Null, and the socket closed, when it cannot be served.
    std::shared_ptr<ZnClient> Add(int socket, bool outgoing);
    // Forgets connections that have ended. Ends strangers whose time is up, and connections whose
    // line is lost.
    void Tidy();

 private:
    struct Served {
        std::shared_ptr<ZnClient> client;
        int64_t since = 0;  // hqtime_now_ms
        std::thread thread;
        std::atomic<bool> done = false;
    };

    void MakeRoomForStranger();

    ZnSvrHandler& handler_;
    std::mutex lock_;  // guards the rest; the connections' threads never take it
    bool open_ = false;
    std::list<Served> served_;  // the oldest first
};

}  // namespace zn
