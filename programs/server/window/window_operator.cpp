#include "programs/server/window/window_operator.h"

#include "app/common/application/shell_control.h"
#include "app/common/shared/db_alloc_panel.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "gui/engine/frames/frame.h"
#include "programs/server/first_drives.h"
#include "programs/server/log_line.h"
#include "programs/server/window/loading_panel.h"
#include "programs/server/window/workspace_panel.h"
#include "programs/server/workspace/backup_console.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

enum Message : uint32_t { kMsgLines = WM_USER + 2000, kMsgChooseDrives, kMsgRestart, kMsgFailed };

constexpr uint32_t kNextTryTimer = 1;

// Both are null once the window has been closed.
Frame* open_frame() { return GetFrame() && GetFrame()->m_hWnd ? GetFrame() : nullptr; }
SvrWorkspacePanel* panel() { return find_panel<SvrWorkspacePanel>(u"IDP_SVR_WORKSPACE"); }

}  // namespace

WindowOperator::WindowOperator(ZnShl& shell, std::u16string& failure)
    : shell_(shell), failure_(failure) {
    Create(u"znsvr_operator");
    window_ = m_hWnd;
}

// Destroys the window first, so that the start-up thread doesn't wait for its answer.
WindowOperator::~WindowOperator() {
    DestroyWindow();
    BackupConsole::End();
    DropWorkspace();
}

// --- Starting and ending ------------------------------------------------------------------------

void WindowOperator::Begin() { workspace_.emplace(*this); }

void WindowOperator::Start() {
    if (context_ && !running_) workspace_->Start();
}

void WindowOperator::Stop() {
    if (!running_) return;
    workspace_->Stop();
    SetRunning(false);
}

void WindowOperator::SetRunning(bool running) {
    running_ = running;
    if (panel()) panel()->EnableButtons(context_ && !running, running);
}

void WindowOperator::OnInitialised(DvrSvrCtx& context) {
    context_ = &context;
    FollowLanguage();
}

void WindowOperator::OnStarted() {
    SetRunning(true);
    CloseLoadingPanel();
    if (std::exchange(has_run_, true) || !open_frame()) return;
    shell_.IsStarted() ? void(shell_.RspShl()) : void(open_frame()->ShowWnd(kShowShown));
}

// A recorder that has run does not give up: nobody may be there to answer a box.
void WindowOperator::OnEnding(Ending ending, const std::u16string& reason) {
    if (ending == Ending::kClosed) return AppExit(0);
    if (ending == Ending::kRestart) return void(PostMsg(kMsgRestart));
    goes_on() ? Tell(kLogFatal, reason) : void(failure_ = reason);
    PostMsg(kMsgFailed);
}

void WindowOperator::OnMsgRestart() {
    DropWorkspace();
    Begin();
}

void WindowOperator::OnMsgFailed() {
    DropWorkspace();
    if (goes_on()) return void(StartTimer(kNextTryTimer, kSecondsBetweenTries * kSecond));
    if (open_frame() && !failure_.empty()) {
        zn::MsgBox(format(LoadStringW(u"IDS_SVR_CANNOT_START"), failure_).c_str(), nullptr,
                   MB_ICONERROR);
    }
    AppExit(0);
}

int WindowOperator::OnTimer(TimerEvent*) {
    StopTimer(kNextTryTimer);
    Begin();
    return 1;
}

void WindowOperator::DropWorkspace() {
    context_ = nullptr;
    SetRunning(false);
    CloseLoadingPanel();
    workspace_.reset();
}

void WindowOperator::FollowLanguage() {
    if (!context_ || !open_frame()) return;
    open_frame()->ChangeLang(context_->settings().Get<cfgSET_LANGUAGE>()->szLang.c_str());
}

// --- Questions ----------------------------------------------------------------------------------

