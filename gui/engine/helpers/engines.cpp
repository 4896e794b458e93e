#include "gui/engine/helpers/engines.h"

#include "gui/engine/core/ctrl_skin_engine.h"
#include "gui/engine/drawings/caches.h"

namespace zn {

SkinEngine* engine_of(HWND window) {
    return dynamic_cast<SkinEngine*>(CWnd::FromHandlePermanent(window));
}

Param call_engine(HWND window, const std::function<Param(SkinEngine&)>& work) {
    return engine_of(window) ? send_message(window, kMsgCallEngine, 0, as_param(&work)) : 0;
}

uint32_t GetWndType(HWND window) {
    const SkinEngine* const engine = engine_of(window);
    return engine ? engine->GetWndType() : 0;
}

int IsWndType(HWND window, uint32_t mask) { return (GetWndType(window) & mask) != 0; }

CWnd* GetWndItem(HWND window, ControlId id, int lookup) {
    const SkinEngine* const engine = engine_of(window);
    return engine ? engine->GetWndItem(id, lookup) : nullptr;
}

CtrlGroup* GetCtrlGroup(HWND panel) {
    const SkinEngine* const engine = engine_of(panel);
    return engine ? engine->GetCtrlGroup() : nullptr;
}

Drawing* GetDrawing(HWND window, uint32_t type, uint32_t slot) {
    const SkinEngine* const engine = engine_of(window);
    return engine ? engine->GetDrawing(type, slot) : nullptr;
}

int SetDrawing(HWND window, Drawing* drawing, uint32_t slot) {
    const DrawingUse ends_it_if_refused = use_drawing(drawing);
    SkinEngine* const engine = engine_of(window);
    return engine && engine->SetDrawing(drawing, slot);
}

HFONT GetFontFromId(HWND window, uint32_t font_id) {
    const SkinEngine* const engine = engine_of(window);
    return engine ? engine->GetFontFromId(font_id) : nullptr;
}

int SetWndFont(HWND window, HFONT font) {
    if (SkinEngine* const engine = engine_of(window)) return engine->SetWndFont(font);
    DeleteObject(font);
    return 0;
}

COLORREF GetColorFromId(HWND window, uint32_t colour_id, const Drawing* drawing) {
    const SkinEngine* const engine = engine_of(window);
    return engine ? engine->GetColorFromId(colour_id, drawing) : 0;
}

int DrawParentWnd(HWND window, HDC dc, const RECT* on_screen) {
    const HWND parent = window_parent(window);
    SkinEngine* const engine = engine_of(parent);
    if (engine && on_screen) engine->DrawUnderChild(dc, *on_screen);
    return parent != nullptr;
}

HWND GetBuddyWnd(HWND control) {
    const auto* const engine = dynamic_cast<CtrlSkinEngine*>(engine_of(control));
    return engine ? engine->GetBuddyWnd() : nullptr;
}

HWND SetBuddyWnd(HWND control, HWND buddy, int flag) {
    auto* const engine = dynamic_cast<CtrlSkinEngine*>(engine_of(control));
    return engine ? engine->SetBuddyWnd(buddy, flag) : nullptr;
}

}  // namespace zn
