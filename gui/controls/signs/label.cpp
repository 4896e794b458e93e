/*
 * Draws the window's text inside the margins, with the window style choosing alignment and effects
 * and the skin giving the colours. OnPreInit() settles the alignment bits before the window is
 * created, and OnDraw() later has text_format() turn them into flags for paint_text(). A change of
 * margin, colour or text asks for a redraw.
 */
#include "gui/controls/signs/label.h"

#include "gui/controls/shared/painting.h"

namespace zn {

using namespace label_style;

bool Label::Create(const char16_t* caption, uint32_t style, const RECT& rect, CWnd* parent,
                   uint32_t id) {
    return CWnd::Create(class_name(), caption, style, rect, parent, id);
}

void Label::OnPreInit(PreInitEvent* event) {
    auto& style = event->create->style;
    // Left and top are the alignments that remain when no other is asked for. Their bits are set
    // or cleared to agree with that, so that a style never claims both left and right.
    style = style & (kCenter | kRight) ? style & ~kLeft : style | kLeft;
    style = style & (kVCenter | kBottom) ? style & ~kTop : style | kTop;
}

void Label::SetMargin(const RECT& margin) {
    margin_ = margin;
    Redraw();
}

int Label::GetTextColor(COLORREF& colour) const {
    const Drawing& drawing = or_empty(GetDrawing(kDrawOwn));
    // On the answer 0 the caller's colour stays as it was.
    if (!drawing.IsExist(IDDRI_LBL_TCOLOR)) return 0;
    colour = drawing.GetColor(IDDRI_LBL_TCOLOR);
    return 1;
}

int Label::SetTextColor(COLORREF colour) {
    Drawing* const drawing = GetDrawing(kDrawOwn);
    if (!drawing || !drawing->SetColor(IDDRI_LBL_TCOLOR, colour)) return 0;
    Redraw();
    return 1;
}

// Shows a new text at once, because it often tells of work that keeps the thread from painting.
Param Label::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    const Param answer = DrawnCtrl::DefWindowProc(message, wParam, lParam);
    // Must follow the base call, which stores the text. Before it, the old text would be painted.
    if (message == WM_SETTEXT) Redraw();
    return answer;
}

int Label::OnMouseDblClk(MouseEvent*) {
    Notify(kLabelDblClicked);
    return 0;
}

// The height is that of the room within the margins. With a font 16 pixels high, 31 pixels force a
// single line and 32 allow wrapping, while a text with its own line breaks keeps them at any
// height.
uint32_t Label::text_format(const std::u16string& text, int height) const {
    uint32_t format = DT_END_ELLIPSIS;
    // Centring wins when the style asks for both centre and right. The next line treats the
    // vertical pair alike.
    format |= IsStyle(kCenter) ? DT_CENTER : IsStyle(kRight) ? DT_RIGHT : DT_LEFT;
    format |= IsStyle(kVCenter) ? DT_VCENTER : IsStyle(kBottom) ? DT_BOTTOM : DT_TOP;
    if (IsStyle(kAntiAliasing)) format |= kStringBlock;
    if (IsStyle(kShadow)) format |= kStringShadow;
    // Without room for two lines, a text is not wrapped: it would show as two half lines.
    if (height < 2 * font_metrics(GetFontFromId()).tmHeight && text.find(u'\n') == text.npos)
        format |= DT_SINGLELINE;
    return format;
}

void Label::OnDraw(DrawEvent* event) {
    DrawBkgnd(event, IDDRI_BKGND);
    CRect room = *event->rect;
    // Margins that use up the whole label leave an empty room, in which paint_text() draws
    // nothing.
    room.DeflateRect(margin_.left, margin_.top, margin_.right, margin_.bottom);
    const std::u16string text = GetWindowText();
    const bool enabled = looks_enabled(m_hWnd);
    paint_text(
        *event->dc, GetFontFromId(),
        GetColorFromId(enabled ? IDDRI_LBL_TCOLOR : IDDRI_LBL_TCOLOR_DISABLED), text, room,
        text_format(text, room.Height()),
        GetColorFromId(enabled ? IDDRI_LBL_SHADOW_TCOLOR : IDDRI_LBL_SHADOW_TCOLOR_DISABLED));
}

}  // namespace zn
