// What a connection's own thread does and keeps: it takes packets, has them answered, sends what
// was pushed, and streams. It sleeps while there is none of these to do.
//
// Each packet says by its first byte whether it is a control request or a media request. The two
// have a login each, and neither opens the other's requests.
#pragma once

#include <memory>

#include "server/engine/devices/ptz/ptz_hand.h"
#include "server/engine/network/packet_reader.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/quota.h"
#include "services/packets/account_bodies.h"

namespace zn {

class DvrSvrCtx;
class MediaSession;
class ZnSvrHandler;

// What control logins have left.
struct ControlState {
    ZNGUID passport{};
    ClientIdentity identity;
};

class Connection {
 public:
    Connection(ZnSvrHandler& handler, std::shared_ptr<ZnClient> client);
    ~Connection();

    // Until the connection ends.
    void Serve();

    ZnSvrHandler& handler() const { return handler_; }
    const std::shared_ptr<ZnClient>& client() const { return client_; }
    ControlState& control() { return control_; }
    PtzHand& hand() { return hand_; }

    // Other PCs may be shut out, and have a limited number of places, though there is always one
    // for an administrator. The first tells only whether they are shut out; the second takes the
    // place.
    PacketResult Admission() const;
    PacketResult Admit(bool is_administrator = false);
    // Monitors and backup consoles were called by the recorder: a media login needs no free place.
    bool AdmitMedia();

 private:
    bool MakeRoomForBody(uint32_t length);
    bool CountLogin(const std::u16string& address);
    void Dispatch(const PK_HDR& header, PacketView body);
    int WatchHand();

    ZnSvrHandler& handler_;
    DvrSvrCtx& ctx_;
    const std::shared_ptr<ZnClient> client_;
    PacketReader reader_;
    ControlState control_;
    std::unique_ptr<MediaSession> media_;  // from the first media packet on
    bool has_place_ = false;
    Quota::Share login_, body_room_;  // of a remote peer
    PtzHand hand_;
    int64_t asked_at_ = 0;  // whether the peer is there; hqtime_now_ms
    bool has_answered_ = true;
};

}  // namespace zn
