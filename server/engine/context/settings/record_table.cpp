#include "server/engine/context/settings/record_table.h"

#include <algorithm>

#include "config/records/network.h"
#include "config/records/system.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/stream_control.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "server/engine/devices/keypads/keypad_handler.h"
#include "server/engine/devices/ptz/ptz_control.h"
#include "server/engine/devices/tills/pos_front.h"
#include "server/engine/recording/engine.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/workers/server_workers.h"

namespace zn {
namespace {

// --- What follows from a change -----------------------------------------------------------------

void apply_cameras(Running r) {
    r.context.capture().AdjustPictures();
    r.ip_cameras.UpdateSetupIpCam();
    r.context.UpdateCameraStates();
    r.scheduler.UpdateCameraEnable(1);
}

void apply_ptz(Running r) {
    r.context.ptz().ReloadPTZ();
    r.context.UpdateCameraStates();
}

void apply_sound(Running r) { r.context.UpdateAudioInfo(); }
void apply_alarm_inputs(Running r) { r.scheduler.UpdateAlarmInSetup(); }
void apply_alarm_outputs(Running r) { r.scheduler.UpdateAlarmOutSetup(); }
void apply_spots(Running r) { r.context.workers().UpdateExtOutSetup(); }
void apply_rates(Running r) { r.scheduler.UpdateCameraSchedule(1); }

void apply_hours(Running r) {
    r.scheduler.UpdateCameraSchedule(1);
    r.scheduler.UpdateRecordingSchedule();
    r.engine.UpdateMaxPreRecTime();
}

void apply_holidays(Running r) {
    r.scheduler.UpdateHoliday();
    r.scheduler.UpdateCameraSchedule(1);
}

void apply_motion(Running r) {
    r.scheduler.UpdateMotionEvtSetup();
    r.engine.UpdatePreMotionRecTime();
    r.engine.UpdateMaxPreRecTime();
}

void apply_object_watch(Running r) {
    r.scheduler.UpdateObjWchEvtSetup();
    r.engine.UpdatePreObjWchRecTime();
    r.engine.UpdateMaxPreRecTime();
}

void apply_alarms(Running r) {
    r.scheduler.UpdateAlarmInEvtSetup();
    r.engine.UpdatePreAlarmInRecTime();
    r.engine.UpdateMaxPreRecTime();
    r.scheduler.UpdateAlarmInSetup();
}

void apply_video_loss(Running r) { r.scheduler.UpdateVideoLossSetup(); }
void apply_emergencies(Running r) { r.scheduler.UpdateEmergencySetup(); }
void apply_mail(Running r) { r.context.workers().mail.UpdateThrMailNoti(); }

void apply_log(Running r) {
    r.context.log().UpdateLogWriteSet(*r.context.settings().Get<cfgSET_LOG>());
    r.context.workers().log_cleaner.CleanNow();
}

void apply_system(Running r) {
    const auto system = r.context.settings().Get<cfgSET_SYSTEM>();
    r.context.workers().reboot.SetThrReboot();
    r.engine.UpdateSetupRecType(system->uDbWriteType);
    r.engine.UpdateRecRetentionTime();
    r.context.store().watermark = system->uWaterMark;
}

void apply_net_streams(Running r) {
    r.context.streams().SetTrsStreamControl(*r.context.settings().Get<cfgSET_NETSTREAM>());
}

void apply_tills(Running r) {
    r.scheduler.UpdatePosSetup();
    r.context.tills().UpdateSetup();
}

void apply_receipt_formats(Running r) { r.context.tills().UpdateSetup(); }
void apply_keypads(Running r) { r.keypads.UpdateKeypadInfo(); }

// --- The table ----------------------------------------------------------------------------------

// Who may load a record. Records that consoles may need outside Setup are open to everybody who is
// logged in (kLoggedIn); the passwords in them are hidden by their OutsideRule. Other records with
// passwords are open only to users who may save them, and the rest to users of Setup.
constexpr AnyRight kConsole = {PMS_SET_LOGIN};
constexpr AnyRight kMailer = {PMS_SET_EMAIL};
constexpr AnyRight kAlarmLinker = {PMS_SET_CAM, PMS_SET_ARMIN};

constexpr RecordRow kRows[] = {
    {kSetupCamera, u"Camera", kLoggedIn, {PMS_SET_CAM}, kCameraRule, apply_cameras},
    {kSetupPtz, u"PTZ Camera", kLoggedIn, {PMS_SET_CAM}, kOpen, apply_ptz},
    {kSetupPtzList, u"PTZ List", kLoggedIn, {PMS_SET_CAM}, kOpen, nullptr},
    {kSetupMic, u"Audio", kLoggedIn, {PMS_SET_AUD}, kOpen, apply_sound},
    {kSetupAlarmIn, u"Alarm In", kLoggedIn, {PMS_SET_ARMIN}, kOpen, apply_alarm_inputs},
    {kSetupAlarmOut, u"Alarm Out", kLoggedIn, {PMS_SET_ARMIN}, kOpen, apply_alarm_outputs},
    {kSetupExternalOut, u"External Monitor", kConsole, {PMS_SET_EXTOUT}, kOpen, apply_spots},
    {kSetupCameraAbility, u"Camera Schedule", kConsole, {PMS_SET_CAMSCHD}, kOpen, apply_rates},
    {kSetupCameraSchedule, u"Camera Schedule", kConsole, {PMS_SET_CAMSCHD}, kOpen, apply_rates},
    {kSetupRecordSchedule, u"Recording Schedule", kConsole, {PMS_SET_RECSCHD}, kOpen, apply_hours},
    {kSetupHoliday, u"Holiday", kConsole, {PMS_SET_RECSCHD}, kOpen, apply_holidays},
    {kSetupEventStorage, u"Event Storage", kConsole, {PMS_SET_SYSSET}, kOpen, nullptr},
    {kSetupAlarmRecord, nullptr, kConsole, {PMS_SET_SYSSET}, kOpen, nullptr},
    {kSetupMotion, u"Motion Detection", kConsole, {PMS_SET_MOTION}, kOpen, apply_motion},
    {kSetupObjectWatch, u"Object Watch", kConsole, {PMS_SET_MOTION}, kOpen, apply_object_watch},
    {kSetupAlarmInEvent, u"Alarm In Event", kConsole, kAlarmLinker, kOpen, apply_alarms},
    {kSetupVideoLoss, u"Videoloss", kConsole, {PMS_SET_VLOSS}, kOpen, apply_video_loss},
    {kSetupEmergency, u"Emergency", kConsole, {PMS_SET_EMGC}, kOpen, apply_emergencies},
    {kSetupEmail, u"Email Notification", kMailer, kMailer, kMailRule, apply_mail},
    {kSetupEmailGroups, u"Email Group List", kMailer, kMailer, kMailGroupsRule, apply_mail},
    {kSetupEmailUsers, u"Email User List", kMailer, kMailer, kMailUsersRule, apply_mail},
    {kSetupNetwork, u"Network Infomation", kLoggedIn, {PMS_SET_NETWORK}, kNetworkRule, nullptr},
    {kSetupEmergencyMonitor, u"Emergency Monitor", kConsole, {PMS_SET_EMGMON}, kCallRule, nullptr},
    {kSetupPort, nullptr, kConsole, {PMS_SET_PORT}, kOpen, nullptr},
    {kSetupBackupSchedule, u"Backup Schedule", kLoggedIn, {PMS_SET_BACKUP}, kBackupRule, nullptr},
    {kSetupLog, u"Log", kConsole, {PMS_SET_SYSSET}, kLogRule, apply_log},
    {kSetupTimeServer, u"Timer Server", kConsole, {PMS_SET_DATETIME}, kOpen, nullptr},
    {kSetupTimeSync, u"Time Synchronize Schedule", kConsole, {PMS_SET_DATETIME}, kOpen, nullptr},
    {kSetupLanguage, u"Language", kConsole, {PMS_SET_SYSSET}, kOpen, nullptr},
    {kSetupSystem, u"System", kLoggedIn, {PMS_SET_SYSSET}, kOpen, apply_system},
    {kSetupDdns, u"DDNS", {PMS_SET_DDNS}, {PMS_SET_DDNS}, kOpen, nullptr},
    {kSetupNetStream, u"Net Stream", kConsole, {PMS_SET_STREAM}, kOpen, apply_net_streams},
    {kSetupPos, nullptr, kConsole, {PMS_SET_SYSSET}, kOpen, nullptr},
    {kSetupPosList, nullptr, kLoggedIn, {PMS_SET_POS}, kOpen, apply_tills},
    {kSetupPosFormat, nullptr, kConsole, {PMS_SET_POS}, kOpen, apply_receipt_formats},
    {kSetupSystemInfo, nullptr, kConsole, {PMS_SET_SYSINFO}, kOpen, nullptr},
    {kSetupSystemUser, nullptr, kLoggedIn, {PMS_SET_USER}, kOpen, nullptr},
    {kSetupDateFormat, u"Date/Time Format", kLoggedIn, {PMS_SET_DATETIME}, kOpen, nullptr},
    {kSetupPresetTour, nullptr, kLoggedIn, {PMS_WATCH_PTZ, PMS_SET_CAM}, kOpen, nullptr},
    {kSetupKeypad, nullptr, kLoggedIn, {PMS_SET_KEYPAD}, kOpen, apply_keypads},
};

}  // namespace

const RecordRow* find_record_row(uint32_t type) {
    const RecordRow* const row =
        std::ranges::find(kRows, static_cast<int32_t>(type), &RecordRow::type);
    return row == std::end(kRows) ? nullptr : row;
}

}  // namespace zn
