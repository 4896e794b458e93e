#include "platform/drawing/module/module.h"
#include "platform/programs/program.h"

int main(int argc, char** argv) {
    return platform::run_beside_pictures([&] { return platform::program_main(argc, argv); });
}
