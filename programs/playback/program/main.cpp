// zncsplb, the playback console: finds, plays and copies what has been recorded.
#include "app/common/application/crash_handler.h"
#include "app/console/console_app.h"
#include "platform/programs/program.h"
#include "programs/playback/frame/frame.h"

int platform::program_main(int argc, char** argv) {
    const zn::ZnCrashHandler crash_handler(0);
    return zn::ConsoleApp<zn::PlbFrame>(zn::kAppPlayback).Main(argc, argv);
}
