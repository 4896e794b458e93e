// The recorder only writes down the backups that remote consoles order, and keeps the schedule: the
// backup console of its PC makes them. So it starts that console, without showing it, when there is
// something to do for it, and ends it with itself.
#pragma once

namespace zn {

class DvrSvrCtx;

class BackupConsole {
 public:
    static constexpr int kLookPeriodMs = 100;

    explicit BackupConsole(DvrSvrCtx& context) : context_(context) {}

    // A job is in the list. Neither waits: while they answer true, Look is to be called again
    // after kLookPeriodMs.
    bool Call();
    bool Look();
    // The schedule has entries. As Call, but nothing happens while the console runs.
    bool KeepRunning();

    // Has the log tell of the backups that have failed, lack something or had nothing to copy since
    // the last call. May wait for the list. The failures that nobody sees here are mailed, too:
    // those of the schedule, and of what was ordered on other PCs.
    static void TellOutcomes(DvrSvrCtx& context);

    // Asks it to, if it runs.
    static void End();

 private:
    void TellFailure();

    DvrSvrCtx& context_;
    int looks_left_ = 0;
    bool failure_told_ = false;
};

}  // namespace zn
