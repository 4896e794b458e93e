#include "server/engine/context/disk_health.h"

namespace zn {

void DiskHealth::Init() {
    constexpr int kMostDisks = 16;
    CsGuard guard(lock_);
    if (!smart_.Smart_Init(kMostDisks)) return;
    for (int disk = 0; disk < GetHddDeviceCnt(); disk++) {
        smart_.EnableSMART(disk);
        smart_.EnableAutoSave(disk);
    }
}

int DiskHealth::GetHddDeviceCnt() const {
    CsGuard guard(lock_);
    return smart_.GetHddCount();
}

int DiskHealth::GetHddStatus(int disk, _tagSmartAttribute* attributes,
                             _tagSmartThreshold* thresholds) {
    CsGuard guard(lock_);
    return smart_.ReadSMARTThreshold(disk, thresholds) &&
           smart_.ReadSMARTAttribute(disk, attributes);
}

}  // namespace zn
