#include "programs/server/at_boot.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/shell/boot_service.h"

namespace zn {

std::string set_at_boot(std::string_view value) {
    // The file in the program folder: an upgrade replaces it, wherever this one was built.
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znkrostdsvr";
    return platform::set_boot_service(
        {"zorvane", "Zorvane recorder", {program, "--no-window", "--allocate"}}, value);
}

}  // namespace zn
