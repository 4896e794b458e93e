// Knows how backups have ended, also those of earlier consoles
// (services/storage/backup_outcomes.h), and so which runs of the schedule have had their turn.
#pragma once

#include <map>

#include "programs/backup/jobs/schedule.h"
#include "programs/backup/running/background.h"
#include "services/storage/backup_outcomes.h"

namespace zn {

class BakOutcomes {
 public:
    explicit BakOutcomes(Background& background);

    // How the last backup of this entry of the schedule has ended, or with "" the last export. Null
    // before the first.
    const BackupOutcome* last(const std::u16string& entry) const;
    // The runs of each entry that have had their turn.
    std::map<std::u16string, BakTurns>& turns() { return turns_; }
    // The recorder's schedule has these entries now. A new entry gets no run from before `now`.
    void Follow(const std::vector<std::u16string>& entries, utime now);
    // For a timer. After the clock was put back, all turns of an entry may lie in the future. Such
    // an entry counts as new.
    void begin_anew(utime now);
    // Call this before the job leaves the list. If the console is killed in between, the next one
    // takes up the job again, and notes its outcome anew.
    void Add(BackupOutcome outcome);
    // For a timer: writes what could not be written.
    void try_again();

 private:
    void take(const BackupOutcome& outcome);
    void write(const std::vector<BackupOutcome>& outcomes);

    Background& background_;
    std::map<std::u16string, BackupOutcome> last_;
    std::map<std::u16string, BakTurns> turns_;
    std::vector<BackupOutcome> unwritten_;
};

}  // namespace zn
