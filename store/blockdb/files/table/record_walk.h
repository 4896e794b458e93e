// The records of a table file by their heads, and the rule where they end.
#pragma once

#include "common/files/file_io.h"
#include "store/blockdb/formats.h"

namespace zn {

// All that opens table files shares them: readers read what is written, and files are deleted while
// somebody has them open.
constexpr uint32_t kShareAll = kFileShareRead | kFileShareWrite | kFileShareDelete;
// Who records made the names. Who only reads may have got them in capitals, from a disc.
constexpr uint32_t kRecordFlags = kFileRead | kFileWrite | kFileExactName | kShareAll;

// 0, or what is wrong: kStoreBadMagic, kStoreBadKind, kStoreOldVersion.
uint32_t check_head(const StoreFileHead& head, StoreFileKind kind, StoreFileKind other_kind);

enum class RecordAt {
    kThere,
    kNone,        // no whole record: the records are over
    kUnreadable,  // the disk does not say
};

// Offsets count from the first record; `end` is where the file ends.
RecordAt read_record_head(FileIO& file, int64_t offset, int64_t end, RecordHead* head);

}  // namespace zn
