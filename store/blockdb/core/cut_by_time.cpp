// Recordings that go for their time: all older than the keep period, and all after a time to which
// the clock was set back.
#include "common/time/utime.h"
#include "store/blockdb/core/core.h"
#include "store/blockdb/files/cut_file.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/results.h"
#include "store/blockdb/table_writer.h"

namespace zn {

namespace {

using List = std::shared_ptr<BDBFileList>;

// The files of a channel that are too old. They go one at a time: months of them take minutes, and
// recording needs the same locks and the same drive.
class OldFiles {
 public:
    OldFiles(BDBStorage& storage, uint32_t channel) : storage_(storage), channel_(channel) {
        for (const List& list : storage.FileLists()) {
            if (list->key().channel == channel) lists_.push_back(list);
        }
    }

    // Cuts the next one. True when there was none.
    bool operator()() {
        utime time = storage_.too_old[channel_];
        if (time == 0) return true;
        for (; list_ < lists_.size() && !storage_.has_failed(); list_++, file_id_ = 0) {
            const auto file = lists_[list_]->NextBefore(time, file_id_);
            if (!file) continue;
            file_id_ = file->file_id;
            Cut(lists_[list_], *file, time);
            return false;
        }
        // Perhaps it has become later meanwhile.
        list_ = 0;
        return storage_.too_old[channel_].compare_exchange_strong(time, 0);
    }

 private:
    void Cut(const List& list, const TableFileDesc& file, utime time) const {
        if (file.last_time < time) return storage_.Delete(list, file.file_id);
        if (!list->Hold(file.file_id)) return;
        const std::u16string path = table_path(storage_.folder(), list->key(), file.file_id);
        if (const auto cut = cut_file_before(path, file, time)) list->Update(*cut);
        list->LetGo(file.file_id);
    }

    BDBStorage& storage_;
    const uint32_t channel_;
    std::vector<List> lists_;
    size_t list_ = 0;  // where it goes on, and behind which file
    uint32_t file_id_ = 0;
};

// The timeline first: it must offer nothing that is going.
void cut_timeline(BDBStorage& storage, uint32_t channel) {
    BDBTimelineSlot* const timeline = storage.Timeline(channel);
    if (!timeline) return;
    timeline->CutAll(storage.too_old[channel], false);
    storage.SaveTimeline(channel);
}

}  // namespace

void BDBCore::LeaveFiles(uint32_t channel, utime ended_before) {
    CsGuard guard(writers_lock_);
    for (BDBTableWriter* writer : writers_) {
        if (writer->key_.channel == channel) writer->LeaveFile(ended_before);
    }
}

utime BDBCore::RetentionLimit(utime now) const {
    const Retention settings = retention();
    bool (*const allowed)() = may_delete;
    if (allowed && !allowed()) return 0;
    return settings.enabled && now > 0 ? now / kMinute * kMinute - settings.period : 0;
}

uint32_t BDBCore::RetentionCut(uint32_t channel, utime now) {
    const utime limit = RetentionLimit(now);
    if (limit <= 0 || !order_.Current()) return kStoreMissing;
    // A camera that records nothing any more would keep its last file for ever.
    LeaveFiles(channel, limit);
    for (const Storage& storage : order_.All()) {
        if (storage->has_failed()) continue;
        const bool is_cutting = storage->too_old[channel].exchange(limit) != 0;
        storage->PostJob([&own = *storage, channel, is_cutting] {
            cut_timeline(own, channel);
            if (!is_cutting) own.PostSteps(OldFiles(own, channel));
        });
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

uint32_t BDBCore::CutAllAfter(utime time) {
    if (time <= 0) return kStoreBadArgument;
    if (!order_.Current()) return kStoreMissing;
    cutting_end_ = true;
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        LeaveFiles(channel, INT64_MAX);
    }
    for (const Storage& storage : order_.All()) {
        if (storage->has_failed()) continue;
        storage->WaitForJobs();  // they still have the files that were just left
        CsGuard guard(storage->cut_lock);
        for (const List& list : storage->FileLists()) {
            for (const TableFileDesc& desc : list->All()) {
                if (desc.last_time <= time) continue;
                if (desc.first_time > time) {
                    storage->Delete(list, desc.file_id);
                } else if (list->Hold(desc.file_id)) {
                    const auto cut = cut_file_after(
                        table_path(storage->folder(), list->key(), desc.file_id), desc, time);
                    if (cut) list->Update(*cut);
                    list->LetGo(desc.file_id);
                }
            }
        }
        for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
            storage->Timeline(channel)->CutAll(time, true);
            // A repair must not bring back spans of times that are recorded anew.
            if (storage->SaveTimeline(channel)) back_up_timeline(storage->folder(), channel);
        }
        storage->RefreshSpace();
    }
    cutting_end_ = false;
    return kStoreOk;
}

}  // namespace zn
