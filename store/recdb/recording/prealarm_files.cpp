#include "store/recdb/recording/prealarm_files.h"

#include <algorithm>
#include <utility>

#include "store/blockdb/table_writer.h"

namespace zn {

void PrealarmFiles::BeginFile() { table_.OpenNewFile(); }

void PrealarmFiles::Extend(utime time) {
    const uint32_t id = table_.GetFileId();
    if (files_.empty() || files_.back().id != id) files_.push_back({id, time, time});
    files_.back().end = time;
}

void PrealarmFiles::DeleteBefore(utime time) {
    // The current file stays, however old its last record is.
    std::erase_if(files_, [&](const File& file) {
        return file.end < time && table_.SelectFile(file.id) != kStoreBadKind;
    });
}

void PrealarmFiles::DeleteAll() {
    for (const File& file : std::exchange(files_, {})) table_.CloseAndSelect(file.id);
}

PrealarmFiles::Span PrealarmFiles::Keep(utime since) {
    Span kept;
    table_.CloseFile();
    for (const File& file : std::exchange(files_, {})) {
        if (file.end <= since) {
            table_.CloseAndSelect(file.id);
            continue;
        }
        if (kept.start == 0) kept.start = file.start;
        kept.end = file.end;
    }
    return kept;
}

}  // namespace zn
