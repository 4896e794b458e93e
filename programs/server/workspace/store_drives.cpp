#include "programs/server/workspace/store_drives.h"

#include <algorithm>
#include <map>
#include <set>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/disks/room/space.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "store/blockdb/catalogue/find_storage.h"

namespace zn {

// Whether there is only the drive's bare folder, without its disk. Nobody would find what is
// recorded there.
static bool is_bare(const DB_ALLOC_ITEM& drive) {
    StorageLock lock;
    return find_storage(storage_path(drive), {}, lock) == Found::kNothing;
}

static bool is_recorded(const DB_ALLOC_ITEM& drive) { return drive.in_use && is_present(drive); }

// Marks a drive as in use if the store recorded on it before (`known`), although no recordings are
// found there now. Either a new disk was put in, or the old one is not mounted yet. The store takes
// the drive up as soon as it can.
static void keep_named(std::vector<DB_ALLOC_ITEM>& drives,
                       const std::map<uint32_t, int64_t>& known) {
    for (DB_ALLOC_ITEM& drive : drives) {
        const auto entry = known.find(drive.letter);
        if (entry == known.end() || drive.in_use || drive.released || drive.role != 0) continue;
        drive.in_use = 1;
        drive.allotted = entry->second;
    }
}

static bool has_drives_to_choose() {
    return std::ranges::count_if(*platform::drives(), [](const platform::Drive& drive) {
               return is_for_recordings(drive) && drive.letter != u'C';
           }) > 1;
}

// Makes the drive's folder, which a new disk in the place of the old one lacks.
static void make_folder_on_its_disk(char16_t letter) {
    const auto drive = platform::find_drive(letter);
    if (drive && platform::is_home(letter)) platform::make_folders(drive->folder);
}

std::vector<DB_ALLOC_ITEM> find_store_drives(const WaitForDrive& wait) {
    constexpr int kRounds = 100;
    std::map<uint32_t, int64_t> known;
    for (const auto& [letter, allotted] : ReadDbInfo()) {
        if (const char16_t now = platform::letter_now(letter)) known.emplace(now, allotted);
    }
    std::set<char16_t> asked;
    for (int round = 0;; round++) {
        // A drive that hangs must not keep the others from recording. So if a drive doesn't answer,
        // it leaves the list of drives until it does. But the only drive stays, and the store waits
        // for it as long as it takes.
        const bool has_others = has_drives_to_choose();
        const auto is_asked = [&](char16_t letter) {
            // Asks each drive only once, because a busy one could answer too late each time.
            if (!asked.insert(letter).second) return true;
            const bool answers = platform::drive_answers(letter, has_others);
            if (!answers && !has_others && known.contains(letter))
                wait(letter, 0);  // tells the owner
            return answers || !has_others;
        };
        std::vector<DB_ALLOC_ITEM> drives = scan_drives([&](char16_t letter) {
            if (!is_asked(letter)) return false;
            if (!known.contains(letter)) return true;
            make_folder_on_its_disk(letter);
            // Says that the recordings take no room, until the store has opened and tells their
            // true length. Otherwise their files would be counted, which keeps the disk busy just
            // when the store needs it.
            platform::tell_length(platform::find_path(storage_path(letter)), 0);
            return true;
        });
        // As soon as one drive with recordings is there, this doesn't wait for the others: the
        // store takes them up when they come.
        const bool can_record = std::ranges::any_of(drives, is_recorded);
        char16_t awaited = 0;
        for (const auto& [letter, allotted] : known) {
            const auto entry = platform::find_drive(letter);
            if (entry && !is_for_recordings(*entry)) continue;
            const DB_ALLOC_ITEM absent = absent_drive(letter, allotted);
            const auto is_it = [&](const auto& drive) { return drive.letter == letter; };
            if (std::ranges::any_of(drives, is_it) && is_present(absent)) {
                if (is_bare(absent)) awaited = letter;
                continue;
            }
            // The drive may be in the list though its folder is missing, because its disk is not
            // mounted.
            std::erase_if(drives, is_it);
            drives.push_back(absent);
            if (platform::has_drive_line(letter)) awaited = letter;
        }
        if (!awaited || can_record || round == kRounds || !wait(awaited, kSecond)) {
            keep_named(drives, known);
            number_drives(drives);
            return drives;
        }
    }
}

// The free drive with the most room: one that was never recorded on, or otherwise one with another
// recorder's recordings. Null when none takes recordings.
static DB_ALLOC_ITEM* find_free_drive(std::vector<DB_ALLOC_ITEM>& drives) {
    const auto rank = [](const DB_ALLOC_ITEM& drive) {
        return std::pair(!fs_is_dir(storage_path(drive).c_str()), drive.free);
    };
    DB_ALLOC_ITEM* best = nullptr;
    for (DB_ALLOC_ITEM& drive : drives) {
        const bool free =
            !drive.in_use && !drive.released && drive.role == 0 && why_unusable(drive).empty();
        if (free && (!best || rank(drive) > rank(*best))) best = &drive;
    }
    return best;
}

bool has_store(std::vector<DB_ALLOC_ITEM>& drives) {
    const auto is_ours = [](const DB_ALLOC_ITEM& drive) { return drive.in_use != 0; };
    const auto records = [](const DB_ALLOC_ITEM& drive) {
        return drive.in_use && takes_recordings(drive);
    };
    if (std::ranges::none_of(drives, is_ours)) return false;
    DB_ALLOC_ITEM* const other =
        std::ranges::any_of(drives, records) ? nullptr : find_free_drive(drives);
    if (other) {
        other->in_use = 1;
        other->allotted = other->total;
    }
    return true;
}

}  // namespace zn
