#include "store/blockdb/core/held_file.h"

#include <utility>

#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

HeldFile::HeldFile(std::shared_ptr<BDBStorage> storage, std::shared_ptr<BDBFileList> list,
                   std::shared_ptr<BDBTableFileWriter> file)
    : storage_(std::move(storage)), list_(std::move(list)), file_(std::move(file)) {
    storage_->BeginFlushing(file_);
    CountUnfilled();
}

HeldFile::~HeldFile() {
    const bool written = file_->WriteHeads(), abandoned = file_->is_abandoned();
    if (!written && !abandoned) storage_->NoteFailure();
    UpdateList();
    storage_->EndFlushing(file_);
    // A file without a record is of no use to anybody.
    if (file_->header().record_count == 0) {
        storage_->AddUnfilled(-unfilled_);
        list_->LetGo(id());
        if (list_->Take(id()) && !abandoned) {
            delete_table_file(table_path(storage_->folder(), list_->key(), id()));
        }
        return;
    }
    const auto finish = [&own = *storage_, list = list_, file = file_, unfilled = unfilled_] {
        const bool trimmed = file->Trim();
        own.AddUnfilled(-unfilled);
        const uint32_t id = file->header().file_id;
        list->LetGo(id);
        if (!file->is_abandoned()) return trimmed ? void() : own.NoteFailure();
        own.PostJob([&own, list, id] { own.MendFile(list, id); });
    };
    // Where others have filled the drive, the next file needs that room at once.
    const bool may_wait = storage_->free_space() > kSpaceLowMark / 2;
    if (unfilled_ && may_wait && !file_->is_abandoned()) {
        list_->LetGoUntrimmed(id());
        storage_->PostJob(finish);
    } else {
        finish();
    }
}

void HeldFile::CountUnfilled() {
    const int64_t now = file_->unfilled();
    storage_->AddUnfilled(now - unfilled_);
    unfilled_ = now;
}

uint32_t HeldFile::Append(BDBRecordBuffer& record, bool indexed) {
    const uint32_t result = file_->Append(record, indexed);
    if (result == kStoreShortWrite) storage_->NoteFailure();
    if (result == kStoreOk) {
        unlisted_ += record.length();
        storage_->AddUnlisted(record.length());
    }
    CountUnfilled();
    return result;
}

bool HeldFile::Publish() {
    const bool written = file_->WriteHeads();
    if (!written) storage_->NoteFailure();
    return UpdateList() && written;
}

bool HeldFile::UpdateList() {
    const bool listed = list_->Update(describe(file_->header()));
    storage_->AddUnlisted(-std::exchange(unlisted_, 0));
    return listed;
}

}  // namespace zn
