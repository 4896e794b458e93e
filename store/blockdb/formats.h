// The files of the block database, byte by byte: table files, their indexes, the schema and the
// timelines. Read this before you change code that reads or writes them.
//
//   D:\ZNB                          a storage: one database's folder on one drive
//     dbschema.dat                  what the storage holds: tables, channels, table files
//     dbschema.bak, dbschemabak.bak its backups (hidden)
//     01, 02 ...                    a folder for each channel
//       01000001.tbl                records: table 01, channel 00, file 0001
//       01000001.tix                the index of the records above
//       TimeInfo.tlx                what was recorded when, for playback and search
//       TimeInfo.bak                its backup (hidden)
//     writer.lock                   empty: a program that changes anything here locks it
//
// All numbers are little-endian. Times are utime. The records of one table and channel are
// numbered, beginning with 1. File numbers grow for ever, so names become wider than four digits.
#pragma once

#include <array>

#include "common/ids/guid.h"
#include "common/types.h"
#include "media/records/record_kinds.h"

namespace zn {

// --- Names and numbers --------------------------------------------------------------------------

constexpr uint32_t kFrameTable = 1;     // "_FRAME", continuous recording
constexpr uint32_t kEventTable = 2;     // "_EVENT"
constexpr uint32_t kPrealarmTable = 3;  // "_PREALARM", a buffer that events draw from
constexpr uint32_t kAudioTable = 4;     // "_AUDIO"

// Every table has a partition for each of these channels...
constexpr uint32_t kPartitionsPerTable = 32;
// ...but only the first have timelines, without which a recording cannot be found again.
constexpr uint32_t kTimelineChannels = 16;

// One table of one channel.
struct TableKey {
    uint32_t table;
    uint32_t channel;
    auto operator<=>(const TableKey&) const = default;
};
static_assert(sizeof(TableKey) == 8);

// Schemas list the partitions of all tables one after the other.
constexpr TableKey partition_at(uint32_t place) {
    return {place / kPartitionsPerTable + 1, place % kPartitionsPerTable};
}

// The latest time that is valid. It lies in the year 8919, because utime counts from the year 0. A
// later time in a file is damage, and a sum with it could overflow.
constexpr utime kLatestTime = int64_t{1} << 48;

constexpr uint32_t kStoreMagic = 0x8320A493;
constexpr uint32_t kStoreVersion = 0x00100002;
constexpr uint32_t kOldSchemaVersion = 0x00100001;   // still read
constexpr uint32_t kOldestFileVersion = 0x00100000;  // of table files

enum StoreFileKind : uint32_t {
    kSchemaFile = 0x3920C029,
    kTableFile = 0x349D9202,
    kPrealarmTableFile = 0x349D9203,
    kIndexFile = 0x3F9C9212,          // entries of 16 bytes
    kPrealarmIndexFile = 0x3F9C9213,  // entries of 24 bytes
};

// The first 64 bytes of schema, table and index files.
struct StoreFileHead {
    uint32_t magic = kStoreMagic;
    uint32_t kind = 0;
    uint32_t version = kStoreVersion;
    uint32_t zero = 0;
    ZNGUID type_id{};      // zero in table and index files whose head was rewritten
    ZNGUID database_id{};  // likewise
    uint8_t rest[16] = {};
};
static_assert(sizeof(StoreFileHead) == 64);

// --- Table file: "*.tbl" ------------------------------------------------------------------------
//
//   0      64       236        236 + used          file size
//   +------+--------+--------+--------+-- ... --+---------------+
//   | head | header | record | record |         | room to grow  |
//   +------+--------+--------+--------+-- ... --+---------------+
//
// The header is rewritten about once a minute and when the file is left, so after a crash it lags
// behind: the records are the truth. They end at the first record head that is not valid. The first
// word of a record is written last, and from that moment on the record counts.

#pragma pack(push, 4)
struct TableFileHeader {
    uint32_t size = 172;
    uint32_t file_id = 0;
    TableKey key{};
    int64_t first_number = 0;
    int64_t last_number = 0;
    utime first_time = 0;
    utime last_time = 0;
    uint32_t record_count = 0;
    uint32_t used = 0;      // bytes of records
    uint32_t capacity = 0;  // the most that `used` may become
    uint8_t rest[112] = {};
};
#pragma pack(pop)
static_assert(sizeof(TableFileHeader) == 172);

constexpr uint32_t kRecordsStart = sizeof(StoreFileHead) + sizeof(TableFileHeader);
static_assert(kRecordsStart == 236);

constexpr uint32_t kTableFileCapacity = 0x4000000;  // 64 MiB
// The most room to grow in a frame or event file.
constexpr uint32_t kTableFileStep = 0x400000;  // 4 MiB

// A record: this head, then n + 1 words that say where the fields lie, then the fields.
//
//   0      36                 40 + 4n                       length
//   +------+------------------+-------------+-------------+
//   | head | n + 1 words      | field 0     | field 1     |
//   +------+------------------+-------------+-------------+
//
// Word i is (offset of field i << 8) + i; word n is the end of the last field, that is the record's
// length, << 8.
#pragma pack(push, 4)
struct RecordHead {
    uint32_t length_and_fields = 0;  // length << 8, + the number of fields n
    uint32_t tag = 0;
    uint32_t word = 0;
    int64_t previous = -1;  // the record before, as an offset from 236; -1 for none
    int64_t number = 0;
    utime time = 0;

