#include "common/ciphers/shared_keys.h"

#include <fstream>
#include <sstream>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// Written down at the first start, so that a later version with other values changes nothing here.
constexpr char kDelivered[] =
    R"(# What this PC shares with the recorders and consoles that it works with. Whoever changes a value
# changes it on all of them, while no program runs.
#
# twofish  64 hexadecimal digits. Account files and logins are enciphered with it: with another key
#          the accounts of this PC cannot be read any more
# aes      the same for the other cipher
# guest    the login id with which a console connects before a user has logged in

twofish 4790fca668659551da7310e2557339abe0227a38fba6a5ee673240a96ce576fe
aes a893c0d78b879e07a50c7071f00fcf759256654bf30a0d56ebce1dab54bdedd0
guest hhhhh_ooooo_ppppp_aaaaa_kkkkk
)";

void read_key(const std::string& digits, std::array<uint8_t, 32>& key) {
    std::array<uint8_t, 32> read;
    if (digits.size() != 2 * read.size()) return;
    for (size_t i = 0; i < read.size(); ++i) {
        if (platform::scan(digits.substr(2 * i, 2).c_str(), "%2x", &read[i]) != 1) return;
    }
    key = read;
}

// Lines that say nothing leave the values as they are.
void read_lines(std::istream& lines, SharedKeys& keys) {
    for (std::string line; std::getline(lines, line);) {
        std::string name, value;
        if (platform::scan(line.c_str(), "%s %s", &name, &value) != 2) continue;
        if (name == "twofish") read_key(value, keys.twofish);
        if (name == "aes") read_key(value, keys.aes);
        if (name == "guest") keys.guest_login = platform::to_utf16(value);
    }
}

SharedKeys read_keys() {
    SharedKeys keys;
    std::istringstream delivered(kDelivered);
    read_lines(delivered, keys);
    const std::string path = platform::root_folder() + "/keys";
    std::ifstream file(path);
    if (file) {
        read_lines(file, keys);
    } else {
        platform::create_file(path, kDelivered);
    }
    return keys;
}

}  // namespace

const SharedKeys& shared_keys() {
    static const SharedKeys keys = read_keys();
    return keys;
}

}  // namespace zn
