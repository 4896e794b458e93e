// Deletes the oldest recordings when the drives are full. Never deletes a file that is being
// recorded: its writer holds it (BDBFileList::Hold).
#include <algorithm>

#include "common/time/utime.h"
#include "platform/windows/message.h"
#include "store/blockdb/core/core.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

using List = std::shared_ptr<BDBFileList>;

struct Candidate {
    List list;
    TableFileDesc desc;
    utime age;
};

// Finds the file whose last record is the oldest. The first record doesn't count: a camera that
// seldom records may have last month's event and yesterday's in one file.
std::optional<Candidate> find_oldest(BDBStorage& storage) {
    std::optional<Candidate> oldest;
    for (const List& list : storage.FileLists()) {
        auto desc = list->NextToGo();
        // Deletes files without a record, because they would hide the files after them in the list.
        while (desc && !desc->record_count && storage.Discard(list, desc->file_id)) {
            desc = list->NextToGo();
        }
        if (!desc || !desc->record_count) continue;
        const utime age = storage.AgeOf(list->key(), *desc);
        if (!oldest || age < oldest->age) oldest = Candidate{list, *desc, age};
    }
    return oldest;
}

// Deletes the sound that belongs to deleted pictures. There is no sound before the time returned.
utime align_audio(BDBStorage& storage, uint32_t channel, utime last_time) {
    utime silent = 0;  // before this time there are no pictures any more
    for (uint32_t pictures : {kFrameTable, kEventTable, kPrealarmTable}) {
        const List list = storage.FindFileList({pictures, channel});
        const utime time = list ? list->FirstTime() : 0;
        if (time && (!silent || time < silent)) silent = time;
    }
    if (silent == 0) silent = last_time + kSecond;

    const List audio = storage.FindFileList({kAudioTable, channel});
    auto first = audio ? audio->NextToGo() : std::nullopt;
    while (first && first->last_time < silent && storage.Discard(audio, first->file_id)) {
        first = audio->NextToGo();
    }
    const utime left_from = audio ? audio->FirstTime() : 0;
    return left_from ? left_from : silent;
}

// Cuts the timeline to where the table's recordings on this storage begin now. The storage's thread
// does that, because a cut writes the whole timeline anew.
void align_timeline(BDBStorage& storage, const List& list, const TableFileDesc& deleted) {
    const auto [table, channel] = list->key();
    BDBTimelineSlot* timeline = storage.Timeline(channel);
    if (!timeline) return;
    const utime first_time = list->FirstTime();
    const utime left_from = first_time ? first_time : deleted.last_time + 1;
    const bool has_sound = table != kAudioTable;
    const utime sound_from =
        has_sound ? align_audio(storage, channel, deleted.last_time) : left_from;
    storage.PostJob([=, &storage, table = table, channel = channel, end = deleted.last_time] {
        timeline->CutTable(table, left_from);
        timeline->CutTable(kAudioTable, sound_from);
        if (has_sound) timeline->CutAudioOf(table, end + kSecond);
        storage.SaveTimeline(channel);
    });
}

// Tells the programs of the PC that recordings were overwritten, but not which. Only this program
// can ask that, with BDBEngine::GetCoreState.
void broadcast_stop_frame() {
    static const uint32_t message = platform::register_message(u"ZN_STOP_FRAME_MSG");
    platform::post_message(platform::HWND_BROADCAST, message, 0, 1);
}

}  // namespace

