#include "programs/backup/jobs/bak_job_list.h"

#include <algorithm>

#include "common/time/utime.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

using State = BakJob::State;

// Whatever users on other PCs order, it keeps no run of the schedule from its turn.
enum Turn { kOrderedHere, kScheduled, kOrderedElsewhere };

Turn turn_of(const BakJob& job) {
    if (job.is_scheduled()) return kScheduled;
    return job.orderer.empty() ? kOrderedHere : kOrderedElsewhere;
}

int64_t local_day(utime time) {
    utime reading = 0;
    utime_to_localutime(time, reading);
    return reading / kDay;
}

// Those of a clock that was ahead don't count, so there are more than one.
void end_turn(BakJob& job, const BakTurn& turn) {
    constexpr size_t kMostTurns = 10;
    if (job.turns.size() >= kMostTurns) job.turns.erase(job.turns.begin());
    job.turns.push_back(turn);
    job.state = State::kWaiting;
    plan_run(job, trusted_now());
}

}  // namespace

const BakJob* BakJobList::get(int index) const {
    return index >= 0 && index < count() ? &jobs_[index] : nullptr;
}

int BakJobList::running() const {
    const auto found = std::ranges::find(jobs_, State::kRunning, &BakJob::state);
    return found == jobs_.end() ? -1 : static_cast<int>(found - jobs_.begin());
}

void BakJobList::Add(BakJob job) {
    jobs_.push_back(std::move(job));
    on_changed();
}

void BakJobList::SetState(int index, State state) {
    if (!get(index)) return;
    jobs_[index].state = state;
    on_changed();
}

void BakJobList::Begin(int index) {
    if (!get(index)) return;
    ++jobs_[index].begun;
    jobs_[index].refusal = kResultOk;  // or it would fail when its recorder is lost
    SetState(index, State::kRunning);
}

void BakJobList::SetFolder(int index, const std::u16string& folder) {
    if (!get(index)) return;
    if (!jobs_[index].number) jobs_[index].number = new_job_number();
    jobs_[index].folder = folder;
    SetFindings(index, u"", u"");
}

void BakJobList::SetFindings(int index, const std::u16string& failure,
                             const std::u16string& remark) {
    if (!get(index)) return;
    jobs_[index].failure = failure;
    jobs_[index].remark = remark;
    on_changed();
}

void BakJobList::PlanRuns(utime now) {
    bool changed = false;
    for (BakJob& job : jobs_) {
        if (job.is_scheduled() && job.state != State::kRunning) changed |= plan_run(job, now);
    }
    if (changed) on_changed();
}

bool BakJobList::Move(int index, int by) {
    const BakJob *const job = get(index), *const neighbour = get(index + by);
    if (!job || !neighbour || job->state == State::kRunning || neighbour->state == State::kRunning)
        return false;
    std::swap(jobs_[index], jobs_[index + by]);
    on_changed();
    return true;
}

int BakJobList::Next(utime now, const std::function<bool(const BakJob&)>& can_start) const {
    for (const Turn turn : {kOrderedHere, kScheduled, kOrderedElsewhere}) {
        for (int i = 0; i < count(); ++i) {
            const BakJob& job = jobs_[i];
            const bool is_due = !job.is_scheduled() || (job.due && job.due <= now);
            if (turn_of(job) == turn && is_due && can_start(job)) return i;
        }
    }
    return -1;
}

void BakJobList::Finish(int index, bool was_run) {
    if (!get(index)) return;
    BakJob job = jobs_[index];
    jobs_.erase(jobs_.begin() + index);
    if (job.is_scheduled()) {
        const BakJob before = job;
        end_turn(job, {job.due, was_run});
        AdvanceScheduleFile(before, job);
        jobs_.push_back(job);
    }
    on_changed();
}

bool BakJobList::LeaveOut(int index) {
    if (!get(index)) return false;
    if (get(index)->is_scheduled() && local_day(get(index)->due) > local_day(trusted_now()))
        return false;
    Finish(index, false);
    return true;
}

void BakJobList::PassOver(int index, utime up_to) {
    if (!get(index)) return;
    if (!get(index)->is_scheduled()) return Finish(index, false);
    end_turn(jobs_[index], {up_to, false});
    on_changed();
}

bool BakJobList::TakeSchedule(std::vector<BakJob> jobs) {
    const bool was_running = running() >= 0;
    bool has_new = false;
    for (BakJob& job : jobs) {
        const auto old = std::ranges::find_if(jobs_, [&](const BakJob& known) {
            return known.is_scheduled() && known.entry == job.entry;
        });
        has_new |= old == jobs_.end();
        if (old == jobs_.end()) continue;
        std::swap(job, *old);
        // Its port and its user may be new.
        if (job.state != State::kRunning) {
            job.recorder = old->recorder;
            std::tie(job.port, job.id, job.pwd) = std::tie(old->port, old->id, old->pwd);
        }
        jobs_.erase(old);
    }
    // Of an entry that was changed, the next run is the first. The one whose turn has come, and
    // which may wait for others, is made as an export.
    for (BakJob& job : jobs_) {
        const bool has_turn =
            job.state == State::kRunning || (job.due && job.due <= trusted_now() && !job.is_missed);
        if (!has_new || !job.is_scheduled() || !has_turn) continue;
        job.rule.reset();
        if (!job.number) job.number = new_job_number();
    }
    std::erase_if(jobs_, [](const BakJob& job) { return job.is_scheduled(); });
    std::ranges::move(jobs, std::back_inserter(jobs_));
    on_changed();
    return !was_running || running() >= 0;
}

void BakJobList::UpdateLogin(const ipkey& recorder, const std::function<void(BakJob&)>& update) {
    for (BakJob& job : jobs_) {
        if (job.recorder == recorder) update(job);
    }
}

}  // namespace zn
