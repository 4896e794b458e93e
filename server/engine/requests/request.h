// A control request while it is being answered, on its connection's own thread.
#pragma once

#include "server/engine/context/context.h"
#include "server/engine/network/connection.h"
#include "server/engine/network/peers/access.h"

namespace zn {

struct Request {
    DvrSvrCtx& ctx;
    ZnSvrHandler& handler;
    Connection& connection;
    ZnClient& client;
    const Access access;
    const uint32_t code;

    // All give true, for the handler to return. A send that fails ends the connection.
    bool Answer(PacketResult result = kResultOk) { return Send({}, result); }
    template <class Body>
    bool Answer(const Body& body, PacketResult result = kResultOk) {
        return Send(write_body(body), result);
    }
    bool Done(bool success) { return Answer(success ? kResultOk : kResultFailed); }

    // Tells the programs of this PC that the record `type` was saved. kAccountsChanged stands for
    // the accounts.
    void AnnounceSaved(uint16_t type) const;
    void LogSaved(const char16_t* name) const;  // for example "DDNS"

 private:
    bool Send(PacketView body, PacketResult result);
};

}  // namespace zn
