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

// What a connection keeps of its control logins.
struct ControlState {
    ZNGUID passport{};
    ClientIdentity identity;
};

class Connection {
 public:
    Connection(ZnSvrHandler& handler, std::shared_ptr<ZnClient> client);
    ~Connection();

    // Returns when the connection ends.
    void Serve();

    ZnSvrHandler& handler() const { return handler_; }
    const std::shared_ptr<ZnClient>& client() const { return client_; }
    ControlState& control() { return control_; }
    PtzHand& hand() { return hand_; }

    // Whether the peer may log in; a program on this PC always may. Admission only checks that the
    // settings don't shut other PCs out. Admit also takes one of the places that the settings allow
    // to other PCs; an administrator always gets one.
    PacketResult Admission() const;
    PacketResult Admit(bool is_administrator = false);
    // A media login needs no free place, because it may come from a monitor or backup console that
    // the recorder has called.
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
    int64_t asked_at_ = 0;  // when the peer was asked whether it is there; hqtime_now_ms
    bool has_answered_ = true;
};

}  // namespace zn
