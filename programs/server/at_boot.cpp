#include "programs/server/at_boot.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/shell/boot_service.h"

namespace zn {

constexpr char kService[] = "zorvane";

std::string set_at_boot(std::string_view value) {
    if (value == "off") return platform::switch_off_boot_service(kService);
    const bool is_new = !platform::has_boot_service(kService);
    // The file in the program folder: an upgrade replaces it, wherever this one was built.
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znkrostdsvr";
    std::string failure = platform::write_boot_service(
        {kService, "Zorvane recorder", {program, "--no-window", "--allocate"}});
    if (failure.empty() && (is_new || value == "on")) {
        failure = platform::switch_on_boot_service(kService);
    }
    // It was never on: the next installation tries again.
    if (!failure.empty() && is_new) platform::forget_boot_service(kService);
    return failure;
}

}  // namespace zn
