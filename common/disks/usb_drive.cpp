#include "common/disks/usb_drive.h"

#include "common/sync/threads.h"
#include "platform/disks/drives.h"
#include "platform/disks/whole_drive.h"

namespace zn {

int IsUsbDrive(char16_t letter) {
    const auto drive = platform::find_drive(letter);
    return drive && drive->usb && platform::drive_space(letter);
}

int IsExistUsbDrive() {
    using platform::DriveKind;
    const auto drives = platform::drives();
    for (const platform::Drive& drive : *drives) {
        const bool disk = drive.kind == DriveKind::kFixed || drive.kind == DriveKind::kRemovable;
        if (drive.letter > 'B' && disk && IsUsbDrive(drive.letter)) return 1;
    }
    return 0;
}

int RemoveUsbDrive(char16_t letter) {
    if (!IsUsbDrive(letter)) return 0;
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (attempt) thr_sleep_ms(500);
        if (platform::eject_drive(letter)) return 1;
    }
    return 0;
}

}  // namespace zn
