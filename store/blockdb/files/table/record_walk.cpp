#include "store/blockdb/files/table/record_walk.h"

#include "store/blockdb/record_buffer.h"
#include "store/blockdb/results.h"

namespace zn {

uint32_t check_head(const StoreFileHead& head, StoreFileKind kind, StoreFileKind other_kind) {
    if (head.magic != kStoreMagic) return kStoreBadMagic;
    if (head.kind != kind && head.kind != other_kind) return kStoreBadKind;
    if (head.version < kOldestFileVersion || head.version > kStoreVersion) return kStoreOldVersion;
    return kStoreOk;
}

RecordAt read_record_head(FileIO& file, int64_t offset, int64_t end, RecordHead* head) {
    struct {
        RecordHead head;
        uint32_t words[kFieldsPerRecord + 1];
    } start;
    if (offset < 0 || offset > end - int64_t{sizeof(start)}) return RecordAt::kNone;
    if (file.ReadAt(kRecordsStart + offset, &start, sizeof(start)) != sizeof(start)) {
        return RecordAt::kUnreadable;
    }
    const bool holds = start.head.length() <= end - offset && fields_hold(start.head, start.words);
    if (!holds || start.head.number <= 0 || start.head.time <= 0 || start.head.time > kLatestTime) {
        return RecordAt::kNone;
    }
    *head = start.head;
    return RecordAt::kThere;
}

}  // namespace zn
