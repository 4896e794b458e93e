// The services of a skinned window, for code that has only its handle. For a window that is not
// skinned they answer 0 or null. Inside a skinned class, its members hide the functions of the same
// name: write zn::SetDrawing there.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class CtrlGroup;
class Drawing;
class SkinEngine;

SkinEngine* engine_of(HWND window);
// Runs `work` inside a message of the window, so that the window's object outlives the call even if
// the window is removed meanwhile.
Param call_engine(HWND window, const std::function<Param(SkinEngine&)>& work);

uint32_t GetWndType(HWND window);
int IsWndType(HWND window, uint32_t mask);
CWnd* GetWndItem(HWND window, ControlId id, int lookup = 0);
CtrlGroup* GetCtrlGroup(HWND panel);

Drawing* GetDrawing(HWND window, uint32_t type, uint32_t slot = 0);
// As SkinEngine::SetDrawing: a drawing that is refused and that nobody uses is deleted.
int SetDrawing(HWND window, Drawing* drawing, uint32_t slot = 0);
HFONT GetFontFromId(HWND window, uint32_t font_id);
int SetWndFont(HWND window, HFONT font);  // takes ownership of the font, also on failure
COLORREF GetColorFromId(HWND window, uint32_t colour_id, const Drawing* drawing = nullptr);

// Paints at (0, 0) what the window's parent shows in a rectangle of the screen. 0 without a parent.
int DrawParentWnd(HWND window, HDC dc, const RECT* on_screen);

HWND GetBuddyWnd(HWND control);
HWND SetBuddyWnd(HWND control, HWND buddy, int flag = 0);

}  // namespace zn
