#include "programs/playback/display/zoom_ctrl.h"

#include <algorithm>
#include <utility>

#include "app/panels/playback/adj_panel.h"
#include "client/media/display/display.h"
#include "platform/desktop/input/input.h"
#include "platform/fitted.h"
#include "programs/playback/frame/frame.h"

namespace zn {
namespace {

constexpr SIZE kUsualPicture{427, 240};
// In the order of ZoomTool.
constexpr const char16_t* kCursors[] = {u"IDC_ZOOM_IN", u"IDC_ZOOM_OUT", u"IDC_ZOOM_MOVE"};

ZoomTool tool() { return GetAdjPanel() ? GetAdjPanel()->GetZoomState() : kZoomNone; }

}  // namespace

MdDisp& ZoomCtrl::display() { return *GetPlbFrame()->GetMdDisp(); }

void ZoomCtrl::OnInit(InitEvent* event) {
    Picture::OnInit(event);
    std::ranges::transform(kCursors, cursors_.begin(), LoadCursorW);
}

void ZoomCtrl::OnRelease(ReleaseEvent* event) {
    for (HCURSOR& cursor : cursors_) platform::DestroyIcon(std::exchange(cursor, nullptr));
    Picture::OnRelease(event);
}

void ZoomCtrl::OnDraw(DrawEvent* event) {
    if (!IsNativeDraw()) Picture::OnDraw(event);
    if (has_display()) display().onPaint(*event->dc);
}

void ZoomCtrl::OnMove(MoveEvent* event) {
    Picture::OnMove(event);
    if (has_display()) GetPlbFrame()->UpdateDispRect();
}

void ZoomCtrl::OnSize(SizeEvent* event) {
    Picture::OnSize(event);
    if (!has_display()) return;
    GetPlbFrame()->UpdateDispRect();
    if (RECT zoomed; display().GetScaleViewRect(zoomed)) FitToControl();
}

// ---- The zoom

// A picture that is shown alone always gets the zoomed view, at first just fitted into the control.
// The tools, the texts over the picture and snapshots rely on that view. The display ends the zoom
// when it shows something else.
void ZoomCtrl::onIdleUpdUI() {
    SIZE picture;
    RECT zoomed;
    if (!has_display() || !display().GetImgSize(zoomed_position(), picture) ||
        display().GetScaleViewRect(zoomed))
        return;
    zoom_.fit(scene());
    apply();
}

Zoom::Scene ZoomCtrl::scene() const {
    CRect client;
    GetClientRect(client);
    Zoom::Scene scene{kUsualPicture, {}, {}};
    display().GetImgSize(zoomed_position(), scene.picture);
    scene.control = CRect(fitted(client, scene.picture)).Size();
    display().GetPosRect(zoomed_position(), scene.shown);
    ScreenToClient(&scene.shown);
    return scene;
}

void ZoomCtrl::apply() {
    if (zoom_.view().cx <= 0 || zoom_.view().cy <= 0) return;
    display().SetScaleView(zoomed_position(), zoom_.scale().x, zoom_.scale().y, zoom_.offset(),
                           zoom_.view());
}

void ZoomCtrl::FitToControl() {
    display().RestoreScaleView();
    onIdleUpdUI();
    display().RedrawAllView();
}

void ZoomCtrl::EnlargeStep() {
    zoom_.enlarge(scene());
    apply();
}

void ZoomCtrl::ZoomIn(POINT at) {
    zoom_.zoom_in(scene(), at);
    apply();
}

void ZoomCtrl::ZoomOut(POINT at) {
    zoom_.zoom_out(scene(), at);
    apply();
}

// ---- The mouse

bool ZoomCtrl::use_tool(const MouseEvent& event) {
    if (!(event.keys & MK_LBUTTON) || tool() == kZoomNone) return false;
    dragged_from_.reset();
    if (!contains(scene().shown, event.point)) return true;
    if (tool() == kZoomIn) ZoomIn(event.point);
    if (tool() == kZoomOut) ZoomOut(event.point);
    if (tool() == kZoomMove) dragged_from_ = event.point;
    return true;
}

bool ZoomCtrl::drag(const MouseEvent& event) {
    if (!(event.keys & MK_LBUTTON) || tool() != kZoomMove) return false;
    if (!dragged_from_) return true;
    zoom_.pan(scene(), std::exchange(*dragged_from_, event.point), event.point);
    apply();
    return true;
}

int ZoomCtrl::OnMousePress(MouseEvent* event) {
    return use_tool(*event) || Picture::OnMousePress(event);
}

int ZoomCtrl::OnMouseDblClk(MouseEvent* event) {
    return use_tool(*event) || Picture::OnMouseDblClk(event);
}

int ZoomCtrl::OnMouseMove(MouseEvent* event) { return drag(*event) || Picture::OnMouseMove(event); }

int ZoomCtrl::OnMouseRelease(MouseEvent* event) {
    const bool dragged = drag(*event);
    dragged_from_.reset();
    return dragged || Picture::OnMouseRelease(event);
}

int ZoomCtrl::OnCursor(CursorEvent* event) {
    const HCURSOR cursor = tool() == kZoomNone ? nullptr : cursors_[tool() - kZoomIn];
    RECT picture;
    if (!cursor || !display().GetPosRect(zoomed_position(), picture) ||
        !contains(picture, cursor_position()))
        return Picture::OnCursor(event);
    set_cursor(cursor);
    return 1;
}

}  // namespace zn
