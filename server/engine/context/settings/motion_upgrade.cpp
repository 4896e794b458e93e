#include "server/engine/context/settings/motion_upgrade.h"

#include "config/setup_types.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kZones = 3 * kMotionAreas;

void select_all_blocks(cfgSET_MD_ZONE_ITEM& zone) {
    const int count = zone.uBlockCnt;
    const int columns = count == 2 || count == 4 || count == 8 || count == 32 ? count : 16;
    std::fill_n(zone.uMdSet, std::min<int>(count, std::size(zone.uMdSet)),
                (uint64_t{1} << columns) - 1);
}

SetupList<cfgSET_MD_ZONE_ITEM> upgraded(const SetupList<cfgSET_MD_ZONE_ITEM>& old) {
    SetupList<cfgSET_MD_ZONE_ITEM> zones;
    zones.resize(kZones);
    for (int i = 0; i < kZones; i++) {
        const int place = i % kMotionAreas;
        const bool all = place == kMotionAreas - 1;
        cfgSET_MD_ZONE_ITEM& zone = zones[i] = old.get(place);
        if (place > 0) select_all_blocks(zone);
        zone.szZoneName = all ? u"ALL" : platform::format(u"Area %d", place + 1);
        zone.uZoneType = all;
        zone.utStartTime = zone.utEndTime = 0;
        zone.clrTimeZone = 0;
        zone.nSchdType = all ? i / kMotionAreas : -1;
    }
    return zones;
}

}  // namespace

bool UpgradeMotionSetup(cfgSET_MOTION& motion) {
    ZNVER version;
    nsGetSetupVerToZnVer(&version, motion.uVer);
    const ZNVER with_schedule{2, 0, 0, 0, 0};
    if (ver_compare(&version, &with_schedule) >= 0) return false;
    motion.uVer = nsGetCurSetupVer();
    for (cfgSET_MD_ITEM& camera : motion.items) camera.zones = upgraded(camera.zones);
    return true;
}

}  // namespace zn
