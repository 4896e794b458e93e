// What a user can choose for a backup, and which choices go together. Needs no window.
#pragma once

#include <optional>

#include "app/context/lists/backup_job.h"
#include "app/panels/shared/choices.h"
#include "client/media/backup/backup_kinds.h"
#include "services/storage/stg_device.h"

namespace zn {

using BackupDevice = PKB_DEV_INFO_RSP::Device;

// Where a backup can go.
inline constexpr Choice kBackupMedia[] = {{u"IDS_BAK_REMOVABLE", DT_REMOVABLE},
                                          {u"IDS_BAK_FIXED", DT_FIXED},
                                          {u"IDS_BAK_REMOTE", DT_REMOTE},
                                          {u"IDS_BAK_CD", DT_CDRW},
                                          {u"IDS_BAK_DVD", DT_DVDRW}};

struct BackupChoices {
    static constexpr uint32_t kEveryKind = ~0u;

    BakType format = kBakNative;
    uint64_t cameras = 0;
    utime from = 0, to = 0;
    utime moment = 0;  // used by picture formats instead of `from` and `to`
    uint32_t kinds = kEveryKind;
    bool audio = true;
    int32_t compressor = 0, quality = 0;
    bool shows_watermark = false, shows_caption = false;
    std::optional<BackupDevice> device;
    std::u16string folder;
    std::optional<uint64_t> size;  // of the recordings, once the recorder has told it

    bool is_pictures() const { return bak_kind(format).is_pictures; }
    bool takes_one_camera() const { return bak_kind(format).takes_one_camera; }
    uint32_t copied_kinds() const { return bak_kind(format).chooses_kinds ? kinds : kEveryKind; }
    std::optional<uint64_t> size_of_copy() const;  // once the recordings' size is known

    // The id of the text that says why these choices make no backup, or null.
    const char16_t* refusal() const;
    // The job, without its recorder. Fields that the format does not use are 0.
    tagInstBakupItem item() const;
};

// The medium under which the device is offered, as a bit of drivetype; 0 when it is not offered.
uint32_t medium_of(const BackupDevice& device);
bool is_disc(const BackupDevice& device);
std::u16string root_of(const BackupDevice& device);  // "E:\"
// The folder that is proposed, usually root_of(device). But one drive letter may stand for all USB
// sticks, each with a folder of its own. For such a device of this PC (`is_here`), this is the
// folder of the stick that was plugged in last.
std::u16string first_folder(const BackupDevice& device, bool is_here);

}  // namespace zn
