#include "store/blockdb/timeline/recorded_spans.h"

#include <algorithm>
#include <ranges>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/text/format.h"
#include "store/blockdb/files/table/record_walk.h"

namespace zn {
namespace {

// The most spans in a file: 48 MB, or almost four years with a recording each minute. When a file
// has more, its older half is deleted.
constexpr int64_t kMost = 2'000'000;
constexpr uint32_t kSpan = sizeof(RecordedSpan);

std::u16string path_of(const std::u16string& folder, char16_t drive, uint32_t channel) {
    return platform::format(u"%s\\%c%02d.dat", folder, drive, channel + 1);
}

int64_t count_in(FileIO& file) { return std::max<int64_t>(file.GetFileSize64() / kSpan, 0); }

std::vector<RecordedSpan> read(FileIO& file, int64_t first, int64_t end) {
    std::vector<RecordedSpan> spans(std::max<int64_t>(end - first, 0));
    const uint32_t size = static_cast<uint32_t>(spans.size() * kSpan);
    if (size && file.ReadAt(first * kSpan, spans.data(), size) != size) spans.clear();
    return spans;
}

// The index of the first span that ends after `time`.
int64_t find(FileIO& file, utime time) {
    const auto ends_before = [&](int64_t index) {
        RecordedSpan span;
        file.ReadAt(index * kSpan, &span, kSpan);
        return span.end <= time;
    };
    return *std::ranges::partition_point(std::views::iota(int64_t{0}, count_in(file)), ends_before);
}

}  // namespace

void note_recorded(const std::u16string& folder, char16_t drive, uint32_t channel,
                   const std::vector<tagEXTTLItem>& spans) {
    if (spans.empty()) return;
    const std::u16string path = path_of(folder, drive, channel);
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileWrite | kShareAll)) {
        fs_mak_dir(folder.c_str());
        if (!file.Open(path.c_str(), kFileRead | kFileWrite | kFileCreateNew | kShareAll)) return;
    }
    const int64_t count = count_in(file), last = std::max<int64_t>(count - 1, 0);
    std::vector<RecordedSpan> all = read(file, count > kMost ? count - kMost / 2 : last, count);
    const utime noted = all.empty() ? 0 : all.back().end;
    if (spans.back().end <= noted) return;
    for (const tagEXTTLItem& span : spans) {
        if (span.end <= noted) continue;
        // A span may have been noted while it still grew. So the last noted span is extended when
        // this one continues it.
        if (!all.empty() && all.back().kind == span.kind && all.back().end >= span.start) {
            all.back().end = span.end;
        } else {
            all.push_back({std::max(span.start, noted), span.end, span.kind, drive});
        }
    }
    const int64_t place = count > kMost ? 0 : last * kSpan;
    const uint32_t size = static_cast<uint32_t>(all.size() * kSpan);
    if (file.WriteAt(place, all.data(), size) == size) file.SetFileSize64(place + size);
}

std::vector<RecordedSpan> read_recorded(const std::u16string& folder, uint32_t channel, utime from,
                                        utime to) {
    std::vector<RecordedSpan> all;
    for (char16_t drive = u'A'; drive <= u'Z'; drive++) {
        FileIO file;
        if (!file.Open(path_of(folder, drive, channel).c_str(), kFileRead | kShareAll)) continue;
        const int64_t first = find(file, from), end = std::min(find(file, to) + 1, count_in(file));
        for (RecordedSpan span : read(file, first, end)) {
            span.drive = drive;  // older versions have not noted it
            if (span.start <= to) all.push_back(span);
        }
    }
    return all;
}

void forget_recorded(const std::u16string& folder, uint32_t channel, utime after) {
    for (char16_t drive = u'A'; drive <= u'Z'; drive++) {
        FileIO file;
        if (!file.Open(path_of(folder, drive, channel).c_str(), kFileRead | kFileWrite | kShareAll))
            continue;
        int64_t count = find(file, after);
        RecordedSpan last;
        if (file.ReadAt(count * kSpan, &last, kSpan) == kSpan && last.start < after) {
            last.end = after;
            file.WriteAt(count++ * kSpan, &last, kSpan);
        }
        file.SetFileSize64(count * kSpan);
    }
}

}  // namespace zn
