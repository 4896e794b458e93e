// One row of the console: an export, which comes from "baklist.xml" and runs once, or an entry of
// the recorder's schedule, or a run of one.
//
// An entry only waits for its next run. When that is due it becomes a job of its own, which is in
// the file too until it is done, or somebody deletes it. So each night can wait for its drive, and
// what the end of the console interrupts, its successor makes.
#pragma once

#include <optional>

#include "media/base/models.h"
#include "programs/backup/jobs/schedule.h"
#include "services/packets/codes.h"
#include "services/storage/backup_list.h"

namespace zn {

struct BakJob : ListedBackup {
    // The last two are those of runs: the drive to which it copies is missing, or one on which the
    // recorder has what it copies.
    enum class State { kWaiting, kRunning, kLacksTarget, kLacksRecordings };

    ipkey recorder;                 // under which the context manager has it
    std::optional<BakRule> rule{};  // of an entry
    bool is_missed = false;         // nobody was there when the run was due
    State state = State::kWaiting;
    int64_t lacks_since_ms = 0;  // by hqtime_now_ms(); 0 again when that was told
    // The PacketResult with which its recorder refuses its login, time and again.
    uint32_t refusal = kResultOk;

    bool is_scheduled() const { return !entry.empty(); }  // an entry, or its run
    bool is_run() const { return is_scheduled() && !rule; }
    bool lacks_drive() const { return state >= State::kLacksTarget; }
    bool is_pictures() const;
    bool is_for_disc() const;
    // It begins when that is over, so that its user gets the whole minute that the dialog offers.
    bool is_still_happening() const;
};

int64_t new_job_number();  // in the list; by any thread
BakJob export_job(const ListedBackup& ordered, const ipkey& recorder);
// `all` has what their jobs have in common: the recorder with this schedule, and its login. They
// have no run yet.
std::vector<BakJob> scheduled_jobs(const cfgSET_BACKSCHD& schedule, const BakJob& all);
// Gives an entry the run that follows from its turns. Answers whether that is another one.
bool plan_run(BakJob& entry, const BakTurns& turns, utime now);

// Moves the entry of that job to its next run in the recorder's file, if it is there with just
// these times. Settings that people made hold times of day, which stay as they are.
int AdvanceScheduleFile(const BakJob& before, const BakJob& after);

}  // namespace zn
