// Recordings that were begun by hand, and alarms, go on after a restart. The recorder also restarts
// by itself: by its schedule, for a new version, after a crash.
#include <array>

#include "common/registry/registry.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/scheduling/scheduler_state.h"
#include "services/time/trusted_clock.h"

namespace zn {

// Notes in the registry: a bit for each camera, and when each input's alarm ends.
constexpr char16_t kNotes[] = u"SOFTWARE\\Zorvane", kInstantRecords[] = u"Recorded by hand",
                   kAlarms[] = u"Alarms until";

void SchdStatus1::ResumeInstantRecords() {
    uint32_t noted = 0;
    get_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, &noted);
    for (int i = 0; i < kScheduledCameras; i++) {
        if (!has_bit(noted, i)) continue;
        std::unique_lock guard(state_->lock);
        state_->events.SetInstant(i, true, hqtime_now_ms());
        const bool resumed = state_->events.is_instant(i);
        guard.unlock();
        if (!resumed) continue;
        context_.log().WriteLog(kLogNormal, kLogSystem,
                                u"%s: \"Record\" goes on until somebody ends it.",
                                camera_text(context_.settings(), i));
    }
}

void SchdStatus1::NoteInstantRecords() {
    std::lock_guard noting(state_->noting_lock);
    std::unique_lock guard(state_->lock);
    uint32_t now = 0, noted = 0;
    for (int i = 0; i < kScheduledCameras; i++) now |= uint32_t{state_->events.is_instant(i)} << i;
    guard.unlock();
    get_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, &noted);
    if (noted != now) set_reg_dword(HKEY_LOCAL_MACHINE, kNotes, kInstantRecords, now);
}

// Motion that goes on is seen again after a restart. A contact that stays closed gives no second
// signal, so its alarm is resumed from the note.
void SchdStatus1::ResumeAlarms() {
    std::array<utime, kAlarmContacts> ends{};
    uint32_t size = sizeof ends;
    if (!get_reg_binary(HKEY_LOCAL_MACHINE, kNotes, kAlarms, ends.data(), &size)) return;
    const utime now = trusted_now();
    std::lock_guard guard(state_->lock);
    EventSources& alarms = state_->events.sources(kEventAlarmIn);
    for (int i = 0; i < kAlarmContacts; i++) {
        const int64_t rest = ends[i] - now;
        // An alarm with more time left than its setting gives means that the clock was set.
        const bool is_likely = rest <= alarms.setups[i].post_seconds * kSecond;
        if (rest > 0 && is_likely) alarms.ends[i] = hqtime_now_ms() + rest;
    }
}

void SchdStatus1::NoteAlarms() {
    // Notes an alarm again only when its end has moved by more than this. Otherwise a loose contact
    // would cause two notes a second.
    constexpr int64_t kWorthIt = 5 * kSecond;
    std::array<utime, kAlarmContacts> ends{};
    bool changed = false;
    std::unique_lock guard(state_->lock);
    for (int i = 0; i < kAlarmContacts; i++) {
        const int64_t end = state_->events.sources(kEventAlarmIn).ends[i];
        changed |= end - state_->noted_alarms[i] > kWorthIt;
        ends[i] = end;
    }
    guard.unlock();
    if (!changed) return;
    state_->noted_alarms = ends;
    for (utime& end : ends) end += trusted_now() - hqtime_now_ms();
    set_reg_binary(HKEY_LOCAL_MACHINE, kNotes, kAlarms, ends.data(), sizeof ends);
}

}  // namespace zn
