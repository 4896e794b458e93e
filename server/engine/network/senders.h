// Takes notices to programs on other PCs that may not be connected: an emergency monitor, a backup
// console. The recorder connects to them, and then serves that connection like any other.
//
// Callers never wait. What cannot be delivered within some seconds is dropped; an emergency monitor
// that could not be called is in the log.
#pragma once

#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "server/engine/network/peers/access.h"
#include "services/packets/notification_bodies.h"

namespace zn {

class Connections;
class Passports;

class Senders {
 public:
    Senders(DvrSvrCtx& ctx, Passports& passports, Connections& connections);
    ~Senders();

    // The passport in the notice is filled in.
    void ToEmergencyMonitor(const CalledMonitor& monitor, PKB_EMG_MONITOR_ASK notice);
    void ToBackupConsole(uint32_t address, PacketBytes packet);

 private:
    struct Call {
        int socket;
        uint32_t address;
        uint16_t port;
        PacketBytes packets;
        std::u16string monitor;  // its host, when it is one
    };

    bool TellConnectedMonitor(uint32_t address, PKB_EMG_MONITOR_ASK notice);
    void Connect(uint32_t address, uint16_t port, const PacketBytes& packet,
                 const std::u16string& monitor = {});
    void TellUnreached(const std::u16string& monitor);
    void FollowCalls();
    void FollowCallsSoon();
    bool Finish(const Call& call);

    DvrSvrCtx& ctx_;
    Passports& passports_;
    Connections& connections_;

    // Of the worker's thread.
    std::vector<Call> calls_;  // that are under way
    bool following_ = false;

    Worker worker_;
};

}  // namespace zn
