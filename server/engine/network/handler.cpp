#include "server/engine/network/handler.h"

#include "common/time/clocks.h"
#include "server/engine/context/context.h"
#include "server/engine/network/connections.h"
#include "server/engine/network/peers/access.h"
#include "server/engine/network/peers/passports.h"
#include "server/engine/network/senders.h"
#include "server/engine/requests/recent_recordings.h"
#include "server/engine/streams/remote/remote_live.h"
#include "services/packets/notification_bodies.h"

namespace zn {

ZnSvrHandler::ZnSvrHandler(DvrSvrCtx& ctx)
    : DvrSvrHandler(ctx),
      passports_(std::make_unique<Passports>(ctx)),
      live_(std::make_unique<RemoteLive>(ctx)),
      recent_recordings_(std::make_unique<RecentRecordings>(ctx)),
      connections_(std::make_unique<Connections>(*this)),
      senders_(std::make_unique<Senders>(ctx, *passports_, refusals_, *connections_)) {}

ZnSvrHandler::~ZnSvrHandler() { ZnSvrHandler::Stop(); }

int ZnSvrHandler::Start() {
    live_->InitSocketStream();
    connections_->Open();
    return DvrSvrHandler::Start();
}

void ZnSvrHandler::Stop() {
    DvrSvrHandler::Stop();
    connections_->Close();
    live_->Close();
}

void ZnSvrHandler::OnAccept(int socket) { connections_->Add(socket, false); }

// Called after each new connection, too, of which there may be thousands. So it applies the rights
// only twice a second.
void ZnSvrHandler::OnPass() {
    constexpr int64_t kBetweenMs = 500;
    connections_->Tidy();
    const int64_t now = hqtime_now_ms();
    if (now - rights_applied_ < kBetweenMs) return;
    rights_applied_ = now;
    apply_rights(ctx());
}

void ZnSvrHandler::OccurEmgMonitor(const std::u16string& host, uint16_t monitor_port,
                                   const EmergencyNotice& notice) {
    senders_->ToEmergencyMonitor(
        {host, monitor_port},
        {notice.kind, notice.index, notice.event_value, notice.monitor_value, {}, port()});
}

void ZnSvrHandler::SendBakInfo(uint32_t address, const tagBACKUP_INFO& job,
                               const ZnClient& requester) {
    const PKB_BACKUP_CONNECTED_ASK body{passports_->ForBackup(requester, address), port(), job};
    senders_->ToBackupConsole(address, make_packet(kNotifyBackup, write_body(body)));
}

}  // namespace zn
