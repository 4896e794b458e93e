// Finds the folder or disc for a job's copy, and checks whether the copy can be written there.
#pragma once

#include <memory>
#include <optional>

#include "client/media/backup/backup_manager.h"
#include "programs/backup/jobs/bak_job.h"

namespace zn {

// The folder for a job's copies, such as "D:\Shop_IP10.0.0.7\AVI". The recorder's name and address
// come from outside, so characters in them that would lead to other folders are replaced.
std::u16string base_folder(const BakJob& job);
// Renames the folder of a copy that is complete now: its name has said "(unfinished)" so far.
// Returns the copy's size, or nothing when this fails.
std::optional<uint64_t> name_as_whole(const std::u16string& folder);
// Deletes what an interrupted copy to that folder has left.
void delete_unfinished(const std::u16string& folder);

constexpr uint64_t kCdLimit = 681'574'400, kDvdLimit = 4'831'838'208;

struct Preparation {
    enum Result {
        kReady,
        kDoneBefore,  // done earlier, by a console that was killed before it noted that
        kFailed,
        kWithdrawn,  // the user who has ordered it may no longer do so
        kNoDrive,    // the drive is missing
        kReadOnly,   // the drive is read-only, or this PC may not write there
        kTooLarge,   // for its format
        kNoRoom,     // on the drive, or on any disc of this kind
        kNoStaging,  // no room to put together the content of a disc
        kNoDisc,     // there is no disc that can be written
        kFullDisc,   // an empty disc would have room
    };
    Result result = kFailed;
    uint64_t needed = 0, room = 0;  // bytes; with kDoneBefore, `needed` is the copy's size
    // How many bytes must stay free for recordings, if that is a reason why the copy has no room.
    // Otherwise 0.
    uint64_t kept = 0;
    std::u16string folder{};              // of the copy when it is complete; "" for a disc
    std::shared_ptr<MdBakMgr> manager{};  // writes the copy, or erases the disc of kFullDisc
};

// These may block. `time_pattern` is for stamps on pictures. `is_still_recorded`: the recorder
// still has all recordings of the job's range.
Preparation prepare_backup(const BakJob& job, const std::u16string& time_pattern,
                           bool is_still_recorded);
bool erase_disc(MdBakMgr& manager);
// The free space for copies in the folder, or in the nearest one above it that exists. Nothing when
// the drive is gone.
std::optional<uint64_t> room_in(const std::u16string& folder);
// Whether the drive that the job writes to is almost full. Hangs while the drive takes no writes.
bool is_almost_full(const BakJob& job);

}  // namespace zn
