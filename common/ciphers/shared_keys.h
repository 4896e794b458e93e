// The secrets that a recorder and its consoles have in common: settings of the PC, in the file
// "keys" beside the drive table. Never logged and never shown. Its last good copy is the one that
// last opened the accounts of this PC.
#pragma once

#include <optional>
#include <string>

#include "common/ciphers/signature.h"

namespace zn {

struct SharedKeys {
    Key256 twofish;  // of account files and logins
    Key256 aes;
    std::u16string guest_login;  // the account with which a console connects before a user logs in
    std::u16string lock_word, spare_word;  // typed on a console; empty for none

    std::u16string folder_password;  // tells the login of a backup folder from a recorder's
    // What the file lacks. Unless it is empty there are no keys: nothing is enciphered or
    // deciphered with them, and so nobody logs in.
    std::string fault;
};

// Read once in the life of a program.
const SharedKeys& shared_keys();

// The public key of the maker whose new versions are installed over the network, as the file has it
// now; none at first.
std::optional<Key256> read_signer();

}  // namespace zn
