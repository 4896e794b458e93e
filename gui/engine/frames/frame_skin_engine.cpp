#include "gui/engine/frames/frame_skin_engine.h"

#include <algorithm>

#include "gui/engine/docking/dock_split.h"
#include "gui/res/ids.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {

FrameSkinEngine::FrameSkinEngine() : PopupSkinEngine(kWndFrame) {}
FrameSkinEngine::~FrameSkinEngine() = default;

std::unique_ptr<RszRule> FrameSkinEngine::MakeRszRule() { return std::make_unique<RszDockRule>(); }

void FrameSkinEngine::OnInit(InitEvent* event) {
    PopupSkinEngine::OnInit(event);
    docks_ = std::make_unique<DockSplit>(*this, static_cast<RszDockRule&>(*GetRszRule()));
    LoadSkin();
}

void FrameSkinEngine::OnRelease(ReleaseEvent* event) {
    docks_.reset();
    PopupSkinEngine::OnRelease(event);
}

void FrameSkinEngine::LoadSkin() { _LoadFrame(main_frame_name()); }

int FrameSkinEngine::LoadFrame(ControlId frame, int remove_windows) {
    return PostMsg(kMsgLoadFrame, frame.number(), remove_windows);
}

void FrameSkinEngine::UnloadFrame(int remove_windows) {
    if (docks_) docks_->OnCancelMode(), docks_->SetOffset({});
    RemAllRszRule();
    if (remove_windows) return RemAllWnd();
    for (CWnd* child : GetWndItems()) child->ShowWindow(SW_HIDE);
}

void FrameSkinEngine::RecalcLayout(uint32_t flags, int verify) {
    PopupSkinEngine::RecalcLayout(flags, verify);
    SIZE least{};
    if (!flags || !verify || !GetMinMaxSize(&least, nullptr)) return;
    RECT rect = window_rect(hwnd());
    if (width_of(rect) >= least.cx && height_of(rect) >= least.cy) return;
    rect.right = std::max(rect.right, rect.left + least.cx);
    rect.bottom = std::max(rect.bottom, rect.top + least.cy);
    move_window(hwnd(), rect);
}

void FrameSkinEngine::OnMinMax(MinMaxEvent* event) {
    // A frame that fills its monitor has no least size: on a small monitor, the caption's buttons
    // would otherwise lie beyond the edge.
    if (fills_monitor()) return;
    POINT& least = event->info->ptMinTrackSize;
    POINT& most = event->info->ptMaxTrackSize;
    if (docks_) {
        RECT edges{};
        GetNcArea(kNcAll, &edges);
        const SIZE client = docks_->GetMinSize();
        least = {client.cx + edges.left + edges.right, client.cy + edges.top + edges.bottom};
    }
    const RECT room = monitor_of(hwnd()).rcWork;  // may be smaller than the least size
    least = {std::min(std::max(least.x, min_size_.cx), width_of(room)),
             std::min(std::max(least.y, min_size_.cy), height_of(room))};
    if (max_size_.cx > 0) most.x = std::min(most.x, max_size_.cx);
    if (max_size_.cy > 0) most.y = std::min(most.y, max_size_.cy);
}

int FrameSkinEngine::OnMousePress(MouseEvent* event) {
    return PopupSkinEngine::OnMousePress(event) || (docks_ && docks_->OnMousePress(event));
}

int FrameSkinEngine::OnMouseMove(MouseEvent* event) {
    return (docks_ && docks_->OnMouseMove(event)) || PopupSkinEngine::OnMouseMove(event);
}

int FrameSkinEngine::OnMouseRelease(MouseEvent* event) {
    return (docks_ && docks_->OnMouseRelease(event)) || PopupSkinEngine::OnMouseRelease(event);
}

int FrameSkinEngine::OnCursor(CursorEvent* event) { return docks_ && docks_->OnCursor(event); }

int FrameSkinEngine::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    ExitWinEvent exit{(lParam & ENDSESSION_LOGOFF) != 0};
    switch (message) {
        case kMsgLoadFrame:
            return switch_frame(StrId(wParam), lParam), 1;
        case WM_QUERYENDSESSION:
            return *result = OnQueryExitWin(&exit), 1;
        case WM_ENDSESSION:
            return OnExitWin(&exit), 1;
        case WM_CANCELMODE:
        case WM_CAPTURECHANGED:
            if (docks_) docks_->OnCancelMode();
    }
    return PopupSkinEngine::OnPreWndMsg(message, wParam, lParam, result);
}

}  // namespace zn
