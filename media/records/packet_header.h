// The header of every packet between a client and a recorder. Only stand-alone recorders have
// another one.
#pragma once

#include <cstdint>

namespace zn {

constexpr uint8_t kControlMagic = 0xBF;
constexpr uint8_t kMediaMagic = 0xCF;

// The most bytes in a packet to a recorder, header and body together. In a media packet to a
// console, the body alone may have this many. Control packets to a console have another limit,
// kLargestAnswer.
constexpr uint32_t kLargestBody = 0xA00000;

// Bits 24 to 27 of a packet's code.
enum PacketKind : uint32_t {
    kPacketRequest = 0,
    kPacketResponse = 1,
    kPacketNotification = 8,
    kPacketAnswer = 9,
    kPacketStream = 0xA,
};

constexpr uint32_t packet_kind(uint32_t code) { return code >> 24 & 0xF; }
constexpr uint32_t response_to(uint32_t code) { return (code & 0xFFFFFF) | kPacketResponse << 24; }

#pragma pack(push, 1)
struct PK_HDR {
    uint8_t magic;
    uint8_t zero;
    uint16_t header_length;  // always 20
    uint32_t body_length;
    uint32_t code;
    uint32_t result;  // in responses, and in notices of an upgrade
    uint32_t last;    // always 0
};
#pragma pack(pop)
static_assert(sizeof(PK_HDR) == 20);

}  // namespace zn
