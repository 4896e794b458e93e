// The recorder only notes the backups that remote consoles order, and keeps the schedule. The
// backup console of its PC makes them. So the recorder starts that console, without showing it,
// when there is something to do, and ends the console when the recorder ends.
#pragma once

namespace zn {

class DvrSvrCtx;

class BackupConsole {
 public:
    static constexpr int kLookPeriodMs = 100;

    explicit BackupConsole(DvrSvrCtx& context) : context_(context) {}

    // Call() starts the console for a job in the list. Neither function waits until the console
    // runs: as long as they return true, Look() must be called again after kLookPeriodMs.
    bool Call();
    bool Look();
    // For the entries of the schedule. Does the same as Call, but nothing while the console runs.
    bool KeepRunning();

    // Logs how the backups since the last call have ended, if they have failed, lack something or
    // had nothing to copy. Failures that nobody sees on this PC are also mailed: those of the
    // schedule, and of backups that were ordered on other PCs. May wait some seconds while a
    // console changes the list of backups.
    static void TellOutcomes(DvrSvrCtx& context);

    // Asks the console to end, if it runs.
    static void End();

 private:
    void TellFailure();

    DvrSvrCtx& context_;
    int looks_left_ = 0;
    bool failure_told_ = false;
};

}  // namespace zn
