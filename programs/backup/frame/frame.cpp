/*
 * Joins the parts of the backup console: the job list, the orders that feed it, the runner that
 * works it off, and the recorders that jobs copy from. A change in the list goes through one
 * callback, which has the orders written down, the panel refilled and the runner look for work.
 * Logins and lost recorders lead to the same callback, and a timer repeats what failed earlier.
 * Closing the window only hides it, so the program goes on until its exit is asked for.
 */
#include "programs/backup/frame/frame.h"

#include <utility>

#include "app/common/programs/messages.h"
#include "app/context/consoles/logins.h"
#include "app/context/recorders/ctx_mgr.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/host/host.h"
#include "programs/backup/workspace/workspace_panel.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr uint32_t kIdleTimer = 100, kIdlePeriodMs = 30'000;
constexpr uint32_t kRoomTimer = 101, kRoomPeriodMs = 200;

// Looked up anew for each use and tested for null by the callers, since jobs also change and run
// while there is no panel.
BakWorkspacePanel* workspace() { return find_panel<BakWorkspacePanel>(u"IDP_BAK_WORKSPACE"); }

}  // namespace

BakFrame* BakFrame::Get() { return dynamic_cast<BakFrame*>(GetFrame()); }

// What runner_ and orders_ are given here is declared before them in the class, so it is made
// earlier and destroyed later than they are. Keep that order.
BakFrame::BakFrame()
    : ConsoleFrame(u"res\\znresprofile_std_bak.xml", u"IDFRM_BACKUP"),
      runner_(jobs_, background_, notices_, outcomes_,
              [](const BakProgress& progress) {
                  if (workspace()) workspace()->show_progress(progress);
              }),
      orders_(jobs_, background_, notices_) {
    use_tables();
    // Also called directly where no job has changed, as after a login or a new time format. This
    // costs little, because write_down returns early when the jobs are as last written.
    jobs_.on_changed = [this] {
        orders_.write_down();
        if (workspace()) workspace()->Refill();
        runner_.look_soon();
    };
}

// The callback uses orders_ and runner_, which are destroyed before jobs_. A function that does
// nothing replaces it first, so a late change in the list can't reach them. The window goes while
// the members still exist, because its last messages may use them.
BakFrame::~BakFrame() {
    jobs_.on_changed = [] {};
    DestroyWindow();
}

void BakFrame::OnInit(InitEvent* event) {
    ConsoleFrame::OnInit(event);
    ModifyStyle(WS_THICKFRAME, 0);
    open();
    StartTimer(kIdleTimer, kIdlePeriodMs);
    connect_local_recorder();
    orders_.TakeJobsFromFile();
}

void BakFrame::set_format(const BakTimeFormat& format) {
    format_ = format;
    runner_.set_format(format);
    jobs_.on_changed();
}

// ---- Recorders

void BakFrame::on_logged_in(const ipkey& key) {
    AppCtx* const recorder = GetCtxMgr()->GetCtx(key);
    if (!recorder) return;
    unreached_.erase(key);
    hear(*recorder);
    // Comes before the callback, so that this PC's jobs already carry the recorder's new key and
    // port when they are written down and the runner looks at them.
    if (recorder == GetCtxMgr()->GetLocalCtx()) orders_.follow_local_recorder(key);
    jobs_.on_changed();
    recorder->GetSession()->GetSvrInfo();
    recorder->GetSession()->SetAskFlags(kAskDbStatus, kAskReplace);
    runner_.on_drives_changed();
    GetCtxMgr()->ConnectMds(key, kProcBackup);
    recorder->GetSession()->LoadSetup(kSetupDateFormat);
    if (recorder->IsLocalSvr()) recorder->GetSession()->LoadSetup(kSetupBackupSchedule);
}

void BakFrame::on_login_failed(const ipkey& key, const LoginFailure& why) {
    // insert tells whether the key is new, so repeated failures give one notice. The orders hear
    // of each failure, because they count refusals before they give a login up.
    if (unreached_.insert(key).second) notices_.Tell(login_failure_text(why));
    orders_.on_login_failed(key, why.code);
}

void BakFrame::on_removed(const AppCtx& recorder) {
    if (!is_open()) return;
    runner_.on_recorder_gone(recorder);
    jobs_.on_changed();
}

// ---- The window

void BakFrame::OnCapClose() { ShowWnd(kShowHidden); }

int BakFrame::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    // At the program's exit WM_CLOSE passes on to the base class instead of hiding the window.
    if (message == WM_CLOSE && !IsSetAppExit()) return ShowWnd(kShowHidden), *result = 0, 1;
    // The recorder's service has started this console where nobody can see its window. So it ends
    // instead of coming to the front. Another console is started in its place, with a visible
    // window, and goes on with the jobs.
    if (message == g_uRaiseFrameMsg && !platform::desktop::is_watched()) {
        // The message may come again while this console is ending. Only the first one takes back
        // the try, say from 2 to 1; a second would take back one that did count.
        if (!std::exchange(makes_room_, true)) {
            // The job is not the reason for this end, so the interrupted try doesn't count.
            jobs_.Change(jobs_.running(), [](BakJob& job) { --job.begun; });
            StartTimer(kRoomTimer, kRoomPeriodMs);
        }
        return *result = 0, 1;
    }
    return ConsoleFrame::OnPreWndMsg(message, wParam, lParam, result);
}

int BakFrame::OnTimer(TimerEvent* event) {
    if (event->id == kRoomTimer) {
        // Asked every 200 ms, so the program ends only after the runner has finished up.
        if (!runner_.is_finishing()) AppExit(0);
        return 1;
    }
    if (event->id != kIdleTimer) return ConsoleFrame::OnTimer(event);
    // Reads the list again too, so an order that another program has added is found at the next
    // tick, within about 30 seconds.
    orders_.try_again();
    outcomes_.try_again();
    // At this message, the watch console lets its user order backups again.
    if (!runner_.is_running() && GetCtxMgr() && GetCtxMgr()->GetCtxCount() > 0)
        post_message(HWND_BROADCAST, g_uStoppedBackup, 0, 0);
    return 1;
}

}  // namespace zn
