// Reads the head of a record in a table file, and decides where the records end.
#pragma once

#include "common/files/file_io.h"
#include "store/blockdb/formats.h"

namespace zn {

// Everybody opens table files with these flags, because files are read while they are written, and
// deleted while somebody has them open.
constexpr uint32_t kShareAll = kFileShareRead | kFileShareWrite | kFileShareDelete;
// For files that are recorded into. Finds only names in lower case, as the recorder makes them. In
// a storage that was copied from a disc, names may be in capitals: FolderCheck renames those files.
constexpr uint32_t kRecordFlags = kFileRead | kFileWrite | kFileExactName | kShareAll;

// 0, or what is wrong: kStoreBadMagic, kStoreBadKind, kStoreOldVersion.
uint32_t check_head(const StoreFileHead& head, StoreFileKind kind, StoreFileKind other_kind);

enum class RecordAt {
    kThere,
    kNone,        // no whole record, so the records end here
    kUnreadable,  // the disk could not be read
};

// `offset` and `end`, the end of the file, count from the first record.
RecordAt read_record_head(FileIO& file, int64_t offset, int64_t end, RecordHead* head);

}  // namespace zn
