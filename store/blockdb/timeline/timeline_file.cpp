#include "store/blockdb/timeline/timeline_file.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "common/ciphers/hash.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/results.h"
#include "store/blockdb/timeline/timeline_repair.h"

namespace zn {

namespace {

constexpr uint32_t kItem = sizeof(tagEXTTLItem);
constexpr size_t kItemsPerBlock = 10;

using Digest = std::array<uint8_t, kDigestSize>;

int64_t end_of_items(size_t count) { return sizeof(TimelineHead) + int64_t{kItem} * count; }

Digest digest_of(const TimelineHead& head, const void* items, size_t size) {
    ZnHashMD5 hash;
    Digest digest;
    hash.Init();
    hash.Update(reinterpret_cast<const uint8_t*>(&head), sizeof(head));
    hash.Update(static_cast<const uint8_t*>(items), static_cast<int>(size));
    hash.GetHashCode(digest.data());
    return digest;
}

std::optional<std::vector<uint8_t>> read_bytes(const std::u16string& path) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return {};
    const int64_t size = file.GetFileSize64();
    if (size < 0 || size > INT32_MAX) return {};
    std::vector<uint8_t> bytes(size);
    if (file.ReadAt(0, bytes.data(), static_cast<uint32_t>(size)) != size) return {};
    return bytes;
}

struct TimelineFile {
    bool readable = false;
    bool intact = false;
    std::vector<tagEXTTLItem> items;  // as they stand, unless it is intact
};

TimelineFile parse(const std::optional<std::vector<uint8_t>>& found, uint32_t channel) {
    TimelineFile result;
    if (!found) return result;
    result.readable = true;

    const std::vector<uint8_t>& bytes = *found;
    TimelineHead head;
    if (bytes.size() < sizeof(head)) return result;
    memcpy(&head, bytes.data(), sizeof(head));
    const uint8_t* data = bytes.data() + sizeof(head);
    const uint32_t room = static_cast<uint32_t>((bytes.size() - sizeof(head)) / kItem);
    const uint32_t count = head.count == 0 ? room : std::min(head.count, room);
    if (head.channel != channel) return result;

    const size_t rest = bytes.size() - sizeof(head) - size_t{count} * kItem;
    const Digest digest = digest_of(head, data, size_t{count} * kItem);
    // A file without digest is whole, too. The head alone says nothing: it may stand in the place
    // of a file that was lost.
    result.intact = rest == 0 ? count > 0 && head.count <= room
                              : rest == digest.size() &&
                                    memcmp(data + count * kItem, digest.data(), digest.size()) == 0;
    utime ends[2] = {};  // of the spans of pictures and of sound until here
    for (uint32_t i = 0; i < count; i++) {
        tagEXTTLItem item;
        memcpy(&item, data + size_t{i} * kItem, kItem);
        utime& end = ends[item.kind & kRecAudio ? 1 : 0];
        const bool follows = item.start > end && item.end >= item.start && item.end <= kLatestTime;
        if (result.intact && (!item.in_use || !follows)) continue;
        end = item.end;
        result.items.push_back(item);
    }
    return result;
}

TimelineFile read_file(const std::u16string& path, uint32_t channel) {
    return parse(read_bytes(path), channel);
}

std::u16string backup_path(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeInfo.bak";
}

}  // namespace

std::u16string timeline_path(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeInfo.tlx";
}

TimelineState read_timeline(const std::u16string& storage, uint32_t channel,
                            std::vector<tagEXTTLItem>* items) {
    const std::u16string path = timeline_path(storage, channel);
    TimelineFile file = read_file(path, channel);
    if (file.intact) {
        *items = std::move(file.items);
        return TimelineState::kRead;
    }
    // Without its storage a timeline is not absent but out of reach.
    if (!file.readable && (!fs_is_dir(storage.c_str()) || fs_is_exist(path.c_str()))) {
        return TimelineState::kUnreadable;
    }
    TimelineFile backup = read_file(backup_path(storage, channel), channel);
    if (!backup.intact) backup.items.clear();
    items->clear();
    if (!file.items.empty() || !backup.items.empty()) {
        *items = repair_timeline(backup.items, file.items, find_table_ends(storage, channel));
    }
    return file.readable || !items->empty() ? TimelineState::kRead : TimelineState::kAbsent;
}