    uint32_t length() const { return length_and_fields >> 8; }
    uint32_t fields() const { return length_and_fields & 0xFF; }
};
#pragma pack(pop)
static_assert(sizeof(RecordHead) == 36);

constexpr uint32_t kFieldsPerRecord = 2;
constexpr uint32_t kLargestRecord = 0xFFFFFF;

constexpr uint32_t empty_record_length(uint32_t fields) { return 40 + 4 * fields; }

// --- Index file: "*.tix" ------------------------------------------------------------------------
//
//   0      64      208                       file size
//   +------+-------+-------+-------+-- ... --+
//   | head | desc  | entry | entry |         |
//   +------+-------+-------+-------+-- ... --+
//
// There is one entry for each key frame and for each piece of sound. An entry is written after its
// record. Entries that are lost at the end are replaced by one for every 4 MiB of records, and such
// an entry may lead to any record, not only to a key frame. The number of entries follows from the
// file's size; the one in the descriptor lags behind while the file is written.

struct IndexDesc {
    uint32_t size = 144;
    uint32_t file_id = 0;
    TableKey key{};
    uint32_t entry_count = 0;
    uint32_t zero = 0;
    utime base_time = 0;  // pre-alarm: time of the first entry
    uint32_t plain = 0;   // 0 for pre-alarm, otherwise 1
    uint8_t rest[108] = {};
};
static_assert(sizeof(IndexDesc) == 144);

constexpr uint32_t kEntriesStart = sizeof(StoreFileHead) + sizeof(IndexDesc);
static_assert(kEntriesStart == 208);

struct IndexEntry {
    // In the first entry, the record's number. In all others, the record's number minus that of the
    // file's first record.
    uint32_t number = 0;
    uint32_t offset = 0;  // of the record, from 236
    utime time = 0;
};
static_assert(sizeof(IndexEntry) == 16);

struct PrealarmIndexEntry {
    IndexEntry entry;
    uint32_t length_and_delta = 0;  // record length, + bits 32-39 of (time - base time) << 24
    uint32_t delta = 0;             // bits 0-31 of (time - base time)
};
static_assert(sizeof(PrealarmIndexEntry) == 24);

// --- Schema file: "dbschema.dat" ----------------------------------------------------------------
//
// Records one after the other:
//
//     0  SchemaHead           a StoreFileHead of kind kSchemaFile
//    64  StateRecord
//   140  IdentityRecord
//   196  StorageRecord        this storage
//   228  TableHead
//   240  TableRecord + FieldRecord x its field_count              x TableHead::highest_id
//        AllocationHead
//        AllocationListHead + TableKey x pair_count + AllocationRecord
//        PartitionHead
//        PartitionEntry [+ FileListHead + TableFileDesc x count]  x 32 x tables
//        kStoreVersion        the end mark
//
// Each save replaces the whole file. An opening changes only the state, in place.

struct StateRecord {
    uint32_t size = 76;
    uint32_t zero = 0;
    uint32_t open = 0;  // 1 while an engine records here; an open that finds 1 knows of a crash
    // MD5 of the whole file, taken with zeros in this field. It guards against a single wrong byte
    // in a name or a time, which would hide whole recordings. All zeros: the file has no digest,
    // and is believed as it stands.
    std::array<uint8_t, 16> digest = {};
    // Each opening for recording writes a new mark. By its mark, a recorder whose drive was away
    // knows that this is still its storage, and that nobody else has recorded there. Earlier
    // versions write zeros.
    ZNGUID mark{};
    uint8_t rest[32] = {};
};
static_assert(sizeof(StateRecord) == 76);

struct IdentityRecord {
    uint32_t size = 56;
    uint32_t zero = 0;
    ZNGUID type_id{};
    ZNGUID database_id{};
    uint8_t rest[16] = {};
};
static_assert(sizeof(IdentityRecord) == 56);

struct StorageRecord {
    uint32_t size = 32;
    uint32_t id = 0;
    int64_t allotted = 0;  // bytes that the database may use here
    uint32_t order = 0;
    uint8_t rest[12] = {};
};
static_assert(sizeof(StorageRecord) == 32);

struct TableHead {
    uint32_t size = 12;
    uint32_t count = 0;
    uint32_t highest_id = 0;  // readers take this as the number of tables that follow
};
static_assert(sizeof(TableHead) == 12);

struct TableRecord {
    uint32_t size = 160;
    uint32_t id = 0;
    uint32_t field_count = 0;
    uint32_t zero = 0;
    char16_t name[72] = {};
};
static_assert(sizeof(TableRecord) == 160);

struct FieldRecord {
    char16_t name[32] = {};
};
static_assert(sizeof(FieldRecord) == 64);

struct AllocationHead {
    uint32_t size = 16;
    uint32_t one = 1;
    uint32_t rest[2] = {};
};
static_assert(sizeof(AllocationHead) == 16);

struct AllocationListHead {
    uint32_t size = 24;
    uint32_t storage_id = 0;
    uint32_t pair_count = 0;
    uint32_t record_count = 1;
    uint32_t rest[2] = {};
};
static_assert(sizeof(AllocationListHead) == 24);

#pragma pack(push, 4)
struct AllocationRecord {
    uint32_t size = 68;
    uint32_t storage_id = 0;
    uint32_t word = 0;  // set by BDBEngine::SaveStorageSchema(); the store itself doesn't use it
    int64_t allotted = 0;
    int64_t figure = 0;         // the room left on the current storage; on others `allotted`
    utime overwrite_limit = 0;  // the last overwriting deleted nothing newer than this
    uint32_t current = 0;       // the storage's id once it has been the current one; before that 0
    uint8_t rest[28] = {};
};
#pragma pack(pop)
static_assert(sizeof(AllocationRecord) == 68);

struct PartitionHead {
    uint32_t size = 24;
    uint32_t count = 0;
    uint32_t rest[4] = {};
};
static_assert(sizeof(PartitionHead) == 24);

struct PartitionEntry {
    uint32_t size = 16;
    uint32_t list_count = 0;
    TableKey key{};
};
static_assert(sizeof(PartitionEntry) == 16);

struct FileListHead {
    uint32_t size = 24;
    uint32_t count = 0;
    uint32_t storage_id = 0;
    uint32_t rest[3] = {};
};
static_assert(sizeof(FileListHead) == 24);

// What the catalogue knows of one table file. In the schema file, 96 unused bytes follow each
// descriptor. They are left out in memory, where there may be a million descriptors.
struct TableFileDesc {
    uint32_t size = 144;
    uint32_t file_id = 0;
    int64_t first_number = 0;
    int64_t last_number = 0;
    utime first_time = 0;
    utime last_time = 0;
    uint32_t record_count = 0;
    uint32_t file_size = 0;
};
using TableFileDescRest = std::array<uint8_t, 96>;
static_assert(sizeof(TableFileDesc) + sizeof(TableFileDescRest) == 144);

// --- Timeline: "TimeInfo.tlx" -------------------------------------------------------------------
//
//   0      12      52                12 + 40n     28 + 40n
//   +------+-------+-------+-- ... --+------------+
//   | head | item  | item  |         | MD5 of all |
//   +------+-------+-------+-- ... --+------------+
//
// A new file is the head alone. Readers hold the file open while it changes in place, so they take
// as many items as the head says and the size allows, and pass over items with nothing in them.
//
// A long timeline grows without its digest, because a new digest means reading the whole file. The
// digest is added within minutes.

struct TimelineHead {
    uint32_t size = 12;
    uint32_t count = 0;
    uint32_t channel = 0;
};
static_assert(sizeof(TimelineHead) == 12);

// One recorded span. Spans with kRecAudio form one list, all others another; in each the spans are
// in order and do not overlap. The file holds both lists merged by start. On equal starts, the span
// without kRecAudio comes first.
struct tagEXTTLItem {
    utime start = 0;
    utime end = 0;
    uint32_t channel = 0;
    uint32_t in_use = 0;
    uint32_t kind = 0;  // bits of RecordKind
    uint32_t reserved = 0;
    // The event source that began the span, as a bit: 8 for source 3. The span with the seconds
    // before an event has the camera's bit instead. In a native backup, all spans of pictures have
    // the camera's number.
    uint64_t sources = 0;
    bool operator==(const tagEXTTLItem&) const = default;
};
static_assert(sizeof(tagEXTTLItem) == 40);

constexpr uint32_t kDigestSize = 16;

}  // namespace zn
