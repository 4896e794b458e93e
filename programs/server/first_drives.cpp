#include "programs/server/first_drives.h"

#include <ctype.h>

#include <algorithm>
#include <filesystem>

#include "common/files/fs.h"
#include "platform/disks/drive_lines.h"
#include "platform/files/root.h"
#include "platform/shell/user_folders.h"
#include "platform/text/format.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "store/blockdb/files/paths.h"

namespace zn {
namespace {

constexpr uint64_t kMegabyte = 1 << 20;

// The bytes that already lie in the folder, such as recordings from another PC.
uint64_t length_of(const std::string& folder) {
    uint64_t length = 0;
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end;
         !error && entry != end; entry.increment(error)) {
        std::error_code gone;
        const uint64_t size = entry->is_regular_file(gone) ? entry->file_size(gone) : 0;
        if (!gone) length += size;
    }
    return length;
}

// Adds a drive for recordings to the drive table. If the owner has entered one there himself, adds
// none, even while the owner's drive is not connected.
void add_default_drive() {
    constexpr uint64_t kTrial = 20 * 1024 * kMegabyte;
    std::u16string taken = u"C";
    bool has_own = false;
    platform::read_owner_file(platform::kDriveFile, [&](const std::vector<std::string>& words) {
        const char16_t letter = platform::drive_letter(words[0][0]);
        taken += letter;
        has_own |= letter != u'C' && std::ranges::count(words, "fixed") &&
                   !std::ranges::count(words, "usb");
    });
    const auto free_letter = [&](char16_t letter) {
        while (taken.find(letter) != taken.npos) letter++;
        taken += letter;
        return letter;
    };
    const char16_t letter = free_letter(u'D');
    const uint64_t free = platform::drive_space(u'C').value_or(platform::DriveSpace{}).free;
    const std::string folder = platform::root_folder() + '/' + char(letter - u'A' + 'a');
    const uint64_t there = has_own ? 0 : length_of(folder);
    if (has_own || letter >= u'Z' || allotment_of(there + free) == 0) return;
    const bool is_installed = platform::is_installed();
    const uint64_t limit =
        there + std::min(free, is_installed ? std::max(kTrial, free / 2) : kTrial);
    platform::set_drive({.letter = letter,
                         .kind = platform::DriveKind::kFixed,
                         .usb = false,
                         .formattable = true,
                         .label = u"Recordings",
                         .folder = folder,
                         .limit = limit / kMegabyte * kMegabyte});

    // Snapshots and backups may go neither to C: nor to a drive that records, so they get a drive
    // of their own: the owner's folder for videos, where he looks for films.
    const std::string videos = platform::videos_folder();
    const auto add_for_copies = [&](char16_t first, const char16_t* label,
                                    const std::string& folder) {
        const char16_t letter = free_letter(first);
        if (letter < u'Z')
            platform::set_drive(
                {letter, platform::DriveKind::kRemovable, false, false, label, folder, 0});
    };
    // For a user without a folder for videos, the desktop names his whole home instead.
    std::error_code error;
    const bool has_videos = is_installed && std::filesystem::is_directory(videos, error) &&
                            !std::filesystem::equivalent(videos, platform::home_folder(), error);
    add_for_copies(u'E', u"Exports", has_videos ? videos : platform::root_folder() + "/exports");
    if (is_installed) add_for_copies(u'U', u"Sticks", platform::sticks_folder());
}

// A drive with released recordings needs no free room, because new ones may overwrite them.
std::u16string why_not_taken(const DB_ALLOC_ITEM& drive) {
    return drive.released ? u"" : why_unusable(drive);
}

// Takes a drive for recording. Recordings that were released on it come back.
bool take(DB_ALLOC_ITEM& drive, std::u16string& why_not) {
    why_not = why_not_taken(drive);
    if (!why_not.empty()) return false;
    if (drive.released && !rename_storage(released_path(drive.letter), storage_path(drive))) {
        why_not = platform::format(
            u"The released recordings on drive %c: cannot be taken back: "
            u"its folder ZNB_Release cannot be renamed.",
            drive.letter);
        return false;
    }
    drive.in_use = 1;
    drive.released = 0;
    drive.allotted = drive.total;
    return true;
}

bool take_all(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) {
    // Recordings on these drives are another recorder's, because a drive with our own would be in
    // use. They stay as they are if there is another drive.
    const auto has_recordings = [](const DB_ALLOC_ITEM& drive) {
        return fs_is_dir(storage_path(drive).c_str()) != 0;
    };
    const bool has_other = std::ranges::any_of(drives, [&](const DB_ALLOC_ITEM& drive) {
        return drive.role == 0 && !has_recordings(drive) && why_not_taken(drive).empty();
    });
    bool taken = false;
    std::u16string left_out;
    for (DB_ALLOC_ITEM& drive : drives) {
        std::u16string reason;
        if (drive.role != 0 || (has_other && has_recordings(drive))) continue;
        if (take(drive, reason)) {
            taken = true;
        } else {
            left_out += (left_out.empty() ? u"" : u" ") + reason;
        }
    }
    if (taken || !left_out.empty()) why_not = left_out;
    return taken;
}

}  // namespace

std::vector<DB_ALLOC_ITEM> offer_first_drives() {
    add_default_drive();
    return scan_drives();
}

bool take_chosen_drives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) {
    // Checks all drives before it takes the first. Otherwise a failure could leave one of them
    // taken, and the next start would record on that one alone.
    for (const DB_ALLOC_ITEM& drive : drives) {
        why_not = drive.in_use ? why_not_taken(drive) : u"";
        if (!why_not.empty()) return false;
    }
    return std::ranges::all_of(
        drives, [&](DB_ALLOC_ITEM& drive) { return !drive.in_use || take(drive, why_not); });
}

bool choose_first_drives(const std::string& letters, std::vector<DB_ALLOC_ITEM>& drives,
                         std::u16string& why_not) {
    if (letters.empty()) {
        drives = offer_first_drives();
        // add_default_drive makes its drive on the disk of C:. When that disk is too full, the list
        // has only C:, and the owner is told that C: has no room.
        why_not =
            drives.size() == 1 && !why_unusable(drives[0]).empty()
                ? why_unusable(drives[0])
                : platform::format(u"There is no drive to record on. Enter one in %hs/drives.",
                                   platform::root_folder());
        return take_all(drives, why_not);
    }
    for (const char c : letters) {
        if (!isalnum(static_cast<unsigned char>(c))) continue;  // as in "D:, E:"
        const uint32_t letter = platform::drive_letter(c);
        const auto drive = std::ranges::find(drives, letter, &DB_ALLOC_ITEM::letter);
        if (drive == drives.end() || drive->role != 0) {
            why_not = platform::format(
                u"There is no drive %c: to record on. The drives are listed in %hs/drives.", c,
                platform::root_folder());
            return false;
        }
        drive->in_use = 1;
    }
    return take_chosen_drives(drives, why_not);
}

}  // namespace zn
