// One backup of the console: an export, which comes from "baklist.xml" and runs once, or an entry
// of the recorder's schedule, which comes back after each run with its next time.
//
// Both are in that file from the moment when their turn may come until they are done. So what the
// end of the console interrupts, its successor makes, as an export.
#pragma once

#include <optional>

#include "media/base/models.h"
#include "programs/backup/jobs/schedule.h"
#include "services/packets/codes.h"
#include "services/storage/backup_list.h"

namespace zn {

struct BakJob : ListedBackup {
    enum class State { kWaiting, kRunning };

    ipkey recorder;                 // under which the context manager has it
    std::optional<BakRule> rule{};  // of a scheduled one
    utime next_start = 0;
    State state = State::kWaiting;
    // The PacketResult with which its recorder refuses its login, time and again.
    uint32_t refusal = kResultOk;

    bool is_scheduled() const { return rule.has_value(); }
    bool is_pictures() const;
    bool is_for_disc() const;
};

int64_t new_job_number();  // in the list; by any thread
BakJob export_job(const ListedBackup& ordered, const ipkey& recorder);
// `all` has what their jobs have in common: the recorder with this schedule, and its login.
std::vector<BakJob> scheduled_jobs(const cfgSET_BACKSCHD& schedule, const BakJob& all, utime now);
// A scheduled job as it is after its run.
BakJob next_run(BakJob job);

// Moves the entry of that job to its next run in the recorder's file, if it is there with just
// these times. Settings that people made hold times of day, which stay as they are.
int AdvanceScheduleFile(const BakJob& before, const BakJob& after);

}  // namespace zn
