// How the parts of an upgrade endpoint hand each other work: numbered messages, handled at once or
// by the endpoint's own thread. A class says in its map which member handles which message.
#pragma once

#include <span>

#include "common/sync/worker.h"
#include "common/types.h"

namespace zn {

// From kUptpConnected on, the parameters of each message are the address and the port of the
// connection's peer.
enum UptpMsg : uint32_t {
    kUptpStartUp = 32,
    kUptpCleanUp = 33,
    kUptpCreateServer = 34,  // lparam: the port
    kUptpCloseServer = 35,
    // The parameters point to an ipkey and to a uint32_t with an UptpDecision, both made with
    // `new`. The receiver deletes them.
    kUptpSendPkgData = 36,
    kUptpSendPackage = 37,
    kUptpSendPackageTo = 38,
    kUptpConnected = 50,
    kUptpDisconnect = 51,
    kUptpDisconnected = 52,
    kUptpAccepted = 53,
    kUptpCompleted = 57,
    kUptpInstallFailed = 64,
    kUptpInstallCompleted = 65,
};

class UptpMsgQueue;

struct UptpMsgEntry {
    UptpMsg message;
    Param (UptpMsgQueue::*handler)(Param wparam, Param lparam);

    template <class Class>
    UptpMsgEntry(UptpMsg number, Param (Class::*member)(Param, Param))
        : message(number), handler(static_cast<Param (UptpMsgQueue::*)(Param, Param)>(member)) {}
};

struct UptpMsgMap {
    const UptpMsgMap* base;  // searched for messages that this map lacks; may be null
    std::span<const UptpMsgEntry> entries;
};

class UptpMsgQueue {
 public:
    virtual ~UptpMsgQueue() = default;
    virtual const UptpMsgMap* GetUptpMsgMap() const { return nullptr; }

    // Handles the message on the caller's thread. Returns what its handler returns, 1 when there is
    // none.
    Param DispatchMsg(UptpMsg message, Param wparam, Param lparam);
    // Has the message handled soon by the endpoint's thread, in the order of posting. False when
    // too many are waiting, or the endpoint is ending.
    bool AddMsg(UptpMsg message, Param wparam, Param lparam);

 protected:
    // Ends the endpoint's thread. Each class with handlers calls this first in its destructor, so
    // that none of them runs any more.
    void StopQueue() { worker_.Stop(); }

 private:
    Worker worker_{1000};
};

inline Param UptpSndMsg(UptpMsgQueue* to, UptpMsg message, Param wparam = 0, Param lparam = 0) {
    return to->DispatchMsg(message, wparam, lparam);
}
inline bool UptpPstMsg(UptpMsgQueue* to, UptpMsg message, Param wparam = 0, Param lparam = 0) {
    return to->AddMsg(message, wparam, lparam);
}

}  // namespace zn
