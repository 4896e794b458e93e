// Where a job writes to, and whether that takes it.
#pragma once

#include <memory>

#include "client/media/backup/backup_manager.h"
#include "programs/backup/jobs/bak_job.h"

namespace zn {

// "D:\Shop_IP10.0.0.7\AVI". Name and address come from outside, and stay one folder.
std::u16string base_folder(const BakJob& job);
// In it, or for a disc in the staging folder: one that does not exist yet, named after the times.
std::u16string new_folder(const BakJob& job);
// For a copy that was cut short: its files look like whole ones.
void mark_unfinished(const std::u16string& folder);

constexpr uint64_t kCdLimit = 681'574'400, kDvdLimit = 4'831'838'208;

struct Preparation {
    enum Result {
        kReady,
        kFailed,
        kNoRoom,    // and never will have
        kNoDisc,    // that can be written
        kFullDisc,  // an empty one would do
    };
    Result result = kFailed;
    uint64_t needed = 0, room = 0;  // bytes
    bool is_tight = false;          // the drive that the schedule names has less than the job needs
    std::shared_ptr<MdBakMgr> manager{};  // with its job, also when a disc did not take it
};

// These may block. `time_pattern` is for stamps on pictures.
Preparation prepare_backup(const BakJob& job, const std::u16string& time_pattern);
bool erase_disc(MdBakMgr& manager);
// Of the folder, or of the nearest one above it that exists. None when the drive is gone.
std::optional<uint64_t> room_in(std::u16string folder);
bool is_almost_full(const std::u16string& folder);  // the drive with it

}  // namespace zn
