// The console's jobs in the order in which they take their turns: exports first, then the runs of
// the schedule, the latest night before the others. At most one of them runs.
#pragma once

#include <functional>

#include "programs/backup/jobs/bak_job.h"

namespace zn {

class BakJobList {
 public:
    using Predicate = std::function<bool(const BakJob&)>;

    std::function<void()> on_changed = [] {};  // after each change

    int count() const { return static_cast<int>(jobs_.size()); }
    const std::vector<BakJob>& jobs() const { return jobs_; }
    const BakJob* get(int index) const;  // null outside the list
    int running() const;                 // its index, or -1

    void Add(BakJob job);
    void Change(int index, const std::function<void(BakJob&)>& change);
    // For a timer: what is due of the schedule becomes a run. `turns` are those of each entry.
    void PlanRuns(utime now, std::map<std::u16string, BakTurns>& turns);
    // Those that lack a drive have their turn again.
    void Admit(const Predicate& accepts);
    // Changes places with the one above or below. The running job stays where it is.
    bool Move(int index, int by);

    // The next of those that can start; -1 without one. First what was ordered on this PC, last
    // what was on others.
    int Next(const Predicate& can_start) const;
    void Finish(int index);

    // The recorder's schedule as it is now. A deleted entry takes its runs along, and false is the
    // answer when one of them was running. What is due of a changed one is made.
    bool TakeSchedule(std::vector<BakJob> entries);
    // The recorder has a new port or password. A running one of the schedule needs them next time.
    void UpdateLogin(const ipkey& recorder, const std::function<void(BakJob&)>& update);

 private:
    std::vector<BakJob> jobs_;
    utime planned_at_ = 0;
};

}  // namespace zn
