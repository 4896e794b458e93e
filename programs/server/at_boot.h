// The option --at-boot: the recorder as a service that starts with the PC, before anybody logs in.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// "on", "off", or "": on at first, and from then on as the owner has left it, which is what an
// installer wants. "", or a sentence that tells what failed.
std::string set_at_boot(std::string_view value);

}  // namespace zn
