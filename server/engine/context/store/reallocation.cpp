// Taking drives into the store and out of it while the recorder runs.
#include <algorithm>
#include <utility>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"

namespace zn {
namespace {

template <class Drives>
auto* find_letter(Drives& drives, uint32_t letter) {
    const auto found = std::ranges::find(drives, letter, &DB_ALLOC_ITEM::letter);
    return found == drives.end() ? nullptr : &*found;
}

// Whether the drive answers. This call doesn't give up a drive that is late, because the recorder
// may be recording to it.
bool answers(char16_t letter) { return platform::drive_answers(letter, false); }

// The drives of the list, and those that were attached to the PC since it was made.
std::vector<DB_ALLOC_ITEM> with_new_drives(std::vector<DB_ALLOC_ITEM> drives) {
    const auto is_new = [&](char16_t letter) {
        return !find_letter(drives, letter) && answers(letter);
    };
    for (DB_ALLOC_ITEM found : scan_drives(is_new)) {
        found.in_use = 0;
        if (!find_letter(drives, found.letter)) drives.push_back(found);
    }
    return drives;
}

}  // namespace

int64_t allotment_of(uint64_t free) {
    constexpr uint64_t kReserve = 0x52C00000;
    return free > kSpaceHighMark ? free - kReserve : 0;  // with less it would be full at once
}

std::vector<DB_ALLOC_ITEM> RecordingStore::DrivesToChoose() const {
    const Drives known = GetHddDrives();
    Drives drives = scan_drives(answers);
    for (DB_ALLOC_ITEM& drive : drives) {
        const DB_ALLOC_ITEM* const ours = find_letter(known, drive.letter);
        const bool is_recorded = ours && ours->in_use;
        // When the recordings on a drive don't belong to the store, shows their space as free. Such
        // recordings are another recorder's, or were given up while the drive was away.
        if (drive.in_use && !is_recorded) drive.free = std::exchange(drive.allotted, 0);
        drive.in_use = is_recorded;
    }
    for (const DB_ALLOC_ITEM& ours : known) {
        if (ours.in_use && !find_letter(drives, ours.letter)) drives.push_back(ours);
    }
    number_drives(drives);
    return drives;
}

bool RecordingStore::DBReallocation(std::span<const DB_ALLOC_ITEM> wanted) {
    std::lock_guard one_at_a_time(reallocation_lock_);
    Drives drives = with_new_drives(GetHddDrives());
    Drives changes;
    for (const DB_ALLOC_ITEM& drive : drives) {
        const DB_ALLOC_ITEM* wish = find_letter(wanted, drive.letter);
        if (wish && !wish->in_use != !drive.in_use && drive.role != kRoleSystem) {
            changes.push_back(*wish);
        }
    }
    // A wanted drive that has only just come may be missing in the list, because it did not answer
    // yet.
    bool done = std::ranges::all_of(wanted, [&](const DB_ALLOC_ITEM& wish) {
        return !wish.in_use || find_letter(drives, wish.letter);
    });
    if (changes.empty()) return done && engine_;

    ServerLog& log = context_.log();
    // Gives up when another thread keeps the lock for 10 seconds: that thread waits for a drive
    // that hangs, and the files there could not be closed. The lock is released at once, because
    // recording goes on during the change.
    if (const std::unique_lock guard(lock_, std::chrono::seconds(10)); !guard) {
        log.WriteLog(kLogCritical, kLogDb,
                     u"the drives were not changed, because one of them hangs. try it again when "
                     u"it answers.");
        return false;
    }
    // Drives are added first: one is given up only when another is there to record on.
    for (const DB_ALLOC_ITEM& change : changes) {
        if (!change.in_use) continue;
        DB_ALLOC_ITEM& drive = *find_letter(drives, change.letter);
        drive.allotted = std::clamp<int64_t>(change.allotted, 0, drive.total);
        done &= Attach(drive);
    }
    Open(drives, false);
    const auto records = [&](const DB_ALLOC_ITEM& drive) {
        return engine_ && engine_->TakesRecordings(storage_path(drive));
    };
    for (const DB_ALLOC_ITEM& change : changes) {
        if (change.in_use) continue;
        // Never releases the last drive that takes recordings: the others may be read-only, or full
        // of other files. For a drive that takes none, it is enough that another drive is there.
        const bool another = std::ranges::any_of(drives, [&](const DB_ALLOC_ITEM& drive) {
            return drive.in_use && drive.letter != change.letter && is_present(drive) &&
                   (records(drive) || !records(change));
        });
        const bool released = another && Release(*find_letter(drives, change.letter));
        log.WriteLog(released ? kLogNormal : kLogCritical, kLogDb,
                     released ? u"[Reallocation]-db release succeeded."
                              : u"[Reallocation]-db release failed.(drive: %c)",
                     change.letter);
        done &= released;
    }
    Open(drives, false);
    log.WriteLog(kLogNormal, kLogDb, u"[Reallocation]-db open succeeded.");
    return done;
}

// Takes a drive into the store. Recordings that were released on it come back.
bool RecordingStore::Attach(DB_ALLOC_ITEM& drive) {
    ServerLog& log = context_.log();
    const std::u16string path = storage_path(drive);
    const bool kept = fs_is_dir(path.c_str()) || rename_storage(released_path(drive.letter), path);
    if (const std::u16string why_not = kept ? u"" : why_unusable(drive); !why_not.empty()) {
        log.WriteLog(kLogCritical, kLogDb, u"%s", why_not);
        drive.in_use = drive.allotted = 0;
        return false;
    }
    if (drive.allotted == 0) {
        const auto space = platform::drive_space(drive.letter).value_or(platform::DriveSpace{});
        drive.allotted = kept ? drive.total : allotment_of(space.free);
    }
    log.WriteLog(kLogNormal, kLogDb, u"db reallocation max size = %I64d bytes.", drive.allotted);

    drive.in_use = 1;
    const uint32_t result = CreateStorages({drive});
    if (result != kStoreOk) {
        log.WriteLog(kLogCritical, kLogDb, u"[Reallocation]-db create failed.(Error Code: 0x%08x",
                     result);
        drive.in_use = drive.allotted = 0;
        return false;
    }
    log.WriteLog(kLogNormal, kLogDb, u"[Reallocation]-db create succeeded.");
    drive.released = 0;
    drive.free = drive.total - drive.allotted;
    return true;
}

// Takes a drive out of the store. Its recordings stay on it, in "ZNB_Release". A drive that is
// gone, or hangs, is only forgotten.
bool RecordingStore::Release(DB_ALLOC_ITEM& drive) {
    const std::u16string path = storage_path(drive), released = released_path(drive.letter);
    {
        // The list changes first: otherwise a thread that looks at the drives meanwhile would
        // report this one as gone. Open() then notes what has become of it.
        const CsGuard guard(small_lock_);
        if (DB_ALLOC_ITEM* const listed = find_letter(drives_, drive.letter)) listed->in_use = 0;
    }
    const auto given_up = std::make_unique<tagZNBCreate>();
    given_up->block.count = 1;
    path.copy(given_up->block.storages[0].path, std::size(StorageEntry().path) - 1);
    const uint32_t result = RemoveZNB(given_up.get(), engine_);
    if (result == kStoreRefused) return false;
    if (result == kStoreOk && fs_is_dir(path.c_str())) {
        move_aside(released);  // what was given up there before
        if (!rename_storage(path, released)) return false;
        drive.released = 1;
    }
    drive.free = drive.allotted;
    drive.in_use = drive.allotted = 0;
    return true;
}

}  // namespace zn
