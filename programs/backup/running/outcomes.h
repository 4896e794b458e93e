// How backups have ended, also those of earlier consoles (services/storage/backup_outcomes.h).
#pragma once

#include <map>

#include "programs/backup/running/background.h"
#include "services/storage/backup_outcomes.h"

namespace zn {

class BakOutcomes {
 public:
    explicit BakOutcomes(Background& background);

    // Of that entry of the schedule, or with "" of the exports. Null before the first.
    const BackupOutcome* last(const std::u16string& entry) const;
    // Before its job leaves the list: a console that is killed in between makes that anew.
    void Add(const BackupOutcome& outcome);
    // For a timer: writes what could not be written.
    void try_again();

 private:
    void write(const std::vector<BackupOutcome>& outcomes);

    Background& background_;
    std::map<std::u16string, BackupOutcome> last_;
    std::vector<BackupOutcome> unwritten_;
};

}  // namespace zn
