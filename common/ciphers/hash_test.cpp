#include "common/ciphers/hash.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/text/format.h"

namespace zn {
namespace {

std::string digest_of(const std::string& text, size_t piece) {
    const HHASH hash = CreateHash(kHashMD5);
    for (size_t at = 0; at < text.size(); at += piece) {
        const size_t length = std::min(piece, text.size() - at);
        UpdateHash(hash, reinterpret_cast<const uint8_t*>(&text[at]), static_cast<int>(length));
    }
    uint8_t digest[16];
    GetHashCode(hash, digest);
    DestroyHash(hash);
    std::string hex;
    for (const uint8_t byte : digest) hex += platform::format("%02X", byte);
    return hex;
}

TEST(Hash, GivesTheStandardDigestsForPiecesOfAnySize) {
    EXPECT_EQ(digest_of("", 1), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(digest_of("abc", 3), "900150983CD24FB0D6963F7D28E17F72");
    const std::string longer(1000, 'x');
    for (const size_t piece : {1, 63, 64, 65}) {
        EXPECT_EQ(digest_of(longer, piece), digest_of(longer, 1000));
    }
}

TEST(Hash, UnknownMethodsAndNullHandlesGiveNothing) {
    EXPECT_EQ(CreateHash(5), nullptr);
    EXPECT_EQ(ResetHash(nullptr) + UpdateHash(nullptr, nullptr, 0) + GetHashCodeLen(nullptr), 0);
    EXPECT_EQ(ZnHashMD5().GetMethod(), 6u);
}

}  // namespace
}  // namespace zn
