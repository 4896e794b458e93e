#include "programs/server/at_boot.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"

namespace zn {

std::string set_at_boot(std::string_view value) {
    // The file in the program folder: an upgrade replaces it, wherever this one was built.
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znkrostdsvr";
    // When memory runs out, other programs go first: where a user may not have the score 0, he gets
    // the lowest that he may. The end of a console that the recorder has started does not end the
    // recorder, and busy programs beside it leave it what it needs of the processor.
    return platform::set_boot_service(
        {platform::kRecorderService,
         "Zorvane recorder",
         {program, "--no-window", "--allocate"},
         {"OOMScoreAdjust=0", "OOMPolicy=continue", "CPUWeight=1000"}},
        value);
}

}  // namespace zn