bool is_timeline_intact(const std::u16string& storage, uint32_t channel) {
    return read_file(timeline_path(storage, channel), channel).intact;
}

bool ensure_timeline(const std::u16string& storage, uint32_t channel) {
    if (!make_channel_folder(storage, channel)) return false;
    const std::u16string path = timeline_path(storage, channel);
    if (fs_is_exist(path.c_str())) return true;
    FileIO file;
    const TimelineHead head{.channel = channel};
    return file.Open(path.c_str(), kFileWrite | kFileCreateNew | kShareAll) &&
           file.WriteAt(0, &head, sizeof(head)) == sizeof(head);
}

void set_timeline_aside(const std::u16string& storage, uint32_t channel) {
    const std::u16string aside = channel_folder(storage, channel) + u"\\TimeInfo.bad";
    fs_del_file(aside.c_str());
    fs_mov_file(timeline_path(storage, channel).c_str(), aside.c_str());
}

void flush_timeline(const std::u16string& storage, uint32_t channel) {
    FileIO file;
    const uint32_t flags = kFileRead | kFileWrite | kShareAll;
    if (file.Open(timeline_path(storage, channel).c_str(), flags)) file.Flush();
}

void back_up_timeline(const std::u16string& storage, uint32_t channel) {
    const auto bytes = read_bytes(timeline_path(storage, channel));
    if (!parse(bytes, channel).intact) return;
    // Written plainly: it is needed when the timeline itself is torn, and that is whole now.
    const std::u16string backup = backup_path(storage, channel);
    FileIO file;
    if (!file.Open(backup.c_str(), kFileWrite | kFileCreateAlways | kShareAll)) return;
    file.WriteAt(0, bytes->data(), static_cast<uint32_t>(bytes->size()));
    fs_attr_mod(backup.c_str(), kAttrHidden, 0);
}

uint32_t BDBTimelineWriter::Write(const std::u16string& storage, uint32_t channel,
                                  const std::vector<tagEXTTLItem>& items,
                                  const std::function<bool()>& is_there) {
    FileIO file;
    const uint32_t flags = kFileRead | kFileWrite | kShareAll;
    if (!file.Open(timeline_path(storage, channel).c_str(), flags) || !is_there()) {
        return kStoreCannotOpen;
    }
    // Another length than it was left with: it is not that file any more.
    if (file.GetFileSize64() != end_of_items(written_.size()) + kDigestSize) written_.clear();
    const auto changed = std::ranges::mismatch(items, written_).in1 - items.begin();
    const size_t first = changed / kItemsPerBlock * kItemsPerBlock;
    written_.clear();  // until all of it is in the file

    // At every moment a reader, or whoever opens the file after a crash, finds a true list: of the
    // old length while the spans change (what is behind them repeats earlier ones), then of the
    // new.
    const TimelineHead head{.count = static_cast<uint32_t>(items.size()), .channel = channel};
    const Digest digest = digest_of(head, items.data(), items.size() * kItem);
    const int64_t end = end_of_items(items.size());
    const uint32_t size = static_cast<uint32_t>((items.size() - first) * kItem);
    if ((size != 0 && file.WriteAt(end - size, items.data() + first, size) != size) ||
        !file.SetFileSize64(end + digest.size()) ||
        file.WriteAt(end, digest.data(), digest.size()) != digest.size() ||
        file.WriteAt(0, &head, sizeof(head)) != sizeof(head)) {
        return kStoreShortWrite;
    }
    written_ = items;
    return kStoreOk;
}

bool mend_timeline(const std::u16string& storage, uint32_t channel) {
    const TimelineFile file = read_file(timeline_path(storage, channel), channel);
    if (!file.readable || file.intact) return file.readable;
    std::vector<tagEXTTLItem> items;
    return read_timeline(storage, channel, &items) == TimelineState::kRead &&
           BDBTimelineWriter().Write(storage, channel, items) == kStoreOk;
}

}  // namespace zn
