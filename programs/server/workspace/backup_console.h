// The recorder only writes down the backups that remote consoles order: the backup console of its
// PC makes them. So it starts that console when it has a job for it, and ends it with itself.
#pragma once

namespace zn {

class ServerLog;

class BackupConsole {
 public:
    static constexpr int kLookPeriodMs = 100;

    explicit BackupConsole(ServerLog& log) : log_(log) {}

    // A job is in the list. Neither waits: while they answer true, Look is to be called again
    // after kLookPeriodMs.
    bool Call();
    bool Look();

    // Asks it to, if it runs.
    static void End();

 private:
    void TellFailure();

    ServerLog& log_;
    int looks_left_ = 0;
    bool failure_told_ = false;
};

}  // namespace zn
