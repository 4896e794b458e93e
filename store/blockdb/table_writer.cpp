#include "store/blockdb/table_writer.h"

#include "store/blockdb/core/core.h"

namespace zn {

BDBTableWriter::BDBTableWriter(BDBCore* core, TableKey key, int64_t interval)
    : core_(core), key_(key), interval_(interval), next_number_(core->LastNumber(key) + 1) {
    // Without a file now (the drive may be full) the first commit looks for one again.
    Take(core->ContinueFile(key));
}

BDBTableWriter::~BDBTableWriter() = default;

// --- One record ---------------------------------------------------------------------------------

uint32_t BDBTableWriter::BeginRecord(uint32_t capacity) {
    CsGuard guard(lock_);
    record_.Prepare(capacity);
    last_field_ = -1;
    return kStoreOk;
}

uint32_t BDBTableWriter::WriteField(uint32_t field, uint32_t tag, const void* data,
                                    uint32_t length) {
    CsGuard guard(lock_);
    const int64_t index = field;
    if (index < last_field_ || index > last_field_ + 1) return kStoreOutOfOrder;
    const uint32_t result = PutField(field, data, length);
    if (result == kStoreOk) record_.head().tag = tag;
    return result;
}

uint32_t BDBTableWriter::PutField(uint32_t field, const void* data, uint32_t length) {
    CsGuard guard(lock_);
    if (int64_t{field} < last_field_) return kStoreOutOfOrder;
    if (!record_.SetField(field, data, length)) return kStoreBadArgument;
    last_field_ = static_cast<int>(field);
    return kStoreOk;
}

uint32_t BDBTableWriter::GetField(uint32_t field, uint8_t** data, uint32_t* length) {
    CsGuard guard(lock_);
    uint8_t* found = record_.Field(field, length);
    if (!found || !data) return kStoreBadArgument;
    *data = found;
    return kStoreOk;
}

uint32_t BDBTableWriter::SetRecordNumber(const int64_t* number) {
    CsGuard guard(lock_);
    if (record_.empty()) return kStoreNotFound;
    record_.head().number = number ? *number : next_number_++;
    return kStoreOk;
}

uint32_t BDBTableWriter::GetRecordNumber(int64_t* number) {
    CsGuard guard(lock_);
    if (record_.empty()) return kStoreNotFound;
    *number = record_.head().number;
    return kStoreOk;
}

uint32_t BDBTableWriter::SetRecordTime(utime time) {
    CsGuard guard(lock_);
    if (record_.empty()) return kStoreNotFound;
    record_.head().time = time;
    return kStoreOk;
}

uint32_t BDBTableWriter::SetRecordWord(uint32_t word) {
    CsGuard guard(lock_);
    if (record_.empty()) return kStoreNotFound;
    record_.head().word = word;
    return kStoreOk;
}

uint32_t BDBTableWriter::SetKeyRecord(int64_t number) {
    CsGuard guard(lock_);
    key_number_ = number;
    return kStoreOk;
}

uint32_t BDBTableWriter::ReleaseBuffer() {
    CsGuard guard(lock_);
    record_.Release();
    return kStoreOk;
}

int BDBTableWriter::SetCommitMode(int mode) {
    mode_ = mode;
    return mode == 1 ? 60000 : 5000;
}

uint32_t BDBTableWriter::CommitRecord(bool may_begin_file) { return Commit(false, may_begin_file); }
uint32_t BDBTableWriter::CommitRecordNoWait() { return Commit(true, true); }

uint32_t BDBTableWriter::Commit(bool index_always, bool may_begin_file) {
    CsGuard guard(lock_);
    if (record_.empty()) return kStoreNotFound;
    const RecordHead& head = record_.head();
    if (record_.oversized() || head.number <= 0 || head.time <= 0 || head.time > kLatestTime) {
        return kStoreBadArgument;
    }
    const bool indexed = index_always || key_number_ == 0 || key_number_ == head.number;

    uint32_t new_file = 0;
    if (!file_) {
        Take(core_->ContinueFile(key_));
        new_file = kStoreNewFile;
    } else if (indexed && may_begin_file && core_->IsLongEnough(*file_)) {
        if (auto next = core_->StartFile(key_)) {
            Take(std::move(next));
            new_file = kStoreNewFile;
        }
    }
    // There are enough tries for each storage to fail once, and for one file that is full.
    uint32_t result = kStoreCannotOpen;
    for (size_t tries = core_->storages().All().size() + 1; file_; tries--) {
        if (!may_begin_file && file_->file().header().record_count == 0) return kStoreKeyDue;
        result = file_->Append(record_, indexed);
        if (result == kStoreOk || tries == 0) break;
        Take(core_->StartFile(key_));
        new_file = kStoreNewFile;
    }
    if (result != kStoreOk) return result == kStoreNewFile ? uint32_t{kStoreCannotOpen} : result;

    // Readers learn of a new file with its first record, and of further records once per interval.
    const bool first = file_->file().header().record_count == 1;
    const bool due = interval_ > 0 && last_time_ && head.time / interval_ != last_time_ / interval_;
    if (first || due) file_->Publish();
    last_time_ = head.time;
    committed_ = {file_->id(), file_->storage().mark()};
    return new_file;
}

BDBTableWriter::Place BDBTableWriter::GetCommitPlace() const {
    CsGuard guard(lock_);
    return committed_;
}

// --- The current table file ---------------------------------------------------------------------

void BDBTableWriter::Take(std::unique_ptr<HeldFile> file) {
    file_ = std::move(file);
    path_[0] = 0;
    if (file_) path_[file_->file().path().copy(path_, std::size(path_) - 1)] = 0;
}

void BDBTableWriter::LeaveFile(utime ended_before) {
    CsGuard guard(lock_);
    if (!file_ || file_->file().header().record_count == 0) return;
    if (file_->file().header().last_time < ended_before) Take(nullptr);
}

uint32_t BDBTableWriter::OpenNewFile() {
    CsGuard guard(lock_);
    const bool fresh = file_ && file_->file().header().record_count == 0 && !IsOtherDrive();
    if (fresh) return kStoreOk;
    Take(nullptr);
    Take(core_->StartFile(key_));
    return file_ ? kStoreOk : kStoreCannotOpen;
}

uint32_t BDBTableWriter::CloseFile() {
    CsGuard guard(lock_);
    if (!file_) return kStoreNotFound;
    Take(nullptr);
    return kStoreOk;
}

uint32_t BDBTableWriter::UpdateDescriptor() {
    CsGuard guard(lock_);
    if (!file_) return kStoreNotFound;
    return file_->Publish() ? kStoreOk : kStoreShortWrite;
}

uint32_t BDBTableWriter::SelectFile(uint32_t file_id, const ZNGUID& storage) {
    CsGuard guard(lock_);
    if (!file_ || file_->id() == file_id) return kStoreBadKind;
    return core_->DeleteFile(key_, file_id, storage);
}

uint32_t BDBTableWriter::CloseAndSelect(uint32_t file_id, const ZNGUID& storage) {
    CsGuard guard(lock_);
    Take(nullptr);
    core_->DeleteFile(key_, file_id, storage);
    return kStoreOk;
}

int BDBTableWriter::HasFile() const {
    CsGuard guard(lock_);
    return file_ != nullptr;
}

int BDBTableWriter::IsFileNearlyFull(uint32_t bytes) const {
    CsGuard guard(lock_);
    return file_ && file_->file().is_nearly_full(bytes);
}

const char16_t* BDBTableWriter::GetFilePath() const {
    CsGuard guard(lock_);
    return file_ ? path_ : nullptr;
}

uint32_t BDBTableWriter::GetFileId() const {
    CsGuard guard(lock_);
    return file_ ? file_->id() : 0;
}

uint32_t BDBTableWriter::GetFileEnd() const {
    CsGuard guard(lock_);
    return file_ ? file_->file().end() : 0;
}

int64_t BDBTableWriter::GetFileSpan() const {
    CsGuard guard(lock_);
    return file_ ? file_->file().last_offset() : -1;
}

uint32_t BDBTableWriter::GetTableId(int* table) const {
    *table = static_cast<int>(key_.table);
    return kStoreOk;
}

// --- Storages -----------------------------------------------------------------------------------

const char16_t* BDBTableWriter::GetStoragePath() const {
    const BDBCore::Storage current = core_->storages().Current();
    return current ? current->path().c_str() : nullptr;
}

int BDBTableWriter::IsOtherDrive() const {
    CsGuard guard(lock_);
    const BDBCore::Storage current = core_->storages().Current();
    return file_ && &file_->storage() != current.get() && file_->instead_of != current.get();
}

int BDBTableWriter::AdvanceStorage() { return core_->SwitchToNext(); }

uint32_t BDBTableWriter::RefreshStorage() {
    return core_->storages().Current() ? kStoreAdvanced : kStoreNotFound;
}

int BDBTableWriter::IsNoStorageBusy(int ask) const { return ask && core_->NoStorageHasRoom(); }

int BDBTableWriter::AreStoragesFull() const { return core_->AllFullOfEvents(); }

int BDBTableWriter::AllFullWithFile() const { return HasFile() && core_->AreAllFull(); }

int BDBTableWriter::AreStoragesTooSmall() const { return core_->AreAllTooSmall(); }

uint32_t BDBTableWriter::RunOverwrite() {
    if (core_->suspended) return core_->NoStorageHasRoom() ? kStoreAllFull : kStoreOk;
    const bool needed = HasFile() ? core_->AreAllFull() : !core_->CurrentHasRoom();
    return needed ? core_->Overwrite() : uint32_t{kStoreOk};
}

// --- Timeline and retention ---------------------------------------------------------------------

uint32_t BDBTableWriter::WriteTimeline(std::span<const tagEXTTLItem> spans) {
    return core_->AddTimelineItems(spans);
}

uint32_t BDBTableWriter::GetLastKeyInfo(utime* time) const {
    const BDBCore::Storage current = core_->storages().Current();
    const auto list = current ? current->FindFileList(key_) : nullptr;
    *time = list ? list->FirstTime() : 0;
    return *time ? kStoreOk : kStoreNotFound;
}

uint32_t BDBTableWriter::SetRetentionBase(int64_t period) {
    Retention retention = core_->retention();
    if (!retention.enabled) return 1;
    retention.period = period;
    core_->SetRetention(retention);
    return kStoreOk;
}

int BDBTableWriter::GetRetentionWords(uint16_t* unit, uint16_t* count) const {
    const Retention retention = core_->retention();
    if (!retention.enabled || !retention.unit || !retention.count) return 0;
    *unit = retention.unit;
    *count = retention.count;
    return retention.enabled;
}

int64_t BDBTableWriter::GetRetentionPeriod() const {
    const Retention retention = core_->retention();
    return retention.enabled ? retention.period : 0;
}

utime BDBTableWriter::GetRetentionCut(uint32_t channel, utime now) {
    return core_->RetentionCut(channel, now) == kStoreOk ? core_->RetentionLimit(now) : 0;
}

}  // namespace zn
