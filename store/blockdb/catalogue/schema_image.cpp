#include "store/blockdb/catalogue/schema_image.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "common/ciphers/hash.h"

namespace zn {

namespace {

using Digest = decltype(StateRecord::digest);
constexpr size_t kDigestPlace = sizeof(StoreFileHead) + offsetof(StateRecord, digest);

void add_to(ZnHashMD5& hash, std::span<const uint8_t> bytes) {
    hash.Update(bytes.data(), static_cast<int>(bytes.size()));
}

// Adds a file's first bytes, with zeros in place of the digest itself.
void add_start_to(ZnHashMD5& hash, std::span<const uint8_t> bytes) {
    add_to(hash, bytes.first(std::min(bytes.size(), kDigestPlace)));
    if (bytes.size() < kDigestPlace + sizeof(Digest)) return;
    add_to(hash, Digest{});
    add_to(hash, bytes.subspan(kDigestPlace + sizeof(Digest)));
}

// Reads a schema in pieces. After years it has 100 MB, and filling one buffer of that size would
// more than double the time that the recorder needs to start.
class Reader {
 public:
    Reader(const SchemaSource& source, uint64_t size) : source_(source), unread_(size) {}

    template <class Record>
    bool plain(Record& record) {
        return take(reinterpret_cast<uint8_t*>(&record), sizeof(Record));
    }
    // A record that begins with its size.
    template <class Record>
    bool sized(Record& record) {
        return plain(record) && record.size == sizeof(Record);
    }
    // Whether a count from the file can be true.
    bool holds(uint32_t count, size_t record_size) const {
        return count <= (unread_ + piece_.size()) / record_size;
    }
    // Reads the rest. Returns the file's last word, and its digest.
    std::pair<uint32_t, Digest> finish() {
        while (next_piece()) {
        }
        Digest digest;
        hash_.GetHashCode(digest.data());
        return {last_word_, digest};
    }

 private:
    bool take(uint8_t* to, size_t size) {
        while (size > 0) {
            if (piece_.empty() && !next_piece()) return false;
            const size_t part = std::min(size, piece_.size());
            to = std::copy_n(piece_.begin(), part, to);
            piece_ = piece_.subspan(part);
            size -= part;
        }
        return true;
    }
    bool next_piece() {
        const bool first = buffer_.empty();
        buffer_.resize(std::min<uint64_t>(unread_, 0x40000));
        const size_t size = buffer_.empty() ? 0 : source_(buffer_);
        piece_ = std::span(buffer_).first(size);
        unread_ -= size;
        first ? add_start_to(hash_, piece_) : add_to(hash_, piece_);
        for (uint8_t byte : piece_.last(std::min(size, sizeof(last_word_)))) {
            last_word_ = last_word_ >> 8 | uint32_t{byte} << 24;
        }
        return size > 0;
    }

    const SchemaSource& source_;
    uint64_t unread_;
    std::vector<uint8_t> buffer_;
    std::span<const uint8_t> piece_;
    ZnHashMD5 hash_;
    uint32_t last_word_ = 0;
};

template <size_t N>
std::u16string text_of(const char16_t (&text)[N]) {
    return {text, std::find(text, text + N, u'\0')};
}

template <size_t N>
void put_text(char16_t (&to)[N], const std::u16string& text) {
    text.copy(to, N - 1);
}

bool read_tables(Reader& in, std::vector<SchemaTable>& tables) {
    TableHead head;
    if (!in.sized(head) || !in.holds(head.highest_id, sizeof(TableRecord))) return false;
    for (uint32_t i = 0; i < head.highest_id; i++) {
        TableRecord record;
        if (!in.sized(record) || !in.holds(record.field_count, sizeof(FieldRecord))) return false;
        SchemaTable table{record.id, text_of(record.name), {}};
        for (uint32_t j = 0; j < record.field_count; j++) {
            FieldRecord field;
            if (!in.plain(field)) return false;
            table.fields.push_back(text_of(field.name));
        }
        tables.push_back(std::move(table));
    }
    return true;
}

bool read_allocation(Reader& in, SchemaImage& image) {
    AllocationHead head;
    AllocationListHead list;
    if (!in.sized(head) || !in.sized(list) || !in.holds(list.pair_count, sizeof(TableKey))) {
        return false;
    }
    image.pairs.resize(list.pair_count);
    for (TableKey& pair : image.pairs) {
        if (!in.plain(pair)) return false;
    }
    return in.sized(image.allocation);
}

bool read_partitions(Reader& in, SchemaImage& image) {
    PartitionHead head;
    if (!in.sized(head)) return false;
    for (uint32_t i = 0; i < image.tables.size() * kPartitionsPerTable; i++) {
        SchemaPartition& partition = image.partitions.emplace_back();
        // The key follows from the entry's place, whatever the entry says.
        partition.key = partition_at(i);
        if (i >= head.count) continue;
        PartitionEntry entry;
        if (!in.sized(entry) || entry.list_count > 1) return false;
        if (entry.list_count == 0) continue;
        FileListHead list;
        if (!in.sized(list) || list.storage_id != image.storage.id ||
            !in.holds(list.count, sizeof(TableFileDesc) + sizeof(TableFileDescRest))) {
            return false;
        }
        partition.listed = true;
        partition.files.resize(list.count);
        for (TableFileDesc& desc : partition.files) {
            TableFileDescRest rest;
            if (!in.plain(desc) || !in.plain(rest)) return false;
        }
    }
    return true;
}

class Writer {
 public:
    template <class Record>
    void put(const Record& record) {
        auto bytes = reinterpret_cast<const uint8_t*>(&record);
        bytes_.insert(bytes_.end(), bytes, bytes + sizeof(Record));
    }
    void expect(size_t more) { bytes_.reserve(bytes_.size() + more); }
    std::vector<uint8_t> take() { return std::move(bytes_); }

