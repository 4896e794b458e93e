#include "server/engine/network/connection.h"

#include "common/time/clocks.h"
#include "media/core/local/shs_server.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/network/handler.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/network/peers/passports.h"
#include "server/engine/requests/request_table.h"
#include "server/engine/streams/remote/media_session.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

// Room for a login, and for what newer versions of the consoles may add to it.
constexpr uint32_t kLargestBodyBeforeLogin = 4096;

}  // namespace

Connection::Connection(ZnSvrHandler& handler, std::shared_ptr<ZnClient> client)
    : handler_(handler), ctx_(handler.ctx()), client_(std::move(client)), hand_(ctx_.ptz()) {
    control_.identity = {.version = kUntoldProtocolVersion, .oem = GetZnOem()};
    ctx_.clients().Add(client_);
}

Connection::~Connection() {
    ctx_.clients().Remove(*client_);
    handler_.passports().Withdraw(control_.passport);
    // Switches off the microphone that this PC's console has switched on, because it would
    // otherwise go on sounding after the console has crashed.
    if (client_->is_local() && client_->login().application == kAppWatch)
        ctx_.shs().LiveSetAudioBit(0);
    // Goes back to the saved picture settings, because those that a console has only tried out
    // would otherwise stay in the recordings.
    if (client_->adjusts) ctx_.capture().AdjustPictures();
    if (has_place_ && ctx_.clients().LeavePlace(client_->address())) {
        ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"Client Disconnected: IP: = %s",
                            client_->address_text());
    }
    client_->End();
}

void Connection::Serve() {
    while (client_->SendPushed()) {
        const PacketReader::Progress progress =
            reader_.Read(*client_, [this](uint32_t length) { return MakeRoomForBody(length); });
        if (progress == PacketReader::kBroken) return;
        if (progress == PacketReader::kComplete) {
            has_answered_ = true;
            Dispatch(reader_.header(), reader_.body());
            reader_ = {};
            body_room_ = nullptr;
        }
        const bool streaming = media_ && media_->Work();
        const int patience = WatchHand();
        if (!streaming) client_->Wait(patience);
    }
}

// Asks a console that moves a camera whether it is still there, because a cut line or a PC that
// hangs ends the connection only after minutes. Returns the ms until the next look.
int Connection::WatchHand() {
    constexpr int kAskEvery = 1000, kLongestSilence = 4000;
    if (!hand_.is_turning()) return ZnClient::kNoLimit;
    const int64_t now = hqtime_now_ms();
    if (has_answered_ && now - asked_at_ >= kAskEvery) {
        asked_at_ = now;
        has_answered_ = !client_->SendPacket(make_packet(kPkPing));
    }
    const int64_t left = asked_at_ + (has_answered_ ? kAskEvery : kLongestSilence) - now;
    if (left <= 0) hand_.LetGo();
    return std::max<int64_t>(left, 0);
}

bool Connection::MakeRoomForBody(uint32_t length) {
    if (length <= kLargestBodyBeforeLogin) return true;
    if (length > kLargestBody - sizeof(PK_HDR)) return false;
    if (client_->is_local()) return true;
    if (!client_->control_login) return false;
    body_room_ = handler_.body_bytes_by_user().Take(client_->login().proven, length);
    return body_room_ != nullptr;
}

void Connection::Dispatch(const PK_HDR& header, PacketView body) {
    const bool is_media = header.magic == kMediaMagic;
    if (is_media && !media_) media_ = std::make_unique<MediaSession>(*this);
    const bool served = is_media ? media_->Handle(header.code, body)
                                 : handle_control_request(*this, header.code, body);
    // The refusal has the control magic also for a media request, because consoles have always got
    // it so.
    if (!served && packet_kind(header.code) == kPacketRequest) {
        // A user who has lost the right meanwhile can't stop the camera himself.
        if (header.code == kPkCmdPtz) hand_.LetGo();
        client_->SendPacket(make_packet(response_to(header.code), {}, kResultRefused));
    }
}

PacketResult Connection::Admission() const {
    return client_->is_local() || ctx_.network().connect_type ? kResultOk
                                                              : kResultNoRemoteConnections;
}

PacketResult Connection::Admit(bool is_administrator) {
    const PacketResult result = Admission();
    if (result != kResultOk || client_->is_local()) return result;
    if (!has_place_) {
        const uint32_t most = is_administrator ? UINT32_MAX : ctx_.network().max_acceptable.load();
        const ClientList::Place place = ctx_.clients().TakePlace(client_->address(), most);
        if (place == ClientList::Place::kNew) {
            ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"Client Connected: IP: = %s",
                                client_->address_text());
        }
        has_place_ = place != ClientList::Place::kNone;
    }
    const bool is_admitted =
        has_place_ && (is_administrator || CountLogin(client_->address_text()));
    return is_admitted ? kResultOk : kResultTooManyConnections;
}

// PCs without a place share one limit for their media logins.
bool Connection::AdmitMedia() { return Admit() == kResultOk || (!has_place_ && CountLogin(u"")); }

bool Connection::CountLogin(const std::u16string& address) {
    if (!login_) login_ = handler_.logins_by_address().Take(address, 1);
    return login_ != nullptr;
}

}  // namespace zn
