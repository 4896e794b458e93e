#include "common/ciphers/cipher.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <numeric>
#include <string>
#include <vector>

#include "common/ciphers/shared_keys.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using Bytes = std::vector<uint8_t>;

std::string first_block(int32_t algorithm, const Bytes& plain, const Bytes& key) {
    Bytes out(plain.size() + 16);
    Cipher().Encrypt(algorithm, plain.data(), plain.size(), out.data(), key.data(), key.size());
    std::string hex;
    for (int i = 0; i < 16; ++i) hex += platform::format("%02X", out[i]);
    return hex;
}

TEST(Cipher, GivesThePublishedValues) {
    Bytes key(16), plain(16);
    EXPECT_EQ(first_block(kCipherTwofish, plain, key), "9F589F5CF6122C32B6BFEC2F2AE8C35A");
    EXPECT_EQ(first_block(kCipherTwofish, plain, Bytes(32)), "57FF739D4DC92C1BD7FC01700CC8216F");
    EXPECT_EQ(first_block(kCipherTwofish, {0x41}, Bytes(32)), "C617C3DEF3ED5DA2B863269EE02966E6");
    std::iota(key.begin(), key.end(), 0);
    for (int i = 0; i < 16; ++i) plain[i] = i * 0x11;
    EXPECT_EQ(first_block(kCipherAES, plain, key), "69C4E0D86A7B0430D8CDB78070B4C55A");
}

TEST(Cipher, DecryptsWhatItEncryptedAlsoInPlace) {
    Cipher cipher;
    const Bytes key(32, 7);
    const struct {
        int32_t algorithm;
        int key_length;  // 0 for the shared key
    } cases[] = {{kCipherAES, 0},      {kCipherAES, 16},    {kCipherAES, 24},
                 {kCipherAES, 32},     {kCipherTwofish, 0}, {kCipherTwofish, 1},
                 {kCipherTwofish, 20}, {kCipherTwofish, 32}};
    for (const auto& [algorithm, key_length] : cases) {
        const uint8_t* used = key_length ? key.data() : nullptr;
        for (int length = 1; length <= 64; ++length) {
            Bytes plain(length);
            std::iota(plain.begin(), plain.end(), length);
            Bytes data = plain;
            data.resize(length + 16);
            uint8_t* at = data.data();
            const int size = cipher.Encrypt(algorithm, at, length, at, used, key_length);
            ASSERT_EQ(size, 16 * (length / 16 + 1));
            ASSERT_EQ(cipher.Decrypt(algorithm, at, size, at, used, key_length), length);
            data.resize(length);
            ASSERT_EQ(data, plain);
        }
    }
}

TEST(Cipher, RefusesBadInputKeysAndPadding) {
    Cipher cipher;
    const Bytes key(32);
    Bytes data(1024);
    uint8_t* const in = data.data();
    EXPECT_EQ(cipher.Encrypt(kCipherTwofish, nullptr, 8, in, nullptr, 0), 0);
    EXPECT_EQ(cipher.Encrypt(kCipherTwofish, in, 0, in, nullptr, 0), 0);
    EXPECT_EQ(cipher.Encrypt(0x3000, in, 8, in, nullptr, 0), -1);
    EXPECT_EQ(cipher.Encrypt(kCipherAES, in, 8, in, key.data(), 20), -1);
    EXPECT_EQ(cipher.Encrypt(kCipherTwofish, in, 8, in, key.data(), 0), -1);
    EXPECT_EQ(cipher.Decrypt(kCipherTwofish, in, 527, in, nullptr, 0), -1);
    EXPECT_EQ(cipher.Decrypt(kCipherAES, in, 527, in, nullptr, 0), -7);

    // The padding gives an impossible count, or has fewer bytes than it says.
    for (const int count : {0, 2, 17}) {
        Bytes wrong(16, 1);
        wrong[15] = count;
        Bytes out(32);
        cipher.Encrypt(kCipherTwofish, wrong.data(), 16, out.data(), nullptr, 0);
        EXPECT_EQ(cipher.Decrypt(kCipherTwofish, out.data(), 16, out.data(), nullptr, 0), -1);
    }
}

TEST(SharedKeys, AreInAFileThatOnlyItsOwnerReads) {
    EXPECT_EQ(shared_keys().guest_login.size(), 29u);
    struct stat info;
    ASSERT_EQ(stat((platform::root_folder() + "/keys").c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
}

const zntest::Part enciphers("enciphers", [](zntest::Channel&) {
    uint8_t text[32] = {};
    const bool done = Cipher().Encrypt(kCipherTwofish, text, 1, text, nullptr, 0) > 0;
    return done == shared_keys().fault.empty() ? int{done} : 2;
});

const zntest::Part counts_letters("counts_letters", [](zntest::Channel&) {
    return static_cast<int>(shared_keys().lock_word.size());
});

TEST(SharedKeys, AMissingLineMeansTheDeliveredWord) {
    const std::string key(64, 'a'), older = "twofish " + key + "\naes " + key + "\nguest g\n";
    for (const auto& [line, letters] : {std::pair("", 6), {"lock", 0}, {"lock abc", 3}}) {
        const zntest::TempFolder root;
        platform::create_file(root.path() + "/keys", older + line);
        EXPECT_EQ(zntest::Process("counts_letters", {}, root.path()).wait(), letters) << line;
    }
}

const zntest::Part knows_signer("knows_signer", [](zntest::Channel&) {
    return static_cast<int>(read_signer().has_value());
});

TEST(SharedKeys, AWithdrawnSignerIsForgotten) {
    const std::string key(64, 'a'), others = "twofish " + key + "\naes " + key + "\nguest g\n";
    const std::pair<std::string, int> cases[] = {{"signer " + key, 1},
                                                 {"signer off", 0},
                                                 {"signer " + key, 1},
                                                 {"signer " + key.substr(1), 0},
                                                 {"signer", 0}};
    const zntest::TempFolder root;
    for (const auto& [line, known] : cases) {
        platform::replace_file(root.path() + "/keys", others + line + '\n');
        EXPECT_EQ(zntest::Process("knows_signer", {}, root.path()).wait(), known) << line;
    }
}

TEST(SharedKeys, MistypedKeysAreNotReplaced) {
    const std::string key(64, 'a'), rest = "\naes " + key + "\nguest g";
    const std::pair<std::string, int> cases[] = {{"twofish " + key + rest, 1},
                                                 {"twofish " + key + rest + "\nsigner 12", 1},
                                                 {"twofish " + key.substr(1) + rest, 0},
                                                 {"twofish " + key.substr(1) + "g" + rest, 0},
                                                 {"twofsh " + key + rest, 0},
                                                 {"", 0}};
    for (const auto& [text, works] : cases) {
        const zntest::TempFolder root;
        platform::create_file(root.path() + "/keys", text);
        EXPECT_EQ(zntest::Process("enciphers", {}, root.path()).wait(), works) << text;
    }
}

}  // namespace
}  // namespace zn
