// Puts one packet of a connection together from the bytes as they come.
#pragma once

#include <functional>

#include "services/packets/packet.h"

namespace zn {

class ZnClient;

class PacketReader {
 public:
    enum Progress { kWaiting, kComplete, kBroken };
    using MayCome = std::function<bool(uint32_t body_length)>;

    // Takes what has come of the packet, and never waits. `may_come` is asked once whether a body
    // of that length may come. kBroken when it may not, when the header makes no sense, or when the
    // connection has ended.
    Progress Read(ZnClient& client, const MayCome& may_come);

    // After kComplete. A new reader takes the next packet.
    const PK_HDR& header() const { return header_; }
    PacketView body() const { return body_; }

 private:
    Progress ReadHeader(ZnClient& client, const MayCome& may_come);

    PK_HDR header_{};
    size_t header_bytes_ = 0;
    PacketBytes body_;
};

}  // namespace zn
