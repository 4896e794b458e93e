// Enciphers buffers for account files and logins: Twofish, and AES.
#pragma once

#include <cstdint>

namespace zn {

constexpr int32_t kCipherAES = 0x1000;
constexpr int32_t kCipherTwofish = 0x2000;

class Cipher {
 public:
    virtual ~Cipher() = default;

    // The number of bytes written: 16 * (length / 16 + 1), which is always more than `length`. A
    // null key takes the one that recorder and consoles share. 0 for an empty input, -1 for an
    // unknown algorithm or a key of a wrong length. May work in place.
    int Encrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out, const uint8_t* key,
                int key_length);
    // The number of plain bytes; `out` holds `length` bytes. What was enciphered with another key,
    // or damaged, mostly gives -1 (AES: -7), but may give bytes: check the number where it is
    // known.
    int Decrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out, const uint8_t* key,
                int key_length);
};

}  // namespace zn
