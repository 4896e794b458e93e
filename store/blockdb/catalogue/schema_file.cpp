#include "store/blockdb/catalogue/schema_file.h"

#include <errno.h>

#include <algorithm>
#include <bit>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"

namespace zn {

namespace {

constexpr char16_t kSchema[] = u"\\dbschema.dat";
constexpr char16_t kBackup[] = u"\\dbschema.bak";
constexpr char16_t kRecorderBackup[] = u"\\dbschemabak.bak";
constexpr const char16_t* kSchemas[] = {kSchema, kBackup, kRecorderBackup};  // the best one first

std::vector<uint8_t> read_file(const std::u16string& path) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return {};
    const int64_t size = file.GetFileSize64();
    if (size <= 0 || size > INT32_MAX) return {};
    std::vector<uint8_t> bytes(size);
    bytes.resize(file.ReadAt(0, bytes.data(), static_cast<uint32_t>(size)));
    return bytes;
}

std::optional<SchemaImage> read_image(const std::u16string& path) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return {};
    const SchemaSource source = [&](std::span<uint8_t> to) {
        return file.Read(to.data(), static_cast<uint32_t>(to.size()));
    };
    return parse_schema(source, file.GetFileSize64());
}

template <class Record>
bool read_record(const std::u16string& storage, int64_t place, Record& record) {
    FileIO file;
    return file.Open((storage + kSchema).c_str(), kFileRead | kShareAll) &&
           file.ReadAt(place, &record, sizeof(record)) == sizeof(record);
}

// Fails when the storage's folder is missing, and doesn't make it: another disk may have been
// mounted at the storage's path a moment ago, and must not get such a folder.
bool copy_hidden(const std::u16string& from, const std::u16string& to) {
    const std::vector<uint8_t> bytes = read_file(from);
    if (bytes.empty() || !fs_replace_file(to.c_str(), bytes.data(), bytes.size())) return false;
    fs_attr_mod(to.c_str(), kAttrHidden, 0);
    return true;
}

}  // namespace

std::optional<StoredSchema> read_schema(const std::u16string& storage) {
    for (const char16_t* name : kSchemas) {
        if (auto image = read_image(storage + name)) {
            return StoredSchema{std::move(*image), name == kSchema};
        }
    }
    return {};
}

std::optional<ZNGUID> read_database_id(const std::u16string& storage) {
    IdentityRecord identity;
    constexpr int64_t kPlace = sizeof(StoreFileHead) + sizeof(StateRecord);
    if (!read_record(storage, kPlace, identity)) return {};
    return identity.database_id;
}

bool has_schema(const std::u16string& storage) {
    return std::ranges::any_of(
        kSchemas, [&](const char16_t* name) { return fs_is_exist((storage + name).c_str()) != 0; });
}

bool write_schema(const std::u16string& storage, const SchemaImage& image,
                  const std::function<bool()>& is_there) {
    const std::vector<uint8_t> bytes = build_schema(image);
    return platform::replace_content(platform::find_path(storage + kSchema),
                                     {reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                     is_there);
}

// Replaces a schema that cannot be read, or that this user may not write. The new one has the old
// one's content, or a backup's if the old one cannot be read. Without either, the next open makes a
// new schema from the table files. False when the drive fails.
static bool replace_schema(const std::u16string& storage, const ZNGUID& mark) {
    auto known = read_schema(storage);
    if (!known) return takes_files(storage);
    known->image.open = true;
    known->image.mark = mark;
    return write_schema(storage, known->image);
}

bool mark_schema_open(const std::u16string& storage, const ZNGUID& mark) {
    const std::u16string path = storage + kSchema;
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileWrite | kShareAll)) {
        // A missing schema needs no mark: without a whole schema, the next open looks at all files.
        return errno == ENOENT ? fs_is_dir(storage.c_str()) : replace_schema(storage, mark);
    }
    StateRecord state;
    constexpr int64_t kPlace = sizeof(StoreFileHead), kEnd = kPlace + sizeof(state);
    if (file.GetFileSize64() < kEnd) return true;
    if (file.ReadAt(kPlace, &state, sizeof(state)) != sizeof(state)) {
        file.Close();
        return replace_schema(storage, mark);
    }
    if (state.open) return true;
    state = {.open = 1, .mark = mark};
    return file.WriteAt(kPlace, &state, sizeof(state)) == sizeof(state) && file.Flush();
}

std::optional<ZNGUID> read_mark(const std::u16string& storage) {
    StateRecord state;
    if (!read_record(storage, sizeof(StoreFileHead), state)) return {};
    // An earlier version wrote no mark, so the schema's digest takes its place.
    return state.mark == ZNGUID{} ? std::bit_cast<ZNGUID>(state.digest) : state.mark;
}

bool back_up_schema(const std::u16string& storage) {
    return copy_hidden(storage + kSchema, storage + kBackup);
}

bool back_up_schema_for_recorder(const std::u16string& storage) {
    return copy_hidden(storage + kSchema, storage + kRecorderBackup);
}

bool restore_schema(const std::u16string& storage) {
    const std::vector<uint8_t> bytes = read_file(storage + kBackup);
    return parse_schema(bytes) &&
           fs_replace_file((storage + kSchema).c_str(), bytes.data(), bytes.size());
}

SchemaImage schema_for_found_files(const IdentityRecord& identity, uint32_t storage_id,
                                   int64_t allotted) {
    SchemaImage image = empty_schema(identity, storage_id, allotted, storage_id + 100);
    image.tables = {{kAudioTable, u"_AUDIO", {u"_A_HEADER", u"_A_AUDIO"}},
                    {kEventTable, u"_EVENT", {u"_E_HEADER", u"_E_VIDEO"}},
                    {kFrameTable, u"_FRAME", {u"_F_HEADER", u"_F_VIDEO"}},
                    {kPrealarmTable, u"_PREALARM", {u"_P_HEADER", u"_P_VIDEO"}}};
    for (uint32_t i = 0; i < image.tables.size() * kPartitionsPerTable; i++) {
        const TableKey key = partition_at(i);
        image.pairs.push_back(key);
        image.partitions.push_back({.key = key, .listed = true, .files = {}});
    }
    return image;
}

}  // namespace zn
