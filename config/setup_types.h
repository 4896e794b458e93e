// The numbers of the configuration's records, and the version that they carry.
#pragma once

#include <cstdint>

#include "common/ids/version.h"

namespace zn {

enum SetupType : int32_t {
    kSetupNone = 0,
    kSetupCamera = 1,
    kSetupPtz = 2,
    kSetupPtzList = 3,
    kSetupMic = 4,
    kSetupAlarmIn = 5,
    kSetupAlarmOut = 6,
    kSetupExternalOut = 7,
    kSetupCameraAbility = 8,
    kSetupCameraSchedule = 9,
    kSetupRecordSchedule = 10,
    kSetupHoliday = 11,
    kSetupEventStorage = 12,
    kSetupAlarmRecord = 13,
    kSetupMotion = 14,
    kSetupObjectWatch = 15,
    kSetupAlarmInEvent = 16,
    kSetupVideoLoss = 17,
    kSetupEmergency = 18,
    kSetupEmail = 19,
    kSetupEmailGroups = 20,
    kSetupEmailUsers = 21,
    kSetupNetwork = 22,
    kSetupEmergencyMonitor = 23,
    kSetupPort = 24,
    kSetupBackupSchedule = 25,
    kSetupLog = 26,
    kSetupTimeServer = 27,
    kSetupTimeSync = 28,
    kSetupLanguage = 29,
    kSetupSystem = 30,
    kSetupDdns = 31,
    kSetupNetStream = 32,
    kSetupPos = 33,
    kSetupPosList = 34,
    kSetupPosFormat = 35,
    kSetupSystemInfo = 36,
    kSetupSystemUser = 37,
    kSetupDateFormat = 38,
    kSetupPresetTour = 39,
    kSetupKeypad = 40,
};

// The version that new records get. Every record but cfgSET_DDNS and cfgSET_POS keeps it in uVer.
constexpr uint64_t nsGetCurSetupVer() { return 2; }

// Splits a version into its four 16-bit parts, from the lowest.
inline void nsGetSetupVerToZnVer(ZNVER* version, uint64_t v) {
    const auto part = [v](int i) { return static_cast<uint32_t>(v >> 16 * i & 0xFFFF); };
    *version = {part(0), part(1), part(2), part(3), 0};
}
inline void nsGetCurSetupVerEx(ZNVER* version) {
    nsGetSetupVerToZnVer(version, nsGetCurSetupVer());
}

}  // namespace zn
