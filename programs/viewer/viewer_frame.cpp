#include "programs/viewer/viewer_frame.h"

#include <algorithm>

#include "app/common/programs/messages.h"
#include "app/panels/status/commands.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/signs/picture.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/engine/panels/panel.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/fitted.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr uint32_t kCmdSeek = 1110;
constexpr uint32_t kPositionTimer = 16385, kPositionMs = 80;
constexpr SIZE kLeastPicture{352, 240};

class PicturePanel : public Panel {
 public:
    int OnCommand(CmdEvent* event) override {
        for (const auto& [button, command] : kButtons) {
            if (event->code == BN_CLICKED && event->id == Id(button)) return SendCmd(command), 1;
        }
        return Panel::OnCommand(event);
    }
    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{
            Panel::GetMessageMap(),
            {on_notify(kSliderMoving, u"IDC_VWR_POS", &PicturePanel::OnSlid)}};
        return &map;
    }

 private:
    static constexpr std::pair<const char16_t*, uint32_t> kButtons[] = {
        {u"IDC_VWR_PLAY", kCmdPlay}, {u"IDC_VWR_STOP", kCmdStop}, {u"IDC_VWR_PAUSE", kCmdPause}};

    void OnSlid(NMHDR*, Param*) { SendCmd(kCmdSeek); }
};

class ClipPicture : public Picture {
 public:
    explicit ClipPicture(std::optional<Clip>& clip) : clip_(clip) {}
    void OnDraw(DrawEvent* event) override {
        if (!IsNativeDraw()) Picture::OnDraw(event);
        if (clip_) clip_->display().onPaint(*event->dc);
    }

 private:
    std::optional<Clip>& clip_;
};

template <class Control>
Control* find(const char16_t* id) {
    const Panel* const panel = GetFrame()->GetWorkspace();
    return panel ? panel->GetCtrl<Control>(id) : nullptr;
}
Picture* picture_ctrl() { return find<Picture>(u"IDC_VWR_DISP"); }
SliderCtrl* slider() { return find<SliderCtrl>(u"IDC_VWR_POS"); }

void tell_damage() { MsgBox(LoadStringW(u"IDS_VWR_DAMAGED"), u"", MB_OK | MB_ICONWARNING); }

}  // namespace

SIZE fit_window(SIZE dragged, int edge, SIZE picture) {
    const double proportion = double(picture.cx) / picture.cy;
    const bool sideways = edge == WMSZ_LEFT || edge == WMSZ_RIGHT;
    SIZE fitted;
    if (sideways) {
        fitted.cx = ((dragged.cx - kAroundPicture.cx) / 4 + 1) * 4;
        fitted.cy = int(fitted.cx / proportion);
    } else {
        fitted.cy = ((dragged.cy - kAroundPicture.cy) / 3 + 1) * 3;
        fitted.cx = int(fitted.cy * proportion);
    }
    return {fitted.cx + kAroundPicture.cx, fitted.cy + kAroundPicture.cy};
}

ViewerFrame::ViewerFrame() : FrameCmn(u"res\\znresprofile_std_vwr.xml", u"IDFRM_VIEWER") {}

Panel* ViewerFrame::OnNewPanel(const char16_t* name) {
    return name && Id(name) == Id(u"IDP_VIEWER") ? new PicturePanel : nullptr;
}

CWnd* ViewerFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return name && Id(name) == Id(u"IDC_VWR_DISP") ? new ClipPicture(clip_) : nullptr;
}

void ViewerFrame::OnInit(InitEvent* event) {
    FrameCmn::OnInit(event);
    // Makes viewers with another application id stop playing. The message reaches only programs
    // with the same root folder. So a viewer that came in one package with a clip stops none,
    // because it has a root folder of its own.
    post_message(HWND_BROADCAST, g_uKillDispMsg, GetZnAppId(), 0);
    if (clip_.emplace(m_hWnd).Create()) return place_display();
    MsgBox(
        platform::format(u"Pictures cannot be shown on this screen (error 0x%08x).", clip_->error())
            .c_str(),
        u"", MB_OK | MB_ICONERROR);
    AppExit(0);
}

void ViewerFrame::OnRelease(ReleaseEvent* event) {
    StopTimer(kPositionTimer);
    clip_.reset();
    FrameCmn::OnRelease(event);
}

