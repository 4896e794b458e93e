// Puts the packets of a connection together from the bytes as they come, one packet at a time.
#pragma once

#include "services/packets/packet.h"

namespace zn {

class ZnClient;

class PacketReader {
 public:
    enum Progress { kWaiting, kComplete, kBroken };

    // Takes what has come of the next packet, and never waits. A body of more than `largest_body`
    // bytes breaks the connection, like a header that is none.
    Progress Read(ZnClient& client, uint32_t largest_body);

    // After kComplete, until the next Read.
    const PK_HDR& header() const { return header_; }
    PacketView body() const { return body_; }

 private:
    Progress ReadHeader(ZnClient& client);

    PK_HDR header_{};
    size_t header_bytes_ = 0;
    PacketBytes body_;
    bool complete_ = false;
};

}  // namespace zn
