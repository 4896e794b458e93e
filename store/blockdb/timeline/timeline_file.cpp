#include "store/blockdb/timeline/timeline_file.h"

#include <errno.h>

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

using Spans = std::vector<tagEXTTLItem>;
using Digest = std::array<uint8_t, kDigestSize>;

constexpr uint32_t kItem = sizeof(tagEXTTLItem);
constexpr uint32_t kFileFlags = kFileRead | kFileWrite | kShareAll;

int64_t end_of_items(size_t count) { return sizeof(TimelineHead) + int64_t{kItem} * count; }

uint32_t count_items(int64_t file_size) {
    const int64_t items = std::max<int64_t>(file_size - sizeof(TimelineHead), 0);
    return static_cast<uint32_t>(items / kItem);
}

template <class T>
void add_to(ZnHashMD5& hash, const T* data, size_t count) {
    hash.Update(reinterpret_cast<const uint8_t*>(data), static_cast<int>(count * sizeof(T)));
}

Digest digest_of(ZnHashMD5& hash) {
    Digest digest;
    hash.GetHashCode(digest.data());
    return digest;
}

struct TimelineFile {
    bool readable = false;
    bool intact = false;
    bool in_order = true;  // and all items are valid spans
    int64_t rest = 0;      // bytes after the spans
    Digest digest = {};    // calculated from head and spans
    // The spans that the file has. If it is intact, spans that are invalid or overlap an earlier
    // one are left out (see drop_strays).
    ChannelSpans spans;
};

bool follows(const tagEXTTLItem& item, utime end) {
    return item.in_use && item.start > end && item.end >= item.start && item.end <= kLatestTime;
}

// Removes items that are not valid spans, or that don't begin after the end of the span before
// them.
void drop_strays(Spans& spans) {
    utime end = 0;
    std::erase_if(spans, [&](const tagEXTTLItem& item) {
        const bool stays = follows(item, end);
        if (stays) end = item.end;
        return !stays;
    });
}

// Reads the file in pieces, because after years it has tens of megabytes. With smaller pieces, a
// disk would be busy with seeking when several files are read at the same time.
TimelineFile read_file(const std::u16string& path, uint32_t channel, bool keeps_spans = true) {
    constexpr uint32_t kPiece = (1 << 20) / kItem;
    TimelineFile result;
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return result;
    const int64_t size = file.GetFileSize64();
    if (size < 0 || size > INT32_MAX) return result;
    TimelineHead head;
    if (size >= int64_t{sizeof(head)} && file.ReadAt(0, &head, sizeof(head)) != sizeof(head)) {
        return result;
    }
    result.readable = true;
    if (size < int64_t{sizeof(head)} || head.channel != channel) return result;

    const uint32_t room = count_items(size);
    const uint32_t count = head.count == 0 ? room : std::min(head.count, room);
    if (keeps_spans) {
        // Reserves enough for all spans in either list, so that neither is copied while it grows.
        // Reserved memory costs nothing until it is used.
        result.spans.pictures.reserve(count);
        result.spans.sound.reserve(count);
    }
    ZnHashMD5 hash;
    add_to(hash, &head, 1);
    std::pair<utime, bool> place;  // of the item before: its start, and whether it is sound
    utime ends[2] = {};            // where the spans of pictures and of sound end so far
    Spans piece;
    for (uint32_t done = 0; done < count; done += piece.size()) {
        piece.resize(std::min(kPiece, count - done));
        const auto bytes = static_cast<uint32_t>(piece.size() * kItem);
        if (file.ReadAt(end_of_items(done), piece.data(), bytes) != bytes) {
            const bool was_cut = file.GetFileSize64() < size;  // by the recorder, just now
            return was_cut ? read_file(path, channel, keeps_spans) : TimelineFile{};
        }
        add_to(hash, piece.data(), piece.size());
        for (const tagEXTTLItem& item : piece) {
            const bool is_sound = item.kind & kRecAudio;
            const auto before = std::exchange(place, {item.start, is_sound});
            result.in_order &= before < place && follows(item, ends[is_sound]);
            ends[is_sound] = item.end;
            if (keeps_spans)
                (is_sound ? result.spans.sound : result.spans.pictures).push_back(item);
        }
    }
    result.digest = digest_of(hash);
    const int64_t end = file.GetFileSize64();  // it may have grown meanwhile
    result.rest = end - end_of_items(count);
    // A file without a digest is intact, too, when its spans are in order. Further whole items may
    // follow them, because the recorder writes new spans before it counts them in the head. But a
    // file with nothing but a head proves nothing: it may have been made in place of a lost one.
    Digest found;
    result.intact =
        result.rest == kDigestSize
            ? file.ReadAt(end - kDigestSize, found.data(), kDigestSize) == kDigestSize &&
                  found == result.digest
            : result.rest % kItem == 0 && result.in_order && count > 0 && head.count <= room;
    if (result.intact && !result.in_order) {
        drop_strays(result.spans.pictures);
        drop_strays(result.spans.sound);
    }
    return result;
}

bool is_empty(const ChannelSpans& spans) { return spans.pictures.empty() && spans.sound.empty(); }

std::u16string backup_path(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeInfo.bak";
}

}  // namespace

std::u16string timeline_path(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeInfo.tlx";
}

Spans merge_spans(std::span<const tagEXTTLItem> pictures, std::span<const tagEXTTLItem> sound) {
    Spans all;
    all.reserve(pictures.size() + sound.size());
    // On equal starts the first list's item comes first.
    std::ranges::merge(pictures, sound, std::back_inserter(all), {}, &tagEXTTLItem::start,
                       &tagEXTTLItem::start);
    return all;
}