void ViewerFrame::OpenClip(const std::u16string& path) {
    if (!clip_ || path.empty()) return;
    if (!clip_->Open(path)) return tell_damage();
    if (SliderCtrl* const bar = slider()) bar->SetRange(0, clip_->frames() - 1);
    const SIZE size = clip_->picture_size();
    if (size.cx > 0 && size.cy > 0) {
        picture_ = size;
        const RECT screen = monitor_of(m_hWnd).rcWork;
        const RECT shown = fitted({0, 0, std::min(size.cx, width_of(screen) - kAroundPicture.cx),
                                   std::min(size.cy, height_of(screen) - kAroundPicture.cy)},
                                  size);
        SetWindowPos(nullptr, 0, 0, width_of(shown) + kAroundPicture.cx,
                     height_of(shown) + kAroundPicture.cy, SWP_NOMOVE | SWP_NOZORDER);
        CenterWindow();
    }
    SendCmd(kCmdPlay);
}

// ---- Playing

void ViewerFrame::OnCmdPlay() {
    if (clip_ && clip_->Play()) StartTimer(kPositionTimer, kPositionMs);
}

void ViewerFrame::OnCmdPause() {
    StopTimer(kPositionTimer);
    if (clip_) clip_->Pause();
    show_position();
}

void ViewerFrame::OnCmdStop() {
    StopTimer(kPositionTimer);
    if (clip_) clip_->Stop();
    show_position();
}

void ViewerFrame::OnCmdSeek() {
    const SliderCtrl* const bar = slider();
    if (!clip_ || !bar) return;
    const int wanted = bar->GetPos();
    const bool plays = clip_->is_playing();
    if (plays) clip_->Pause();
    clip_->SetPosition(wanted);
    if (plays) clip_->Play();
}

// The news that a recording has ended may come after the user has started it again.
Param ViewerFrame::OnMsgEnded(Param play, Param) {
    if (!clip_ || !clip_->is_playing() || clip_->play_number() != play) return 0;
    OnCmdStop();
    if (clip_->is_damaged()) tell_damage();
    return 0;
}

Param ViewerFrame::OnMsgKillDisp(Param id, Param) {
    if (static_cast<uint32_t>(id) != GetZnAppId()) OnCmdStop();
    return 0;
}

void ViewerFrame::show_position() {
    if (SliderCtrl* const bar = slider()) bar->SetPos(clip_ ? clip_->position() : 0);
}

int ViewerFrame::OnTimer(TimerEvent* event) {
    if (event->id != kPositionTimer) return FrameCmn::OnTimer(event);
    show_position();
    return 1;
}

// ---- The window

void ViewerFrame::place_display() {
    const Picture* const control = picture_ctrl();
    if (!clip_ || !control || !control->m_hWnd) return;
    clip_->display().SetDispWnd(control->m_hWnd);
    clip_->display().SetDispRect(client_to_screen(control->m_hWnd, client_rect(control->m_hWnd)));
}

void ViewerFrame::OnMove(MoveEvent* event) {
    FrameCmn::OnMove(event);
    place_display();
}

void ViewerFrame::OnSize(SizeEvent* event) {
    FrameCmn::OnSize(event);
    place_display();
}

void ViewerFrame::OnMinMax(MinMaxEvent* event) {
    FrameCmn::OnMinMax(event);
    event->info->ptMinTrackSize = {kLeastPicture.cx + kAroundPicture.cx,
                                   kLeastPicture.cy + kAroundPicture.cy};
}

void ViewerFrame::OnSizing(SizingEvent* event) {
    RECT& rect = *event->rect;
    const SIZE fitted =
        fit_window({rect.right - rect.left, rect.bottom - rect.top}, event->edge, picture_);
    rect.right = rect.left + fitted.cx;
    rect.bottom = rect.top + fitted.cy;
}

Param ViewerFrame::OnMsgMode(Param mode, Param) {
    if (Picture* const control = picture_ctrl()) control->SetNativeDraw(mode == MdDisp::kModeBlit);
    return 0;
}

const MessageMap* ViewerFrame::GetMessageMap() const {
    static const MessageMap map{FrameCmn::GetMessageMap(),
                                {
                                    on_message(g_uKillDispMsg, &ViewerFrame::OnMsgKillDisp),
                                    on_message(Clip::kMsgEnded, &ViewerFrame::OnMsgEnded),
                                    on_message(Clip::kMsgMode, &ViewerFrame::OnMsgMode),
                                }};
    return &map;
}

const CmdMap* ViewerFrame::GetCmdMap() const {
    static const CmdMap map{FrameCmn::GetCmdMap(),
                            {
                                on_cmd(kCmdPlay, &ViewerFrame::OnCmdPlay),
                                on_cmd(kCmdStop, &ViewerFrame::OnCmdStop),
                                on_cmd(kCmdPause, &ViewerFrame::OnCmdPause),
                                on_cmd(kCmdSeek, &ViewerFrame::OnCmdSeek),
                            }};
    return &map;
}

}  // namespace zn
