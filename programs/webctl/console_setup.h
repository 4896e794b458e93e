// Brings the recorder's web watch console to this PC: asks which version the recorder publishes,
// and installs it when it is not the one that is here. Works on any thread, and shows nothing
// itself.
#pragma once

#include <functional>
#include <string>

#include "platform/files/root.h"

namespace zn {

struct ConsoleSetup {
    bool is_ready = false;              // the console is here, in the recorder's version
    const char16_t* message = nullptr;  // for the user, captioned "Error"; null when there is none
};

// `base` is the origin of the recorder's web page, such as "http://192.168.0.10:12003".
// `is_stopped` is called between steps and during downloads. When it returns true, the work is
// given up, but an installer that has begun is waited for. The installer runs only if it is signed
// by the maker whose public key is in the file `signer`.
ConsoleSetup set_up_console(const std::string& base, const std::function<bool()>& is_stopped,
                            const std::string& signer = platform::built_folder() + "/signer");

// The program that set_up_console has installed, as a path that begins with a drive letter.
std::u16string console_program();

}  // namespace zn
