#include "services/storage/stg_device.h"

#include <algorithm>

#include "common/files/fs.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

using platform::Drive;
using platform::DriveKind;

bool is_floppy(const Drive& drive) { return drive.letter < 'C'; }

// A disc recorder on USB doesn't count, because it takes no files as a stick does.
bool is_removable(const Drive& drive) {
    return drive.kind == DriveKind::kRemovable || (drive.kind == DriveKind::kFixed && drive.usb);
}

platform::DriveTable without_removable(platform::DriveTable drives) {
    std::erase_if(drives, is_removable);
    return drives;
}

tagDeviceInfo entry(const Drive& drive, drivetype type, const std::u16string& label,
                    int recorder = 0) {
    constexpr size_t kLongestName = 259;
    return {type, recorder, drive.letter,
            platform::format(u"[%c:\\]-%s", drive.letter, label).substr(0, kLongestName)};
}

tagDeviceInfo disc_entry(const Drive& drive, const StarBurnHandler& burner, int recorder) {
    char name[StarBurnHandler::kNameSize];
    burner.GetDeviceName(recorder, name);
    const drivetype type = burner.IsDVDRWDevice(recorder)  ? DT_DVDRW
                           : burner.IsCDRWDevice(recorder) ? DT_CDRW
                                                           : DT_UNKNOWN;
    return entry(drive, type, platform::to_utf16(name), recorder);
}

}  // namespace

int StgDevice::FindDevice(drivetype) {
    burner_.FindDevices();
    const auto drives = platform::drives();
    CsGuard guard(lock_);
    others_ = without_removable(*drives);
    devices_.clear();
    int recorders = 0;
    for (const Drive& drive : *drives) {
        recorders += drive.kind == DriveKind::kDisc;
        if (is_floppy(drive)) continue;
        if (drive.kind == DriveKind::kDisc) {
            devices_.push_back(disc_entry(drive, burner_, recorders - 1));
        } else if (drive.kind != DriveKind::kNetwork) {
            const drivetype type = is_removable(drive) ? DT_REMOVABLE : DT_FIXED;
            devices_.push_back(entry(drive, type, drive.label));
        } else if (IsZnOem(kOemPim)) {
            devices_.push_back(entry(drive, DT_REMOTE, drive.label));
        }
    }
    return devices_.size();
}

int StgDevice::FindRemovableDevice() {
    const auto drives = platform::drives();
    {
        CsGuard guard(lock_);
        if (others_ == without_removable(*drives)) {
            std::erase_if(devices_, [](const auto& each) { return each.type == DT_REMOVABLE; });
            for (const Drive& drive : *drives) {
                if (is_removable(drive) && !is_floppy(drive))
                    devices_.push_back(entry(drive, DT_REMOVABLE, drive.label));
            }
            return devices_.size();
        }
    }
    return FindDevice();  // also asks the disc recorders
}

int StgDevice::AddItem(const tagDeviceInfo* device) {
    CsGuard guard(lock_);
    if (device) devices_.push_back(*device);
    return 1;
}

int StgDevice::GetDeviceCount() const {
    CsGuard guard(lock_);
    return devices_.size();
}

std::optional<tagDeviceInfo> StgDevice::GetDevice(int index) const {
    CsGuard guard(lock_);
    if (index < 0 || index >= std::ssize(devices_)) return {};
    return devices_[index];
}

std::vector<tagDeviceInfo> StgDevice::devices() const {
    CsGuard guard(lock_);
    return devices_;
}

uint32_t StgDevice::GetDriveMask(int no_store, int no_c, int no_a_b, int fixed_or_removable_only,
                                 int no_network, char16_t* first_root) {
    uint32_t offered = 0;
    platform::leave_drives_that_hang();
    const auto drives = platform::drives();
    for (const Drive& drive : *drives) {
        const std::u16string root = platform::format(u"%c:\\", drive.letter);
        const bool network = drive.kind == DriveKind::kNetwork;
        if ((no_c && drive.letter == 'C') || (no_a_b && is_floppy(drive)) ||
            (no_network && network) ||
            (fixed_or_removable_only && (network || drive.kind == DriveKind::kDisc)) ||
            (no_store && fs_is_exist((root + u"ZNB\\dbschema.dat").c_str()))) {
            continue;
        }
        if (first_root && !offered) std::copy_n(root.c_str(), root.size() + 1, first_root);
        offered |= 1u << (drive.letter - 'A');
    }
    return ~offered;
}

// ---- Discs

bool StgDevice::IsExistCDDVDMedia(int recorder) const {
    CsGuard guard(lock_);
    return recorder >= 0 && std::ranges::any_of(devices_, [&](const tagDeviceInfo& device) {
               return (device.type == DT_CDRW || device.type == DT_DVDRW) &&
                      device.recorder == recorder;
           });
}

int StgDevice::EjectDevice(int recorder) {
    return IsExistCDDVDMedia(recorder) && burner_.OnCDVDBurnEject(recorder);
}

int64_t StgDevice::GetDeviceFreeLBs(int recorder) {
    return IsExistCDDVDMedia(recorder) ? burner_.GetFreeLBs(recorder) : 0;
}

int StgDevice::IsErasableMedia(int recorder) {
    if (!IsExistCDDVDMedia(recorder)) return 0;
    burner_.SetCurrDevice(recorder);
    return burner_.IsErasableMedia(recorder);
}

int StgDevice::IsInsertedWritableMedia(int recorder) {
    return IsExistCDDVDMedia(recorder) && burner_.IsInsertedWritableMedia(recorder);
}

int StgDevice::EraseMedia(int recorder, int full) { return burner_.OnErase(recorder, !full); }

int StgDevice::GetMediaTrackInfo(int recorder, MediaTrackInfo* info) {
    return recorder >= 0 && burner_.GetTrackInformation(recorder, info);
}

int StgDevice::GetMediaDiscInfo(int recorder, MediaDiscInfo* info) {
    return recorder >= 0 && burner_.GetDiscInformation(recorder, info);
}

int StgDevice::GetMediaDeviceInfo(int recorder, MediaDeviceInfo* info) {
    return recorder >= 0 && burner_.GetDeviceInformation(recorder, info);
}

}  // namespace zn
