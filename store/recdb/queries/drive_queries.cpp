#include "store/recdb/queries/drive_queries.h"

#include <algorithm>
#include <utility>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"
#include "store/recdb/playback/reader.h"

namespace zn {

// Whether a storage without a schema has files of any channel. Such a storage must not be moved
// aside: its schema was lost, or is still being copied, and can be made anew from the files.
static bool has_files(const std::u16string& storage) {
    uint32_t channel = 0;
    while (channel < kPartitionsPerTable && names_of_channel(storage, channel).empty()) channel++;
    return channel < kPartitionsPerTable;
}

static uint32_t find_use(char16_t drive) {
    const std::pair<std::u16string, DriveUse> storages[] = {{storage_path(drive), kDriveRecorded},
                                                            {released_path(drive), kDriveReleased}};
    for (const auto& [path, use] : storages) {
        if (!fs_is_dir(path.c_str())) continue;
        return has_schema(path) || has_files(path) || !move_aside(path) ? use : kDriveFreed;
    }
    return fs_is_dir(freed_path(drive).c_str()) ? kDriveFreed : kDriveUnused;
}

uint32_t GetZNBDriveInfoW(char16_t drive, uint64_t& total, uint64_t& usable, uint64_t& free) {
    total = usable = free = 0;
    drive |= 0x20;  // lower case
    if (drive < u'a' || drive > u'z') return kStoreBadArgument;
    const auto space = platform::drive_space(drive);
    if (!space) return kDriveUnreadable;
    total = space->total;
    const uint32_t use = find_use(drive);
    if (use == kDriveRecorded || use == kDriveReleased) {
        usable = total - std::min(total, kSpaceLowMark);
    } else {
        free = space->free;
    }
    return use;
}

uint64_t GetBackupSize(ZNBEngine* engine, const tagZNBOpen* open, uint64_t channels, utime from,
                       utime to, uint32_t& width, uint32_t& height, uint32_t& count,
                       uint32_t kinds) {
    if (!engine || !open || from == 0 || to == 0) return 0;
    uint64_t total = 0;
    width = height = count = 0;
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        ZNBReader* reader = nullptr;
        if (!(channels >> channel & 1) || engine->CreateReader({.channel = channel}, &reader)) {
            continue;
        }
        reader->SetStorages(*open);
        int64_t bytes;
        uint32_t pictures;
        SIZE size;
        reader->GetRangeSize(from, to, &bytes, &size, &pictures, kinds);
        engine->CloseReader(reader);
        total += bytes;
        count += pictures;
        width = std::max<uint32_t>(width, size.cx);
        height = std::max<uint32_t>(height, size.cy);
    }
    return total;
}

}  // namespace zn
