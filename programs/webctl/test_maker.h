// A maker who signs programs for tests. Each number stands for another maker.
#pragma once

#include <nettle/eddsa.h>

#include <string>

#include "platform/text/format.h"

namespace zn {

class TestMaker {
 public:
    explicit TestMaker(uint8_t number) : secret_{number} {
        ed25519_sha512_public_key(public_, secret_);
    }

    // The public key, as the file `signer` has it.
    std::string signer() const {
        std::string digits;
        for (const uint8_t byte : public_) digits += platform::format("%02x", byte);
        return digits + '\n';
    }

    std::string sign(const std::string& program) const {
        uint8_t signature[ED25519_SIGNATURE_SIZE];
        ed25519_sha512_sign(public_, secret_, program.size(),
                            reinterpret_cast<const uint8_t*>(program.data()), signature);
        return program + "ZNSIGN01" + std::string(signature, signature + sizeof signature);
    }

 private:
    uint8_t secret_[ED25519_KEY_SIZE], public_[ED25519_KEY_SIZE];
};

}  // namespace zn
