#include "programs/backup/jobs/bak_job_list.h"

#include <algorithm>

#include "common/time/utime.h"

namespace zn {
namespace {

using State = BakJob::State;

int64_t local_day(utime time) {
    utime reading = 0;
    utime_to_localutime(time, reading);
    return reading / kDay;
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
    jobs_[index].folder = folder;
    on_changed();
}

void BakJobList::NumberDue(utime now) {
    bool changed = false;
    for (BakJob& job : jobs_) {
        if (job.number || job.next_start > now) continue;
        job.number = new_job_number();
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

int BakJobList::Next(utime now, const std::function<bool(const BakJob&)>& can_start) const {
    for (const bool scheduled : {false, true}) {
        for (int i = 0; i < count(); ++i) {
            const BakJob& job = jobs_[i];
            if (job.is_scheduled() == scheduled && job.next_start <= now && can_start(job))
                return i;
        }
    }
    return -1;
}

bool BakJobList::Finish(int index) {
    if (!get(index)) return false;
    BakJob job = jobs_[index];
    if (job.is_scheduled()) {
        utime now = 0;
        getcurutime(&now);
        if (local_day(now) < local_day(job.next_start)) return false;
        job = next_run(job);
        job.state = State::kWaiting;
        AdvanceScheduleFile(jobs_[index], job);
        jobs_.push_back(job);
    }
    jobs_.erase(jobs_.begin() + index);
    on_changed();
    return true;
}

bool BakJobList::TakeSchedule(std::vector<BakJob> jobs) {
    const bool was_running = running() >= 0;
    for (BakJob& job : jobs) {
        const auto old = std::ranges::find_if(jobs_, [&](const BakJob& known) {
            return known.is_scheduled() && known.entry == job.entry;
        });
        if (old == jobs_.end()) continue;
        std::swap(job, *old);
        // Its port and its user may be new.
        if (job.state != State::kRunning) {
            job.recorder = old->recorder;
            std::tie(job.port, job.id, job.pwd) = std::tie(old->port, old->id, old->pwd);
        }
        jobs_.erase(old);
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
