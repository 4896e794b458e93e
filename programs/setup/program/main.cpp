// zncsset, the setup console: changes the settings of this PC's recorder.
#include "app/console/console_app.h"
#include "platform/programs/program.h"
#include "programs/setup/frame/frame.h"

constexpr char kUsage[] = R"(Usage: zncsset
Changes the settings of the recorder in $ZORVANE_ROOT.
)";

int platform::program_main(int argc, char** argv) {
    return zn::run_console<zn::SetupFrame>(zn::kAppSetup, kUsage, argc, argv);
}
