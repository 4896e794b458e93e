#include "app/console/console_frame.h"

#include <ranges>

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "app/console/rows.h"
#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/shared/panel_help.h"
#include "common/text/zn_string.h"
#include "platform/desktop/host/host.h"
#include "platform/programs/memory_rank.h"

namespace zn {
namespace {

constexpr uint32_t kTimerSweep = 16387;
constexpr uint32_t kTimerTurn = 16389;  // runs while another console has the turn to show pictures
constexpr uint32_t kTurnPeriodMs = 2000;

constexpr std::pair<CtxEvent, uint32_t> kRecorderEvents[] = {
    {kCtxAdded, kMsgRecorderAdded},       {kCtxLoggedIn, kMsgLoggedIn},
    {kCtxLoginFailed, kMsgLoginFailed},   {kCtxMediaConnected, kMsgMediaConnected},
    {kCtxMediaStopped, kMsgMediaStopped}, {kCtxCurrentChanged, kMsgCurrentChanged},
    {kCtxRemoved, kMsgRecorderRemoved},
};

constexpr std::pair<MdDisp::EvtType, uint32_t> kDisplayEvents[] = {
    {MdDisp::kEvtMode, kMsgDisplayMode},    {MdDisp::kEvtAssigned, kMsgViewAssigned},
    {MdDisp::kEvtRemoved, kMsgViewRemoved}, {MdDisp::kEvtShownCameras, kMsgShownCameras},
    {MdDisp::kEvtSelection, kMsgSelection}, {MdDisp::kEvtDivision, kMsgDivision},
    {MdDisp::kEvtSubPage, kMsgSubPage},     {MdDisp::kEvtFullView, kMsgFullView},
    {MdDisp::kEvtLogo, kMsgLogo},           {MdDisp::kEvtFormat, kMsgPictureFormat},
};

AppCtx* context_of(const ipkey& key) { return GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr; }

constexpr ZnApp kShowPictures[] = {kAppWatch, kAppPlayback, kAppSetup, kAppWebWatch};

// The console with pictures whose frame runs on this thread, or kAppNone.
ZnApp viewer_on(uint32_t thread) {
    const auto* const console = std::ranges::find_if(
        kShowPictures, [&](ZnApp console) { return is_thread_of(console, thread); });
    return console != std::end(kShowPictures) ? *console : kAppNone;
}

// Setup doesn't take back its turn to show pictures, because nobody would miss them.
bool takes_turn_back(ZnApp console) {
    return console == kAppWatch || console == kAppPlayback || console == kAppWebWatch;
}

}  // namespace

bool is_thread_of(ZnApp console, uint32_t thread) {
    const HWND frame = GetZnAppFrameWnd(GetZnAppId(console));
    return frame && window_thread(frame) == thread;
}

// ---- Recorders

bool ConsoleFrame::open() {
    platform::go_before_recorder();
    if (!CreateCtxMgr(new CtxMgr(m_hWnd))) return false;
    for (const auto& [event, message] : kRecorderEvents) GetCtxMgr()->SetEvt(event, message);
    StartTimer(kTimerSweep, kSweepPeriodMs);
    // A user who opens a console goes on working. So if he has agreed before to the end of the
    // desktop session, all programs forget that, and he will be asked again. A console without a
    // screen doesn't do this, because the recorder has started it, not the user.
    if (platform::desktop::is_watched()) post_message(HWND_BROADCAST, g_uPowerOffMsg, 0, 0);
    return open_ = true;
}

void ConsoleFrame::close() {
    open_ = false;
    DestroyCtxMgr();
}

void ConsoleFrame::hear(const AppCtx& recorder) {
    post_responses_to(*recorder.GetSession(), m_hWnd, kMsgResponse, kMsgSessionEnded);
}

void ConsoleFrame::hear(MdDisp& display) {
    display.SetEvtWnd(m_hWnd);
    for (const auto& [event, message] : kDisplayEvents) display.SetEvt(event, message);
}

// Logs in the guest in place of a user whose account has been deleted. This is only for the
// recorder of this PC: a console on another PC loses its connection instead.
static void log_out_deleted_user(AppCtx* recorder) {
    if (!recorder || recorder != GetCtxMgr()->GetLocalCtx() || is_guest(recorder->GetId())) return;
    recorder->SetUserPms(Bitmask256());  // no rights until the guest's have come
    switch_and_share_login(*recorder, guest_login());
}

// Any handler may remove the recorder, or open a box during which the program ends. So each handler
// gets the recorder looked up anew, and after each the frame may be gone.
void ConsoleFrame::take(const Response& answer) {
    if (answer.code() == response_to(kPkGetUserPms) && answer.result() == kResultAccountError)
        return log_out_deleted_user(context_of(answer.key()));
    const auto alive = life();
    bool is_known = false;
    for (const AnswerRow& row : answers_ | std::views::join) {
        if (row.code != answer.code()) continue;
        is_known = true;
        if (AppCtx* const recorder = context_of(answer.key())) row.take(*this, *recorder, answer);
        if (!*alive) return;
    }
    if (answer.code() == response_to(kPkLoadSetup)) {
        const auto record = answer.body<PKB_GET_CFG_RSP>();
        if (record) take_settings(answer.key(), *record);
    } else if (answer.code() == kNotifySetupChanged) {
        reload(answer.key(), answer.body<uint32_t>().value_or(0));
    } else if (AppCtx* const recorder = context_of(answer.key()); recorder && !is_known) {
        on_other_answer(*recorder, answer);
    }
}

void ConsoleFrame::take_settings(const ipkey& key, const PKB_GET_CFG_RSP& record) {
    const auto alive = life();
    for (const SettingsRow& row : settings_ | std::views::join) {
        if (row.type != record.type) continue;
        if (AppCtx* const recorder = context_of(key)) row.take(*this, *recorder, record);
        if (!*alive) return;
    }
}

void ConsoleFrame::reload(const ipkey& key, uint32_t type) {
    const AppCtx* const recorder = context_of(key);
    if (!recorder) return;
    if (type == kAccountsChanged) recorder->GetSession()->GetUserPms(recorder->GetId());
    const auto is_heeded = [&](const SettingsRow& row) { return row.type == type; };
    if (std::ranges::any_of(settings_ | std::views::join, is_heeded))
        recorder->GetSession()->LoadSetup(type);
}

// Posts the question, so that the sender doesn't wait until the user has typed his password.
bool ConsoleFrame::ask_about_end(bool also_behind) {
    if (!current_session() || !(also_behind || GetAppSts()->IsCurCsl())) return false;
    return post_message(m_hWnd, kMsgAskAboutEnd, 0, 0);
}

// ---- The window

Panel* ConsoleFrame::OnNewPanel(const char16_t* name) {
    const PanelRow* last = nullptr;
    for (const PanelRow& row : panels_ | std::views::join) {
        if (ZnStringW(name).compare_nocase(row.name) == 0) last = &row;
    }
    return last ? last->make() : nullptr;
}

void ConsoleFrame::OnRelease(ReleaseEvent* event) {
    lock_.unlock();
    close();
    FrameCmn::OnRelease(event);
}

int ConsoleFrame::OnKeyPress(KeyEvent* event) {
    const bool was_locked = lock_.is_locked();
    if (event->window == m_hWnd) lock_.type_key(event->key);
    if (lock_.is_locked() != was_locked) fill_screen();
    return FrameCmn::OnKeyPress(event);
}

// A locked console always fills the screen, because the desktop's task bar would lead out of it.
void ConsoleFrame::fill_screen() {
    const bool fills = lock_.is_locked() || GetAppSts()->IsFullScrn();
    ShowWnd(fills ? kShowFullScreen : kShowNormal);
}

int ConsoleFrame::OnTimer(TimerEvent* event) {
    if (event->id == kTimerSweep) return sweep_lost_recorder(), 1;
    if (event->id == kTimerTurn) return take_turn_back(), 1;
    return FrameCmn::OnTimer(event);
}

void ConsoleFrame::OnActivateApp(ActivateAppEvent* event) {
    FrameCmn::OnActivateApp(event);
    if (!open_) return;
    if (event->active) on_front();
}

void ConsoleFrame::on_frame_active(uint32_t thread) {
    const ZnApp console = viewer_on(thread);
    // Gives up the display even if this console was not in front just now: a program without
    // pictures may have been in front, and then this console still has the display.
    if (open_ && console != kAppNone && !IsZnApp(console)) on_other_front();
    if (console == kAppNone || !takes_turn_back(GetZnApp())) return;
    if (IsZnApp(console)) {
        came_after_.clear();
        StopTimer(kTimerTurn);
        return;
    }
    std::erase_if(came_after_, [&](const auto& before) {
        return before.first == console || !takes_turn_back(before.first);
    });
    came_after_.try_emplace(console, GetZnAppFrameWnd(GetZnAppId(console)));
    StartTimer(kTimerTurn, kTurnPeriodMs);
}

// Takes back the turn to show pictures when this console is in sight and all in came_after_ have
// ended. Two consoles never take it at once: the one that had its turn earlier waits until the
// other has ended.
void ConsoleFrame::take_turn_back() {
    const bool in_sight = (window_style(m_hWnd) & (WS_VISIBLE | WS_MINIMIZE)) == WS_VISIBLE;
    const auto has_ended = [](const auto& other) { return other.second.has_ended(); };
    if (!open_ || !in_sight || !std::ranges::all_of(came_after_, has_ended)) return;
    claim_activation();
    on_front();
}

void ConsoleFrame::claim_display() {
    post_message(HWND_BROADCAST, g_uKillDispMsg, GetZnAppId(), 0);
}

// clang-format off
const MessageMap* ConsoleFrame::GetMessageMap() const {
    using F = ConsoleFrame;
    static const MessageMap map{FrameCmn::GetMessageMap(), {
        // Other programs
        message(g_uShowConsoleMsg, [](F& f, uint32_t id) { if (f.open_ && IsZnAppId(id)) f.on_shown(); }),
        message(g_uConnectMsg, [](F&, Param sender, Param item) { follow_connection(sender, item); }),
        message(g_uDisconnectMsg, [](F&, Param sender, Param item) { follow_disconnection(sender, item); }),
        message(g_uUpdateSetupMsg, [](F& f, uint32_t change, uint32_t address) {
            f.reload({address, port_of_setup_change(change)}, type_of_setup_change(change));
        }),
        message(kMsgAskAboutEnd, [](F& f) { f.power_.ask_user(); }),
        message(kMsgExit, [](F&, uint32_t id) { if (IsZnAppId(id)) AppExit(0); }),

        // Sessions
        message(kMsgResponse, [](F& f, Param record) { f.take(Response(record)); }),
        message(kMsgSessionEnded, [](F&, uint32_t address, uint32_t port) {
            if (GetCtxMgr()) GetCtxMgr()->RemCtx({address, port});
        }),

        // Each of these messages brings a record, which message() frees after any handler. So these
        // rows free it for consoles that have no row of their own for the message.
        message(kMsgMediaEnded, [](F&) {}),
        message(kMsgSound, [](F&) {}),
        message(kMsgPictureFormat, [](F&) {}),
    }};
    return &map;
}
// clang-format on

}  // namespace zn
