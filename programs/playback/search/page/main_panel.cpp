#include "programs/playback/search/page/main_panel.h"

#include <utility>

#include "app/panels/shared/drags.h"
#include "client/media/display/display.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/search/results/thumb_rst_panel.h"

namespace zn {
namespace {

constexpr char16_t kDisplay[] = u"IDC_QRY_DISP";

// The first is indexed by SearchType, the second by ResultMode.
constexpr const char16_t* kOptionPanels[] = {
    nullptr, u"IDP_QRY_EVTOPT", nullptr, u"IDP_QRY_THUMBOPT", u"IDP_QRY_OBJOPT", u"IDP_QRY_POSOPT"};
constexpr const char16_t* kResultPanels[] = {nullptr, u"IDP_QRY_RST_EVTLIST", u"IDP_QRY_RST_THUMB",
                                             u"IDP_QRY_RST_THUMB", u"IDP_QRY_RST_POS"};

template <class T>
T* panel_at(std::span<const char16_t* const> names, size_t index) {
    return index < names.size() && names[index] ? find_panel<T>(names[index]) : nullptr;
}

}  // namespace

QryMainPanel* GetQryMainPanel() { return find_panel<QryMainPanel>(u"IDP_QRY_MAIN"); }

QryOptPanel* QryMainPanel::GetOptPanel() {
    const PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    return panel_at<QryOptPanel>(kOptionPanels, workspace ? workspace->GetQryMode() : 0);
}

QryRstPanel* QryMainPanel::GetRstPanel() {
    const PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    return panel_at<QryRstPanel>(kResultPanels, workspace ? workspace->GetRstMode() : 0);
}

const MessageMap* QryMainPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_command(u"IDC_QRY_SCH", &QryMainPanel::ToggleSearch),
                                 on_message(kMsgTell, &QryMainPanel::OnTell)}};
    return &map;
}

void QryMainPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    EnableDropTarget(1);
    area_.show(false);
}

void QryMainPanel::OnRelease(ReleaseEvent* event) {
    StopSearch(0);
    Panel::OnRelease(event);
}

int QryMainPanel::OnTimer(TimerEvent* event) {
    if (event->id == kDotsTimer) return add_dot(), 1;
    if (event->id == kSilenceTimer) return give_up(), 1;
    if (event->id != kDropTimer) return Panel::OnTimer(event);
    StopTimer(kDropTimer);
    GetPlbFrame()->SelectSvr(dropped_);
    return 1;
}

void QryMainPanel::onIdleUpdUI() {
    enable_ctrl(*this, u"IDC_QRY_SCH", is_running() || GetAppSts()->is_idle());
    if (untold_ && GetAppSts()->IsCurCsl() && GetAppSts()->is_idle())
        tell_later(std::exchange(untold_, nullptr));
}

// Also stops a running search, because its later results would belong to another day or camera than
// the one that is shown.
void QryMainPanel::ClearResults() {
    StopSearch(0);
    if (QryRstPanel* const results = GetRstPanel()) results->Clear();
}

void QryMainPanel::SetRange(utime start, utime end) {
    for (size_t type = 0; type < std::size(kOptionPanels); ++type) {
        if (auto* const options = panel_at<QryOptPanel>(kOptionPanels, type)) {
            options->SetRangeStart(start);
            options->SetRangeEnd(end);
        }
    }
}

// Clears the panels of results and options that are shown. The others don't exist, because the tabs
// destroy them.
void QryMainPanel::BeginAnew() {
    StopSearch(0);
    untold_ = nullptr;
    for (size_t mode = 0; mode < std::size(kResultPanels); ++mode) {
        if (auto* const results = panel_at<QryRstPanel>(kResultPanels, mode)) results->Clear();
    }
    for (size_t type = 0; type < std::size(kOptionPanels); ++type) {
        if (auto* const options = panel_at<QryOptPanel>(kOptionPanels, type)) options->BeginAnew();
    }
}

void QryMainPanel::SetSeqMode(int on) {
    if (!GetAppSts()->IsQrySeqMode() == !on) return;
    if (on) GetRszRule(kDisplay, display_rule_);
    SetRszRule(kDisplay,
               on ? RcRule(display_rule_.left, display_rule_.top, kFillRule.right, kFillRule.bottom)
                  : display_rule_);
    for (const char16_t* part : {u"IDP_QRY_OPT_TAB", u"IDP_QRY_RST_TAB", u"IDC_QRY_SCH"})
        show_ctrl(*this, part, !on);
    SetChildWndText(u"IDC_QRY_SCH_LBL", on ? LoadStringW(u"IDS_QRY_SEQ_NOTE") : u"");
    RecalcLayout(1, 1);

    MdDisp& display = *GetPlbFrame()->GetMdDisp();
    Views& views = GetPlbFrame()->views();
    display.SetDispType(on ? MdDisp::kTypeSequence : MdDisp::kTypeNormal);
    display.SetCurPageDiv(on ? views.sequence_division() : 1);
    GetAppSts()->SetQrySeqMode(on);
    if (on) views.ReassignSelCams();
}

void QryMainPanel::ApplyMode() {
    ShowObjArea(GetWorkspacePanel() && GetWorkspacePanel()->GetQryMode() == kSearchObjects, 1, 0);
}

void QryMainPanel::ShowScaleCtrls(int on) {
    if (auto* const panel = find_panel<QryThumbRstPanel>(u"IDP_QRY_RST_THUMB"))
        panel->ShowScaleCtrls(on);
}

void QryMainPanel::ShowObjArea(int show, int refresh, int use_shown_picture) {
    if (area_.is_shown() == bool(show)) return;
    if (show && refresh) area_.refresh(use_shown_picture);
    area_.show(show);
}

uint32_t QryMainPanel::OnDragEnter(HDRAG drag, uint32_t, CPoint) {
    return IsDragDataFormat(drag, drag_format(kSvrItemFormat)) ? DROPEFFECT_COPY : 0;
}

uint32_t QryMainPanel::OnDragOver(HDRAG drag, uint32_t keys, CPoint at) {
    const CWnd* const picture = GetWndItem(area_.is_shown() ? u"IDC_QRY_OBJ_SET" : kDisplay);
    if (!picture || !OnDragEnter(drag, keys, at)) return 0;
    RECT place;
    picture->GetWindowRect(&place);
    ScreenToClient(&place);
    return contains(place, at) ? DROPEFFECT_LINK : 0;
}

// Changes the recorder by a timer, so that the drag has ended by then.
void QryMainPanel::OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint) {
    const auto* const item = GetDragData<SvrItem>(drag, drag_format(kSvrItemFormat));
    if (!item) return;
    dropped_ = {item->address, item->port};
    StartTimer(kDropTimer, 0);
}

}  // namespace zn
