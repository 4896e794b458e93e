#include "store/blockdb/core/held_file.h"

#include <utility>

#include "store/blockdb/files/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

HeldFile::HeldFile(std::shared_ptr<BDBStorage> storage, std::shared_ptr<BDBFileList> list,
                   std::shared_ptr<BDBTableFileWriter> file)
    : storage_(std::move(storage)), list_(std::move(list)), file_(std::move(file)) {
    storage_->BeginFlushing(file_);
    CountUnfilled();
}

HeldFile::~HeldFile() {
    const bool finished = file_->Finish();
    const bool abandoned = file_->is_abandoned();
    if (!finished && !abandoned) storage_->NoteFailure();
    UpdateList();
    CountUnfilled();
    storage_->EndFlushing(file_);
    list_->LetGo(id());
    // A file without a record is of no use to anybody.
    if (file_->header().record_count == 0 && list_->Take(id())) {
        if (!abandoned) delete_table_file(file_->path());
    } else if (abandoned) {
        storage_->PostJob([&own = *storage_, list = list_, id = id()] { own.MendFile(list, id); });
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
