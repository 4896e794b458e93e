// Checks the folders of a storage that was just opened. Corrects its lists where files are missing,
// new or of another length, and renames files whose names are in capitals. That takes long after
// years of recording, so the storage's thread does it while recording goes on.
#pragma once

#include <utility>
#include <vector>

#include "store/blockdb/core/storage.h"

namespace zn {

class FolderCheck {
 public:
    // When files are gone after a crash, they were being overwritten, and the check cuts them from
    // the timelines. Without a crash, somebody has deleted them. The timelines then keep them, so
    // that playback can tell what is missing.
    explicit FolderCheck(BDBStorage& storage) : storage_(storage) {}
    // Checks one more folder, or a few more files. Returns true when everything was checked, or
    // when the drive has failed.
    bool operator()();

 private:
    void Look(uint32_t channel);
    void CutTimeline(const BDBFileList& list);

    BDBStorage& storage_;
    uint32_t channels_done_ = 0;
    std::vector<std::pair<std::shared_ptr<BDBFileList>, std::vector<TableFileDesc>>> listed_;
};

}  // namespace zn
