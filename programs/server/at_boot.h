// The option --at-boot: the recorder as a service that starts with the PC, before anybody logs in.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// `value` is "on", "off", or "" for an installer: this switches the service on the first time, and
// later leaves it as the owner has set it. Returns "", or a sentence that tells what failed.
std::string set_at_boot(std::string_view value);

}  // namespace zn