TimelineState read_timeline(const std::u16string& storage, uint32_t channel, ChannelSpans* spans,
                            bool* is_whole) {
    const std::u16string path = timeline_path(storage, channel);
    TimelineFile file = read_file(path, channel);
    // A timeline is not absent but out of reach when its storage is missing, or when the program
    // may not open its folder.
    const auto is_absent = [&] { return !fs_is_exist(path.c_str()) && errno == ENOENT; };
    if (!file.readable && (!is_absent() || !fs_is_dir(storage.c_str()))) {
        return TimelineState::kUnreadable;
    }
    *is_whole = file.intact && file.in_order;
    if (!file.intact) {
        TimelineFile backup = read_file(backup_path(storage, channel), channel);
        if (!backup.intact) backup.spans = {};
        if (!is_empty(file.spans) || !is_empty(backup.spans)) {
            const auto ends = find_table_ends(storage, channel);
            file.spans = repair_timeline(backup.spans, file.spans, ends);
        }
    }
    *spans = std::move(file.spans);
    return file.readable || !is_empty(*spans) ? TimelineState::kRead : TimelineState::kAbsent;
}

TimelineState read_timeline(const std::u16string& storage, uint32_t channel, Spans* items) {
    ChannelSpans spans;
    bool is_whole;
    const TimelineState state = read_timeline(storage, channel, &spans, &is_whole);
    if (state != TimelineState::kUnreadable) *items = merge_spans(spans.pictures, spans.sound);
    return state;
}

bool is_timeline_intact(const std::u16string& storage, uint32_t channel) {
    return read_file(timeline_path(storage, channel), channel, false).intact;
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
    if (file.Open(timeline_path(storage, channel).c_str(), kFileFlags)) file.Flush();
}

void back_up_timeline(const std::u16string& storage, uint32_t channel) {
    if (!is_timeline_intact(storage, channel)) return;
    // Writes over the old backup. A crash may damage it, but the timeline itself is intact now.
    const std::u16string backup = backup_path(storage, channel);
    FileIO file, copy;
    if (!file.Open(timeline_path(storage, channel).c_str(), kFileRead | kShareAll) ||
        !copy.Open(backup.c_str(), kFileWrite | kFileCreateAlways | kShareAll)) {
        return;
    }
    std::vector<uint8_t> piece(1 << 18);
    while (const uint32_t size = file.Read(piece.data(), static_cast<uint32_t>(piece.size()))) {
        if (copy.Write(piece.data(), size) != size) break;
    }
    fs_attr_mod(backup.c_str(), kAttrHidden, 0);
}

void seal_timeline(const std::u16string& storage, uint32_t channel,
                   const std::function<bool()>& may_write) {
    const std::u16string path = timeline_path(storage, channel);
    FileIO file;
    if (!file.Open(path.c_str(), kFileFlags)) return;
    const int64_t end = file.GetFileSize64();
    if (end != end_of_items(count_items(end))) return;  // it has a digest
    const TimelineFile found = read_file(path, channel, false);
    if (found.intact && found.rest == 0 && may_write()) {
        file.WriteAt(end, found.digest.data(), kDigestSize);
    }
}

uint32_t BDBTimelineWriter::Write(const std::u16string& storage, uint32_t channel,
                                  const std::vector<tagEXTTLItem>& items,
                                  const std::function<bool()>& is_there, uint32_t kept) {
    FileIO file;
    if (!file.Open(timeline_path(storage, channel).c_str(), kFileFlags) || !is_there()) {
        return kStoreCannotOpen;
    }
    const uint32_t room = count_items(file.GetFileSize64());
    TimelineHead head;
    if (kept > 0) {
        const bool is_known = file.ReadAt(0, &head, sizeof(head)) == sizeof(head) &&
                              head.channel == channel && head.count >= kept && room >= kept;
        if (!is_known) return kStoreRefused;
        if (items.empty() && head.count == kept) return kStoreOk;
    }
    head = {.count = static_cast<uint32_t>(kept + items.size()), .channel = channel};
    const int64_t end = end_of_items(head.count);
    const auto size = static_cast<uint32_t>(items.size() * kItem);

    // Readers must find a true list at every moment, even after a crash. So this removes the digest
    // first, then writes the spans while the head still has the old count, and sets the new count
    // and length last. Until then, a list that gets shorter keeps its old end, which does no harm.
    // When A B C D becomes C D, readers find C D C D, and drop the repeats. When it becomes A B,
    // they still find A B C D.
    if (!file.SetFileSize64(end_of_items(room)) ||
        (size != 0 && file.WriteAt(end - size, items.data(), size) != size) ||
        file.WriteAt(0, &head, sizeof(head)) != sizeof(head) || !file.SetFileSize64(end)) {
        return kStoreShortWrite;
    }
    if (kept > 0) return kStoreOk;
    ZnHashMD5 hash;
    add_to(hash, &head, 1);
    add_to(hash, items.data(), items.size());
    const Digest digest = digest_of(hash);
    return file.WriteAt(end, digest.data(), kDigestSize) == kDigestSize ? kStoreOk
                                                                        : kStoreShortWrite;
}

bool mend_timeline(const std::u16string& storage, uint32_t channel) {
    const TimelineFile file = read_file(timeline_path(storage, channel), channel);
    if (!file.readable || file.intact) return file.readable;
    std::vector<tagEXTTLItem> items;
    return read_timeline(storage, channel, &items) == TimelineState::kRead &&
           BDBTimelineWriter().Write(storage, channel, items) == kStoreOk;
}

}  // namespace zn
