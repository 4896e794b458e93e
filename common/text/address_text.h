// IPv4 addresses as texts and as numbers, the first part in the top byte.
#pragma once

#include <cstdint>

namespace zn {

constexpr uint32_t IPV4(uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    return uint32_t{a} << 24 | uint32_t{b} << 16 | uint32_t{c} << 8 | d;
}

// Write at most `size` characters with the terminator. Return 1, or 0 for a null buffer.
int ipv4toaddr(char16_t* text, int size, uint32_t address);
int ipv4toaddrport(char16_t* text, int size, uint32_t address, uint16_t port);

// Read an address; "10.1" means 10.1.0.0. Return 0, and write nothing, when a part doesn't begin
// with a digit or its number is above 255.
int addrtoipv4(const char16_t* text, uint32_t& address);
// Port 0 if `text` has none, or one that is too large for `port`.
int addrtoipv4port(const char16_t* text, uint32_t& address, uint16_t& port);
// For the keys that identify recorders. They look like an address with a port, but this "port" may
// be larger than any port of the network.
int addrtoipv4port(const char16_t* text, uint32_t& address, uint32_t& port);

}  // namespace zn
