#include "store/blockdb/core/held_file.h"

#include <utility>

#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

HeldFile::HeldFile(std::shared_ptr<BDBStorage> storage, std::shared_ptr<BDBFileList> list,
                   std::shared_ptr<BDBTableFileWriter> file)
    : storage_(std::move(storage)), list_(std::move(list)), file_(std::move(file)) {
    storage_->BeginFile(file_);
    CountUnfilled();
}

HeldFile::~HeldFile() {
    UpdateList();
    storage_->EndFile(list_, file_, unfilled_);
}

// A failure with an abandoned file says nothing about the drive.
void HeldFile::NoteFailure() {
    if (!file_->is_abandoned()) storage_->NoteFailure();
}

void HeldFile::CountUnfilled() {
    const int64_t before = std::exchange(unfilled_, file_->unfilled());
    storage_->AddUnfilled(unfilled_ - before);
    if (unfilled_ > before) storage_->RefreshSpace();  // the drive has less free now
}

uint32_t HeldFile::Append(BDBRecordBuffer& record, bool indexed) {
    const uint32_t result = file_->Append(record, indexed);
    if (result == kStoreShortWrite) NoteFailure();
    if (result == kStoreOk) {
        unlisted_ += record.length();
        storage_->AddUnlisted(record.length());
    }
    CountUnfilled();
    return result;
}

bool HeldFile::Publish() {
    const bool written = file_->WriteHeads();
    if (!written) NoteFailure();
    return UpdateList() && written;
}

bool HeldFile::UpdateList() {
    const bool listed = list_->Update(describe(file_->header()));
    storage_->AddUnlisted(-std::exchange(unlisted_, 0));
    return listed;
}

}  // namespace zn
