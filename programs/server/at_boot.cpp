#include "programs/server/at_boot.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"

namespace zn {

std::string set_at_boot(std::string_view value) {
    // The service starts the file in the program folder, because an upgrade replaces that one,
    // wherever this program was built.
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znkrostdsvr";
    // When memory runs out, the system ends other programs first: a user who may not set the score
    // 0 gets the lowest that he may. If it ends a console that the recorder has started, the
    // recorder goes on. Busy programs leave the recorder what it needs of the processor.
    return platform::set_boot_service(
        {platform::kRecorderService,
         "Zorvane recorder",
         {program, "--no-window", "--allocate"},
         {"OOMScoreAdjust=0", "OOMPolicy=continue", "CPUWeight=1000"}},
        value);
}

}  // namespace zn
