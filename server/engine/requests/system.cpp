// The recorder's log, its clock, and restarting it.
#include <algorithm>
#include <future>

#include "common/sync/threads.h"
#include "platform/machine/control.h"
#include "platform/machine/options.h"
#include "platform/time/zone_list.h"
#include "platform/windows/message.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/requests/handlers.h"
#include "server/engine/streams/recorded_time.h"
#include "services/identity/messages.h"

namespace zn::requests {
namespace {

// Waits for the outcome, but not for ever: the program may be ending, and waiting for this very
// connection. And consoles take silence for a refusal after 8 s.
bool comes_true(std::future<bool>& outcome, const ZnClient& client) {
    constexpr std::chrono::milliseconds kLook{100}, kPatience{7'000};
    for (auto waited = kLook; waited < kPatience && !client.has_ended(); waited += kLook) {
        if (outcome.wait_for(kLook) == std::future_status::ready) return outcome.get();
    }
    return false;
}

}  // namespace

bool get_log(Request& request, const LogQuery& body) {
    // With the longest texts, more would not fit the largest answer that a console takes.
    constexpr int kMostRecords = 25'000;
    tagLogItem* items = nullptr;
    int returned = 0;
    PKB_LOG_RSP answer;
    request.ctx.log().Flush();
    const bool all_levels =
        body.first > 0 && body.level == kLogFatal && body.type == 0 && !body.is_level_meant;
    request.ctx.log().events().in(
        within_calendar(body.from), within_calendar(body.to), all_levels ? 0 : body.level,
        body.type, body.first, std::min(body.count, kMostRecords), items, returned, answer.found);
    for (const tagLogItem& item : std::span(items, returned)) {
        answer.records.push_back({item.time, item.level, item.type, item.text});
        delete[] item.text;
    }
    delete[] items;
    return request.Answer(answer);
}

bool get_date_time_zone(Request& request) {
    PKB_GET_DTZ_RSP answer;
    getcurutime(&answer.now);
    answer.zone = platform::listed_time_zone();
    for (const platform::ListedZone& listed : platform::time_zones()) {
        answer.zones.push_back({listed.display, listed.index, listed.zone.StandardName});
    }
    return request.Answer(answer, answer.zones.empty() ? kResultFailed : kResultOk);
}

// The recorder's program sets the clock. Meanwhile it stops the cameras, unless the change only
// corrects the clock by some seconds.
bool set_date_time(Request& request, const PKB_SET_DATE_TIME_REQ& body) {
    if (body.mode != kClockOverwrite && body.mode != kClockSkip) return request.Answer();
    if (!platform::options().set_clock) {
        request.ctx.log().WriteLog(kLogCritical, kLogSystem,
                                   u"The time was not set: \"options\" does not allow it.");
        return request.Answer(kResultFailed);
    }
    const auto outcome = std::make_shared<std::promise<bool>>();
    const auto tell = [&log = request.ctx.log(), outcome, mode = body.mode,
                       user = request.client.user(),
                       address = request.client.address_text()](bool is_set) {
        if (is_set) {
            log.WriteLog(kLogNormal, kLogSystem,
                         u"system time is changed with %s mode by %s(ip:%s).",
                         mode == kClockSkip ? u"skip" : u"overwrite", user, address);
        }
        outcome->set_value(is_set);
    };
    std::future<bool> is_set = outcome->get_future();
    const auto is_decided = std::make_shared<std::atomic<bool>>(false);
    request.ctx.store().SetTimeRolBakTime({.to = within_calendar(body.time),
                                           .asked_at = getcurutime(),
                                           .mode = body.mode,
                                           .is_wanted = [=] { return !is_decided->exchange(true); },
                                           .tell = tell});
    platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineTimeChanged,
                           body.mode);
    bool done = comes_true(is_set, request.client);
    // Withdraws the change if it has not begun: the console is now told that it has failed, so it
    // must not come later. If it has begun, waits for its outcome.
    if (!done && is_decided->exchange(true) && is_set.valid()) done = is_set.get();
    return request.Done(done);
}

bool set_time_zone(Request& request, const uint32_t& index) {
    const auto& zones = platform::time_zones();
    const auto zone = std::ranges::find(zones, index, &platform::ListedZone::index);
    if (zone == zones.end()) return request.Done(!zones.empty());
    if (platform::set_time_zone(zone->name)) return request.Answer();
    request.ctx.log().WriteLog(
        kLogCritical, kLogSystem,
        u"The time zone was not set. The system does not allow it: see Options in the guide.");
    return request.Answer(kResultFailed);
}

bool reboot(Request& request) {
    constexpr uint32_t kForConsolesToHearMs = 1000;
    request.Answer();
    request.ctx.clients().SendSysReboot();
    request.client.SendPushed();
    thr_sleep_ms(kForConsolesToHearMs);
    request.ctx.CallbackFunc();
    return true;
}

}  // namespace zn::requests
