#include "store/recdb/recording/prealarm_files.h"

#include <algorithm>
#include <utility>

#include "store/blockdb/table_writer.h"

namespace zn {

void PrealarmFiles::BeginFile() { table_.OpenNewFile(); }

bool PrealarmFiles::HasLastRecord() const {
    const auto [id, storage] = table_.GetCommitPlace();
    return !files_.empty() && files_.back().id == id && files_.back().span.storage == storage;
}

void PrealarmFiles::Extend(utime time) {
    const auto [id, storage] = table_.GetCommitPlace();
    if (!HasLastRecord()) files_.push_back({id, {storage, time, time}});
    files_.back().span.end = time;
}

void PrealarmFiles::DeleteBefore(utime time) {
    // The current file stays, however old its last record is.
    std::erase_if(files_, [&](const File& file) {
        return file.span.end < time &&
               table_.SelectFile(file.id, file.span.storage) != kStoreBadKind;
    });
}

void PrealarmFiles::DeleteAll() {
    for (const auto& [id, span] : std::exchange(files_, {})) {
        table_.CloseAndSelect(id, span.storage);
    }
}

std::vector<PrealarmFiles::Span> PrealarmFiles::Keep(utime since) {
    std::vector<Span> kept;
    table_.CloseFile();
    for (const auto& [id, span] : std::exchange(files_, {})) {
        if (span.end <= since) {
            table_.CloseAndSelect(id, span.storage);
        } else if (!kept.empty() && kept.back().storage == span.storage) {
            kept.back().end = span.end;
        } else {
            kept.push_back(span);
        }
    }
    return kept;
}

}  // namespace zn
