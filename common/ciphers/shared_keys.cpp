#include "common/ciphers/shared_keys.h"

#include <fstream>
#include <map>
#include <sstream>

#include "common/accounts/record_store.h"
#include "common/ciphers/cipher.h"
#include "platform/files/owner/owner_file.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// Written into a new PC's "keys". A later version may deliver other values, but this PC keeps
// these.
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

using Values = std::map<std::string, std::string>;

Values values_in(const std::string& text) {
    std::istringstream lines(text);
    Values values;
    for (std::string line; std::getline(lines, line);) {
        std::string name, value;
        if (platform::scan(line.c_str(), "%s %s", &name, &value) >= 1) values[name] = value;
    }
    return values;
}

// The event log shows what is wrong with a line, but never a value. An unknown name that stands
// alone or is long isn't shown either, because it may be a value.
platform::OwnerLine read_line(const std::string& line) {
    static const Values delivered = values_in(kDelivered);
    std::string name, value;
    platform::scan(line.c_str(), "%s %s", &name, &value);
    constexpr size_t kLongestName = 16;
    const bool may_be_value = value.empty() || name.size() > kLongestName;
    if (!delivered.contains(name)) {
        return {"", may_be_value ? "its first word" : platform::as_shown(name)};
    }
    const bool needs_key =
        name == "twofish" || name == "aes" || (name == "signer" && !value.empty());
    const bool wrong = needs_key ? !read_key(value) : name == "guest" && value.empty();
    // Anybody who has the signer's private key can run any program here.
    const bool opens_door = name == "signer" && !value.empty();
    return {name, wrong ? "what stands behind " + platform::as_shown(name) : "", opens_door};
}

// Whether `twofish` deciphers this PC's accounts. Also true when there are none.
bool opens_accounts(const Key256& twofish) {
    constexpr size_t kStored = RecordStore<ZNUSER>::kStoredSize;
    const std::string folder = platform::root_folder() + "/c/zorvane/setup/";
    bool has_accounts = false;
    for (const char* name : {"user.dat", "user.dat.good"}) {
        uint8_t record[kStored];
        std::ifstream file(folder + name, std::ios::binary);
        if (!file.read(reinterpret_cast<char*>(record), kStored)) continue;
        has_accounts = true;
        if (Cipher().Decrypt(kCipherTwofish, record, kStored, record, twofish.data(),
                             twofish.size()) == sizeof(ZNUSER)) {
            return true;
        }
    }
    return !has_accounts;
}

// What is wrong with the file, or "". A missing key or guest login is a fault, too: the name of its
// line may be mistyped.
std::string why_no_keys(const std::string& text) {
    Values values = values_in(text);
    for (const char* name : {"twofish", "aes"}) {
        if (!read_key(values[name]))
            return platform::format("needs a line \"%hs\" with 64 hexadecimal digits", name);
    }
    return values["guest"].empty() ? "needs a line \"guest\" with a login id" : "";
}

std::string why_not(const std::string& text, const std::string& /*copy*/) {
    const std::string fault = why_no_keys(text);
    if (!fault.empty() || opens_accounts(*read_key(values_in(text)["twofish"]))) return fault;
    return "is not the one with which the accounts of this PC were made: new keys need the steps "
           "under \"Keys\" in the guide";
}

constexpr platform::OwnerFile kFile = {"keys", kDelivered, read_line, why_not};

SharedKeys read_keys() {
    const std::string text = platform::read_owner_file(kFile).value_or("");
    SharedKeys keys{};
    keys.fault = why_no_keys(text);
    if (!keys.fault.empty()) return keys;
    // A missing word gets its delivered value, because the file may be older than that line.
    Values values = values_in(text);
    values.merge(values_in(kDelivered));
    keys.twofish = *read_key(values["twofish"]);
    keys.aes = *read_key(values["aes"]);
    keys.lock_word = platform::to_utf16(values["lock"]);
    keys.spare_word = platform::to_utf16(values["spare"]);
    keys.folder_password = platform::to_utf16(values["folder"]);
    keys.guest_login = platform::to_utf16(values["guest"]);
    return keys;
}

}  // namespace

const SharedKeys& shared_keys() {
    static const SharedKeys keys = read_keys();
    return keys;
}

std::optional<Key256> read_signer() {
    return read_key(values_in(platform::read_owner_file(kFile).value_or(""))["signer"]);
}

}  // namespace zn
