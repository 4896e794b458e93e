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

    // If the constructor was given `show_dialog`, names the program's newest report in a message
    // box, unless an earlier start has done so. Also begins to send the reports that were not sent
    // yet, if the PC's options name a host for them. The application object calls this once the
    // program has an identity and a skin.
    static void TellOfReports();
};

}  // namespace zn
