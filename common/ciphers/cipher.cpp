#include "common/ciphers/cipher.h"

#include <nettle/cbc.h>
#include <nettle/nettle-meta.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <vector>

#include "common/ciphers/shared_keys.h"

namespace zn {
namespace {

constexpr int kBlock = 16;

// A cipher with its key, ready for one call. Twofish chains its blocks, AES takes each by itself.
class Engine {
 public:
    Engine(int32_t algorithm, const uint8_t* key, int length) : chained_(algorithm != kCipherAES) {
        if (!key && !shared_keys().fault.empty()) return;
        if (algorithm == kCipherAES) {
            if (!key) set_key(shared_keys().aes.data(), 32);
            if (key && (length == 16 || length == 24 || length == 32)) set_key(key, length);
        } else if (algorithm == kCipherTwofish) {
            if (!key) set_key(shared_keys().twofish.data(), 32);
            if (key && length > 0 && length <= 32) set_key(key, length);
        }
    }

    bool ready() const { return cipher_; }
    int padding_error() const { return chained_ ? -1 : -7; }

    // With Twofish, `previous` is the enciphered block before `in`, and afterwards the last one
    // written to `out`. AES doesn't use it.
    void encrypt(size_t length, const uint8_t* in, uint8_t* out, uint8_t* previous) {
        cipher_->set_encrypt_key(context_.data(), key_);
        if (chained_) {
            cbc_encrypt(context_.data(), cipher_->encrypt, kBlock, previous, length, out, in);
        } else {
            cipher_->encrypt(context_.data(), length, out, in);
        }
    }
    void decrypt(size_t length, const uint8_t* in, uint8_t* out) {
        uint8_t previous[kBlock] = {};
        cipher_->set_decrypt_key(context_.data(), key_);
        if (chained_) {
            cbc_decrypt(context_.data(), cipher_->decrypt, kBlock, previous, length, out, in);
        } else {
            cipher_->decrypt(context_.data(), length, out, in);
        }
    }

 private:
    // A short Twofish key is filled up with zeros.
    void set_key(const uint8_t* key, int length) {
        memcpy(key_, key, length);
        cipher_ = length <= 16   ? chained_ ? &nettle_twofish128 : &nettle_aes128
                  : length <= 24 ? chained_ ? &nettle_twofish192 : &nettle_aes192
                  : chained_     ? &nettle_twofish256
                                 : &nettle_aes256;
        context_.resize(cipher_->context_size / sizeof(std::max_align_t) + 1);
    }

    const bool chained_;
    const nettle_cipher* cipher_ = nullptr;
    uint8_t key_[32] = {};
    std::vector<std::max_align_t> context_;
};

}  // namespace

int Cipher::Encrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out,
                    const uint8_t* key, int key_length) {
    Engine engine(algorithm, key, key_length);
    if (!engine.ready()) return -1;
    if (!in || !out || length <= 0) return 0;
    // The last block is filled up with bytes that each say how many they are: 1 to 16.
    const int whole = length / kBlock * kBlock;
    uint8_t last[kBlock], previous[kBlock] = {};
    memset(last, whole + kBlock - length, kBlock);
    memcpy(last, in + whole, length - whole);
    engine.encrypt(whole, in, out, previous);
    engine.encrypt(kBlock, last, out + whole, previous);
    return whole + kBlock;
}

int Cipher::Decrypt(int32_t algorithm, const uint8_t* in, int length, uint8_t* out,
                    const uint8_t* key, int key_length) {
    Engine engine(algorithm, key, key_length);
    if (!engine.ready()) return -1;
    if (!in || !out || length <= 0) return 0;
    if (length % kBlock) return engine.padding_error();
    engine.decrypt(length, in, out);
    const uint8_t* end = out + length;
    const int padding = end[-1];
    const bool good =
        padding >= 1 && padding <= kBlock &&
        std::all_of(end - padding, end, [&](uint8_t byte) { return byte == padding; });
    return good ? length - padding : engine.padding_error();
}

}  // namespace zn
