// Which SetupType belongs to which record, so that no record is taken for another.
#pragma once

#include "config/setup_types.h"

namespace zn {

constexpr SetupType setup_type_of(const struct cfgSET_CAMERA*) { return kSetupCamera; }
constexpr SetupType setup_type_of(const struct cfgSET_PTZ_CAM*) { return kSetupPtz; }
constexpr SetupType setup_type_of(const struct cfgSET_PTZ_LIST*) { return kSetupPtzList; }
constexpr SetupType setup_type_of(const struct cfgSET_MIC*) { return kSetupMic; }
constexpr SetupType setup_type_of(const struct cfgSET_ARMIN*) { return kSetupAlarmIn; }
constexpr SetupType setup_type_of(const struct cfgSET_ARMOUT*) { return kSetupAlarmOut; }
constexpr SetupType setup_type_of(const struct cfgSET_EXTOUT*) { return kSetupExternalOut; }
constexpr SetupType setup_type_of(const struct cfgSET_CAMABILITY*) { return kSetupCameraAbility; }
constexpr SetupType setup_type_of(const struct cfgSET_CAMSCHD*) { return kSetupCameraSchedule; }
constexpr SetupType setup_type_of(const struct cfgSET_RECSCHD*) { return kSetupRecordSchedule; }
constexpr SetupType setup_type_of(const struct cfgSET_HOLIDAY*) { return kSetupHoliday; }
constexpr SetupType setup_type_of(const struct cfgSET_MOTION*) { return kSetupMotion; }
constexpr SetupType setup_type_of(const struct cfgSET_OBJWCH*) { return kSetupObjectWatch; }
constexpr SetupType setup_type_of(const struct cfgSET_EVT_ARMIN*) { return kSetupAlarmInEvent; }
constexpr SetupType setup_type_of(const struct cfgSET_VLOSS*) { return kSetupVideoLoss; }
constexpr SetupType setup_type_of(const struct cfgSET_EMGC*) { return kSetupEmergency; }
constexpr SetupType setup_type_of(const struct cfgSET_EMAIL*) { return kSetupEmail; }
constexpr SetupType setup_type_of(const struct cfgSET_EMAIL_GROUPLIST*) {
    return kSetupEmailGroups;
}
constexpr SetupType setup_type_of(const struct cfgSET_EMAIL_USERLIST*) { return kSetupEmailUsers; }
constexpr SetupType setup_type_of(const struct cfgSET_NETINFO*) { return kSetupNetwork; }
constexpr SetupType setup_type_of(const struct cfgSET_EMG_MONITOR*) {
    return kSetupEmergencyMonitor;
}
constexpr SetupType setup_type_of(const struct cfgSET_PORT*) { return kSetupPort; }
constexpr SetupType setup_type_of(const struct cfgSET_BACKSCHD*) { return kSetupBackupSchedule; }
constexpr SetupType setup_type_of(const struct cfgSET_LOG*) { return kSetupLog; }
constexpr SetupType setup_type_of(const struct cfgSET_TIMESVR*) { return kSetupTimeServer; }
constexpr SetupType setup_type_of(const struct cfgSET_TIMESYNCSCHD*) { return kSetupTimeSync; }
constexpr SetupType setup_type_of(const struct cfgSET_LANGUAGE*) { return kSetupLanguage; }
constexpr SetupType setup_type_of(const struct cfgSET_SYSTEM*) { return kSetupSystem; }
constexpr SetupType setup_type_of(const struct cfgSET_DDNS*) { return kSetupDdns; }
constexpr SetupType setup_type_of(const struct cfgSET_NETSTREAM*) { return kSetupNetStream; }
constexpr SetupType setup_type_of(const struct cfgSET_POS_SETTING_LIST*) { return kSetupPosList; }
constexpr SetupType setup_type_of(const struct cfgSET_POS_FORMAT_LIST*) { return kSetupPosFormat; }
constexpr SetupType setup_type_of(const struct cfgSET_SYS_INFO*) { return kSetupSystemInfo; }
constexpr SetupType setup_type_of(const struct cfgSET_SYS_USER*) { return kSetupSystemUser; }
constexpr SetupType setup_type_of(const struct cfgSET_DTFORMAT*) { return kSetupDateFormat; }
constexpr SetupType setup_type_of(const struct cfgSET_PRESET_TOUR*) { return kSetupPresetTour; }
constexpr SetupType setup_type_of(const struct cfgSET_KEYPAD*) { return kSetupKeypad; }

template <class Record>
constexpr SetupType kSetupTypeOf = setup_type_of(static_cast<const Record*>(nullptr));

}  // namespace zn
