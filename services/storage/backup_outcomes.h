// "bakdone.xml", beside the list of backups: how they have ended, for whoever comes later. The
// backup console writes it, its successor shows it and knows by it which runs of the schedule are
// still to be made, and the recorder of this PC logs what there is to say.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/time/utime.h"

namespace zn {

constexpr char16_t kNoEntry[] = u"-";  // one that the schedule has no longer

struct BackupOutcome {
    std::u16string entry = {};    // of the schedule, as in ListedBackup; "" for an export
    std::u16string orderer = {};  // the user on another PC who has ordered it
    utime due = 0;                // when that run was to start
    utime time = 0;               // when it ended; 0 for no run: up to `due`, there is none to make
    utime noted = 0;              // of no run, when that was known; 0: somebody has left it out
    std::u16string copied = {};   // what it was to copy, in words
    std::u16string folder = {};   // that has the copy; "" for a disc
    uint64_t size = 0;            // of the copy
    std::u16string failure = {};  // why there is none, or what it lacks; "" for a good one
    std::u16string remark = {};   // what is to be known of one that has not failed
    uint32_t is_logged = 0;

    bool is_run() const { return time != 0; }
    bool has_failed() const { return !failure.empty(); }
    bool has_copy() const { return size != 0; }  // also a failed one, which lacks something
    utime known_at() const { return is_run() ? time : noted; }
    // Today's may have been left out before its time, but those of a clock that was ahead say
    // nothing of the runs of today.
    bool counts(utime now) const {
        return known_at() ? due <= known_at() && known_at() <= now : due < now + kDay;
    }
    bool is_of_later_run(const BackupOutcome& other, utime now) const {
        return entry == other.entry && due > other.due && counts(now);
    }
};

// The later ones last, of several nights the latest, although that is copied first. Of each entry
// there are its last ten, and the failure of an earlier night that has ended after them.
std::vector<BackupOutcome> read_backup_outcomes();
bool add_backup_outcomes(const std::vector<BackupOutcome>& outcomes);
// Forgets the other entries: one that comes back is a new one.
bool keep_backup_outcomes_of(const std::vector<std::u16string>& entries);
// Shows `log` once what there is to say: failures and remarks.
bool log_backup_outcomes(const std::function<void(const BackupOutcome& outcome)>& log);

}  // namespace zn
