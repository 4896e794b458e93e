// The option --at-boot: the recorder as a service that starts with the PC, before anybody logs in.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// `value` is "on", "off" or "". Installers use "": the first installation switches the service on,
// later ones leave it as the owner has set it. Returns "", or a sentence that tells what failed.
std::string set_at_boot(std::string_view value);

}  // namespace zn
