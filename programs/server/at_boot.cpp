#include "programs/server/at_boot.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"

namespace zn {

std::string set_at_boot(std::string_view value) {
    // The service starts the recorder in the program folder, even when this program lies elsewhere,
    // because upgrades replace the one in the program folder.
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znkrostdsvr";
    // OOMScoreAdjust: when memory runs out, the system ends other programs first. A user who may
    // not set 0 gets the lowest score that he may set. OOMPolicy: if the system ends a console that
    // the recorder has started, the recorder goes on. CPUWeight: busy programs leave the recorder
    // enough of the processor.
    return platform::set_boot_service(
        {platform::kRecorderService,
         "Zorvane recorder",
         {program, "--no-window", "--allocate"},
         {"OOMScoreAdjust=0", "OOMPolicy=continue", "CPUWeight=1000"}},
        value);
}

}  // namespace zn
