#include "programs/server/workspace/backup_console.h"

#include <utility>

#include "app/common/programs/programs.h"
#include "common/time/utime.h"
#include "media/records/event_kinds.h"
#include "platform/windows/message.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/workers/server_workers.h"
#include "services/identity/messages.h"
#include "services/storage/backup_outcomes.h"

namespace zn {
namespace {

constexpr int kMostLooks = 110;

uint32_t console_id() { return GetZnAppId(kAppBackup); }

void mail(DvrSvrCtx& context, const std::u16string& words) {
    context.workers().mail.AddMailEvent({kEventStorage, 100, getcurutime(), words});
}

}  // namespace

bool BackupConsole::Call() {
    const bool on_its_way = looks_left_ > 0 || IsExecZnApp(console_id(), 0);
    if (!on_its_way && !ExecZnApp(console_id(), u"--hidden")) return TellFailure(), false;
    looks_left_ = kMostLooks;
    return Look();
}

bool BackupConsole::KeepRunning() { return !IsExecZnApp(console_id(), 0) && Call(); }

// Sends the start message also to a console that was already running, because by itself the console
// looks for new orders only every 30 seconds.
bool BackupConsole::Look() {
    if (looks_left_ == 0) return false;
    if (IsExecZnApp(console_id(), 1)) {
        platform::post_message(platform::HWND_BROADCAST, g_uStartBackupMsg, console_id(), 0);
        looks_left_ = 0;
        failure_told_ = false;
    } else if (--looks_left_ == 0) {
        TellFailure();
    }
    return looks_left_ > 0;
}

void BackupConsole::TellFailure() {
    if (std::exchange(failure_told_, true)) return;
    context_.log().WriteLog(kLogCritical, kLogBackup,
                            u"the backup console does not start. backups wait until it runs.");
    mail(context_, u"Backups are not made: the backup console does not start.");
}

void BackupConsole::TellOutcomes(DvrSvrCtx& context) {
    log_backup_outcomes([&context](const BackupOutcome& outcome) {
        const bool is_scheduled = !outcome.entry.empty();
        const char16_t* const which = is_scheduled ? u"a scheduled backup" : u"an ordered backup";
        const char16_t* const how = !outcome.has_failed() ? u"has ended"
                                    : outcome.has_copy()  ? u"is not complete"
                                                          : u"has not been made";
        const bool has_both = outcome.has_failed() && !outcome.remark.empty();
        context.log().WriteLog(outcome.has_failed() ? kLogCritical : kLogNormal, kLogBackup,
                               u"%s %s (%s). %s%s%s", which, how, outcome.copied, outcome.failure,
                               has_both ? u" " : u"", outcome.remark);
        const bool is_seen_here = !is_scheduled && outcome.orderer.empty();
        if (outcome.has_failed() && !is_seen_here)
            mail(context, platform::format(u"%s backup %s. %s",
                                           is_scheduled ? u"A scheduled" : u"An ordered", how,
                                           outcome.failure));
    });
}

void BackupConsole::End() {
    if (IsExecZnApp(console_id(), 0)) ExitZnApp(console_id(), 0);
}

}  // namespace zn
