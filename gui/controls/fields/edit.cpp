#include "gui/controls/fields/edit.h"

#include "gui/controls/shared/painting.h"

namespace zn {

void Edit::OnPreInit(PreInitEvent* event) { event->create->style |= ES_AUTOHSCROLL; }

void Edit::set_colour(uint32_t item, COLORREF colour) {
    if (Drawing* drawing = GetDrawing(kDrawOwn)) drawing->AddColor(item, colour);
    Invalidate(false);
}

void Edit::SetColor(COLORREF text, COLORREF background) {
    set_colour(IDDRI_EDIT_TCOLOR, text);
    set_colour(IDDRI_EDIT_BCOLOR, background);
}

void Edit::SetFocusColor(COLORREF text, COLORREF background) {
    set_colour(IDDRI_EDIT_FOCUS_TCOLOR, text);
    set_colour(IDDRI_EDIT_FOCUS_BCOLOR, background);
}

int Edit::OnPreTransMsg(MSG* message) {
    if (message->message == WM_KEYDOWN && message->hwnd == m_hWnd) {
        const auto alive = life();
        Notify(kEditKeyPressed, static_cast<int>(message->wParam));
        if (!*alive || !m_hWnd) return 1;
    }
    return Skinned::OnPreTransMsg(message);
}

// Keeps the colours of the native edit when the skin has none.
HBRUSH Edit::OnCtlColor(CtlColorEvent* event) {
    const Drawing& drawing = or_empty(GetDrawing(kDrawOwn));
    const bool focused = IsFocus() && drawing.IsExist(IDDRI_EDIT_FOCUS_BCOLOR);
    const uint32_t ground = focused ? IDDRI_EDIT_FOCUS_BCOLOR : IDDRI_EDIT_BCOLOR;
    if (event->window != m_hWnd || !drawing.IsExist(ground)) return nullptr;
    SetTextColor(event->dc, ink_of(m_hWnd, GetColorFromId(focused ? IDDRI_EDIT_FOCUS_TCOLOR
                                                                  : IDDRI_EDIT_TCOLOR)));
    SetBkColor(event->dc, drawing.GetColor(ground));
    brush_.CreateSolidBrush(drawing.GetColor(ground));
    return brush_;
}

}  // namespace zn
