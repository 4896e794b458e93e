#include "programs/backup/running/outcomes.h"

#include <algorithm>
#include <utility>

#include "services/storage/backup_list.h"

namespace zn {

BakOutcomes::BakOutcomes(Background& background) : background_(background) {
    // Sorts the outcomes by the time when they were noted, because the run of an earlier night may
    // have ended last. Those that were noted while the clock was ahead count as the oldest.
    const auto order = [now = getcurutime()](const BackupOutcome& outcome) {
        return outcome.known_at() <= now ? outcome.known_at() : 0;
    };
    std::vector<BackupOutcome> outcomes = read_backup_outcomes();
    std::ranges::stable_sort(outcomes, {}, order);
    for (const BackupOutcome& outcome : outcomes) take(outcome);
    edit_backup_list([this](const ListedBackup& run) {
        const utime due = run.due ? run.due : run.number;
        if (!run.entry.empty()) turns_[run.entry][due] = due;
        return ListedJob::kKept;
    });
}

const BackupOutcome* BakOutcomes::last(const std::u16string& entry) const {
    const auto found = last_.find(entry);
    return found == last_.end() ? nullptr : &found->second;
}

// Monday's backup may end after Tuesday's. Then last() still returns Tuesday's outcome, unless
// Monday's backup has failed.
//
// Outcomes of older versions have no `due`, only the time of the end.
void BakOutcomes::take(const BackupOutcome& outcome) {
    const BackupOutcome* const known = last(outcome.entry);
    const bool is_earlier = known && known->is_of_later_run(outcome, outcome.time);
    if (outcome.is_run() && (outcome.has_failed() || !is_earlier)) last_[outcome.entry] = outcome;
    turns_[outcome.entry][outcome.due ? outcome.due : outcome.time] = outcome.known_at();
}

void BakOutcomes::Follow(const std::vector<std::u16string>& entries, utime now) {
    const auto is_gone = [&](const auto& known) {
        return !known.first.empty() && !std::ranges::count(entries, known.first);
    };
    std::erase_if(last_, is_gone);
    std::erase_if(turns_, is_gone);
    background_.Do([entries] {
        keep_backup_outcomes_of(entries);
        return Background::Then();
    });
    for (const std::u16string& entry : entries) turns_.try_emplace(entry);
    begin_anew(now);
}

void BakOutcomes::begin_anew(utime now) {
    const auto counts = [now](const auto& turn) {
        return BackupOutcome{.due = turn.first, .noted = turn.second}.counts(now);
    };
    for (const auto& [entry, turns] : turns_) {
        // Gives the entry a turn for the present moment if it has none that counts. Without one,
        // NextRun() would look for the first run after the present moment at each call. That run
        // always lies in the future, so none would ever become due.
        if (!entry.empty() && std::ranges::none_of(turns, counts))
            Add({.entry = entry, .due = now, .noted = now});
    }
}

void BakOutcomes::Add(BackupOutcome outcome) {
    if (!outcome.entry.empty() && !turns_.contains(outcome.entry)) outcome.entry = kNoEntry;
    take(outcome);
    write({outcome});
}

void BakOutcomes::try_again() {
    if (!unwritten_.empty()) write(std::exchange(unwritten_, {}));
}

void BakOutcomes::write(const std::vector<BackupOutcome>& outcomes) {
    background_.Do([this, outcomes] {
        return [this, outcomes, written = add_backup_outcomes(outcomes)] {
            if (!written) unwritten_.insert(unwritten_.end(), outcomes.begin(), outcomes.end());
        };
    });
}

}  // namespace zn
