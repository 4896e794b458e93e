#include "common/ciphers/shared_keys.h"

#include <errno.h>
#include <stdio.h>
#include <sys/stat.h>

#include <fstream>
#include <map>
#include <sstream>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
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
# lock     small letters that lock and unlock the desktop when they are typed on a console;
#          with nothing behind the name, it is never locked
# spare    a word that a console takes in the same way, and that does nothing
# guest    the login id with which a console connects before a user has logged in
# folder   the password with which a console opens a backup folder
# signer   the public key of the maker whose new versions this PC installs over the network, 64
#          hexadecimal digits. With nothing behind the name, it installs none

twofish 4790fca668659551da7310e2557339abe0227a38fba6a5ee673240a96ce576fe
aes a893c0d78b879e07a50c7071f00fcf759256654bf30a0d56ebce1dab54bdedd0
lock qvrolm
spare hojkvabmrupezic
guest hhhhh_ooooo_ppppp_aaaaa_kkkkk
folder quizal
signer
)";

std::map<std::string, std::string> values_in(std::istream& lines) {
    std::map<std::string, std::string> values;
    for (std::string line; std::getline(lines, line);) {
        std::string name, value;
        if (platform::scan(line.c_str(), "%s %s", &name, &value) >= 1) values[name] = value;
    }
    return values;
}

// What is wrong with them. A key that is missing is wrong, too: its name may be mistyped. A word
// that is missing is the delivered one: the file may be older than its line.
std::string read_lines(std::istream& lines, SharedKeys& keys) {
    std::map<std::string, std::string> values = values_in(lines);
    std::istringstream delivered_lines(kDelivered);
    const std::map<std::string, std::string> delivered = values_in(delivered_lines);
    for (const char* word : {"lock", "spare", "folder"}) {
        if (values.emplace(word, delivered.at(word)).second)
            fprintf(stderr, "The file \"keys\" has no line \"%s\": the delivered word holds.\n",
                    word);
    }
    if (!lines.eof()) return "cannot be read";
    for (const auto& [name, key] : {std::pair("twofish", &keys.twofish), {"aes", &keys.aes}}) {
        const std::optional<Key256> value = read_key(values[name]);
        if (!value)
            return platform::format("needs a line \"%hs\" with 64 hexadecimal digits", name);
        *key = *value;
    }
    // A slip here keeps new versions out, not the people who log in.
    const std::string& signer = values["signer"];
    if (!signer.empty() && !read_key(signer)) {
        fprintf(stderr,
                "The file \"keys\" needs 64 hexadecimal digits behind \"signer\". Nothing is "
                "installed over the network.\n");
    }
    keys.lock_word = platform::to_utf16(values["lock"]);
    keys.spare_word = platform::to_utf16(values["spare"]);
    keys.folder_password = platform::to_utf16(values["folder"]);
    keys.guest_login = platform::to_utf16(values["guest"]);
    return keys.guest_login.empty() ? "needs a line \"guest\" with a login id" : "";
}

std::string keys_file() { return platform::root_folder() + "/keys"; }

SharedKeys read_keys() {
    const std::string path = keys_file();
    struct stat info;
    if (lstat(path.c_str(), &info) != 0 && errno == ENOENT) platform::create_file(path, kDelivered);
    SharedKeys keys{};
    std::ifstream file(path);
    const std::string fault = read_lines(file, keys);
    if (fault.empty()) return keys;
    keys = {};
    keys.fault = "The file " + path + " " + fault + ".";
    fprintf(stderr, "%s\n", keys.fault.c_str());
    return keys;
}

}  // namespace

const SharedKeys& shared_keys() {
    static const SharedKeys keys = read_keys();
    return keys;
}

std::optional<Key256> read_signer() {
    std::ifstream file(keys_file());
    return read_key(values_in(file)["signer"]);
}

}  // namespace zn
