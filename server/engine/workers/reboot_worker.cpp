#include "server/engine/workers/reboot_worker.h"

#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/time/trusted_clock.h"

namespace zn {

namespace {

constexpr utime kLookEvery = 10 * kSecond;
constexpr utime kPutOffBy = 30 * kMinute;
// More than an hour, because summer time may begin just then.
constexpr utime kTooLate = 90 * kMinute;
constexpr int kMostTimes = 48;  // an event may last for ever, as the loss of a dead camera does

utime local_now() { return utime_to_localutime(trusted_now()); }

}  // namespace

utime next_restart(const cfgSET_SYSTEM& system, utime now) {
    if (!system.bUseRestart) return 0;
    const utime today = now / kDay * kDay + system.utRestartTime % kDay;
    const int days = std::max<int>(system.uRestartCycle, 1);
    return days == 1 && today / kSecond > now / kSecond ? today : today + days * kDay;
}

void RebootWorker::SetThrReboot() {
    put_off_ = 0;
    due_ = next_restart(*context_.settings().Get<cfgSET_SYSTEM>(), local_now());
    if (due_) thread_.Every(kLookEvery, [this] { Look(); });
}

void RebootWorker::Look() {
    const utime now = local_now();
    utime due = due_;
    if (due == 0) return;
    // The clock was put right, or has another zone: that is no time for a restart.
    const utime next = next_restart(*context_.settings().Get<cfgSET_SYSTEM>(), now);
    if (now - due > kTooLate || due - next > kDay) {
        due_.compare_exchange_strong(due, next);
        return;
    }
    // No restart while a drive hangs: the system ends no thread that waits for it, so the next run
    // could not begin. A drive that only slept answers at the next look.
    if (now < due || platform::any_drive_hangs()) return;
    if (context_.scheduler()->IsEventModeRec() && put_off_++ < kMostTimes) {
        context_.log().WriteLog(kLogNormal, kLogSystem, u"system retry rebooting after 30 min.");
        due_.compare_exchange_strong(due, now + kPutOffBy);  // unless the setting has just changed
        return;
    }
    put_off_ = 0;
    // Sets the next date first: the restart may take longer than until the next look.
    due_.compare_exchange_strong(due, next);
    context_.log().WriteLog(kLogNormal, kLogSystem, u"system will restart automatically.");
    context_.clients().SendSysReboot();
    if (thread_.Pause(kSecond)) context_.CallbackFunc();  // the consoles get the notice first
}

}  // namespace zn
