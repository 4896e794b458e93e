#include "store/blockdb/timeline/gone_spans.h"

#include <algorithm>

#include "common/files/file_io.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/timeline/time_range_list.h"

namespace zn {
namespace {

// A year of backups looks back no further than at some hundred spans a week.
constexpr int64_t kMost = 20'000;
constexpr uint32_t kSpan = sizeof(GoneSpan);

std::u16string path_of(const std::u16string& storage, uint32_t channel) {
    return channel_folder(storage, channel) + u"\\TimeGone.dat";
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

}  // namespace

void note_gone(const std::u16string& storage, uint32_t channel,
               const std::vector<tagEXTTLItem>& spans, utime before, uint32_t table) {
    std::vector<GoneSpan> going;
    for (const tagEXTTLItem& span : spans) {
        if (span.start < before && (!table || table_of_kind(span.kind) == table))
            going.push_back({span.start, std::min<utime>(span.end, before), span.kind});
    }
    if (going.empty()) return;
    FileIO file;
    const std::u16string path = path_of(storage, channel);
    if (!file.Open(path.c_str(), kFileRead | kFileWrite | kShareAll) &&
        !file.Open(path.c_str(), kFileRead | kFileWrite | kFileCreateNew | kShareAll))
        return;
    const int64_t count = count_in(file);
    const bool is_long = count > kMost;
    std::vector<GoneSpan> gone = read_last(file, is_long ? kMost / 2 : 1);  // the last may grow
    for (const GoneSpan& span : going) add(gone, span);
    const int64_t first = is_long ? 0 : std::max<int64_t>(count - 1, 0);
    const uint32_t size = static_cast<uint32_t>(gone.size() * kSpan);
    if (file.WriteAt(first * kSpan, gone.data(), size) == size)
        file.SetFileSize64(first * kSpan + size);
}

std::vector<GoneSpan> read_gone(const std::u16string& storage, uint32_t channel) {
    FileIO file;
    if (!file.Open(path_of(storage, channel).c_str(), kFileRead | kShareAll)) return {};
    return read_last(file, kMost);
}

}  // namespace zn
