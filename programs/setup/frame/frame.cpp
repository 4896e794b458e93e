// The frame's life, the way from page to page, and the way back to the other consoles.
#include "programs/setup/frame/frame.h"

#include "app/common/keyboard/keyboard.h"
#include "app/common/programs/programs.h"
#include "app/context/consoles/logins.h"
#include "app/panels/shared/panel_help.h"
#include "config/setup_manager.h"
#include "platform/files/root.h"
#include "programs/setup/bars/bottom_panel.h"
#include "programs/setup/bars/category_panels.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/frame/pages.h"
#include "programs/setup/frame/tables.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

constexpr uint32_t kTimerFirstContact = 16400;
constexpr int kFirstMain = 1;  // where the console opens

// The bars, from top to bottom.
constexpr const char16_t* kBars[] = {u"IDP_MAINCTG", u"IDP_SUBCTG", u"IDP_WORKSPACE",
                                     u"IDP_BOTTOM"};
constexpr int kBarCount = std::size(kBars);
// The stops of the Tab key in the bars. They are not in the skin, because a panel that has some
// there takes the focus when it opens, and only the page should do that.
constexpr std::pair<const char16_t*, const char16_t*> kBarStops[] = {
    {u"IDP_MAINCTG", u"IDC_MAINCTG"}, {u"IDP_SUBCTG", u"IDC_SUBCTG"},
    {u"IDP_CAM", u"IDP_CAM_BTN"},     {u"IDP_BOTTOM", u"IDC_SET_VIRTUALKBD"},
    {u"IDP_BOTTOM", u"IDC_SET_OK"},   {u"IDP_BOTTOM", u"IDC_SET_CANCEL"}};

}  // namespace

SetupFrame::SetupFrame() : ConsoleFrame(u"res\\znresprofile_std_set.xml", u"IDFRM_SETUP") {
    use(setup_panels());
    use(setup_answers());
    use(setup_settings());
}

SetupFrame::~SetupFrame() { DestroyWindow(); }

Panel* SetupFrame::OnNewPanel(const char16_t* name) {
    Panel* const page = new_page(name);
    return page ? page : ConsoleFrame::OnNewPanel(name);
}

CWnd* SetupFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    if (Id(name) == Id(u"IDC_SET_VIRTUALKBD")) return new KeyboardButton;
    return Id(name) == Id(u"IDC_IMAGE_AREA") ? new SetupDispCtrl(preview) : nullptr;
}

void SetupFrame::OnInit(InitEvent* event) {
    ConsoleFrame::OnInit(event);
    // The scripts of PTZ cameras lie beside the recorder's settings.
    SetupManager::SetRepositoryName(
        (std::u16string(platform::kProgramFolder) + u"\\setup").c_str());
    if (!open()) return AppExit(0);
    for (const auto& [bar, stop] : kBarStops) {
        if (auto* const panel = find_panel<Panel>(bar)) panel->AddTabOrder(stop);
    }
    claim_display();
    connect_local_recorder();
    StartTimer(kTimerFirstContact, kFirstContactMs);
    Navigate(kFirstMain, 0);
}

// Removes the page first, because it may still have something to tell the recorder.
void SetupFrame::OnRelease(ReleaseEvent* event) {
    show_page(0, 0);
    preview.close();
    ConsoleFrame::OnRelease(event);
}

int SetupFrame::OnTimer(TimerEvent* event) {
    if (event->id != kTimerFirstContact) return ConsoleFrame::OnTimer(event);
    show_connection(current_ctx());
    return 1;
}

void SetupFrame::show_connection(bool connected) {
    StopTimer(kTimerFirstContact);
    SetTitle(LoadStringW(connected ? u"IDS_SET" : u"IDS_SET_ALONE"));
}

// ---- From page to page

// False while the page has a dialog open: a keypad still works then, and could ask for another
// console. Otherwise offers to save the page's changes.
bool SetupFrame::may_leave() {
    if (!IsWindowEnabled()) return false;
    SetupPanel* const page = GetCurPage();
    return !page || page->SaveChanges();
}

