// Deletes recordings because of their time: those that are older than the keep period, and, when
// the clock was set back, those that are newer than the time now.
#include <algorithm>

#include "common/time/utime.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/core/core.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/cut_file.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/results.h"
#include "store/blockdb/table_writer.h"

namespace zn {

namespace {

using List = std::shared_ptr<BDBFileList>;

// Deletes a channel's recordings that are too old. Each call deletes one file, because months of
// files take minutes, and recording needs the same locks and the same drive. The timeline is cut
// only after the last deletion, because each cut writes the whole timeline anew. When the keep
// period becomes longer meanwhile, the timeline keeps all recordings that are still there.
class OldFiles {
 public:
    OldFiles(BDBStorage& storage, uint32_t channel) : storage_(storage), channel_(channel) {
        for (const List& list : storage.FileLists()) {
            if (list->key().channel == channel) lists_.push_back({list});
        }
    }

    // Deletes the next file that is too old, or cuts its start. True when nothing is left to do.
    bool operator()() {
        utime time = storage_.too_old[channel_];
        if (!storage_.has_failed()) {
            if (time && CutOldest(time)) return false;
            CutTimeline(time);
        }
        // If `too_old` has become later meanwhile, the next call begins with the first files again.
        for (Place& place : lists_) place.file_id = 0;
        return time == 0 || storage_.too_old[channel_].compare_exchange_strong(time, 0);
    }

 private:
    struct Place {
        List list;
        uint32_t file_id = 0;  // the last file that was looked at
    };

    bool CutOldest(utime time) {
        Place* oldest = nullptr;
        TableFileDesc file;
        for (Place& place : lists_) {
            const auto next = place.list->NextBefore(time, place.file_id);
            if (!next || (oldest && next->last_time >= file.last_time)) continue;
            oldest = &place;
            file = *next;
        }
        if (!oldest) return false;
        oldest->file_id = file.file_id;
        gone_until_ = std::min(time, file.last_time);
        Cut(oldest->list, file, time);
        return true;
    }

    void CutTimeline(utime time) {
        BDBTimelineSlot* const timeline = storage_.Timeline(channel_);
        if (!timeline) return;
        timeline->CutAll(time, false);
        if (time == 0 && gone_until_) {
            for (const Place& place : lists_) {
                const utime first = place.list->FirstTime();
                timeline->CutTable(place.list->key().table, first ? first : gone_until_ + 1);
            }
        }
        storage_.SaveTimeline(channel_);
    }

    void Cut(const List& list, const TableFileDesc& file, utime time) const {
        if (file.last_time < time) return storage_.Delete(list, file.file_id);
        if (!list->Hold(file.file_id)) return;
        const std::u16string path = table_path(storage_.folder(), list->key(), file.file_id);
        if (const auto cut = cut_file_before(path, file, time)) list->Update(*cut);
        list->LetGo(file.file_id);
    }

    BDBStorage& storage_;
    const uint32_t channel_;
    std::vector<Place> lists_;
    utime gone_until_ = 0;  // the time up to which files were deleted; 0: none were
};

}  // namespace

void BDBCore::LeaveFiles(uint32_t channel, utime ended_before) {
    CsGuard guard(writers_lock_);
    for (BDBTableWriter* writer : writers_) {
        if (writer->key_.channel == channel) writer->LeaveFile(ended_before);
    }
}

void BDBCore::LeaveFiles() {
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        LeaveFiles(channel, INT64_MAX);
    }
}

utime BDBCore::RetentionLimit(utime now) const {
    const Retention settings = retention();
    utime (*const latest)() = sure_time;
    if (latest) now = std::min(now, latest());
    return settings.enabled && now > 0 ? now / kMinute * kMinute - settings.period : 0;
}

uint32_t BDBCore::RetentionCut(uint32_t channel, utime now) {
    const utime limit = RetentionLimit(now);
    if (limit <= 0 || !order_.Current()) return kStoreMissing;
    // Makes the writers leave files whose last record is too old. Otherwise a camera that records
    // nothing any more would keep its last file for ever.
    LeaveFiles(channel, limit);
    for (const Storage& storage : order_.All()) {
        if (storage->has_failed()) continue;
        if (storage->too_old[channel].exchange(limit) == 0) {
            storage->PostSteps(OldFiles(*storage, channel));
        }
    }
    return kStoreOk;
}

