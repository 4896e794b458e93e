#include "store/blockdb/table_reader.h"

#include "store/blockdb/files/paths.h"

namespace zn {

// --- The record that was read last --------------------------------------------------------------

uint32_t BDBTableReader::GetReadField(uint32_t field, const uint8_t** data,
                                      uint32_t* length) const {
    if (record_.empty()) return kStoreMissing;
    const uint8_t* found = record_.Field(field, length);
    if (!found) return kStoreNoField;
    *data = found;
    return kStoreOk;
}

uint32_t BDBTableReader::GetReadTime(utime* time) const {
    if (record_.empty()) return kStoreMissing;
    *time = record_.head().time;
    return kStoreOk;
}

uint32_t BDBTableReader::GetReadNumber(int64_t* number) const {
    if (record_.empty()) return kStoreMissing;
    *number = record_.head().number;
    return kStoreOk;
}

uint32_t BDBTableReader::GetReadWord() const { return record_.empty() ? 0 : record_.head().word; }

uint32_t BDBTableReader::ReleaseReadBuffer() {
    record_.Release();
    return kStoreOk;
}

// --- Files --------------------------------------------------------------------------------------

std::unique_ptr<BDBTableFileReader> BDBTableReader::OpenFile(const File& file) const {
    const auto storage = storages_.FindById(file.storage_id);
    auto reader = std::make_unique<BDBTableFileReader>();
    const bool open =
        storage && reader->Open(table_path(storage->path, partition_.key(), file.desc.file_id),
                                file.desc) == kStoreOk;
    return open ? std::move(reader) : nullptr;
}

// Null for a file that is gone or whose drive is away; its time range counts as unread.
std::unique_ptr<BDBTableFileReader> BDBTableReader::OpenOrPassOver(const File& file) {
    auto reader = OpenFile(file);
    if (!reader) unread_.add({file.desc.first_time, file.desc.last_time});
    return reader;
}

bool BDBTableReader::Enter(std::optional<File> file, bool forward) {
    file_.reset();
    while (file && !(file_ = OpenOrPassOver(*file))) file = partition_.Neighbour(*file, forward);
    if (file_) place_ = *file;
    return file_ != nullptr;
}

bool BDBTableReader::Refresh() {
    const auto desc = partition_.Find(place_.storage_id, place_.desc.file_id);
    if (!desc || desc->last_number <= place_.desc.last_number) return false;
    place_.desc = *desc;
    file_->Renew(*desc);
    return true;
}

template <class Read>
uint32_t BDBTableReader::ReadFrom(bool forward, Read read) {
    uint32_t result = read(*file_);
    if (result == kStoreAtEnd && Refresh()) result = read(*file_);
    unread_.add(file_->TakeUnread());
    // The next file is found by the time of the open one, which may have been deleted meanwhile.
    File place = place_;
    while (result == kStoreAtEnd || result == kStoreAtStart) {
        const auto next = partition_.Neighbour(place, forward);
        if (!next) return result;
        place = *next;
        auto file = OpenOrPassOver(place);
        if (!file) continue;
        if (forward) {
            file->SeekForward(place.desc.first_time);
        } else {
            file->SeekBackward(place.desc.last_time);
        }
        result = read(*file);
        unread_.add(file->TakeUnread());
        if (result == kStoreAtEnd || result == kStoreAtStart) continue;
        // Moves to this file even when its first record cannot be read: the next call goes on after
        // that record.
        place_ = place;
        file_ = std::move(file);
    }
    return result;
}

static uint32_t not_found_at_edge(uint32_t result) {
    return result == kStoreAtEnd || result == kStoreAtStart ? uint32_t{kStoreNotFound} : result;
}

uint32_t BDBTableReader::CloseReadFile() {
    file_.reset();
    return kStoreOk;
}

void BDBTableReader::ResetReader() {
    CloseReadFile();
    ReleaseReadBuffer();
}

const char16_t* BDBTableReader::GetReadPath(uint32_t* storage_id) const {
    if (!file_) return nullptr;
    if (storage_id) *storage_id = place_.storage_id;
    return file_->path().c_str();
}

// --- Reading ------------------------------------------------------------------------------------

uint32_t BDBTableReader::ReadNext(int forward) {
    if (!file_) return kStoreMissing;
    return not_found_at_edge(ReadFrom(forward, [&](BDBTableFileReader& file) {
        return forward ? file.ReadForward(record_) : file.ReadBackward(record_);
    }));
}

uint32_t BDBTableReader::SeekTime(utime time, uint32_t kind) {
    const bool forward = kind == kReadForward;
    if (!forward && kind != kReadBackward) return kStoreUnsupported;
    if (!Enter(partition_.FindByTime(time, forward), forward)) return kStoreNotFound;
    if (forward) {
        file_->SeekForward(time);
    } else {
        file_->SeekBackward(time);
    }
    return ReadNext(forward);
}

uint32_t BDBTableReader::SeekNumber(int64_t number, utime time, int nearest) {
    if (!Enter(partition_.FindByNumber(number, time), true)) {
        return nearest ? SeekTime(time, kReadForward) : uint32_t{kStoreNotFound};
    }
    if (!file_->SeekNumber(number) && !nearest) return kStoreNotFound;
    return ReadNext(1);
}

uint32_t BDBTableReader::StepRecord(uint32_t kind) {
    if (!file_) return kStoreMissing;
    const bool forward = kind == kReadForward;
    return ReadFrom(forward, [&](BDBTableFileReader& file) {
        if (!(forward ? file.StepForward() : file.StepBackward())) {
            return uint32_t{forward ? kStoreAtEnd : kStoreAtStart};
        }
        return file.ReadForward(record_);
    });
}

uint32_t BDBTableReader::MoveCursor(int forward) {
    if (!file_) return kStoreMissing;
    if (forward) return file_->StepForward() ? kStoreOk : kStoreAtEnd;
    return file_->StepBackward() ? kStoreOk : kStoreAtStart;
}

// --- What there is ------------------------------------------------------------------------------

Stretch BDBTableReader::FindGap(utime time) const {
    const auto next = partition_.FindByTime(time, true);
    if (next && next->desc.first_time <= time) return {};
    const auto last = partition_.FindByTime(time, false);
    if (last && next && next->desc.first_number <= last->desc.last_number + 1) return {};
    return {last ? last->desc.last_time + 1 : 0, next ? next->desc.first_time - 1 : INT64_MAX};
}

int BDBTableReader::HasRecordAt(utime time, uint32_t* storage_id) const {
    const auto file = partition_.FindByTime(time, true);
    if (!file || file->desc.first_time > time) return 0;
    if (storage_id) *storage_id = file->storage_id;
    return 1;
}

int BDBTableReader::GetListCount() const { return static_cast<int>(partition_.Lists().size()); }

int BDBTableReader::GetFileCount(int list) const {
    const auto lists = partition_.Lists();
    return list >= 0 && list < static_cast<int>(lists.size()) ? lists[list]->count() : 0;
}

int64_t BDBTableReader::ScanSize(utime from, utime to, uint32_t* count) {
    int64_t size = 0;
    *count = 0;
    for (const auto& list : partition_.Lists()) {
        for (const TableFileDesc& desc : list->All()) {
            if (!is_valid(desc) || desc.first_time > to || desc.last_time < from) continue;
            if (desc.first_time >= from && desc.last_time <= to) {
                size += desc.file_size;
                *count += desc.record_count;
            } else if (auto file = OpenFile({list->storage_id(), desc})) {
                uint32_t records;
                size += file->Measure(from, to, &records);
                *count += records;
            }
        }
    }
    return size;
}

int64_t BDBTableReader::EstimateSize(utime from, utime to, uint32_t* count) const {
    int64_t size = 0;
    *count = 0;
    for (auto file = partition_.FindByTime(from, true); file && file->desc.first_time <= to;
         file = partition_.FindByTime(file->desc.last_time + 1, true)) {
        const TableFileDesc& desc = file->desc;
        const int64_t length = std::max<int64_t>(desc.last_time - desc.first_time, 1);
        const int64_t part = std::min(to, desc.last_time) - std::max(from, desc.first_time);
        const int64_t all = std::max<int64_t>(desc.record_count, 1);
        const int64_t records = part * (all - 1) / length + 1;
        size += desc.file_size * records / all;
        *count += static_cast<uint32_t>(records);
    }
    return size;
}

}  // namespace zn
