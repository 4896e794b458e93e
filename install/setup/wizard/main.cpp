// setup: puts a product on this PC, from the set in its own folder.
#include <stdio.h>

#include "install/common/paths.h"
#include "install/setup/start_up.h"
#include "install/setup/wizard/terminal.h"
#include "platform/programs/program.h"

namespace zn {
namespace {

// The program's exit code: 0 only when all is installed.
int install(uint32_t flags) {
    StartUp start(OwnFolder(), flags);
    if (!start.failure().empty()) {
        fprintf(stderr, "%s\n", start.failure().c_str());
        return 1;
    }
    return Terminal(start).Run() ? 0 : 1;
}

int run(int argc, char** argv) {
    std::string command_line;
    for (int i = 1; i < argc; ++i) command_line += std::string(" ") + argv[i];
    const uint32_t flags = GetFlags(command_line);
    // Whatever ends it early, nobody reads the success of the time before.
    if (flags & kLogged) WriteResult("Error");
    const int code = install(flags);
    if (flags & kLogged && code == 0) WriteResult("Success");
    return code;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
