#include "programs/server/workspace/clock/time_sync.h"

#include "common/time/utime.h"
#include "config/rules.h"
#include "platform/windows/message.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "services/identity/messages.h"
#include "services/time/sntp_client.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

// The answer is taken as UTC: a local time would be ambiguous when daylight time ends.
bool RunTimeSync(DvrSvrCtx& context, const char16_t* server, uint16_t mode) {
    SYSTEMTIME answer;
    if (!*server || !CSNTPClient().GetNTPServerTime(&answer, nullptr, server)) return false;
    RecordingStore::ClockChange change{.is_automatic = true};
    getcurutime(&change.asked_at);
    stmtoutime(&answer, nullptr, &change.to, 0);
    if (!trusted_clock().IsCredible(change.to)) {
        context.log().WriteLog(kLogCritical, kLogSystem,
                               u"the clock stays as it is: the time of %s is over a day behind, or "
                               u"ten years ahead. if the PC is wrong, set it under Date and time.",
                               server);
        return false;
    }
    context.store().SetTimeRolBakTime(change);
    platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineTimeChanged, mode);
    return true;
}

void sync_time(DvrSvrCtx& context, const cfgSET_TIMESYNCSCHD& schedule) {
    const auto servers = context.settings().Get<cfgSET_TIMESVR>();
    const char16_t* server = servers->szSelSvrName;
    context.log().WriteLog(kLogNormal, kLogSystem,
                           RunTimeSync(context, server, schedule.uOverwriteMode)
                               ? u"run internet time sync with %s"
                               : u"internet time sync update failure with %s",
                           server);
}

}  // namespace

bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now) {
    const utime last = schedule.utLastUpdateTime;
    const bool was_ahead = last > now;  // the clock, which may have been put back by years
    return schedule.bUseSchd && (was_ahead || now - time_sync_period(schedule) >= last);
}

void sync_time_at_start(DvrSvrCtx& context) {
    const auto schedule = context.settings().Get<cfgSET_TIMESYNCSCHD>();
    if (schedule->bRunStartup) sync_time(context, *schedule);
}

void sync_time_when_due(DvrSvrCtx& context) {
    const auto schedule = context.settings().Get<cfgSET_TIMESYNCSCHD>();
    utime now = 0;
    getcurutime(&now);
    if (!IsTimeSyncDue(*schedule, now)) return;
    sync_time(context, *schedule);
    context.settings().UpdateTimeSyncSchd(true);
}

}  // namespace zn
