// zncsplb, the playback console: finds, plays and copies what has been recorded.
#include "app/console/console_app.h"
#include "platform/programs/program.h"
#include "programs/playback/frame/frame.h"

constexpr char kUsage[] = R"(Usage: zncsplb
Finds, plays and copies what the recorder in $ZORVANE_ROOT has recorded.
)";

int platform::program_main(int argc, char** argv) {
    return zn::run_console<zn::PlbFrame>(zn::kAppPlayback, kUsage, argc, argv);
}
