#include "programs/server/workspace/clock/time_sync.h"

#include <algorithm>

#include "common/time/clocks.h"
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
bool RunTimeSync(DvrSvrCtx& context, const char16_t* server) {
    SYSTEMTIME answer;
    if (!*server || !CSNTPClient().GetNTPServerTime(&answer, nullptr, server)) return false;
    RecordingStore::ClockChange change{.is_automatic = true};
    getcurutime(&change.asked_at);
    stmtoutime(&answer, nullptr, &change.to, 0);
    if (!trusted_clock().IsCredible(change.to)) {
        context.log().WriteLog(
            kLogCritical, kLogSystem,
            u"the clock was not set: the time of %s is more than a day behind it, or ten years "
            u"ahead. if the PC's clock is wrong, set it in Setup, under Date and time.",
            server);
        return false;
    }
    context.store().SetTimeRolBakTime(change);
    platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineTimeChanged, 0);
    return true;
}

}  // namespace

bool IsTimeSyncDue(const cfgSET_TIMESYNCSCHD& schedule, utime now) {
    const utime last = schedule.utLastUpdateTime;
    const bool was_ahead = last > now;  // the clock was ahead then, perhaps by years
    return schedule.bUseSchd && (was_ahead || now >= next_time_sync(schedule, last));
}

void TimeSync::RunAtStart() {
    owes_start_ = context_.settings().Get<cfgSET_TIMESYNCSCHD>()->bRunStartup;
    if (owes_start_) Run();
}

void TimeSync::RunWhenDue() {
    const auto schedule = context_.settings().Get<cfgSET_TIMESYNCSCHD>();
    owes_start_ &= schedule->bRunStartup != 0;  // it may have been switched off since
    const bool is_due = owes_start_ || IsTimeSyncDue(*schedule, getcurutime());
    if (is_due && hqtime_now_ms() >= next_try_) Run();
}

void TimeSync::Run() {
    const auto servers = context_.settings().Get<cfgSET_TIMESVR>();
    const char16_t* const server = servers->szSelSvrName;
    const bool done = RunTimeSync(context_, server);
    if (done) context_.settings().UpdateTimeSyncSchd();
    owes_start_ &= !done;
    next_try_ = hqtime_now_ms() + (done ? 0 : pause_);
    pause_ = done ? first_pause_ : std::min(2 * pause_, kHour);
    context_.log().WriteLog(
        kLogNormal, kLogSystem,
        done ? u"run internet time sync with %s" : u"internet time sync update failure with %s",
        server);
}

}  // namespace zn
