#include "store/blockdb/core/core.h"

#include <algorithm>
#include <set>
#include <utility>

#include "common/time/utime.h"
#include "store/blockdb/core/align_timelines.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/results.h"
#include "store/blockdb/table_writer.h"

namespace zn {

BDBCore::BDBCore(BDBPartitionSet& partitions, const BDBTableFileWriter::Identity& identity)
    : partitions_(partitions), identity_(identity) {}

BDBCore::~BDBCore() {
    while (!writers_.empty()) CloseWriter(writers_.back());
}

// --- Writers ------------------------------------------------------------------------------------

BDBTableWriter* BDBCore::OpenWriter(TableKey key, int64_t interval) {
    auto writer = new BDBTableWriter(this, key, interval);
    CsGuard guard(writers_lock_);
    writers_.push_back(writer);
    return writer;
}

bool BDBCore::CloseWriter(BDBTableWriter* writer) {
    {
        CsGuard guard(writers_lock_);
        if (!std::erase(writers_, writer)) return false;
    }
    delete writer;
    return true;
}

int64_t BDBCore::LastNumber(TableKey key) const {
    const BDBPartitionFiles* partition = partitions_.Find(key);
    return partition ? partition->LastNumber() : 0;
}

// --- Storages -----------------------------------------------------------------------------------

bool BDBCore::CurrentHasRoom() const {
    if (hold == 1) return true;
    const Storage current = order_.Current();
    return current && current->HasRoom();
}

bool BDBCore::NoStorageHasRoom() const {
    return std::ranges::none_of(order_.All(), [](const Storage& s) { return s->HasRoom(); });
}

bool BDBCore::AreAllFull() const { return !suspended && NoStorageHasRoom(); }

bool BDBCore::AllFullOfEvents() const {
    constexpr int64_t kSlack = 0x4000000;
    return std::ranges::all_of(order_.All(), [](const Storage& storage) {
        return storage->UsedSize() + kSlack >= storage->allotted() &&
               storage->allotted() - storage->EventSize() <= kSlack;
    });
}

bool BDBCore::IsOverwriting() const {
    // A drive counts as full some time before anything has to be deleted.
    const auto has_begun = [](const Storage& s) { return !s->has_failed() && s->overwrite_limit; };
    return AreAllFull() && std::ranges::any_of(order_.All(), has_begun);
}

bool BDBCore::AreAllTooSmall() const {
    bool any = false;
    for (const Storage& storage : order_.All()) {
        if (storage->has_failed()) continue;
        if (!storage->IsTooSmall()) return false;
        any = true;
    }
    return any && hold != 1;
}

// --- Table files --------------------------------------------------------------------------------

std::unique_ptr<HeldFile> BDBCore::ContinueFile(TableKey key) { return FindFile(key, true); }
std::unique_ptr<HeldFile> BDBCore::StartFile(TableKey key) { return FindFile(key, false); }

void BDBCore::EndFiles() {
    for (BDBPartitionFiles* files : partitions_.All()) files->ended_up_to = files->HighestFileId();
}

bool BDBCore::IsLongEnough(const HeldFile& file) const {
    return hold != 1 && file.storage().IsFileLongEnough(file.file().header().used);
}

std::unique_ptr<HeldFile> BDBCore::FindFile(TableKey key, bool may_continue) {
    for (size_t tries = order_.All().size(); tries > 0; tries--) {
        const Storage storage = order_.Current();
        const List list = storage ? storage->FindFileList(key) : nullptr;
        if (!list) return nullptr;
        if (storage->Answers()) {
            std::unique_ptr<HeldFile> file;
            if (may_continue) file = OpenNewest(storage, list);
            if (!file) file = CreateNext(storage, list);
            // Another disk may have been mounted at the path while the file was opened.
            if (file && storage->IsThere()) return file;
            if (file) {
                storage->NoteFailure();
            } else {
                // The folder of this camera may be damaged, or belong to another user. The other
                // cameras must still be recorded.
                storage->Doubt();
                if (auto elsewhere = StartElsewhere(*storage, key)) return elsewhere;
            }
        }
        order_.Select();
    }
    return nullptr;
}

std::unique_ptr<HeldFile> BDBCore::StartElsewhere(const BDBStorage& refusing, TableKey key) {
    for (const Storage& storage : order_.All()) {
        const List list = storage->FindFileList(key);
        if (storage.get() == &refusing || !list || list->is_closed || !storage->Answers() ||
            !storage->AnswersNow()) {
            continue;
        }
        // Makes room here, because Overwrite makes none while another storage has room, and
        // otherwise only on the storage with the oldest recordings.
        if (storage->free_space() <= kSpaceLowMark / 2 &&
            (suspended || storage->IsTooSmall() ||
             MakeRoom(storage, INT64_MAX) != kStoreOverwritten)) {
            continue;
        }
        auto file = CreateNext(storage, list);
        if (!file) {
            list->is_closed = true;
            storage->Doubt();
        }
        if (!file || !storage->IsThere()) continue;
        file->instead_of = &refusing;
        return file;
    }
    return nullptr;
}

// Opens the newest file of the list, so that recording goes on in it. Refuses when another storage
// has a newer file of the same table, because the files of a table must follow each other in time.
std::unique_ptr<HeldFile> BDBCore::OpenNewest(const Storage& storage, const List& list) {
    const auto newest = list->Last();
    const BDBPartitionFiles& files = *partitions_.Find(list->key());
    if (!newest || newest->file_size >= kTableFileCapacity ||
        newest->file_id < files.HighestFileId() || newest->file_id <= files.ended_up_to ||
        !list->Hold(newest->file_id)) {
        return nullptr;
    }
    std::shared_ptr<BDBTableFileWriter> file;
    const std::u16string path = table_path(storage->folder(), list->key(), newest->file_id);
    if (BDBTableFileWriter::Open(path, &file) != kStoreOk) {
        list->LetGo(newest->file_id);
        return nullptr;
    }
    if (list->key().channel < kTimelineChannels) {
        ensure_timeline(storage->folder(), list->key().channel);  // somebody may have deleted it
    }
    return std::make_unique<HeldFile>(storage, list, std::move(file));
}

std::unique_ptr<HeldFile> BDBCore::CreateNext(const Storage& storage, const List& list) {
    const TableKey key = list->key();
    if (!make_channel_folder(storage->folder(), key.channel)) return nullptr;
    if (key.channel < kTimelineChannels) ensure_timeline(storage->folder(), key.channel);

    // Adds the file to the list before it is made, so that no other file gets its number. Leaves a
    // file alone that is in the folder and not in the list: it could not be read, but perhaps
    // somebody can rescue it.
    TableFileDesc desc{.file_id = partitions_.Find(key)->HighestFileId() + 1};
    std::u16string path = table_path(storage->folder(), key, desc.file_id);
    while (storage->IsDiscarded(path) || has_table_file(path) || !list->Add(desc, true)) {
        path = table_path(storage->folder(), key, ++desc.file_id);
    }

    std::shared_ptr<BDBTableFileWriter> file;
    if (BDBTableFileWriter::Create(path, key, desc.file_id, identity_, &file) != kStoreOk) {
        list->LetGo(desc.file_id);
        list->Take(desc.file_id);
        return nullptr;
    }
    list->is_stuck = false;
    // When the folder could not be read at the start, the timeline in it was not loaded. Loads it
    // now.
    BDBTimelineSlot* const timeline = storage->Timeline(key.channel);
    if (timeline && !timeline->is_loaded()) {
        storage->PostJob([&own = *storage, channel = key.channel] { load_timeline(own, channel); });
    }
    return std::make_unique<HeldFile>(storage, list, std::move(file));
}

// --- Timelines ----------------------------------------------------------------------------------

uint32_t BDBCore::AddSpan(tagEXTTLItem span, Storage* taken_by) {
    const TableKey key{table_of_kind(span.kind), span.channel};
    const BDBPartitionFiles* partition = partitions_.Find(key);
    auto file = partition ? partition->FindByTime(span.end, false) : std::nullopt;
    const Storage storage = file ? order_.FindById(file->storage_id) : nullptr;
    if (!storage || !storage->Timeline(span.channel)) return kStoreNotFound;
    CsGuard guard(storage->cut_lock);
    file = partition->FindByTime(span.end, false);  // it may just have been deleted
    if (!file || file->storage_id != storage->id()) return kStoreNotFound;
    // On the timeline, sound begins and ends with its pictures. Its first record in the file may be
    // up to a second later than that, and its last one up to a second earlier.
    const utime slack = key.table == kAudioTable ? kSecond : 0;
    // Writers tell the lists how far their files reach before they add a span. So when no file
    // reaches this span, its recording lies on a drive that has just gone.
    if (file->desc.last_time + slack < span.start) return kStoreNotFound;
    const utime oldest = partition->StartOnStorage(*file);
    if (span.start + slack < oldest) span.start = oldest;
    BDBTimelineSlot& timeline = *storage->Timeline(span.channel);
    const auto last = timeline.Last(key.table == kAudioTable);
    *taken_by = storage;
    if (last && span.end <= last->end) {
        // This span ends no later than the last one on the timeline. The seconds before an event
        // may come that late, because they get a span only when the event begins. If their span
        // overlaps others, the timeline refuses it, and that is no failure.
        const bool there = table_of_kind(last->kind) == key.table && span.end >= last->start;
        return there || timeline.Add(span) || key.table == kPrealarmTable ? kStoreOk
                                                                          : kStoreRefused;
    }
    // Recordings may overlap for a moment, but spans must not. While a recording goes on, its span
    // is added again and again, and grows.
    const bool grows =
        last && last->kind == span.kind && (span.start < last->end || span.start == last->start);
    if (last && !grows && span.start <= last->end) span.start = last->end + 1;
    return timeline.Add(span) ? kStoreOk : kStoreRefused;
}

uint32_t BDBCore::AddTimelineItems(std::span<const tagEXTTLItem> spans) {
    std::set<std::pair<Storage, uint32_t>> changed;
    uint32_t result = kStoreOk;
    for (const tagEXTTLItem& span : spans) {
        Storage storage;
        const uint32_t added = AddSpan(span, &storage);
        if (added == kStoreOk) changed.emplace(storage, span.channel);
        if (added == kStoreRefused || result == kStoreOk) result = added;
        // The span of the pictures comes first. When they are gone, their sound gets no span.
        if (added == kStoreNotFound) break;
    }
    for (const auto& [storage, channel] : changed) {
        if (!storage->SaveTimeline(channel) && result == kStoreOk) result = kStoreNotFound;
    }
    return result;
}

void BDBCore::FlushTimelines() {
    for (const Storage& storage : order_.All()) {
        const utime oldest = storage->OldestTime();
        for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
            storage->Timeline(channel)->CutAll(oldest, false);
            storage->SaveTimeline(channel);
        }
    }
}

// --- Settings -----------------------------------------------------------------------------------

Retention BDBCore::retention() const {
    CsGuard guard(settings_lock_);
    return retention_;
}

void BDBCore::SetRetention(const Retention& retention) {
    std::unique_lock guard(settings_lock_);
    const bool keeps_more = !retention.enabled || retention.period > retention_.period;
    retention_ = retention;
    guard.unlock();
    if (!keeps_more) return;
    // Stops deleting at once, so that an owner who has set too short a period by mistake can save
    // the recordings that are left.
    for (const Storage& storage : order_.All()) storage->StopCut();
}

OverwrittenRange BDBCore::last_overwritten() const {
    CsGuard guard(settings_lock_);
    return overwritten_;
}

std::vector<OverwrittenRange> BDBCore::TakeOverwrittenEvents() {
    CsGuard guard(settings_lock_);
    return std::exchange(not_taken_, {});
}

}  // namespace zn
