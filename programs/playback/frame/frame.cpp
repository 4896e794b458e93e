// How the frame begins and ends, and how it makes way for the other consoles. What each command and
// message does stands in tables.cpp.
#include "programs/playback/frame/frame.h"

#include "app/common/programs/programs.h"
#include "app/context/lists/bookmarks.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/consoles/display_images.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "programs/playback/display/view_marks.h"
#include "programs/playback/display/zoom_ctrl.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/pages/workspace_panel.h"

namespace zn {
namespace {

constexpr int kWidthOfDivisionList = 1050;

}  // namespace

PlbFrame* GetPlbFrame() { return dynamic_cast<PlbFrame*>(GetFrame()); }

PlbFrame::~PlbFrame() { DestroyWindow(); }

Player& PlbFrame::player() const { return parts_->player; }
Days& PlbFrame::days() const { return parts_->days; }
Views& PlbFrame::views() const { return parts_->views; }
Recorders& PlbFrame::recorders() const { return parts_->recorders; }
PlbKeypad& PlbFrame::keypad() const { return parts_->keypad; }
PlbBackup& PlbFrame::backup() const { return parts_->backup; }
MdDisp* PlbFrame::GetMdDisp() const { return &parts_->display; }

int PlbFrame::IsQryMode() { return GetAppSts()->IsQryMode(); }

// ---- Beginning and end

void PlbFrame::OnInit(InitEvent* event) {
    CreateBmk();
    GetBmk()->LoadFromFile(kBookmarkFile, 1);
    ConsoleFrame::OnInit(event);
    claim_display();
    if (!open_display()) {
        MsgBox(format(LoadStringW(u"IDS_DISP_FAILED"), GetMdDisp()->GetLastError()).c_str(), u"",
               MB_ICONERROR);
        return AppExit(0);
    }
    views().take_server_info();
    open();
    recorders().begin();
}

bool PlbFrame::open_display() {
    MdDisp& display = *GetMdDisp();
    hear(display);
    UpdateDispRect();
    if (!display.Create(MdDisp::kModeBlit)) return false;
    display.AddPage(u"", 0);
    display.SetCurPage(0);
    load_display_images(display);
    return true;
}

// Ends the media processes first, because they draw on the display.
void PlbFrame::OnRelease(ReleaseEvent* event) {
    close();
    GetBmk()->SaveToFile(kBookmarkFile);
    DestroyBmk();
    GetMdDisp()->SetEvtWnd(nullptr);
    GetMdDisp()->Destroy();
    ConsoleFrame::OnRelease(event);
}

// ---- The window

void PlbFrame::UpdateDispRect() {
    const ZoomCtrl* const control =
        GetWorkspacePanel() ? GetWorkspacePanel()->GetCurDispCtrl() : nullptr;
    if (!control || !control->m_hWnd) return;
    CRect rect;
    control->GetClientRect(rect);
    control->ClientToScreen(rect);
    GetMdDisp()->SetDispWnd(control->m_hWnd);
    GetMdDisp()->SetDispRect(rect);
    update_deint_panel(*GetMdDisp());
}

void PlbFrame::OnSize(SizeEvent* event) {
    if (DivPanel* const divisions = GetDivPanel())
        divisions->SetDivDropMode(event->width <= kWidthOfDivisionList);
    ConsoleFrame::OnSize(event);
    UpdateDispRect();
}

void PlbFrame::OnMove(MoveEvent* event) {
    ConsoleFrame::OnMove(event);
    UpdateDispRect();
}

void PlbFrame::onIdleUpdUI() {
    ConsoleFrame::onIdleUpdUI();
    if (is_open()) update_view_marks(*GetMdDisp(), days().timeline().get());
}

void PlbFrame::SelectSvr(const ipkey& key) {
    if (!GetCtxMgr() || !GetCtxMgr()->GetCtx(key)) return;
    GetCtxMgr()->SetCurKey(key);
    GetCtxMgr()->ConnectCurMds(kProcPlayback);
}

// ---- The other consoles. All consoles of a PC share one playback session of the recorder.

void PlbFrame::on_front() {
    claim_display();
    take_over();
}

void PlbFrame::take_over() {
    const bool had_turn = GetAppSts()->IsCurCsl();
    GetAppSts()->SetCurCsl(1);
    UpdateDispRect();
    if (days().was_forgotten()) {
        days().go_to_today();
    } else if (!had_turn) {
        player().follow_views();  // stand_back() has cancelled the pictures that were on their way
    }
    GetAppSts()->SetShowBakWnd(0);
    keypad().report_top_app();
}

void PlbFrame::on_shown() {
    const AppSts& status = *GetAppSts();
    if (!status.IsShowBakWnd() && may_move()) days().go_to_today();
    take_over();
}

// Stops a running search with a message, so that a user who comes back doesn't take what it has
// found so far for everything.
void PlbFrame::on_other_front() {
    if (SearchPage* const page = GetSearchPage(); page && GetAppSts()->IsSearching())
        page->ToggleSearch();
    stand_back();
}

void PlbFrame::stand_back() {
    SendCmd(kCmdStopSearch, 0);
    GetAppSts()->SetCurCsl(0);
    player().StopPlb();
}

void PlbFrame::go_to_console(uint32_t application, int right) {
    if (current_ctx() && !has_right(right)) return;
    stand_back();
    if (IsQryMode()) views().toggle_mode();
    days().forget();
    views().begin_anew();
    if (!show_or_start(GetZnAppId(static_cast<ZnApp>(application)))) take_over();
}

}  // namespace zn
