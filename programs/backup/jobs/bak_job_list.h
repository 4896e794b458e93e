// The console's jobs in the order in which they take their turns: exports first, then whatever of
// the schedule is due. At most one of them runs.
#pragma once

#include <functional>

#include "programs/backup/jobs/bak_job.h"

namespace zn {

class BakJobList {
 public:
    std::function<void()> on_changed = [] {};  // after each change

    int count() const { return static_cast<int>(jobs_.size()); }
    const std::vector<BakJob>& jobs() const { return jobs_; }
    const BakJob* get(int index) const;  // null outside the list
    int running() const;                 // its index, or -1

    void Add(BakJob job);
    void SetState(int index, BakJob::State state);
    void Begin(int index);  // it runs
    // It copies, to there when it is whole.
    void SetFolder(int index, const std::u16string& folder);
    // It has copied, and that is to be said of it.
    void SetFindings(int index, const std::u16string& failure, const std::u16string& remark);
    // For a timer: which runs of the schedule are due, or come next.
    void PlanRuns(utime now);
    // Changes places with the one above or below. The running job stays where it is.
    bool Move(int index, int by);

    // The next whose turn has come, of those that can start; -1 without one. First what was ordered
    // on this PC, last what was on others.
    int Next(utime now, const std::function<bool(const BakJob&)>& can_start) const;
    // An export leaves the list, a scheduled one goes to its end, for its next run.
    void Finish(int index, bool was_run);
    // For the user: the job shall not run. False, and nothing happens, when it is not due today.
    bool LeaveOut(int index);
    // Up to that start, a scheduled one has nothing to copy. Its next run is reckoned anew.
    void PassOver(int index, utime up_to);

    // The recorder's schedule as it is now. An entry that has not changed keeps its job, with what
    // that is doing. False when the entry of the running job was deleted.
    bool TakeSchedule(std::vector<BakJob> jobs);
    // The recorder has a new port or password. A running one of the schedule needs them next time.
    void UpdateLogin(const ipkey& recorder, const std::function<void(BakJob&)>& update);

 private:
    std::vector<BakJob> jobs_;
};

}  // namespace zn
