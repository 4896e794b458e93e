// Where a job writes to, and whether that takes it.
#pragma once

#include <memory>
#include <optional>

#include "client/media/backup/backup_manager.h"
#include "programs/backup/jobs/bak_job.h"

namespace zn {

// "D:\Shop_IP10.0.0.7\AVI". Name and address come from outside, and stay one folder.
std::u16string base_folder(const BakJob& job);
// Gives a copy that is whole its folder's name, which says so until then. None when that fails,
// else its size.
std::optional<uint64_t> name_as_whole(const std::u16string& folder);
// Deletes what an interrupted copy to that folder has left.
void delete_unfinished(const std::u16string& folder);

constexpr uint64_t kCdLimit = 681'574'400, kDvdLimit = 4'831'838'208;

struct Preparation {
    enum Result {
        kReady,
        kDoneBefore,  // and the console was killed before it could say so
        kFailed,
        kWithdrawn,  // whoever has ordered it could no longer do so
        kNoDrive,    // it is missing
        kReadOnly,   // or this PC may not write there
        kTooLarge,   // for its format
        kNoRoom,     // and never will have
        kNoStaging,  // room to put a disc together
        kNoDisc,     // that can be written
        kFullDisc,   // an empty one would do
    };
    Result result = kFailed;
    uint64_t needed = 0, room = 0;  // bytes; of one that was done before, its size
    uint64_t kept = 0;              // that recordings keep free there
    bool is_tight = false;          // the drive that the schedule names has less than the job needs
    std::u16string folder{};        // that it has when it is whole; "" for a disc
    std::shared_ptr<MdBakMgr> manager{};  // with its job, also when a disc did not take it
};

// These may block. `time_pattern` is for stamps on pictures. `is_still_recorded`: the recorder has
// deleted nothing of the job's range.
Preparation prepare_backup(const BakJob& job, const std::u16string& time_pattern,
                           bool is_still_recorded);
bool erase_disc(MdBakMgr& manager);
// Of the folder, or of the nearest one above it that exists. None when the drive is gone.
std::optional<uint64_t> room_in(const std::u16string& folder);
// The drive that it is written to. Hangs as long as that takes no writes.
bool is_almost_full(const BakJob& job);

}  // namespace zn
