// Signed files: packages and programs that come over the network run here only when their maker
// vouches for them. Behind the file, as it is, stand
//
//     8 bytes   "ZNSIGN01"
//     64 bytes  the Ed25519 signature of all before them
//
// which zip, tar and the start of a program leave alone. tools/sign writes them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

namespace zn {

using Key256 = std::array<uint8_t, 32>;

// A key as the settings have it, in 64 hexadecimal digits.
std::optional<Key256> read_key(std::string_view digits);

// Whether the maker with this public key has signed the file as it is now.
bool is_signed(std::u16string_view path, const Key256& signer);

}  // namespace zn
