// While this lives, a crash of the program leaves a report in the program folder. It is the
// first thing in program_main. Without the library zncrash the program runs all the same.
#pragma once

namespace zn {

class ZnCrashHandler {
 public:
    // With `show_dialog` the next start after a crash names the report in a message box.
    explicit ZnCrashHandler(int show_dialog);
    ~ZnCrashHandler();
    ZnCrashHandler(const ZnCrashHandler&) = delete;
    ZnCrashHandler& operator=(const ZnCrashHandler&) = delete;

    // For the application object, once the program has an identity and a skin: tells of reports
    // that its earlier runs have left, and has them sent where the PC's options say so.
    static void TellOfReports();
};

}  // namespace zn
