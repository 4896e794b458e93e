// Makes packets of bodies, and bodies of packets. A body is one of the PKB_ records of this folder,
// or a number or plain record that travels as it is. Records own their texts and lists.
#pragma once

#include <optional>

#include "services/packets/codes.h"
#include "services/packets/fields.h"

namespace zn {

constexpr PK_HDR packet_header(uint32_t code, size_t body_length, uint32_t result = kResultOk,
                               uint8_t magic = kControlMagic) {
    return {magic, 0, sizeof(PK_HDR), static_cast<uint32_t>(body_length), code, result, 0};
}

template <class Body>
PacketBytes write_body(const Body& body) {
    PacketBytes bytes;
    Fields::writer(bytes)(const_cast<Body&>(body));  // a writer changes nothing
    return bytes;
}

// None when the bytes end too early, or when a field has a value that is not allowed. Ignores bytes
// after the last field.
template <class Body>
std::optional<Body> read_body(PacketView bytes) {
    Body body{};
    Fields reader = Fields::reader(bytes);
    reader(body);
    if (!reader.ok()) return std::nullopt;
    return body;
}

// Header and body in one piece, ready to be sent.
PacketBytes make_packet(uint32_t code, PacketView body = {}, uint32_t result = kResultOk,
                        uint8_t magic = kControlMagic);

// Returns 1, or 0 and an empty record when the body doesn't fit. Without a body the record stays as
// it is.
template <class Body>
int PkbPtrMapping(const uint8_t* body, size_t length, Body* record) {
    if (!body || !record) return 0;
    std::optional<Body> read = read_body<Body>({body, length});
    *record = read ? std::move(*read) : Body{};
    return read.has_value();
}

// Empties a record. Not needed before a record is destroyed.
template <class Body>
void PkbPtrUnmapping(Body* record) {
    if (record) *record = Body{};
}

}  // namespace zn
