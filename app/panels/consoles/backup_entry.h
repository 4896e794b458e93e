// What the watch and playback consoles do alike for a backup: they gather the drives of their
// recorders, let the user choose, and hand the job to the backup console. Nothing here waits.
#pragma once

#include <functional>
#include <memory>

#include "app/context/lists/backup_job.h"
#include "gui/engine/application/wndless.h"

namespace zn {

class BackupEntry : public Wndless {
 public:
    // `on_drives` runs when all recorders have told their drives or been given up, and again
    // whenever one tells them anew. It may open a dialog, and end the job.
    explicit BackupEntry(std::function<void()> on_drives) : on_drives_(std::move(on_drives)) {}

    // Begins a job for the current recorder, and replaces an earlier one; the caller fills in what
    // is to be copied. Asks all recorders for their drives, and disables backups until end().
    std::shared_ptr<Bak> begin();
    // Null when there is none. Code that opens a dialog keeps a copy of the pointer, because the
    // job may end meanwhile.
    std::shared_ptr<Bak> job() const { return job_; }
    bool has_drives() const { return job_ && job_->IsRspDevice(); }
    void end();

    // For the answer to kPkGetDevInfo.
    void take_drives(const ipkey& recorder, const PKB_DEV_INFO_RSP& drives);

    // Calls Bak::UpdateBakupList, and shows the backup console. The user is told of a failure.
    void hand_over(const Bak& job, int remote, const tagInstBakupItem& item,
                   const ipkey& target = {});
    // For kCmdBackupConsole: starts the backup console if it doesn't run, and raises it once it has
    // finished starting.
    void show_console();

    int OnTimer(TimerEvent* event) override;

 private:
    void start_timer(uint32_t id, uint32_t period_ms);
    void look_for_drives();
    void look_for_console();

    const std::function<void()> on_drives_;
    std::shared_ptr<Bak> job_;
    int64_t drives_due_ms_ = 0, console_due_ms_ = 0;
    bool console_is_unseen_ = false;
};

}  // namespace zn
