#include "server/engine/context/store/drive_scan.h"

#include <errno.h>
#include <pwd.h>
#include <string.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/recording_store.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/formats.h"
#include "store/recdb/queries/drive_queries.h"

namespace zn {
namespace {

constexpr uint32_t kFixedDisk = 3;

// The number that DB_ALLOC_ITEM has for the drive's file system.
uint32_t file_system_of(const platform::Drive& drive) {
    constexpr uint32_t kFat = 0x4D44, kNtfs = 0x5346544E, kNtfs3 = 0x7366746E;
    struct statfs disk{};
    statfs(drive.folder.c_str(), &disk);
    const auto kind = static_cast<uint32_t>(disk.f_type);
    return kind == kFat ? 2 : kind == kNtfs || kind == kNtfs3 ? 3 : 0;
}

DB_ALLOC_ITEM describe(const platform::Drive& drive, const OwnStore& own) {
    DB_ALLOC_ITEM item{};
    item.letter = drive.letter;
    item.type = kFixedDisk;
    item.file_system = file_system_of(drive);
    drive.label.copy(item.label, std::size(item.label) - 1);
    if (drive.letter == u'C') {
        const auto space = platform::drive_space(drive.letter).value_or(platform::DriveSpace{});
        item.role = kRoleSystem;
        item.total = item.allotted = space.total;
        item.free = space.free;
        return item;
    }
    uint64_t total, usable, free;
    const uint32_t use = GetZNBDriveInfoW(drive.letter, total, usable, free);
    item.in_use = use == kDriveRecorded && own.Has(drive.letter);
    if (use == kDriveRecorded && !item.in_use) std::swap(usable, free);
    item.released = use == kDriveReleased;
    if (fs_is_dir(platform::format(u"%c:\\POSDB", drive.letter).c_str())) {
        item.role = kRoleTills;
        usable = total;
        free = 0;
    }
    item.total = total;
    item.allotted = usable;
    item.free = free;
    return item;
}

}  // namespace

std::vector<DB_ALLOC_ITEM> scan_drives(const std::function<bool(char16_t letter)>& answers) {
    std::vector<DB_ALLOC_ITEM> found;
    const OwnStore own;
    const auto table = platform::drives();
    for (const platform::Drive& drive : *table) {
        // Leaves out a drive that hangs: otherwise a user who wants to give it up would never get
        // the list. Doesn't ask C:, because `answers` may cut off a drive that is only busy, and
        // the settings are on C:.
        const bool is_asked = answers && drive.letter != u'C';
        if (is_for_recordings(drive) && (!is_asked || answers(drive.letter))) {
            found.push_back(describe(drive, own));
        }
    }
    number_drives(found);
    return found;
}

DB_ALLOC_ITEM absent_drive(uint32_t letter, int64_t allotted) {
    DB_ALLOC_ITEM item{};
    item.letter = letter;
    item.type = kFixedDisk;
    item.in_use = 1;
    item.total = item.allotted = allotted;
    return item;
}

bool is_present(const DB_ALLOC_ITEM& drive) {
    return platform::drive_space(drive.letter).has_value();
}

bool takes_recordings(const DB_ALLOC_ITEM& drive) {
    const std::u16string path = storage_path(drive);
    // A disk without a storage can get a new one.
    if (!fs_is_dir(path.c_str())) {
        return platform::is_home(drive.letter) && why_unusable(drive).empty();
    }
    const StorageLock lock(path);
    return lock.held() || lock.taken();
}

std::u16string why_unusable(const DB_ALLOC_ITEM& drive) {
    const auto entry = platform::find_drive(drive.letter);
    if (!entry) return platform::format(u"Drive %c: is not there.", drive.letter);
    if (access(entry->folder.c_str(), W_OK | X_OK) != 0) {
        return errno == ENOENT ? platform::format(u"The folder %hs of drive %c: is missing.",
                                                  entry->folder, drive.letter)
                               : platform::format(
                                     u"The folder %hs of drive %c: cannot be written "
                                     u"(%hs).",
                                     entry->folder, drive.letter, strerror(errno));
    }
    const auto space = platform::drive_space(drive.letter).value_or(platform::DriveSpace{});
    const bool can_make_room =
        fs_is_dir(storage_path(drive).c_str()) && OwnStore().Has(drive.letter);
    if (can_make_room || allotment_of(space.free) > 0) return {};
    return platform::format(u"Drive %c: has no room: %d cameras need more than %d MB.",
                            drive.letter, kTimelineChannels, kSpaceHighMark >> 20);
}

void tell_foreign_files(const std::u16string& storage, ServerLog& log) {
    if (!is_of_another_user(storage)) return;
    const passwd* const user = getpwuid(geteuid());
    const std::string folder = platform::find_path(storage);
    // If the recorder can't enter the drive's folder either, it must get that folder, too. Other
    // files in the folder keep their owner.
    const std::string above = platform::folder_above(folder);
    const std::string name = user ? user->pw_name : "USER";
    const std::string opening =
        access(above.c_str(), X_OK) != 0 ? "sudo chown " + name + " \"" + above + "\" && " : "";
    log.WriteLog(kLogCritical, kLogDb,
                 u"recordings on drive %c: belong to another user of the PC. give them back to the "
                 u"recorder: %hssudo chown -R %hs \"%hs\"",
                 storage[0], opening, name, folder);
}

void number_drives(std::vector<DB_ALLOC_ITEM>& drives) {
    std::ranges::sort(drives, {}, &DB_ALLOC_ITEM::letter);
    for (uint32_t i = 0; i < drives.size(); i++) {
        drives[i].number = i;
        drives[i].count = drives.size();
        std::ranges::copy(kStorageFolder, drives[i].folder);
    }
}

std::u16string storage_path(const DB_ALLOC_ITEM& drive) { return storage_path(drive.letter); }

}  // namespace zn
