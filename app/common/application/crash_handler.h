// While a ZnCrashHandler exists, a crash of the program leaves a report in the program folder. The
// main function holds one until the program ends. Without the library zncrash the program runs
// without reports.
#pragma once

namespace zn {

class ZnCrashHandler {
 public:
    // With `show_dialog` the next start after a crash names the report in a message box.
    explicit ZnCrashHandler(int show_dialog);
    ~ZnCrashHandler();
    ZnCrashHandler(const ZnCrashHandler&) = delete;
    ZnCrashHandler& operator=(const ZnCrashHandler&) = delete;

    // With `show_dialog`, names the program's newest report if no earlier start did. Has the unsent
    // reports sent if the PC's options name a host for them. The application object calls this once
    // the program has an identity and a skin.
    static void TellOfReports();
};

}  // namespace zn
