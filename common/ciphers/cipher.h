// Enciphers buffers for account files and logins: Twofish, and AES.
#pragma once

#include <cstdint>

namespace zn {

constexpr int32_t kCipherAES = 0x1000;
constexpr int32_t kCipherTwofish = 0x2000;

class Cipher {
 public:
    virtual ~Cipher() = default;

    // Returns the number of bytes written: 16 * (length / 16 + 1), which is always more than
    // `length`. A null key means the one that recorder and consoles share. Returns 0 for an empty
    // input, and -1 for an unknown algorithm, a key of a wrong length, or a null key when this PC's
    // file "keys" has a fault. `out` may be `in`.
    int Encrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out, const uint8_t* key,
                int key_length);
    // Returns the number of plain bytes. `out` must have room for `length` bytes. Data that are
    // damaged, or were enciphered with another key, mostly give -1 (AES: -7), but may give bytes: a
    // caller who knows the length must check it.
    int Decrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out, const uint8_t* key,
                int key_length);
};

}  // namespace zn
