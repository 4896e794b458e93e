// Where a program of the suite begins.
#pragma once

namespace platform {

// Each program defines this in place of main. It runs on a second thread, since the first belongs
// to the windows' host; the program's other threads must have ended when it returns.
int program_main(int argc, char** argv);

}  // namespace platform
