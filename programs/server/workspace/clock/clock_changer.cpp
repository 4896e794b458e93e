#include "programs/server/workspace/clock/clock_changer.h"

#include "common/time/utime.h"
#include "platform/machine/control.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/recording/engine.h"
#include "services/packets/status_bodies.h"
#include "services/time/trusted_clock.h"

namespace zn {

// A person who changes the clock by only a few seconds does not mean to turn back time.
constexpr utime kCorrection = 5 * kSecond;

ClockChanger::Clock ClockChanger::system_clock() {
    return {.now = [] { return getcurutime(); },
            .set = [](utime time) { return platform::set_clock(time - kUnixEpoch); }};
}

ClockChanger::ClockChanger(DvrSvrCtx& context, Clock clock)
    : context_(context), clock_(std::move(clock)) {}

void ClockChanger::Change() {
    RecordingStore& store = context_.store();
    Capture& capture = context_.capture();
    ServerLog& log = context_.log();
    const Request request = store.GetTimeRolBakTime();
    store.SetTimeRolBakTime({});
    if (request.to <= 0 || request.asked_at <= 0 || !store.engine()) return request.tell(false);
    // Anybody in the network can answer in the place of a time server. So only a person's change
    // may delete recordings or pause the recording. A time server's change, or a correction by
    // seconds, only sets the clock, and the store copes with the step.
    //
    // With recordings in the future, even a person's change by seconds may pause the recording,
    // until the clock has passed them.
    const bool is_correction = std::abs(request.asked_at - request.to) <= kCorrection &&
                               store.LastRecorded() <= clock_.now() + kCorrection;
    if (request.is_automatic || is_correction) {
        SetClock(request);
        return;
    }

    const bool capturing = capture.IsCapStarted();
    if (capturing) capture.StopCap();
    log.WriteLog(kLogNormal, kLogSystem, u"capture stopped by system time rollback.");
    store.SetThrPausebyTimeRolbak(true);
    context_.GetDvrEngine()->UpdateTableFiles(-1);

    if (request.mode == kClockSkip) {
        Skip(request);
    } else {
        Overwrite(request);
    }

    if (!is_skipping()) store.SetThrPausebyTimeRolbak(false);
    if (capturing) capture.StartCap();
    if (is_skipping()) {
        log.WriteAlways(kLogNormal, kLogSystem,
                        u"capture restart. but recording skip by Time Rollback Skip Mode");
    } else {
        log.WriteLog(kLogNormal, kLogSystem, u"capture restart.");
    }
}

// Adds the time that has passed since the change was asked for.
bool ClockChanger::SetClock(const Request& request) {
    if (!request.is_wanted()) return false;
    const bool is_set =
        clock_.set(request.to + std::max<utime>(clock_.now() - request.asked_at, 0));
    if (is_set) trusted_clock().Believe();
    request.tell(is_set);
    if (is_set) return true;
    context_.log().WriteLog(kLogCritical, kLogSystem,
                            platform::keeps_clock_itself()
                                ? u"the system time could not be set. this PC keeps it by itself "
                                  u"(NTP)."
                                : u"the system time could not be set. the system does not allow "
                                  u"it: see Options in the guide.");
    return false;
}

void ClockChanger::Overwrite(const Request& request) {
    if (!SetClock(request)) return;
    DvrEngine& engine = *context_.GetDvrEngine();
    const utime now = clock_.now();
    // Deletes recordings only if the clock goes back by more than a few seconds. When a user sets
    // the clock to the present time, the console doesn't ask him whether recordings may be deleted.
    // But his order arrives some ms later, and so sets the clock back a little.
    if (request.asked_at - request.to > kCorrection) {
        engine.SetSysTimeRolBak(now, 0);
        RecordingStore& store = context_.store();
        for (const DB_ALLOC_ITEM& drive : store.GetHddDrives()) {
            if (!store.IsAway(drive.letter)) continue;
            context_.log().WriteLog(
                kLogCritical, kLogSystem,
                u"drive %c: is away. its recordings after the new time are deleted when it is "
                u"back. they stay if the recorder is restarted before that, or if another recorder "
                u"records there.",
                drive.letter);
        }
        std::lock_guard guard(store.lock());
        store.UpdateFullState();
        resume_at_ = 0;
    }
    // An earlier change may have paused the recording until the clock has passed the newest
    // recordings. That pause goes on, because nobody was asked whether those may go.
    if (is_skipping()) return;
    engine.MakeNewTables();
    context_.log().WriteLog(kLogNormal, kLogSystem, u"system time rollback finished.");
}

void ClockChanger::Skip(const Request& request) {
    utime last = context_.GetDvrEngine()->last_recorded();
    if (last == 0) last = clock_.now();
    if (!SetClock(request)) return;
    // The clock may have been put forward: then there is nothing to wait for.
    resume_at_ = clock_.now() < last ? last : 0;
    if (!is_skipping()) context_.GetDvrEngine()->MakeNewTables();
}

void ClockChanger::ResumeWhenDue() {
    if (!is_skipping() || clock_.now() < resume_at_) return;
    resume_at_ = 0;
    context_.GetDvrEngine()->MakeNewTables();
    context_.store().SetThrPausebyTimeRolbak(false);
}

}  // namespace zn
