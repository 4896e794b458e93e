#include "app/console/live/disp_ctrl.h"

#include <cmath>

#include "app/console/live/live_frame.h"
#include "platform/desktop/exchange/drag_drop.h"
#include "platform/desktop/input/input.h"

namespace zn {
namespace {

constexpr int kDragDistance = 8;

std::u16string describe_view(const MdDisp& display, int position, const UCAMID& camera) {
    uint32_t state = 0;
    if (!display.GetCamState(camera, state)) return u"-";
    const std::pair<bool, const char16_t*> words[] = {
        {state & kCameraCovert, u" hidden"},       {state & kCameraOff, u" unused"},
        {state & kCameraVideoLoss, u" lost"},      {state & kCameraInstantRecording, u" recording"},
        {!display.IsLiveView(camera), u" replay"}, {position == display.GetSelPos(), u" selected"}};
    std::u16string line = format(u"%d", camera.camera + 1);
    for (const auto& [holds, word] : words) line += holds ? word : u"";
    return line;
}

}  // namespace

LiveDispCtrl* GetDispCtrl() {
    const Panel* const workspace = GetPanel(u"IDP_WORKSPACE");
    return workspace ? workspace->GetCtrl<LiveDispCtrl>(u"IDC_DISP") : nullptr;
}

void LiveDispPanel::OnSize(SizeEvent* event) {
    Panel::OnSize(event);
    if (LiveFrame* const frame = GetLiveFrame()) frame->screen.place();
}

void LiveDispPanel::OnMove(MoveEvent*) {
    if (LiveFrame* const frame = GetLiveFrame()) frame->screen.place();
}

void LiveDispCtrl::OnInit(InitEvent* event) {
    Picture::OnInit(event);
    EnableDropTarget(1);
}

// The window may still be visible when another console has the display. Then a text takes the place
// of the pictures.
void LiveDispCtrl::OnDraw(DrawEvent* event) {
    if (IsNativeDraw()) return frame_.screen.display().onPaint(*event->dc);
    Picture::OnDraw(event);
    const HDC dc = *event->dc;
    SelectObject(dc, GetFontFromId());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look::kMuted);
    DrawText(dc, LoadStringW(u"IDS_LIVE_CLICK"), client(), DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

std::u16string LiveDispCtrl::Describe() const {
    const MdDisp& display = frame_.screen.display();
    if (!display.IsCreated()) return u"";
    if (display.IsAllLogo()) return u"logo";
    std::u16string lines;
    for (int position = 0; position < display.GetCurPageDiv(); ++position) {
        if (display.IsFullView() && position != display.GetFullViewPos()) continue;
        lines += describe_view(display, position, frame_.screen.camera_at(position)) + u"\n";
    }
    return lines;
}

// ---- The mouse

int LiveDispCtrl::OnMousePress(MouseEvent* event) {
    press_.reset();
    if (!(event->keys & MK_LBUTTON)) return 0;
    // A user locks the desktop by typing a word (see DesktopLock), which works only while the frame
    // has the focus.
    frame_.SetFocus();
    frame_.close_popups();
    // Full screen ends only when this can't become a double click. Otherwise the second press would
    // reach another camera, or a button that has come below the mouse.
    if (GetAppSts()->IsFullScrn())
        return frame_.StartTimer(kTimerLeaveFullScreen, kDoubleClickMs), 1;

    const MdDisp& display = frame_.screen.display();
    const int position = display.GetPos(client_to_screen(m_hWnd, event->point));
    if (!display.IsFullView()) press_ = {event->point, position};
    frame_.views.select(position);
    frame_.ptz.on_click();
    return 1;
}

int LiveDispCtrl::OnMouseRelease(MouseEvent*) {
    press_.reset();
    return 0;
}

int LiveDispCtrl::OnMouseMove(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) press_.reset();
    if (!press_) return 0;
    const POINT way = event->point - press_->at;
    if (std::hypot(way.x, way.y) < kDragDistance) return 1;
    const int position = std::exchange(press_, std::nullopt)->position;
    const UCAMID camera = frame_.screen.camera_at(position);
    if (!recorder_of(camera)) return 1;
    frame_.views.stop_cycling();  // the next page would have another camera in its place
    start_drag(DispDrag{position, camera.process, camera.camera});
    return 1;
}

int LiveDispCtrl::OnMouseDblClk(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) return 0;
    frame_.StopTimer(kTimerLeaveFullScreen);
    if (frame_.screen.display().IsFullView()) return SendCmd(kCmdRestoreView), 1;
    const POINT at = client_to_screen(m_hWnd, event->point);
    return SendCmd(kCmdFullView, as_param(&at)), 1;
}

// ---- Drops

uint32_t LiveDispCtrl::OnDragEnter(HDRAG drag, uint32_t keys, CPoint at) {
    return OnDragOver(drag, keys, at);
}

uint32_t LiveDispCtrl::OnDragOver(HDRAG drag, uint32_t, CPoint) {
    if (IsDragDataFormat(drag, drag_format(kSvrItemFormat))) return DROPEFFECT_LINK;
    return IsDragDataFormat(drag, drag_format(kDispDragFormat)) ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
}

void LiveDispCtrl::OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint at) {
    const POINT on_screen = client_to_screen(m_hWnd, POINT(at));
    if (const auto* item = GetDragData<SvrItem>(drag, drag_format(kSvrItemFormat)))
        return frame_.order.drop(*item, on_screen);
    MdDisp& display = frame_.screen.display();
    const auto* const view = GetDragData<DispDrag>(drag, drag_format(kDispDragFormat));
    // During the drag, an event may have enlarged a view.
    if (!view || display.IsFullView()) return;
    const int target = display.GetPos(on_screen);
    display.SetPos(view->position, target);
    // The page may need fewer views after the move. Then `target` is no longer on the screen.
    if (target < display.GetCurPageDiv()) frame_.views.select(target);
}

}  // namespace zn
