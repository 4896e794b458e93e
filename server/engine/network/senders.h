// Takes notices to programs on other PCs that may not be connected: an emergency monitor, a backup
// console. The recorder connects to them, and then serves that connection like any other.
//
// Callers never wait. What cannot be delivered within some seconds is dropped.
#pragma once

#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "services/packets/fields.h"

namespace zn {

class ClientList;
class Connections;

class Senders {
 public:
    Senders(ClientList& clients, Connections& connections);
    ~Senders();

    void ToEmergencyMonitor(const std::u16string& host, uint16_t port, PacketBytes packet);
    void ToBackupConsole(uint32_t address, PacketBytes packet);

 private:
    struct Call {
        int socket;
        uint32_t address;
        uint16_t port;
        PacketBytes packets;
    };

    void Connect(uint32_t address, uint16_t port, const PacketBytes& packet);
    void FollowCalls();
    void FollowCallsSoon();
    bool Finish(const Call& call);

    ClientList& clients_;
    Connections& connections_;

    // Of the worker's thread.
    std::vector<Call> calls_;  // that are under way
    bool following_ = false;

    Worker worker_;
};

}  // namespace zn
