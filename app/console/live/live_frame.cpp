#include "app/console/live/live_frame.h"

#include "app/console/live/camera_bar.h"
#include "app/console/live/disp_ctrl.h"
#include "app/console/live/news.h"
#include "app/console/rows.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/bars/tool_panel.h"
#include "app/panels/ptz/ptz_panel.h"
#include "gui/controls/signs/label.h"
#include "gui/engine/docking/dock_split.h"
#include "gui/res/ids.h"

namespace zn {
namespace {

using F = LiveFrame;

constexpr PanelRow kPanels[] = {
    {u"IDP_WORKSPACE", make_panel<LiveDispPanel>},
    {u"IDP_TOOL", make_panel<ToolPanel>},
    {u"IDP_LOGO", make_panel<EmptyPanel>},
    {u"IDP_DIV", make_panel<DivPanel>},
    {u"IDP_CAM_LBL", make_panel<CameraLabelPanel>},
    {u"IDP_CAM", make_panel<CameraRow>},
    {u"IDP_PTZ", make_panel<PtzPanel>},
};

void follow_format(F& f, uint32_t resolution, std::unique_ptr<UCAMID> camera) {
    if (*camera == f.screen.full_view_camera())
        update_deint_panel(f.screen.display(), low_word(resolution));
}

void show_full_view(F& f, const POINT* on_screen, const int* camera) {
    if (on_screen) return f.views.enlarge_view(*on_screen);
    if (camera) f.views.enlarge_camera(*camera);
}

}  // namespace

LiveFrame* GetLiveFrame() { return dynamic_cast<LiveFrame*>(GetFrame()); }

LiveFrame::LiveFrame(const char16_t* profile, const char16_t* frame)
    : ConsoleFrame(profile, frame) {
    use(kPanels);
    use(live_answers());
    use(live_settings());
}

CWnd* LiveFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return Id(name) == Id(u"IDC_DISP") ? new LiveDispCtrl(*this) : nullptr;
}

// ---- The window

bool LiveFrame::open_with_display() {
    show_trouble({});
    claim_display();
    if (screen.create()) return open();
    const int error = screen.display().GetLastError();
    MsgBox(format(LoadStringW(u"IDS_DISP_FAILED"), error).c_str(), u"", MB_ICONERROR);
    return false;
}

// Removes the recorders before the display. When a recorder is removed, a console may store how its
// cameras were arranged, and asks the display for that.
void LiveFrame::OnRelease(ReleaseEvent* event) {
    close();
    screen.display().SetEvtWnd(nullptr);
    screen.display().Destroy();
    ConsoleFrame::OnRelease(event);
}

void LiveFrame::OnSize(SizeEvent* event) {
    ConsoleFrame::OnSize(event);
    close_popups();
    screen.place();
}

void LiveFrame::OnMove(MoveEvent* event) {
    ConsoleFrame::OnMove(event);
    screen.place();
}

int LiveFrame::OnKeyPress(KeyEvent* event) {
    if (event->key == VK_ESCAPE) views.set_full_screen(false);
    return ConsoleFrame::OnKeyPress(event);
}

// The desktop has already minimised or restored the window. A restored window may not get the
// keyboard, and then on_front is not called: so the display is taken back here, too.
int LiveFrame::OnSysCommand(SysCmdEvent* event) {
    if (is_open() && event->command == SC_MINIMIZE) screen.give_up();
    if (is_open() && event->command == SC_RESTORE) StartTimer(kTimerTakeDisplay, 0);
    return 0;
}

void LiveFrame::on_front() {
    if (!GetAppSts()->IsShowBakWnd()) {
        claim_display();
        on_back_to_live();
    }
    GetAppSts()->SetShowBakWnd(0);
    StartTimer(kTimerTakeDisplay, 0);
}

void LiveFrame::show_trouble(const std::u16string& words) {
    constexpr char16_t kTrouble[] = u"IDC_TROUBLE";
    Panel* const logo = GetPanel(u"IDP_LOGO");
    auto* const label = logo ? logo->GetCtrl<Label>(kTrouble) : nullptr;
    if (!label) return;
    label->SetMargin(12, 2, 4, 2);
    label->SetWndText(words);
    show_ctrl(*logo, kTrouble, !words.empty());
}

void LiveFrame::show_bars(bool on) {
    for (const char16_t* bar : {u"IDP_TOOL", u"IDP_FUNC"}) {
        if (GetDockSplit()) GetDockSplit()->ShowPanel(bar, on);
    }
}

// ---- The tables

// clang-format off
const MessageMap* LiveFrame::GetMessageMap() const {
    static const MessageMap map{ConsoleFrame::GetMessageMap(), {
        message(kMsgDisplayMode, [](F& f, int mode) { f.screen.on_mode(mode); }),
        message(kMsgShownCameras, [](F& f, const MdsPair& change) { f.screen.switch_media(change); }),
        message(kMsgViewAssigned, [](F& f) { f.views.on_changed(); }),
        message(kMsgViewRemoved, [](F& f) { f.views.on_changed(); }),
        message(kMsgSelection, [](F& f) { f.views.on_selection(); }),
        message(kMsgDivision, [](F& f) { f.views.on_paged(); }),
        message(kMsgSubPage, [](F& f) { f.views.on_paged(); }),
        message(kMsgFullView, [](F& f) { f.views.on_full_view(); }),
        message(kMsgLogo, [](F& f) { f.on_views_changed(); }),
        message(kMsgPictureFormat, follow_format),
    }};
    return &map;
}

const CmdMap* LiveFrame::GetCmdMap() const {
    static const CmdMap map{ConsoleFrame::GetCmdMap(), {
        command(kCmdDivision, [](F& f, int division) { f.views.divide(division); }),
        command(kCmdCycle, [](F& f) { f.views.toggle_cycling(); }),
        command(kCmdFullScreenOn, [](F& f) { f.views.set_full_screen(true); }),
        command(kCmdFullScreenOff, [](F& f) { f.views.set_full_screen(false); }),
        command(kCmdFullView, show_full_view),
        command(kCmdRestoreView, [](F& f) { f.views.restore(); }),
        command(kCmdDeinterlace, [](F& f, int filter) { f.screen.display().SetDeintFilter(filter); }),

        command(kCmdPtz, [](F& f, uint32_t order, uint32_t value) { f.ptz.send(order, value); }),
        command(kCmdEnterPtz, [](F& f) { f.ptz.toggle_mode(); }),
        command(kCmdLeavePtz, [](F& f) { f.ptz.set_mode(false); }),
        command(kCmdSpotOutput, [](F& f, int output, bool on) { f.ptz.show_on_spot(output, on); }),
    }};
    return &map;
}

int LiveFrame::OnTimer(TimerEvent* event) {
    switch (event->id) {
        case kTimerCycle: return views.cycle(), 1;
        case kTimerTakeDisplay: return screen.take_back(), 1;
        case kTimerEventView: return views.end_event_view(), 1;
        case kTimerLeaveFullScreen: return views.set_full_screen(false), 1;
        default: return ConsoleFrame::OnTimer(event);
    }
}
// clang-format on

}  // namespace zn