uint32_t BDBCore::OverwriteOldest(const Storage& storage, utime limit, uint64_t* bytes) {
    const auto oldest = find_oldest(*storage);
    if (!oldest) return kStoreNotFound;
    const TableFileDesc& desc = oldest->desc;
    if (oldest->age > limit) return kStoreAtEnd;
    const TableKey key = oldest->list->key();
    const OverwrittenRange range{static_cast<int>(key.channel), desc.first_time, desc.last_time};
    {
        CsGuard guard(settings_lock_);
        overwritten_ = range;
    }
    if (!storage->Discard(oldest->list, desc.file_id)) return kStoreNotFound;
    *bytes += desc.file_size;
    if (key.table == kEventTable) {
        constexpr size_t kMostKept = 1000;
        CsGuard guard(settings_lock_);
        if (not_taken_.size() == kMostKept) not_taken_.erase(not_taken_.begin());
        not_taken_.push_back(range);
    }
    storage->PostJob(broadcast_stop_frame);
    align_timeline(*storage, oldest->list, desc);
    return kStoreOverwritten;
}

uint32_t BDBCore::Overwrite() {
    if (suspended) return kStoreOk;
    std::vector<std::pair<utime, Storage>> full;  // by the age of their oldest file
    for (const Storage& storage : order_.All()) {
        if (storage->HasRoomInHand()) return kStoreOk;
        if (!storage->Answers() || storage->IsLimitTooSmall()) continue;  // deleting would not help
        const utime next = storage->NextToGo();
        if (next) full.emplace_back(storage->IsTooSmall() ? INT64_MAX : next, storage);
    }
    if (full.empty()) return kStoreNotFound;
    std::ranges::sort(full);
    // Deletes only what is older than the oldest recording on the next storage.
    return MakeRoom(full[0].second, full.size() == 1 ? INT64_MAX : full[1].first);
}

uint32_t BDBCore::MakeRoom(const Storage& storage, utime limit) {
    std::unique_lock guard(storage->cut_lock);
    // Another camera may have made room meanwhile, or somebody may have removed this storage.
    if (order_.PositionOf(storage->id()) < 0 || storage->HasRoomInHand()) return kStoreOk;
    const uint64_t enough = kSpaceLowMark + storage->OverwriteStep();
    storage->overwrite_limit = limit == INT64_MAX ? storage->NewestTime() : limit;

    // Adds up the sizes of the deleted files, and doesn't ask the drive again. If the drive's
    // figure did not rise, for whatever reason, all recordings would be deleted.
    const uint64_t free = storage->free_space();
    uint64_t deleted = 0;
    uint32_t result = kStoreOk;
    while (free + deleted < enough) {
        const uint32_t step = OverwriteOldest(storage, limit, &deleted);
        if (step == kStoreOverwritten || result == kStoreOk) result = step;
        if (step != kStoreOverwritten) break;
    }
    guard.unlock();
    // Waits for the deletion when other programs have filled the drive, or when the drive deletes
    // files more slowly than they are written.
    const int64_t really_free = storage->free_space() - storage->discarded_size();
    if (deleted && really_free < int64_t{kSpaceLowMark / 2}) storage->WaitForJobs();
    return result;
}

uint32_t BDBCore::DeleteFile(TableKey key, uint32_t file_id, const ZNGUID& mark) {
    // A drive that was away may hold a file of the same number: the newer one is meant.
    Storage storage;
    std::optional<TableFileDesc> found;
    for (const Storage& other : order_.All()) {
        if (mark != ZNGUID{} && mark != other->mark()) continue;
        const List list = other->FindFileList(key);
        const auto desc = list ? list->Find(file_id) : std::nullopt;
        if (!desc || (found && desc->last_time < found->last_time)) continue;
        storage = other;
        found = desc;
    }
    if (!found) return kStoreNotFound;
    CsGuard guard(storage->cut_lock);
    if (!storage->Discard(storage->FindFileList(key), file_id)) {
        return kStoreNotFound;
    }
    // Pre-alarm pictures and sound that are deleted here were only buffered. No event has needed
    // them, so they never got onto the timeline.
    const bool is_buffered = key.table == kPrealarmTable || key.table == kAudioTable;
    if (!is_buffered) align_timeline(*storage, storage->FindFileList(key), *found);
    return kStoreOk;
}

}  // namespace zn
