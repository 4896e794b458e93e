#include "programs/webctl/install_check.h"

#include <gtest/gtest.h>
#include <nettle/eddsa.h>

#include <fstream>

#include "platform/testing/test_aid.h"
#include "platform/text/format.h"

namespace zn {
namespace {

TEST(InstallCheck, AVersionIsAnyTextButNone) {
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/VornWebDVR.ini";
    EXPECT_EQ(version_in(file), "");
    constexpr std::pair<const char*, const char*> kCases[] = {
        {"[VERSION_INFO]\nversion=5f3a9c\n", "5f3a9c"},
        {"[OTHER]\r\nversion=1\r\n[VERSION_INFO]\r\nversion=2 b\r\n", "2 b"},
        {"[VERSION_INFO]\nversion=none\n", ""},
        {"<html>version=1</html>\nversion=1\n", ""},
    };
    for (const auto& [text, version] : kCases) {
        std::ofstream(file) << text;
        EXPECT_EQ(version_in(file), version) << text;
    }
}

std::string in_digits(const uint8_t (&key)[ED25519_KEY_SIZE]) {
    std::string digits;
    for (const uint8_t byte : key) digits += platform::format("%02x", byte);
    return digits;
}

TEST(InstallCheck, OnlyAProgramOfTheControlsOwnMakerMayRun) {
    constexpr uint8_t kSecret[ED25519_KEY_SIZE] = {1}, kOtherSecret[ED25519_KEY_SIZE] = {2};
    uint8_t maker[ED25519_KEY_SIZE], other[ED25519_KEY_SIZE], signature[ED25519_SIGNATURE_SIZE];
    ed25519_sha512_public_key(maker, kSecret);
    ed25519_sha512_public_key(other, kOtherSecret);
    const std::string program = "#!/bin/sh\n";
    ed25519_sha512_sign(maker, kSecret, program.size(),
                        reinterpret_cast<const uint8_t*>(program.data()), signature);

    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/install.exe", signer = folder.path() + "/signer";
    std::ofstream(file) << program << "ZNSIGN01"
                        << std::string(signature, signature + sizeof signature);
    EXPECT_FALSE(is_from_our_maker(file, signer));
    std::ofstream(signer) << in_digits(maker) << '\n';
    EXPECT_TRUE(is_from_our_maker(file, signer));
    std::ofstream(signer) << in_digits(other) << '\n';
    EXPECT_FALSE(is_from_our_maker(file, signer));
}

}  // namespace
}  // namespace zn
