// The secrets that a recorder and its consoles have in common. They are settings of the PC, in the
// file "keys" in its root folder (platform/files/root.h), and are never logged or shown. A copy is
// kept of the last file whose keys opened the accounts of this PC.
#pragma once

#include <optional>
#include <string>

#include "common/ciphers/signature.h"

namespace zn {

struct SharedKeys {
    Key256 twofish;  // of account files and logins
    Key256 aes;
    std::u16string guest_login;  // the account with which a console connects before a user logs in
    // Words that users type on a console. `lock_word` locks and unlocks the desktop. The console
    // recognises `spare_word` as well, but does nothing then. Empty when there is none.
    std::u16string lock_word, spare_word;

    std::u16string folder_password;  // with which a console opens a backup folder
    // What is wrong with the file. Unless this is empty there are no keys: nothing can be
    // enciphered or deciphered with them, so nobody can log in.
    std::string fault;
};

// Reads the file once in the life of a program.
const SharedKeys& shared_keys();

// The public key of the maker whose new versions this PC installs over the network. Reads the file
// anew. A new PC has no such key.
std::optional<Key256> read_signer();

}  // namespace zn
