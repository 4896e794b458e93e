#include "common/ciphers/signature.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <fstream>
#include <iterator>

#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

std::string contents(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Signs "file" with tools/sign, and returns the public key that it prints.
std::optional<Key256> sign(const std::string& folder, const std::string& maker) {
    const std::string command = "cd '" + folder + "' && { test -f " + maker +
                                " || openssl genpkey -algorithm ed25519 -out " + maker +
                                "; } && '" SOURCE_FOLDER "/tools/sign' " + maker + " file >line";
    if (system(command.c_str()) != 0) return {};
    const std::string line = contents(folder + "/line");
    return line.starts_with("signer ") ? read_key(line.substr(7, 64)) : std::nullopt;
}

TEST(Signature, HoldsOnlyForTheUnchangedFileAndItsMaker) {
    const zntest::TempFolder folder;
    const std::string path = folder.path() + "/file", text(100000, 'x');
    const std::u16string file = platform::suite_path(path);
    std::ofstream(path) << text;
    const std::optional<Key256> maker = sign(folder.path(), "maker.pem");
    ASSERT_TRUE(maker);
    EXPECT_TRUE(is_signed(file, *maker));
    EXPECT_FALSE(sign(folder.path(), "maker.pem"));  // refuses a file that is signed

    const std::string whole = contents(path);
    ASSERT_EQ(whole.size(), text.size() + 72);
    for (const size_t place : {size_t{0}, text.size(), text.size() + 8, whole.size() - 1}) {
        std::string changed = whole;
        changed[place] ^= 1;
        std::ofstream(path) << changed;
        EXPECT_FALSE(is_signed(file, *maker)) << place;
    }
    for (const size_t size : {size_t{0}, size_t{71}, text.size(), whole.size() - 1}) {
        std::ofstream(path) << whole.substr(0, size);
        EXPECT_FALSE(is_signed(file, *maker)) << size;
    }
    std::ofstream(path) << text;
    const std::optional<Key256> other = sign(folder.path(), "other.pem");
    ASSERT_TRUE(other);
    EXPECT_TRUE(is_signed(file, *other));
    EXPECT_FALSE(is_signed(file, *maker));
    EXPECT_FALSE(is_signed(u"missing", *maker));
}

}  // namespace
}  // namespace zn
