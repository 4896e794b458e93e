// Signed files. Packages and programs that come over the network run here only when their maker has
// signed them. tools/sign appends to the file
//
//     8 bytes   "ZNSIGN01"
//     64 bytes  the Ed25519 signature of all that stands before "ZNSIGN01"
//
// Readers of zip and tar files ignore these bytes, and so does the system when it starts a program.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

namespace zn {

using Key256 = std::array<uint8_t, 32>;

// Reads a key in the form that the settings use, 64 hexadecimal digits.
std::optional<Key256> read_key(std::string_view digits);

// Whether the maker with this public key has signed the file as it is now.
bool is_signed(std::u16string_view path, const Key256& signer);

}  // namespace zn
