// Calls programs on other PCs, on a thread of its own. It waits for no single PC or name server, so
// each PC that can be reached gets its notices, whatever becomes of the others.
#pragma once

#include <functional>
#include <future>
#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "platform/machine/host_lookup.h"
#include "services/packets/fields.h"

namespace zn {

class Connections;

class Caller {
 public:
    // Both functions get the address that was found for the host.
    struct Notice {
        // Tells a program that is connected from this address already. False when there is none.
        std::function<bool(uint32_t address)> tell_connected;
        std::function<PacketBytes(uint32_t address)> packet;
    };

    // `tell_unreached` is called with each host that could not be called, on any thread.
    Caller(Connections& connections, std::function<void(const std::u16string& host)> tell_unreached)
        : connections_(connections), tell_unreached_(std::move(tell_unreached)) {}
    ~Caller();

    // Never waits. What cannot be delivered within a minute is dropped.
    void Send(const std::u16string& host, uint16_t port, Notice notice);

 private:
    struct Call {
        std::u16string host;
        uint16_t port;
        std::vector<Notice> notices;
        std::future<platform::HostAnswer> answer;  // of the name server
        uint32_t address = 0;
        int socket = -1;  // -1 until the name server has answered
    };

    static constexpr size_t kMostWaiting = 256;  // in the worker's queue, and also in `calls_`

    void Add(const std::u16string& host, uint16_t port, Notice notice);
    void FollowSoon();
    void Follow();
    bool IsOver(Call& call);
    bool Connect(Call& call);

    Connections& connections_;
    const std::function<void(const std::u16string& host)> tell_unreached_;

    // Only for the worker's thread.
    std::vector<Call> calls_;  // calls that are under way
    bool following_ = false;

    Worker worker_{kMostWaiting};
};

}  // namespace zn