// When the user cancels the dialog, `why_not` stays empty: he knows why nothing is recorded.
bool WindowOperator::AllocateDrives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) {
    drives = offer_first_drives();
    return send_message(window_, kMsgChooseDrives, as_param(&drives), 0) &&
           take_chosen_drives(drives, why_not);
}

Param WindowOperator::OnMsgChooseDrives(Param list, Param) {
    if (!open_frame()) return 0;
    auto& drives = record_of<std::vector<DB_ALLOC_ITEM>>(list);
    DbAllocPanel dialog;
    for (const DB_ALLOC_ITEM& drive : drives) dialog.SetLogicalDrv(drive.number, &drive);
    shell_.SetShlTopMost(0);
    const bool chosen = dialog.DoModal() == IDOK;
    shell_.SetShlTopMost(1);
    drives = dialog.allocation_list();
    return chosen;
}

// Only "No" sets recordings aside: a box that is closed, or ends with the program, leaves them.
DvrSvrCtx::ConvertAnswer WindowOperator::AskConversion() {
    if (!open_frame()) return DvrSvrCtx::kGiveUp;
    shell_.SetShlTopMost(0);
    if (!loading_) loading_ = std::make_unique<SvrDbLoadingPanel>();
    if (loading_->Create(open_frame(), u"IDP_SVR_DBLOADING")) loading_->DoModeless();
    const int answer = MsgBoxTimer(
        loading_->m_hWnd, LoadStringW(u"IDS_VERSION_CONVERSION"), DvrSvrCtx::kConvertPatienceMs,
        IDIGNORE, LoadStringW(u"IDS_VERSION_CONVERT_NOTICE"), MB_YESNO | MB_ICONQUESTION);
    shell_.SetShlTopMost(1);
    if (answer == IDIGNORE) return DvrSvrCtx::kNoAnswer;
    if (answer != IDYES) return answer == IDNO ? DvrSvrCtx::kDoNotConvert : DvrSvrCtx::kGiveUp;
    if (loading_) loading_->SetText(LoadStringW(u"IDS_VERSION_CONVERTING"));
    return DvrSvrCtx::kConvert;
}

void WindowOperator::CloseLoadingPanel() {
    if (loading_ && loading_->m_hWnd) loading_->DestroyWindow();
    loading_.reset();
}

// --- The log ------------------------------------------------------------------------------------

void WindowOperator::OnWaitingForDrive(char16_t letter) {
    Tell(kLogCritical, format(u"waiting for drive %c:, which holds recordings.", letter));
}

void WindowOperator::OnLogOpened(ServerLog& log) {
    log.AddListener([this](LogLevel level, LogType, const auto& text) { Tell(level, text); });
}

void WindowOperator::Tell(LogLevel level, const std::u16string& text) {
    const SYSTEMTIME now = utime_to_localstm(trusted_now());
    Line line{
        format(u"%04d/%02d/%02d %s", now.wYear, now.wMonth, now.wDay, log_line(now, level, text)),
        level <= kLogCritical};
    const std::lock_guard guard(lock_);
    if (lines_.empty()) post_message(window_, kMsgLines, 0, 0);
    if (lines_.size() == SvrWorkspacePanel::kMostLines) lines_.pop_front();
    lines_.push_back(std::move(line));
}

void WindowOperator::OnMsgLines() {
    std::unique_lock guard(lock_);
    const std::deque<Line> lines = std::exchange(lines_, {});
    guard.unlock();
    if (!panel()) return;
    for (const Line& line : lines) panel()->AddLine(line.text, line.needs_a_look);
}

const MessageMap* WindowOperator::GetMessageMap() const {
    static const MessageMap map{
        Wndless::GetMessageMap(),
        {
            on_message(kMsgLines, &WindowOperator::OnMsgLines),
            on_message(kMsgChooseDrives, &WindowOperator::OnMsgChooseDrives),
            on_message(kMsgRestart, &WindowOperator::OnMsgRestart),
            on_message(kMsgFailed, &WindowOperator::OnMsgFailed),
        }};
    return &map;
}

}  // namespace zn
