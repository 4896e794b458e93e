#include "platform/drawing/module/module.h"
#include "platform/programs/program.h"
#include "platform/programs/versions/successor.h"

int main(int argc, char** argv) {
    const int code =
        platform::run_beside_pictures([&] { return platform::program_main(argc, argv); });
    platform::become_successor(argv);
    return code;
}
