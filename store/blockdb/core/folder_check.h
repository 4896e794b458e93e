// Looks through the folders of a storage that was just opened: for files that its lists lack, that
// are gone or have another length, and for names in capitals. Folders fill for years, so the
// drive's own thread does it, while recording goes on.
#pragma once

#include <utility>
#include <vector>

#include "store/blockdb/core/storage.h"

namespace zn {

class FolderCheck {
 public:
    // Only after a crash are timelines cut where files are gone: else somebody has deleted them,
    // and playback tells what it misses.
    explicit FolderCheck(BDBStorage& storage) : storage_(storage) {}
    // One folder, or a few files. True when all is done.
    bool operator()();

 private:
    void Look(uint32_t channel);
    void CutTimeline(const BDBFileList& list);

    BDBStorage& storage_;
    uint32_t channels_done_ = 0;
    std::vector<std::pair<std::shared_ptr<BDBFileList>, std::vector<TableFileDesc>>> listed_;
};

}  // namespace zn
