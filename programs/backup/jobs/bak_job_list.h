// The console's jobs, as its window lists them. At most one of them runs. Next() says which job has
// its turn: of the schedule's runs, the latest night's run comes first.
#pragma once

#include <functional>

#include "programs/backup/jobs/bak_job.h"

namespace zn {

class BakJobList {
 public:
    using Predicate = std::function<bool(const BakJob&)>;

    std::function<void()> on_changed = [] {};  // after each change, except by UpdateLogin()

    int count() const { return static_cast<int>(jobs_.size()); }
    const std::vector<BakJob>& jobs() const { return jobs_; }
    const BakJob* get(int index) const;  // null outside the list
    int running() const;                 // its index, or -1

    void Add(BakJob job);
    void Change(int index, const std::function<void(BakJob&)>& change);
    // For a timer: makes a job of each run that is due. `turns` tells for each entry which runs
    // have had their turn.
    void PlanRuns(utime now, std::map<std::u16string, BakTurns>& turns);
    // Next() passes over jobs that lack a drive. This makes it consider those again for which
    // `accepts` returns true.
    void Admit(const Predicate& accepts);
    // Swaps a job with the one above or below it. The running job stays where it is.
    bool Move(int index, int by);

    // The index of the next job that can start, or -1. Exports that were ordered on this PC come
    // first, then the runs of the schedule, then exports that were ordered on other PCs.
    int Next(const Predicate& can_start) const;
    void Finish(int index);

    // Takes over the recorder's schedule as it is now, and removes the runs of deleted entries.
    // When `entries` has a new entry, no runs are removed: the new entry may be an old one that the
    // user has changed. Returns false when the running job was removed.
    bool TakeSchedule(std::vector<BakJob> entries);
    // For a recorder with a new port or password. Also updates the running job, which may have to
    // begin again. Doesn't call on_changed().
    void UpdateLogin(const ipkey& recorder, const std::function<void(BakJob&)>& update);

 private:
    std::vector<BakJob> jobs_;
    utime planned_at_ = 0;
};

}  // namespace zn
