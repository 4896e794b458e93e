// A table file while a writer records into it: nobody else records into it or deletes it, its
// storage flushes it, and its list learns what it holds.
#pragma once

#include <memory>

#include "store/blockdb/core/storage.h"
#include "store/blockdb/files/table/table_file_writer.h"

namespace zn {

class HeldFile {
 public:
    // The caller must already hold the file in `list`. The destructor lets go of it.
    HeldFile(std::shared_ptr<BDBStorage> storage, std::shared_ptr<BDBFileList> list,
             std::shared_ptr<BDBTableFileWriter> file);
    ~HeldFile();
    HeldFile(const HeldFile&) = delete;
    HeldFile& operator=(const HeldFile&) = delete;

    // Calls BDBTableFileWriter::Append, and tells the storage when the record cannot be written.
    uint32_t Append(BDBRecordBuffer& record, bool indexed);
    // Lets readers find what was recorded until now.
    bool Publish();

    BDBStorage& storage() const { return *storage_; }
    const BDBTableFileWriter& file() const { return *file_; }
    uint32_t id() const { return file_->header().file_id; }

    // When the current storage cannot take a new file, the file is made on another one, and this
    // points to the storage that was current. Recording goes on in the file until another storage
    // becomes the current one.
    const BDBStorage* instead_of = nullptr;

 private:
    void NoteFailure();
    void CountUnfilled();
    bool UpdateList();

    const std::shared_ptr<BDBStorage> storage_;
    const std::shared_ptr<BDBFileList> list_;
    const std::shared_ptr<BDBTableFileWriter> file_;
    int64_t unfilled_ = 0, unlisted_ = 0;  // as last reported to the storage
};

}  // namespace zn
