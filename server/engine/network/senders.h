// Takes notices to programs on other PCs that may not be connected: an emergency monitor, a backup
// console. The recorder connects to them, and then serves that connection like any other.
//
// Callers never wait, and emergency notices don't wait for those to backup consoles. The log names
// each PC that could not be reached, unless there are very many.
#pragma once

#include "server/engine/network/caller.h"
#include "server/engine/network/peers/access.h"
#include "services/packets/notification_bodies.h"

namespace zn {

class Passports;
class Refusals;

class Senders {
 public:
    Senders(DvrSvrCtx& ctx, Passports& passports, Refusals& refusals, Connections& connections);

    // Fills in the notice's passport.
    void ToEmergencyMonitor(const CalledMonitor& monitor, const PKB_EMG_MONITOR_ASK& notice);
    void ToBackupConsole(uint32_t address, const PacketBytes& packet);

 private:
    bool TellConnectedMonitor(uint32_t address, const PKB_EMG_MONITOR_ASK& notice);

    DvrSvrCtx& ctx_;
    Passports& passports_;
    Caller monitors_, backup_consoles_;
};

}  // namespace zn
