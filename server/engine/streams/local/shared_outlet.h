// One kind of session in shared memory, as the thread that feeds it sees it: a buffer for each
// camera, which takes the next block when the console has taken the last.
#pragma once

#include <atomic>
#include <functional>

#include "media/core/local/shs_server.h"
#include "server/engine/streams/stills.h"

namespace zn {

class SharedOutlet {
 public:
    SharedOutlet(DvrSvrCtx& ctx, shstype kind, const std::atomic<bool>& stop);

    // Until the stop flag is set: hands each request to `serve`, and calls `send_next` in between.
    // Sleeps while there is no request and `send_next` returns false.
    void Run(const std::function<void(shsreq)>& serve, const std::function<bool()>& send_next);

    uint32_t started() const;
    void SetStarted(uint32_t cameras);
    uint32_t heard() const;  // cameras whose sound is wanted

    // --- For a stream, whose thread takes requests in between
    bool CanTake(int camera);
    void Put(int camera, const Block& block);  // after CanTake
    void PutSound(int camera, const Block& sound);
    // Puts a marker, at which the console stops. So while a picture of these cameras is still
    // waiting, it puts nothing and returns false. The marker goes to the highest of them, unless
    // `camera` names one.
    bool TryMarker(uint32_t cameras, const Block& marker, int camera = -1);
    void Empty(uint32_t cameras);

    // --- For the answer to one request. These functions wait for the console, and give up when it
    // takes nothing or has asked for a stop.
    SendBlock sender();
    void SendMarker(uint32_t cameras, const Block& marker);
    void Flush();  // until the last block is announced

 private:
    // Waits until a console asks for something or gives a buffer back, or a short while is over.
    // Before the first console has come, waits until it comes.
    void Wait();
    shsreq TakeRequest();
    bool IsEmpty(int camera);
    bool Announce();
    template <class Condition>
    bool WaitFor(Condition done);
    template <class Condition>
    bool WaitUnlessStopped(Condition done);

    ShsSession& session_;
    const uint32_t cameras_;  // cameras that have a buffer
    const std::atomic<bool>& stop_;
    int unannounced_ = -1;  // the camera of a block that the console has not been told of
};

}  // namespace zn
