// One row of the console: an export, which comes from "baklist.xml" and runs once, or an entry of
// the recorder's schedule, or a run of one.
//
// An entry only waits for its next run. A run that is due becomes a job of its own, which stays in
// "baklist.xml" until it is done or somebody deletes it. So each night's run can wait for its
// drive, and if the console ends during a run, the next console makes it.
#pragma once

#include <optional>

#include "media/base/models.h"
#include "programs/backup/jobs/schedule.h"
#include "services/packets/codes.h"
#include "services/storage/backup_list.h"

namespace zn {

struct BakJob : ListedBackup {
    // Only runs wait for a missing drive: the one to copy to (kLacksTarget), or one of the
    // recorder's that has recordings to copy (kLacksRecordings).
    enum class State { kWaiting, kRunning, kLacksTarget, kLacksRecordings };

    ipkey recorder;                 // the context manager's key for it
    std::optional<BakRule> rule{};  // only entries have one
    bool is_missed = false;         // no console was running when the run was due
    State state = State::kWaiting;
    // Since when a drive is missing, by hqtime_now_ms(). 0 again when the user was told.
    int64_t lacks_since_ms = 0;
    // The PacketResult with which the recorder has refused the job's login several times.
    uint32_t refusal = kResultOk;

    bool is_scheduled() const { return !entry.empty(); }  // an entry, or its run
    bool is_run() const { return is_scheduled() && !rule; }
    bool lacks_drive() const { return state >= State::kLacksTarget; }
    bool is_pictures() const;
    bool is_for_disc() const;
    // Whether its range ends within the next minute. Dialogs offer the current minute as the end of
    // a range, so such a job waits until that minute is over.
    bool is_still_happening() const;
};

int64_t new_job_number();  // for the list; any thread may call this
BakJob export_job(const ListedBackup& ordered, const ipkey& recorder);
// Makes a job of each entry, without a run yet. `all` has what these jobs have in common: the
// recorder with this schedule, and its login.
std::vector<BakJob> scheduled_jobs(const cfgSET_BACKSCHD& schedule, const BakJob& all);
// Gives an entry the times of its next run, which NextRun() finds. Returns whether they are new.
bool plan_run(BakJob& entry, const BakTurns& turns, utime now);

// Looks in the recorder's schedule file for an entry with the exact dates and times of the run
// `before`, and gives it those of the run `after`. Setup writes only times of day, so its entries
// don't match, but those of other programs may.
int AdvanceScheduleFile(const BakJob& before, const BakJob& after);

}  // namespace zn
