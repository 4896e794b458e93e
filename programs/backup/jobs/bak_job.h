// One backup of the console: an export, which comes from "baklist.xml" and runs once, or an entry
// of the recorder's schedule, with its next run.
//
// A run is in that file too from the moment when it copies until it is done. So what the end of the
// console interrupts, its successor makes, as an export.
#pragma once

#include <optional>

#include "media/base/models.h"
#include "programs/backup/jobs/schedule.h"
#include "services/packets/codes.h"
#include "services/storage/backup_list.h"

namespace zn {

struct BakJob : ListedBackup {
    enum class State { kWaiting, kRunning };

    ipkey recorder;  // under which the context manager has it
    // Of a scheduled one.
    std::optional<BakRule> rule{};
    std::vector<BakTurn> turns{};
    utime looked_at = 0;     // when its run was last reckoned
    bool is_missed = false;  // nobody was there when its run was due
    State state = State::kWaiting;
    // The PacketResult with which its recorder refuses its login, time and again.
    uint32_t refusal = kResultOk;

    bool is_scheduled() const { return rule.has_value(); }
    bool is_pictures() const;
    bool is_for_disc() const;
};

int64_t new_job_number();  // in the list; by any thread
BakJob export_job(const ListedBackup& ordered, const ipkey& recorder);
// `all` has what their jobs have in common: the recorder with this schedule, and its login. They
// have no run yet.
std::vector<BakJob> scheduled_jobs(const cfgSET_BACKSCHD& schedule, const BakJob& all);
// Gives a scheduled job that does not run the run that follows from its turns. Answers whether that
// is another one.
bool plan_run(BakJob& job, utime now);

// Moves the entry of that job to its next run in the recorder's file, if it is there with just
// these times. Settings that people made hold times of day, which stay as they are.
int AdvanceScheduleFile(const BakJob& before, const BakJob& after);

}  // namespace zn
