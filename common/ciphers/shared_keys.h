// The secrets that a recorder and its consoles have in common: settings of the PC, in the file
// "keys" beside the drive table. Never logged and never shown.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace zn {

struct SharedKeys {
    std::array<uint8_t, 32> twofish;  // of account files and logins
    std::array<uint8_t, 32> aes;
    std::u16string guest_login;  // the account with which a console connects before a user logs in
    std::u16string lock_word, spare_word;  // typed on a console; empty for none

    std::u16string folder_password;  // tells the login of a backup folder from a recorder's
    // What is wrong with the file, as a sentence for the owner. Unless it is empty there are no
    // keys: nothing is enciphered or deciphered with them, and so nobody logs in.
    std::string fault;
};

// Read once in the life of a program.
const SharedKeys& shared_keys();

}  // namespace zn
