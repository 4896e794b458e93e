// "bakdone.xml", beside the list of backups: how they have ended, for whoever comes later. The
// backup console writes it, its successor shows it, and the recorder of this PC has the failures
// logged.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/types.h"

namespace zn {

struct BackupOutcome {
    std::u16string entry = {};    // of the schedule, as in ListedBackup; "" for an export
    utime time = 0;               // when it ended
    std::u16string copied = {};   // what it was to copy, in words
    std::u16string folder = {};   // that has the copy; "" for a disc
    uint64_t size = 0;            // of the copy
    std::u16string failure = {};  // why there is none, or no whole one; "" for a good one
    uint32_t is_logged = 0;       // that it has failed
};

// The later ones last. Of each entry there is at least its last.
std::vector<BackupOutcome> read_backup_outcomes();
bool add_backup_outcomes(const std::vector<BackupOutcome>& outcomes);
// Shows `log` every failure once.
bool log_backup_failures(const std::function<void(const BackupOutcome& failed)>& log);

}  // namespace zn
