#include "programs/server/workspace/settings/setup_changes.h"

#include "config/records/network.h"
#include "config/records/system.h"
#include "net/ddns/program.h"
#include "programs/server/workspace/settings/network_change.h"
#include "programs/server/workspace/settings/regional_settings.h"
#include "server/engine/context/context.h"
#include "server/engine/context/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/stream_control.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/engine.h"

namespace zn {
namespace {

constexpr struct {
    int type;
    const char16_t* name;
} kNames[] = {
    {kSetupCamera, u"Camera"},
    {kSetupPtz, u"PTZ Camera"},
    {kSetupPtzList, u"PTZ List"},
    {kSetupMic, u"Audio"},
    {kSetupAlarmIn, u"Alarm In"},
    {kSetupAlarmOut, u"Alarm Out"},
    {kSetupExternalOut, u"External Monitor"},
    {kSetupCameraAbility, u"Camera Schedule"},
    {kSetupCameraSchedule, u"Camera Schedule"},
    {kSetupRecordSchedule, u"Recording Schedule"},
    {kSetupHoliday, u"Holiday"},
    {kSetupEventStorage, u"Event Storage"},
    {kSetupMotion, u"Motion Detection"},
    {kSetupObjectWatch, u"Object Watch"},
    {kSetupAlarmInEvent, u"Alarm In Event"},
    {kSetupVideoLoss, u"Videoloss"},
    {kSetupEmergency, u"Emergency"},
    {kSetupEmail, u"Email Notification"},
    {kSetupEmailGroups, u"Email Group List"},
    {kSetupEmailUsers, u"Email User List"},
    {kSetupNetwork, u"Network Infomation"},
    {kSetupEmergencyMonitor, u"Emergency Monitor"},
    {kSetupBackupSchedule, u"Backup Schedule"},
    {kSetupLog, u"Log"},
    {kSetupTimeServer, u"Timer Server"},
    {kSetupTimeSync, u"Time Synchronize Schedule"},
    {kSetupLanguage, u"Language"},
    {kSetupSystem, u"System"},
    {kSetupDdns, u"DDNS"},
    {kSetupNetStream, u"Net Stream"},
    {kSetupDateFormat, u"Date/Time Format"},
    // These are no records.
    {100, u"User"},
    {101, u"Group"},
    {102, u"Date/Time"},
};

void apply_system(DvrSvrCtx& context) {
    const auto system = context.settings().Get<cfgSET_SYSTEM>();
    context.GetDvrEngine()->UpdateSetupRecType(system->uDbWriteType);
    context.GetDvrEngine()->UpdateRecRetentionTime();
    context.store().watermark = system->uWaterMark;
}

}  // namespace

void apply_setup_change(DvrSvrCtx& context, int type) {
    ServerSettings& settings = context.settings();
    switch (type) {
        case kSetupCamera:
        case kSetupPtz:
            context.UpdateCameraStates();
            break;
        case kSetupMic:
            context.UpdateAudioInfo();
            break;
        case kSetupNetwork:
            apply_network(context, *settings.Get<cfgSET_NETINFO>());
            break;
        case kSetupLog:
            context.log().UpdateLogWriteSet(*settings.Get<cfgSET_LOG>());
            break;
        case kSetupLanguage:
            set_regional_settings(settings.Get<cfgSET_LANGUAGE>()->szLang);
            break;
        case kSetupSystem:
            apply_system(context);
            break;
        case kSetupDdns:
            if (!ddns_re_connect()) ddns_start_window();
            break;
        case kSetupNetStream:
            context.streams().SetTrsStreamControl(*settings.Get<cfgSET_NETSTREAM>());
            break;
    }
    context.clients().SendUpdateSetup(type);
}

void add_setup_names(DvrSvrCtx& context) {
    for (const auto& [type, name] : kNames) context.settings().AddSetupString(type, name);
}

}  // namespace zn
