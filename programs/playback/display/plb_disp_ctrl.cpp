#include "programs/playback/display/plb_disp_ctrl.h"

#include "app/panels/playback/adj_panel.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/drags.h"
#include "app/panels/timeline/evt_panel.h"
#include "client/media/display/display.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"

namespace zn {
namespace {

constexpr uint32_t kDropTimer = 0x4000;

}  // namespace

bool PlbDispCtrl::has_display() const { return !PlbFrame::IsQryMode(); }

int PlbDispCtrl::zoomed_position() const { return GetPlbFrame()->views().close_up(); }

int PlbDispCtrl::position_at(POINT point) const {
    return display().GetPos(client_to_screen(m_hWnd, point));
}

void PlbDispCtrl::OnInit(InitEvent* event) {
    ZoomCtrl::OnInit(event);
    drag_format(kSvrItemFormat);
    EnableDropTarget(1);
}

int PlbDispCtrl::OnMousePress(MouseEvent* event) {
    // The user locks the desktop by typing a word, which the frame hears only when it has the
    // focus.
    GetPlbFrame()->SetFocus();
    UCAMID clicked;
    display().GetUCAMID(position_at(event->point), clicked);
    EvtPanel* const events = GetEvtPanel();
    if (events && clicked.camera >= 0 && clicked.camera != events->GetCam()) {
        events->SetCam(clicked.camera);
        SendCmd(kCmdFillEvents);
    }
    return ZoomCtrl::OnMousePress(event);
}

int PlbDispCtrl::OnMouseDblClk(MouseEvent* event) {
    const bool has_tool = GetAdjPanel() && GetAdjPanel()->GetZoomState() != kZoomNone;
    if (!(event->keys & MK_LBUTTON) || has_tool) return ZoomCtrl::OnMouseDblClk(event);
    Views& views = GetPlbFrame()->views();
    if (display().IsFullView()) {
        views.leave_full_view();
    } else {
        views.enter_full_view(position_at(event->point));
    }
    return 1;
}

void PlbDispCtrl::OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint) {
    const auto* const item = GetDragData<SvrItem>(drag, drag_format(kSvrItemFormat));
    if (!item) return;
    dropped_ = {item->address, item->port};
    StartTimer(kDropTimer, 0);
}

int PlbDispCtrl::OnTimer(TimerEvent* event) {
    if (event->id != kDropTimer) return ZoomCtrl::OnTimer(event);
    StopTimer(kDropTimer);
    GetPlbFrame()->SelectSvr(dropped_);
    return 1;
}

}  // namespace zn
