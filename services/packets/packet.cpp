#include "services/packets/packet.h"

#include <algorithm>
#include <cstring>

#include "services/packets/store_bodies.h"

namespace zn {

int GetPkVer(tagZNPKVER& version) {
    version = kProtocolVersion;
    return 1;
}

int IsEqualPkVer(const tagZNPKVER& a, const tagZNPKVER& b) { return ComparePkVer(a, b) == 0; }

int ComparePkVer(const tagZNPKVER& a, const tagZNPKVER& b) {
    const int difference = a.major != b.major ? a.major - b.major : a.minor - b.minor;
    return std::clamp(difference, -1, 1);
}

PacketBytes make_packet(uint32_t code, PacketView body, uint32_t result, uint8_t magic) {
    const PK_HDR header = packet_header(code, body.size(), result, magic);
    PacketBytes packet(sizeof header + body.size());
    std::memcpy(packet.data(), &header, sizeof header);
    std::ranges::copy(body, packet.begin() + sizeof header);
    return packet;
}

int PkbMemClone(const PKB_TIMELINE_RSP* timeline, PKB_TIMELINE_RSP*& copy) {
    if (!timeline) return 0;
    copy = new PKB_TIMELINE_RSP(*timeline);
    return 1;
}

int PkbMemDelete(PKB_TIMELINE_RSP*& copy) {
    if (!copy) return 0;
    delete copy;
    copy = nullptr;
    return 1;
}

}  // namespace zn
