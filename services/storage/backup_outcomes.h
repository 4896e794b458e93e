// "bakdone.xml", beside the list of backups, says how backups have ended. The backup console writes
// it. When the console starts again, it shows these outcomes, and knows from them which runs of the
// schedule are still to be made. The recorder of this PC logs failures and remarks.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/time/utime.h"

namespace zn {

// Stands in BackupOutcome::entry for an entry that was deleted from the schedule.
constexpr char16_t kNoEntry[] = u"-";

struct BackupOutcome {
    std::u16string entry = {};    // of the schedule, as in ListedBackup; "" for an export
    std::u16string orderer = {};  // the user on another PC who has ordered it
    utime due = 0;                // the start time that the schedule gave the run
    // When the run ended. 0 when there was none: then this outcome only says that no run up to
    // `due` is to be made any more.
    utime time = 0;
    // For an outcome without a run: when it was noted. 0 means that a user told the console to
    // leave out the run.
    utime noted = 0;
    std::u16string copied = {};   // what it was to copy, in words
    std::u16string folder = {};   // with the copy; "" for a disc
    uint64_t size = 0;            // of the copy
    std::u16string failure = {};  // why there is no copy, or what it lacks; "" for a good one
    std::u16string remark = {};   // what people should know, but is no failure
    uint32_t is_logged = 0;

    bool is_run() const { return time != 0; }
    bool has_failed() const { return !failure.empty(); }
    // A failed backup may have a copy that lacks something.
    bool has_copy() const { return size != 0; }
    utime known_at() const { return is_run() ? time : noted; }
    // Whether this outcome counts at `now`. It doesn't if known_at() is after `now`, or before the
    // run was due: then the clock was ahead.
    //
    // A run that a user has left out has no known_at(), only `due`. That may be up to a day after
    // `now`, because a user may leave out tonight's run in the morning.
    bool counts(utime now) const {
        return known_at() ? due <= known_at() && known_at() <= now : due < now + kDay;
    }
    bool is_of_later_run(const BackupOutcome& other, utime now) const {
        return entry == other.entry && due > other.due && counts(now);
    }
};

// The outcomes of each entry are sorted by the times at which its runs were due, not by those at
// which they ended: after several missed nights, the latest night is copied first. The file keeps
// the last ten outcomes of each entry and that of the last export. It keeps older ones while the
// log or the console's list still needs them.
std::vector<BackupOutcome> read_backup_outcomes();
bool add_backup_outcomes(const std::vector<BackupOutcome>& outcomes);
// Forgets the outcomes of all other entries, which are no longer in the schedule. If somebody adds
// such an entry again, its old outcomes must not count. Outcomes that have to be logged first stay
// until then, under kNoEntry.
bool keep_backup_outcomes_of(const std::vector<std::u16string>& entries);
// Calls `log` once for each outcome with a failure or a remark.
bool log_backup_outcomes(const std::function<void(const BackupOutcome& outcome)>& log);

}  // namespace zn
