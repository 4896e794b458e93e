// Runs the jobs of the list, one after the other. Each goes through those of these stages that it
// needs:
//
//     connecting -> updating -> measuring -> preparing -> asking -> copying -> burning -> closing
//
// When the user agrees to a question, the job is prepared again. When he doesn't, the job ends.
//
// The console's own thread begins each step. An answer, a message or the timer ends it; the timer
// also ends steps that take too long. Nothing here waits.
//
// A run of the schedule that lacks a drive stays in the list until the drive is there.
#pragma once

#include <map>

#include "app/context/consoles/responses.h"
#include "app/context/recorders/app_ctx.h"
#include "client/media/backup/backup_process.h"
#include "programs/backup/jobs/bak_job_list.h"
#include "programs/backup/jobs/job_texts.h"
#include "programs/backup/running/background.h"
#include "programs/backup/running/notices.h"
#include "programs/backup/running/outcomes.h"
#include "programs/backup/running/target.h"
#include "services/packets/backup_outlook.h"

namespace zn {

// Whether the console is logged in at the recorder as the job's user, so that a copy contains
// exactly what he may copy. At this PC's own recorder, any login will do.
bool is_logged_in_for(const ListedBackup& job, const ipkey& recorder);
// Whether the job's recorder is connected, so that it can be copied from.
bool has_recorder(const BakJob& job);

struct BakProgress {
    const char16_t* status_id;  // what the job is doing; null when none runs
    int64_t done, total;
};

class BakRunner : public Wndless {
 public:
    BakRunner(BakJobList& jobs, Background& background, Notices& notices, BakOutcomes& outcomes,
              std::function<void(const BakProgress&)> show);
    ~BakRunner() override;

    bool is_running() const { return stage_ != kIdle; }
    bool is_finishing() const { return stage_ > kCopying; }  // the running job is all but done
    // For a new job, so that it doesn't wait for the next look at the list.
    void look_soon();
    // The recorder's schedule as it is now.
    void TakeSchedule(std::vector<BakJob> jobs);
    // For the user: removes a job, or leaves out the next run of an entry. A running job ends soon.
    void LeaveOut(int row);
    // A drive of the recorder may have come or gone.
    void on_drives_changed();
    void set_format(const BakTimeFormat& format) { format_ = format; }

    void on_answer(const Response& response);
    // A job that copies from this recorder waits, and begins anew when the recorder is back.
    void on_recorder_gone(const AppCtx& recorder);
    // The recorder has a new port, and so a new key. A job that copies from it goes on.
    void on_recorder_moved(const ipkey& old_key, const ipkey& key);

    int OnTimer(TimerEvent* event) override;

 private:
    enum Stage {
        kIdle,
        kConnecting,
        kUpdating,
        kMeasuring,
        kPreparing,
        kAsking,
        kCopying,
        kBurning,
        kClosing
    };

    // The running job's progress, and a copy of its row in the list as the job began: the row may
    // be gone by now.
    struct RunningJob : BakJob {
        std::u16string interrupted{};  // the folder of its last try, which was interrupted
        // The recorder still has all that it recorded in the job's range: nothing was deleted, and
        // no drive with a part of it is missing.
        bool is_still_recorded = false;
        bool cancelled = false;
        std::shared_ptr<MdBakMgr> manager{};  // the media process uses it until it has stopped
        uint32_t process_id = 0;
        std::shared_ptr<const BakEnd> end{};  // how copying has ended
        // Drives of the recorder that are missing now, and hold recordings that the run has yet to
        // copy. Bit 0 is A:.
        uint32_t drives_away = 0;
        bool told_almost_full = false;
    };

    AppCtx* recorder() const;    // null while the recorder is gone
    MdProcBak* process() const;  // null while it isn't connected

    void enter(Stage stage, int64_t patience_ms);
    void look();
    // Runs `work` on a thread of its own, and then `then` with its outcome, if this step still
    // lasts.
    template <class Work, class Then>
    void aside(Work work, Then then) {
        background_.Aside([=, this, alive = life(), step = step_] {
            return [=, this, outcome = work()] {
                if (*alive && step == step_) then(outcome);
            };
        });
    }

    void PickAndRun();
    void look_for_drives();
    void RunJob();
    void StopJobBackup();
    void measure();
    void take_size(const BackupOutlook& size);
    void prepare();
    void StartJobBackup(const Preparation& outcome);
    void follow_copying();
    void look_at_folder();
    bool hangs(int64_t patience_ms) const;
    void stop_copying(MdProcBak* copying);
    void follow_burning();
    void end_copy();
    void find_faults();
    void note_findings();
    std::u16string about_target(const char16_t* text_id) const;
    std::u16string away_text() const;

    // After these, the job stays in the list, unless the user has ended it.
    bool gives_way() const;
    void give_way();
    void wait_for_recorder();
    void wait_for_drive(BakJob::State lack, std::u16string why);
    // After these, the job has left the list, unless it still has to wait for a recorder or drive.
    void finish_copy(uint64_t size);
    void find_nothing(const BackupOutlook& size);
    void withdraw();
    void break_off();
    void fail(const std::u16string& why);
    // Without an outcome, there is nothing to report: the user has ended the job, for example.
    void finish(const std::optional<BackupOutcome>& outcome = {});
    void note(BackupOutcome outcome);
    void rest();

    // The questions to the user for which a job waits.
    void ask_for_disc();
    void ask_to_erase(const Preparation& outcome);
    bool agrees(const std::u16string& question);
    bool holds_up_others() const;
    void close_question();
    static std::u16string room_text(const Preparation& outcome,
                                    const std::u16string& question = {});

    BakJobList& jobs_;
    Background& background_;
    Notices& notices_;
    BakOutcomes& outcomes_;
    const std::function<void(const BakProgress&)> show_;
    BakTimeFormat format_;

    Stage stage_ = kIdle;
    uint32_t step_ = 0;  // counts all steps
    int64_t begun_ms_ = 0, patience_ms_ = 0;
    int64_t folder_seen_ms_ = 0, drives_seen_ms_ = 0;
    bool looks_at_folder_ = false;
    RunningJob job_;  // empty while idle
    std::map<ipkey, int> sizes_awaited_;
    std::set<std::u16string> looked_for_;  // folders that threads are looking for; some hang
    Wndless* question_ = nullptr;          // owner of the open question; the box closes with it
    std::u16string asked_;                 // the question's text
};

}  // namespace zn
