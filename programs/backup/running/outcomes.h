// How backups have ended, also those of earlier consoles (services/storage/backup_outcomes.h), and
// so which runs of the schedule have had their turn.
#pragma once

#include <map>

#include "programs/backup/jobs/schedule.h"
#include "programs/backup/running/background.h"
#include "services/storage/backup_outcomes.h"

namespace zn {

class BakOutcomes {
 public:
    explicit BakOutcomes(Background& background);

    // Of that entry of the schedule, or with "" of the exports. Null before the first.
    const BackupOutcome* last(const std::u16string& entry) const;
    std::map<std::u16string, BakTurns>& turns() { return turns_; }  // of each entry
    // The schedule has these entries now. Of a new one, the runs count from now on.
    void Follow(const std::vector<std::u16string>& entries, utime now);
    // For a timer: so they do of an entry of which only a clock ahead has noted anything.
    void begin_anew(utime now);
    // Before its job leaves the list: a console that is killed in between makes that anew.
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
