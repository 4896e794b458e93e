#include "programs/backup/running/target.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <bit>
#include <chrono>
#include <thread>

#include "client/media/backup/backup_files.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/kept_room.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "programs/backup/jobs/orderer.h"
#include "services/identity/app_id.h"
#include "services/storage/burn_handler.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr char16_t kViewerName[] = u"bakviewer.exe";

std::u16string folder_name(std::u16string text) {
    for (char16_t& c : text) {
        if (c < u' ' || std::u16string_view(u"\\/:*?\"<>|").find(c) != std::u16string_view::npos)
            c = u'_';
    }
    for (size_t end = text.size(); end > 0 && (text[end - 1] == u'.' || text[end - 1] == u' ');)
        text[--end] = u'_';
    return text;
}

std::u16string with_backslash(const std::u16string& folder) {
    return folder.ends_with(u'\\') ? folder : folder + u'\\';
}

std::u16string name_of_times(const BakJob& job) {
    ZnStringW text;
    if (job.is_pictures()) {
        dir_utimetostmstr(&text, job.starttime, nullptr);
    } else {
        dir_utimetostmstr(&text, job.starttime, job.endtime, nullptr);
    }
    return text.str();
}

// The folder of a copy that is not complete yet.
std::u16string unfinished(const std::u16string& folder) { return folder + u" (unfinished)"; }

std::u16string unused(std::u16string folder) {
    while (fs_is_exist(folder.c_str()) || fs_is_exist(unfinished(folder).c_str())) {
        utime now = 0;
        getcurutime(&now);
        ZnStringW text;
        dir_utimetostmstr(&text, now, nullptr);
        folder += u'[' + text.str() + u']';
    }
    return folder;
}

std::u16string staging_folder(const BakJob& job) {
    return platform::format(u"%s\\%s\\%s", kStagingRoot, bak_kind(job.backuptype).folder,
                            name_of_times(job));
}

BakupItem backup_item(const BakJob& job, const std::u16string& folder,
                      const std::u16string& time_pattern) {
    BakupItem item;
    item.SetCambit(job.cambit);
    item.SetBakupTimeRange(job.starttime, job.endtime);
    item.SetBakupType(job.backuptype);
    item.SetMediaType(std::countr_zero(job.storagetype));
    item.SetDevice(job.device);
    item.SetBackupSize(job.backupsize);
    item.SetDeviceName(job.driver.c_str());
    item.SetDateFormat(time_pattern.c_str());
    item.path = folder;
    item.native = {.record_types = job.evtmask,
                   .size = job.backupsize,
                   .oem = GetZnOem(),
                   .viewer_source = {},
                   .viewer_name = kViewerName,
                   .is_backup_server = IsZnApp(kAppBackupServer),
                   .address = job.recorder.address(),
                   .port = job.recorder.port(),
                   .recorder_name = job.svrname};
    item.package = {.audio = static_cast<int32_t>(job.audio), .app_id = GetZnAppId()};
    item.avi = {job.avicps, job.quality, static_cast<int32_t>(job.audio)};
    item.images = {static_cast<int32_t>(job.backuptype), static_cast<int32_t>(job.watermarkosd),
                   static_cast<int32_t>(job.frameinfoosd)};
    return item;
}

bool is_known(const BakJob& job) {
    constexpr uint32_t kMedia = DT_REMOVABLE | DT_FIXED | DT_REMOTE | DT_CDRW | DT_DVDRW;
    const bool has_target = job.is_for_disc() || platform::drive_letter(job.path[0]);
    return has_target && job.cambit && bak_kind(job.backuptype).writer != kNoWriter &&
           std::has_single_bit(job.storagetype) && job.storagetype & kMedia;
}

// The folder, or the nearest one above it that exists.
std::u16string nearest_folder(std::u16string folder) {
    constexpr size_t kRootLength = 3;
    while (folder.size() > kRootLength && !fs_is_exist(folder.c_str()))
        folder = platform::folder_above(folder);
    return folder;
}

// A disc drive needs some seconds to recognize a disc that was just put in.
bool becomes_writable(MdBakMgr& manager) {
    using namespace std::chrono_literals;
    const auto limit = std::chrono::steady_clock::now() + 30s;
    while (!manager.WriteRemovableDevice()) {
        if (std::chrono::steady_clock::now() >= limit) return false;
        std::this_thread::sleep_for(200ms);
    }
    return true;
}

Preparation::Result why_refused(MdBakMgr& manager, const BakJob& job, uint64_t& room) {
    if (manager.IsEmptyDisc()) return Preparation::kNoDisc;
    if (!becomes_writable(manager)) return Preparation::kFailed;
    room = manager.GetFreeLBs(job.device);
    return room < job.backupsize ? Preparation::kFullDisc : Preparation::kFailed;
}

}  // namespace

