// zncsset, the setup console: changes the settings of this PC's recorder.
#include "app/common/application/crash_handler.h"
#include "app/console/console_app.h"
#include "platform/programs/program.h"
#include "programs/setup/frame/frame.h"

int platform::program_main(int argc, char** argv) {
    const zn::ZnCrashHandler crash_handler(0);
    return zn::ConsoleApp<zn::SetupFrame>(zn::kAppSetup).Main(argc, argv);
}
