#include "server/engine/network/handler.h"

#include "server/engine/context/context.h"
#include "server/engine/network/connections.h"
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
      senders_(std::make_unique<Senders>(ctx.clients(), *connections_, ctx.log())) {}

ZnSvrHandler::~ZnSvrHandler() { ZnSvrHandler::Stop(); }

int ZnSvrHandler::Start() {
    if (!live_->InitSocketStream()) return 0;
    connections_->Open();
    return DvrSvrHandler::Start();
}

void ZnSvrHandler::Stop() {
    DvrSvrHandler::Stop();
    connections_->Close();
    live_->Close();
}

void ZnSvrHandler::OnAccept(int socket) { connections_->Add(socket, false); }

void ZnSvrHandler::OnPass() { connections_->Tidy(); }

void ZnSvrHandler::OccurEmgMonitor(const std::u16string& host, uint16_t monitor_port,
                                   const EmergencyNotice& notice) {
    const PKB_EMG_MONITOR_ASK body{notice.kind,
                                   notice.index,
                                   notice.event_value,
                                   notice.monitor_value,
                                   passports_->ForEmergency(),
                                   port()};
    senders_->ToEmergencyMonitor(host, monitor_port,
                                 make_packet(kNotifyEmergencyMonitor, write_body(body)));
}

void ZnSvrHandler::SendBakInfo(uint32_t address, const tagBACKUP_INFO& job,
                               const ZnClient& requester) {
    const PKB_BACKUP_CONNECTED_ASK body{passports_->ForBackup(requester), port(), job};
    senders_->ToBackupConsole(address, make_packet(kNotifyBackup, write_body(body)));
}

}  // namespace zn
