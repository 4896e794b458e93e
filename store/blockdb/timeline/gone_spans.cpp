#include "store/blockdb/timeline/gone_spans.h"

#include <algorithm>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/text/format.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/timeline/time_range_list.h"

namespace zn {
namespace {

// A year of backups looks back no further than at some hundred spans a week.
constexpr int64_t kMost = 20'000;
constexpr uint32_t kSpan = sizeof(GoneSpan);

std::u16string path_of_gone(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeGone.dat";
}

std::u16string path_of_recorded(const std::u16string& folder, char16_t drive, uint32_t channel) {
    return platform::format(u"%s\\%c%02d.dat", folder, drive, channel + 1);
}

int64_t count_in(FileIO& file) { return std::max<int64_t>(file.GetFileSize64() / kSpan, 0); }

std::vector<GoneSpan> read_last(FileIO& file, int64_t count) {
    const int64_t all = count_in(file), first = std::max<int64_t>(all - count, 0);
    std::vector<GoneSpan> spans(all - first);
    const uint32_t size = static_cast<uint32_t>(spans.size() * kSpan);
    if (size && file.ReadAt(first * kSpan, spans.data(), size) != size) spans.clear();
    return spans;
}

void add(std::vector<GoneSpan>& gone, const GoneSpan& span) {
    // With a keep period, a minute goes each minute.
    if (!gone.empty() && gone.back().kind == span.kind && gone.back().end == span.start) {
        gone.back().end = span.end;
    } else {
        gone.push_back(span);
    }
}

void append(const std::u16string& path, const std::vector<GoneSpan>& spans) {
    if (spans.empty()) return;
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileWrite | kShareAll) &&
        !file.Open(path.c_str(), kFileRead | kFileWrite | kFileCreateNew | kShareAll))
        return;
    const int64_t count = count_in(file);
    const bool is_long = count > kMost;
    std::vector<GoneSpan> all = read_last(file, is_long ? kMost / 2 : 1);  // the last may grow
    for (const GoneSpan& span : spans) add(all, span);
    const int64_t first = is_long ? 0 : std::max<int64_t>(count - 1, 0);
    const uint32_t size = static_cast<uint32_t>(all.size() * kSpan);
    if (file.WriteAt(first * kSpan, all.data(), size) == size)
        file.SetFileSize64(first * kSpan + size);
}

std::vector<GoneSpan> read(const std::u16string& path, int64_t count) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return {};
    return read_last(file, count);
}

}  // namespace

void note_gone(const std::u16string& storage, uint32_t channel,
               const std::vector<tagEXTTLItem>& spans, utime before, uint32_t table) {
    std::vector<GoneSpan> going;
    for (const tagEXTTLItem& span : spans) {
        if (span.start < before && (!table || table_of_kind(span.kind) == table))
            going.push_back({span.start, std::min<utime>(span.end, before), span.kind});
    }
    append(path_of_gone(storage, channel), going);
}

std::vector<GoneSpan> read_gone(const std::u16string& storage, uint32_t channel) {
    return read(path_of_gone(storage, channel), kMost);
}

void note_recorded(const std::u16string& folder, char16_t drive, uint32_t channel,
                   const std::vector<tagEXTTLItem>& spans) {
    const std::u16string path = path_of_recorded(folder, drive, channel);
    const std::vector<GoneSpan> last = read(path, 1);
    const utime noted = last.empty() ? 0 : last[0].end;
    std::vector<GoneSpan> later;
    for (const tagEXTTLItem& span : spans) {
        // One that has grown since goes on where it ended.
        if (span.end > noted) later.push_back({std::max(span.start, noted), span.end, span.kind});
    }
    if (!later.empty()) fs_mak_dir(folder.c_str());
    append(path, later);
}

std::vector<GoneSpan> read_recorded(const std::u16string& folder, uint32_t channel) {
    std::vector<GoneSpan> all;
    for (char16_t drive = u'A'; drive <= u'Z'; drive++) {
        const std::vector<GoneSpan> spans = read(path_of_recorded(folder, drive, channel), kMost);
        all.insert(all.end(), spans.begin(), spans.end());
    }
    return all;
}

void forget_recorded(const std::u16string& folder, uint32_t channel, utime after) {
    for (char16_t drive = u'A'; drive <= u'Z'; drive++) {
        const std::u16string path = path_of_recorded(folder, drive, channel);
        std::vector<GoneSpan> spans = read(path, kMost);
        if (spans.empty() || spans.back().end <= after) continue;
        std::erase_if(spans, [&](const GoneSpan& span) { return span.start > after; });
        if (!spans.empty()) spans.back().end = std::min(spans.back().end, after);
        fs_replace_file(path.c_str(), spans.data(), spans.size() * kSpan);
    }
}

}  // namespace zn