std::optional<uint64_t> room_in(const std::u16string& folder) {
    return free_space(nearest_folder(platform::folder_to_write(folder)));
}

std::u16string base_folder(const BakJob& job) {
    return platform::format(u"%s%s_IP%s\\%s", with_backslash(platform::folder_to_write(job.path)),
                            folder_name(job.svrname), folder_name(job.ipv4),
                            bak_kind(job.backuptype).folder);
}

std::optional<uint64_t> name_as_whole(const std::u16string& folder) {
    if (!fs_mov_dir(unfinished(folder).c_str(), folder.c_str())) return {};
    // Users pull a stick out as soon as they read that the backup is done.
    platform::flush_disk_of(platform::find_path(folder));
    return size_of_folder(folder);
}

void delete_unfinished(const std::u16string& folder) {
    if (!folder.empty()) fs_del_dir(unfinished(folder).c_str(), 1, 0);
}

Preparation prepare_backup(const BakJob& job, const std::u16string& time_pattern,
                           bool is_still_recorded) {
    if (!is_known(job)) return {};
    if (!may_still_order(job)) return {Preparation::kWithdrawn};
    if (!job.folder.empty() && fs_is_exist(job.folder.c_str()))
        return {Preparation::kDoneBefore, size_of_folder(job.folder)};
    const BakKind& kind = bak_kind(job.backuptype);
    // Only a minimum as long as the size of the recordings is not known.
    const uint64_t needed = size_of_copy(kind, job.backupsize);
    if (needed > kind.largest) return {Preparation::kTooLarge};
    if (job.is_for_disc()) {
        const uint64_t limit = job.storagetype == DT_CDRW ? kCdLimit : kDvdLimit;
        if (needed > limit) return {Preparation::kNoRoom, needed, limit};
    }
    Preparation outcome{.needed = needed};
    if (!job.is_for_disc()) outcome.folder = unused(base_folder(job) + u'\\' + name_of_times(job));
    const BakupItem item = backup_item(
        job, job.is_for_disc() ? staging_folder(job) : unfinished(outcome.folder), time_pattern);
    const std::u16string nearest = nearest_folder(item.path.str());
    // If the drive has a size limit, its files must be counted to know how much room the limit
    // leaves. Waits up to 5 minutes for that: a cold disk with many files takes long, and nobody is
    // waiting for this thread.
    const auto ask_room = [&] {
        platform::drive_space(nearest[0], std::chrono::minutes(5));
        return free_space(nearest);
    };
    std::optional<uint64_t> room = ask_room();
    // Deletes the unfinished copy of an interrupted try if the new one needs its room. But not if
    // even that would not be enough, or if it may be the only copy of recordings that were deleted
    // since.
    if (room && (needed > *room || *room == 0) && is_still_recorded && !job.folder.empty() &&
        needed <= *room + size_of_folder(unfinished(job.folder))) {
        delete_unfinished(job.folder);
        room = ask_room();
    }
    if (!room) return {Preparation::kNoDrive};
    if (job.is_for_disc()) *room += size_of_folder(kStagingRoot);  // its old content is deleted
    // A copy whose size is not known yet needs some room, too.
    if (needed > *room || *room == 0) {
        const auto drive = platform::drive_space(nearest[0]);
        const bool may_use_all = drive && drive->free <= *room;
        return {job.is_for_disc() ? Preparation::kNoStaging : Preparation::kNoRoom, needed, *room,
                may_use_all ? 0 : platform::kept_free(platform::find_path(nearest))};
    }
    outcome.manager = std::make_shared<MdBakMgr>();
    if (outcome.manager->SetBackupItem(&item, GetZnBem() == kFamilyKro, 0)) {
        outcome.result = Preparation::kReady;
    } else if (job.is_for_disc()) {
        outcome.result = why_refused(*outcome.manager, job, outcome.room);
    } else if (access(platform::find_path(nearest).c_str(), W_OK) != 0) {
        outcome.result = Preparation::kReadOnly;
    }
    return outcome;
}

bool erase_disc(MdBakMgr& manager) { return manager.IsErasableMedia() && manager.EraseMedia(0); }

// First sets the time of a folder on the drive, so that this call hangs if the drive is frozen, and
// BakRunner notices that. A frozen drive still tells its free space, and hangs only at a write. No
// user notices the new time, and it doesn't matter if the drive refuses it.
bool is_almost_full(const BakJob& job) {
    constexpr uint64_t kAlmost = 10;
    const std::u16string folder =
        job.is_for_disc() ? kStagingRoot : platform::folder_to_write(job.path);
    utimensat(AT_FDCWD, platform::find_path(nearest_folder(folder)).c_str(), nullptr, 0);
    const auto space = platform::drive_space(platform::drive_letter(folder[0]));
    return room_in(folder) && space && space->free < space->total / kAlmost;
}

}  // namespace zn