Param SetupFrame::OnMsgHasEdits(Param, Param) {
    SetupPanel* const page = GetCurPage();
    return page && page->has_edits();
}

void SetupFrame::Navigate(int main, int sub) {
    const bool is_there = main == main_ && sub == sub_;
    if (!is_there && may_leave()) show_page(main, sub);
    select_tabs();
}

void SetupFrame::show_page(int main, int sub) {
    main_ = main;
    sub_ = sub;
    const PageRow* const page = page_at(main, sub);
    if (WorkspacePanel* const workspace = GetWorkspacePanel())
        workspace->ShowPage(page ? page->name : nullptr);
}

void SetupFrame::select_tabs() {
    if (auto* const tabs = find_panel<MainCtgPanel>(u"IDP_MAINCTG")) tabs->SelectMain(main_);
    if (auto* const tabs = find_panel<SubCtgPanel>(u"IDP_SUBCTG")) tabs->SelectSub(main_, sub_);
}

// Offers to save the edits, and stays on the page. After "No" the page shows what the recorder has.
void SetupFrame::apply() { may_leave(); }

// ---- To the other consoles

// Goes back to the console that has opened this one last: the live view or the playback console.
// When none has, goes to the live view. False when that console cannot be shown. OK and Cancel end
// this program only then.
bool SetupFrame::go_back() {
    CloseVKeyboard();
    show_page(0, 0);
    ZnApp before = kAppNone;
    if (!GetLastActivateZnApp(before) || IsZnApp(before)) before = kAppWatch;
    return ShowZnApp(GetZnAppId(before), nullptr, 1);
}

// The Tab key goes round, through the bars and the page.
bool SetupFrame::FocusPast(HWND panel, bool backwards) {
    const auto* const here = std::ranges::find_if(kBars, [&](const char16_t* bar) {
        return holds_window(handle_of(find_panel<Panel>(bar)), panel);
    });
    int bar = here != std::end(kBars) ? static_cast<int>(here - kBars) : backwards ? 0 : -1;
    for (int tries = 0; tries < kBarCount; ++tries) {
        bar = (bar + (backwards ? kBarCount - 1 : 1)) % kBarCount;
        auto* const next = find_panel<Panel>(kBars[bar]);
        if (next && next->FocusEnd(backwards)) return true;
    }
    return false;
}

int SetupFrame::OnKeyPress(KeyEvent* event) {
    if (event->key != VK_TAB || event->window != m_hWnd) return ConsoleFrame::OnKeyPress(event);
    const bool backwards = is_key_down(VK_SHIFT);
    SetupPanel* const page = GetCurPage();
    return page ? page->FocusPast(page->m_hWnd, backwards) : FocusPast(m_hWnd, backwards), 1;
}

int SetupFrame::IsAppExit() { return may_leave() && !go_back(); }

void SetupFrame::cancel() {
    if (IsWindowEnabled() && !go_back()) AppExit(0);
}

void SetupFrame::switch_to(ZnApp console) {
    if (!may_leave()) return;
    CloseVKeyboard();
    show_page(0, 0);
    if (!show_or_start(GetZnAppId(console))) on_front();
}

void SetupFrame::on_front() {
    claim_display();
    GetAppSts()->SetCurCsl(1);
    if (!GetCurPage()) Navigate(kFirstMain, 0);
    preview.set_front(true);
    if (SetupPanel* const page = GetCurPage()) page->OnFront(1);
    keypad.report_top_app();
}

void SetupFrame::on_other_front() {
    if (SetupPanel* const page = GetCurPage()) page->OnFront(0);
    preview.set_front(false);
    GetAppSts()->SetCurCsl(0);
}

// Passes the answer to the page, which takes only those that it can have asked for.
void SetupFrame::on_other_answer(AppCtx&, const Response& answer) {
    if (SetupPanel* const page = GetCurPage()) page->OnAnswer(answer);
}

}  // namespace zn
