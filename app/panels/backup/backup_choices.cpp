#include "app/panels/backup/backup_choices.h"

#include <bit>

#include "app/panels/timeline/span_kinds.h"
#include "client/media/backup/backup_files.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "services/storage/stg_device.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

// A backup always reads a range. For pictures, it is the second that begins at the chosen moment.
constexpr utime kPictureRange = kSecond;

bool lies_on(const BackupDevice& device, std::u16string_view folder) {
    constexpr uint32_t kLowerCase = 0x20;
    return folder.size() >= 3 && (folder[0] | kLowerCase) == (device.letter | kLowerCase) &&
           folder.substr(1, 2) == u":\\";
}

}  // namespace

uint32_t medium_of(const BackupDevice& device) {
    for (const uint32_t medium : {DT_DVDRW, DT_CDRW, DT_REMOVABLE, DT_FIXED, DT_REMOTE}) {
        if (device.type & medium) return medium;
    }
    return 0;
}

bool is_disc(const BackupDevice& device) { return device.type & (DT_CDRW | DT_DVDRW); }

std::u16string root_of(const BackupDevice& device) {
    return {static_cast<char16_t>(device.letter), u':', u'\\'};
}

std::u16string first_folder(const BackupDevice& device, bool is_here) {
    const auto drive = is_here ? platform::find_drive(device.letter) : nullptr;
    return drive ? platform::suite_path(drive->place) : root_of(device);
}

std::optional<uint64_t> BackupChoices::size_of_copy() const {
    if (!size) return {};
    return zn::size_of_copy(bak_kind(format), *size);
}

const char16_t* BackupChoices::refusal() const {
    if (!cameras) return u"IDS_BAK_NO_CAM";
    if (takes_one_camera() && !std::has_single_bit(cameras)) return u"IDS_BAK_ONE_CAM";
    if (!is_pictures() && from >= to) return u"IDS_BAK_WRONG_TIME";
    if (!device) return u"IDS_BAK_NO_DEVICE";
    if (!is_disc(*device) && !lies_on(*device, folder)) return u"IDS_BAK_WRONG_FOLDER";
    if (!is_pictures() && (size == 0u || copied_kinds() == 0)) return u"IDS_BAK_NOTHING";
    if (size_of_copy() > bak_kind(format).largest) return u"IDS_BAK_TOO_LARGE";
    return nullptr;
}

tagInstBakupItem BackupChoices::item() const {
    tagInstBakupItem item;
    item.backuptype = format;
    item.cambit = cameras;
    item.starttime = is_pictures() ? moment : from;
    item.endtime = is_pictures() ? moment + kPictureRange : to;
    if (is_pictures()) {
        item.watermarkosd = shows_watermark;
        item.frameinfoosd = shows_caption;
    } else {
        item.audio = audio;
        // While the range is still being recorded, only its beginning has been measured, so the
        // size stays 0.
        if (to <= trusted_now()) item.backupsize = size.value_or(0);
    }
    if (bak_kind(format).chooses_kinds)
        item.evtmask = audio ? kinds | kRecAudio : kinds & ~kRecAudio;
    if (bak_kind(format).is_encoded_anew) item.avicps = compressor, item.quality = quality;
    if (device) {
        item.device = static_cast<int32_t>(device->index);
        item.storagetype = medium_of(*device);
        item.driver = is_disc(*device) ? device->name : root_of(*device);
        if (!is_disc(*device)) item.path = folder;
    }
    return item;
}

}  // namespace zn
