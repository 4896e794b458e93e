#include "programs/backup/running/outcomes.h"

#include <utility>

namespace zn {

BakOutcomes::BakOutcomes(Background& background) : background_(background) {
    for (const BackupOutcome& outcome : read_backup_outcomes()) last_[outcome.entry] = outcome;
}

const BackupOutcome* BakOutcomes::last(const std::u16string& entry) const {
    const auto found = last_.find(entry);
    return found == last_.end() ? nullptr : &found->second;
}

void BakOutcomes::Add(const BackupOutcome& outcome) {
    last_[outcome.entry] = outcome;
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
