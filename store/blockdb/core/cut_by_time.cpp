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

// For a file that no crash may bring back. It stays in the list when it cannot be deleted.
void delete_at_once(const BDBStorage& storage, const List& list, uint32_t file_id) {
    const auto desc = list->Take(file_id);
    if (desc && !delete_table_file(table_path(storage.folder(), list->key(), file_id))) {
        list->Add(*desc);
    }
}

void cut_before(BDBStorage& storage, uint32_t channel, utime time) {
    CsGuard guard(storage.cut_lock);
    for (const List& list : storage.FileLists()) {
        if (list->key().channel != channel) continue;
        for (const TableFileDesc& desc : list->All()) {
            if (desc.first_time == 0 && desc.last_time == 0) continue;
            if (desc.last_time < time) {
                storage.Discard(list, desc.file_id);
            } else if (desc.first_time < time && list->Hold(desc.file_id)) {
                const auto cut = cut_file_before(
                    table_path(storage.folder(), list->key(), desc.file_id), desc, time);
                if (cut) list->Update(*cut);
                list->LetGo(desc.file_id);
            }
        }
    }
    if (BDBTimelineSlot* timeline = storage.Timeline(channel)) {
        timeline->CutAll(time, false);
        storage.SaveTimeline(channel);
    }
    storage.RefreshSpace();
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
        storage->PostJob([&own = *storage, channel, limit] { cut_before(own, channel, limit); });
    }
    return kStoreOk;
}

uint32_t BDBCore::RetentionCutAll(utime now) {
    uint32_t result = kStoreOk;
    for (uint32_t channel = 0; channel < kPartitionsPerTable && !result; channel++) {
        result = RetentionCut(channel, now);
    }
    for (const Storage& storage : order_.All()) storage->WaitForJobs();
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
        CsGuard guard(storage->cut_lock);
        for (const List& list : storage->FileLists()) {
            for (const TableFileDesc& desc : list->All()) {
                if (desc.last_time <= time) continue;
                if (desc.first_time > time) {
                    delete_at_once(*storage, list, desc.file_id);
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
