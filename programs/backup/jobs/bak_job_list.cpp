#include "programs/backup/jobs/bak_job_list.h"

#include <algorithm>

#include "common/time/utime.h"

namespace zn {
namespace {

using State = BakJob::State;

// Orders of other PCs come last, so that the schedule doesn't wait for all of them.
enum Turn { kOrderedHere, kScheduled, kOrderedElsewhere };

Turn turn_of(const BakJob& job) {
    if (job.is_scheduled()) return kScheduled;
    return job.orderer.empty() ? kOrderedHere : kOrderedElsewhere;
}

bool has_entry(const std::vector<BakJob>& jobs, const BakJob& entry) {
    return std::ranges::any_of(
        jobs, [&](const BakJob& job) { return job.rule && job.entry == entry.entry; });
}

}  // namespace

const BakJob* BakJobList::get(int index) const {
    return index >= 0 && index < count() ? &jobs_[index] : nullptr;
}

int BakJobList::running() const {
    const auto found = std::ranges::find(jobs_, State::kRunning, &BakJob::state);
    return found == jobs_.end() ? -1 : static_cast<int>(found - jobs_.begin());
}

// Puts the run of the latest night first: the drive may not have room for all that were missed.
void BakJobList::Add(BakJob job) {
    const auto comes_later = [&](const BakJob& other) {
        return job.is_run() && other.is_run() && other.due < job.due;
    };
    jobs_.insert(std::ranges::find_if(jobs_, comes_later), job);
    on_changed();
}

void BakJobList::Change(int index, const std::function<void(BakJob&)>& change) {
    if (!get(index)) return;
    change(jobs_[index]);
    on_changed();
}

void BakJobList::PlanRuns(utime now, std::map<std::u16string, BakTurns>& turns) {
    // After the clock has gone back by seconds, waits until it has caught up, so that no run is
    // repeated.
    if (now < planned_at_ && planned_at_ - now < kMinute) return;
    constexpr int kMostWaiting = 50;  // with a clock that is years ahead, thousands are due
    const auto waits = [](const BakJob& job) {
        return job.is_run() && job.state == State::kWaiting;
    };
    int64_t room = kMostWaiting - std::ranges::count_if(jobs_, waits);
    std::vector<BakJob> runs;
    bool changed = false;
    for (BakJob& entry : jobs_) {
        while (entry.rule) {
            const BakJob before = entry;
            const bool moves = plan_run(entry, turns[entry.entry], now);
            if (moves && before.due) AdvanceScheduleFile(before, entry);
            changed |= moves;
            if (!entry.due || entry.due > now || room-- <= 0) break;
            BakJob& run = runs.emplace_back(entry);
            run.rule.reset();
            run.number = new_job_number();
            run.is_missed = run.due <= planned_at_ || now - planned_at_ > kMinute;
            turns[entry.entry][run.due] = run.due;
        }
    }
    planned_at_ = now;
    for (const BakJob& run : runs) Add(run);
    if (changed) on_changed();
}

void BakJobList::Admit(const Predicate& accepts) {
    bool changed = false;
    for (BakJob& job : jobs_) {
        if (!job.lacks_drive() || !accepts(job)) continue;
        job.state = State::kWaiting;
        changed = true;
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

int BakJobList::Next(const Predicate& can_start) const {
    for (const Turn turn : {kOrderedHere, kScheduled, kOrderedElsewhere}) {
        const auto found = std::ranges::find_if(jobs_, [&](const BakJob& job) {
            return !job.rule && !job.lacks_drive() && turn_of(job) == turn && can_start(job);
        });
        if (found != jobs_.end()) return static_cast<int>(found - jobs_.begin());
    }
    return -1;
}

void BakJobList::Finish(int index) {
    if (!get(index)) return;
    jobs_.erase(jobs_.begin() + index);
    on_changed();
}

bool BakJobList::TakeSchedule(std::vector<BakJob> entries) {
    const bool was_running = running() >= 0;
    const std::vector<BakJob> before = jobs_;
    const bool has_new = !std::ranges::all_of(
        entries, [&](const BakJob& entry) { return has_entry(before, entry); });
    std::erase_if(jobs_, [&](const BakJob& job) {
        return job.rule || (!has_new && has_entry(before, job) && !has_entry(entries, job));
    });
    std::ranges::move(entries, std::back_inserter(jobs_));
    on_changed();
    return !was_running || running() >= 0;
}

void BakJobList::UpdateLogin(const ipkey& recorder, const std::function<void(BakJob&)>& update) {
    for (BakJob& job : jobs_) {
        if (job.recorder == recorder) update(job);
    }
}

}  // namespace zn