 private:
    std::vector<uint8_t> bytes_;
};

void put_tables(Writer& out, const std::vector<SchemaTable>& tables) {
    const uint32_t count = static_cast<uint32_t>(tables.size());
    out.put(TableHead{.count = count, .highest_id = count});
    for (const SchemaTable& table : tables) {
        TableRecord record{.id = table.id,
                           .field_count = static_cast<uint32_t>(table.fields.size())};
        put_text(record.name, table.name);
        out.put(record);
        for (const std::u16string& name : table.fields) {
            FieldRecord field;
            put_text(field.name, name);
            out.put(field);
        }
    }
}

void put_partitions(Writer& out, const SchemaImage& image) {
    size_t size = sizeof(PartitionHead) + sizeof(kStoreVersion);
    for (const SchemaPartition& partition : image.partitions) {
        size += sizeof(PartitionEntry) + sizeof(FileListHead) +
                partition.files.size() * (sizeof(TableFileDesc) + sizeof(TableFileDescRest));
    }
    out.expect(size);
    out.put(PartitionHead{.count = static_cast<uint32_t>(image.partitions.size())});
    for (const SchemaPartition& partition : image.partitions) {
        out.put(PartitionEntry{.list_count = partition.listed, .key = partition.key});
        if (!partition.listed) continue;
        out.put(FileListHead{.count = static_cast<uint32_t>(partition.files.size()),
                             .storage_id = image.storage.id});
        for (const TableFileDesc& desc : partition.files) {
            out.put(desc);
            out.put(TableFileDescRest{});
        }
    }
}

}  // namespace

std::optional<SchemaImage> parse_schema(std::span<const uint8_t> bytes) {
    const SchemaSource source = [rest = bytes](std::span<uint8_t> to) mutable {
        std::ranges::copy(rest.first(to.size()), to.begin());
        rest = rest.subspan(to.size());
        return to.size();
    };
    return parse_schema(source, bytes.size());
}

std::optional<SchemaImage> parse_schema(const SchemaSource& source, uint64_t size) {
    SchemaImage image;
    Reader in(source, size);
    if (!in.plain(image.head) || image.head.magic != kStoreMagic ||
        image.head.kind != kSchemaFile) {
        return {};
    }
    StateRecord state;
    if (!in.sized(state) || !in.sized(image.identity) || !in.sized(image.storage) ||
        !read_tables(in, image.tables) || !read_allocation(in, image) ||
        !read_partitions(in, image)) {
        return {};
    }
    const auto [last_word, digest] = in.finish();
    // The last word shows that the file was written to its end. Only the present version has it.
    if (image.head.version == kStoreVersion && last_word != kStoreVersion) return {};
    if (state.digest != Digest{} && state.digest != digest) return {};
    image.open = state.open != 0;
    return image;
}

std::vector<uint8_t> build_schema(const SchemaImage& image) {
    Writer out;
    out.put(image.head);
    out.put(StateRecord{.open = image.open, .mark = image.mark});
    out.put(image.identity);
    out.put(image.storage);
    put_tables(out, image.tables);
    out.put(AllocationHead{});
    out.put(AllocationListHead{.storage_id = image.storage.id,
                               .pair_count = static_cast<uint32_t>(image.pairs.size())});
    for (const TableKey& pair : image.pairs) out.put(pair);
    out.put(image.allocation);
    put_partitions(out, image);
    out.put(kStoreVersion);
    std::vector<uint8_t> bytes = out.take();
    ZnHashMD5 hash;
    add_start_to(hash, bytes);
    hash.GetHashCode(&bytes[kDigestPlace]);
    return bytes;
}

SchemaImage empty_schema(const IdentityRecord& identity, uint32_t storage_id, int64_t allotted,
                         uint32_t order) {
    SchemaImage image;
    image.identity = identity;
    image.storage = {.id = storage_id, .allotted = allotted, .order = order};
    image.allocation = {.storage_id = storage_id,
                        .allotted = allotted,
                        .figure = allotted,
                        .current = storage_id & 0xFFFF};
    return image;
}

}  // namespace zn
