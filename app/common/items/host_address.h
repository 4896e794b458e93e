// A host's address as users write it, and as a number.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// The IPv4 address of a host, given as dotted numbers or as a name. Looking up a name may take a
// while. 0 when it does not resolve.
uint32_t resolve_address(const char16_t* host);
std::u16string dotted_address(uint32_t ipv4);

}  // namespace zn
