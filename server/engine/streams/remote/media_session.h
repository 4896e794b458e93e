// The media side of a connection: its login, the requests that move it about in the recordings, and
// the steps in which it streams. All of it runs on the connection's own thread.
//
// Cameras that the peer may not see are left out without an error: consoles ask for all of them.
#pragma once

#include "media/core/remote/remote_source.h"
#include "server/engine/streams/remote/recorded_stream.h"
#include "services/packets/fields.h"

namespace zn {

class Connection;
class ZnClient;

class MediaSession {
 public:
    explicit MediaSession(Connection& connection);

    // False when the request is refused. An unknown code is ignored.
    bool Handle(uint32_t code, PacketView body);
    // One step of streaming; true when another one can follow at once.
    bool Work();

 private:
    struct NoBody {};
    template <class Body>
    bool Call(bool (MediaSession::*handler)(const Body&), PacketView body);

    bool Login(const MediaLogin& request);
    bool QueryInfo(const NoBody&);
    bool QueryStreamFmt(const int32_t& camera);
    bool Query(const MediaRange& range);
    bool Start(const MediaRange& range);
    bool Stop(const MediaBits& cameras);
    bool StartAudio(const MediaBits& cameras);
    bool StopAudio(const MediaBits& cameras);
    bool Step(const MediaStep& request);
    bool GoTo(const MediaGoto& request);
    bool ThumbSch(const ThumbSearch& request);
    bool ThumbRet(const ThumbRetrieval& request);

    bool plays_recordings() const;
    uint32_t AllowedCameras();
    template <class Request>
    Request Allowed(Request request);
    void TakeRange(const MediaRange& range);
    void WorkLive(uint32_t allowed);
    bool SendFrame(int camera, const Block& block);
    bool SendStill(int camera, const Block& block);
    void EndStills(const StillsSent& sent, int otherwise, strmdir direction = kStrmForward);
    bool Answer(uint32_t code, uint32_t result = 0, PacketView body = {});

    Connection& connection_;
    DvrSvrCtx& ctx_;
    ZnClient& client_;
    SksSession session_;
    ZNGUID passport_{};
    Playheads heads_;
    const SendBlock send_still_;
    RecordedStream recorded_;
    uint32_t fresh_ = 0;   // cameras that were started since the last WorkLive
    PacketBytes packets_;  // a member so that its memory is used again
};

}  // namespace zn