uint32_t BDBCore::RetentionCutAll(utime now) {
    uint32_t result = kStoreOk;
    for (uint32_t channel = 0; channel < kPartitionsPerTable && !result; channel++) {
        result = RetentionCut(channel, now);
    }
    for (const Storage& storage : order_.All()) storage->WaitForSteps();
    return result;
}

void BDBCore::CutAllAfter(utime time) {
    // New recordings must begin files with new numbers, because the saved lists still describe the
    // files that are deleted now. After a crash, a new file with an old number would be taken for
    // the deleted one.
    EndFiles();
    {
        // Nothing may be recorded on a storage until the deletion there is done. Writers get no new
        // file before that, but they would go on recording into an open one, even an empty one.
        CsGuard guard(writers_lock_);
        for (BDBTableWriter* writer : writers_) writer->CloseFile();
    }
    std::vector<Storage> storages = order_.All();
    for (const Storage& storage : storages) storage->CutAfter(time);
    std::erase_if(storages, [](const Storage& storage) { return storage->has_failed(); });
    for (const Storage& storage : storages) storage->WaitForFiles(1);
}

void BDBStorage::CutAfter(utime time) {
    const std::vector<List> lists = FileLists();
    {
        CsGuard guard(files_lock_);
        if (to_end_at_ == 0 || time < to_end_at_) to_end_at_ = time;
        ForgetEnd(lists, to_end_at_);
    }
    PostJob([this, lists] { CutEnd(lists); });
}

BDBStorage::FilesToGo BDBStorage::ForgetEnd(const std::vector<List>& lists, utime time) {
    CsGuard guard(files_lock_);
    for (const List& list : lists) {
        for (TableFileDesc desc : list->All()) {
            if (desc.last_time <= time) continue;
            if (desc.first_time > time) {
                if (list->Take(desc.file_id)) to_go_.emplace_back(list, desc);
            } else {
                desc.last_time = time;
                list->Update(desc);
            }
        }
    }
    return to_go_;
}

bool BDBStorage::CutEnd(const std::vector<List>& lists) {
    if (to_end_at_ == 0) return !has_failed();
    EndFiles();  // a file can only be cut after it was finished
    std::unique_lock guard(cut_lock);
    const utime time = to_end_at_;
    // Cuts the timelines also while the drive is away, because consoles still show what it holds.
    for (const auto& timeline : timelines_) timeline->CutAll(time, true);
    if (has_failed()) return false;
    // When the drive went away during a recording, the file may hold more than its list knows.
    for (const List& list : lists) {
        const auto last = list->FindByTime(time, false);
        if (last) check_file_length(folder(), *list, *last);
    }
    const FilesToGo to_go = ForgetEnd(lists, time);
    FilesToGo left;
    for (const auto& [list, desc] : to_go) {
        if (!delete_table_file(table_path(folder(), list->key(), desc.file_id))) {
            left.emplace_back(list, desc);
        }
        if (!RefreshSpace()) return false;  // without the drive, every file seems to be deleted
    }
    bool is_cut = left.empty();
    std::vector<std::u16string> shortened;
    for (const List& list : lists) {
        for (const TableFileDesc& desc : list->All()) {
            if (desc.last_time < time || !list->Hold(desc.file_id)) continue;
            const std::u16string path = table_path(folder(), list->key(), desc.file_id);
            const auto cut = cut_file_after(path, desc, time);
            if (cut) list->Update(*cut);
            is_cut &= cut.has_value();
            list->LetGo(desc.file_id);
            shortened.push_back(path);
        }
    }
    // Flushes before anything new is recorded. Otherwise a power cut could bring the deleted
    // recordings back, along with the new ones.
    flush_table_files(shortened);
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        // Renews the backup, too: a repair must not bring back spans of times that are recorded
        // anew.
        if (SaveTimeline(channel)) back_up_timeline(folder(), channel);
    }
    // A file that cannot be deleted must not stop recording to a drive that works.
    if (!RefreshSpace() || (!is_cut && !takes_files(folder()))) {
        Fail();
        return false;
    }
    {
        CsGuard files(files_lock_);
        // If these have changed, the clock was set back again meanwhile, and another job follows.
        if (to_end_at_ == time && to_go_.size() == to_go.size()) {
            for (const auto& [list, desc] : left) list->Add(desc);
            to_go_.clear();
            to_end_at_ = 0;
        }
    }
    guard.unlock();  // recording must not wait until the lists are saved
    // Until the lists are saved, a crash would bring back what was deleted.
    care_.save(*this);
    return true;
}

}  // namespace zn
