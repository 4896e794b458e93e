#include "gui/controls/chart/chart_ctrl.h"

#include <utility>

namespace zn {

void ChartCtrl::OnPreInit(PreInitEvent* event) { event->create->style |= WS_CLIPCHILDREN; }

void ChartCtrl::OnSize(SizeEvent* event) {
    lay_out();
    ScrolledCtrl::OnSize(event);
    repaint();
}

void ChartCtrl::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    if (!event->drawing) return;
    event->dc->SetBkMode(TRANSPARENT);
    paint(*event->dc, *event->drawing);
    if (!IsEnableWnd()) paint_veil(*event->dc, *event->rect);
}

void ChartCtrl::OnEnable(EnableEvent* event) {
    for (CWnd* child : GetWndItems()) child->EnableWindow(event->enabled);
    ScrolledCtrl::OnEnable(event);
}

void ChartCtrl::draw_text(HDC dc, const std::u16string& text, const RECT& rect, uint32_t colour_id,
                          uint32_t font_id, uint32_t format) const {
    if (RectVisible(dc, &rect))
        paint_text(dc, GetFontFromId(font_id), GetColorFromId(colour_id), text, rect, format);
}

// The mark has two colours, because it can lie on any colour, also on video.
void ChartCtrl::paint_focus(HDC dc, const RECT& cells) const {
    if (!shows_focus(m_hWnd) || is_dragging()) return;
    const RECT inner = inflated(cells, -2, -2);
    DrawRectLine(dc, &inner, look::kWindow, 1);
    DrawRectLine(dc, &cells, look::kText, 2);
}

void ChartCtrl::begin_drag() {
    StartCapture();
    dragging_ = true;
    repaint();
}

bool ChartCtrl::end_drag() {
    if (!std::exchange(dragging_, false)) return false;
    StopCapture();
    repaint();
    return true;
}

void ChartCtrl::OnCaptureChanged(CaptureChangedEvent* event) {
    if (event->gains != this && end_drag()) drag_lost();
}

}  // namespace zn
