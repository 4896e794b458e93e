// Turns the messages of a skinned window into its events.
#include <algorithm>
#include <utility>

#include "gui/engine/core/ctrl_skin_engine.h"
#include "gui/engine/core/engine_parts.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/popups/drop_downs.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"
#include "platform/desktop/menus/menu.h"

namespace zn {
namespace {

template <class Result, class Handler, class Event>
Result raise(SkinEngine& engine, Result (Handler::*operation)(Event*),
             std::type_identity_t<Event> event = {}) {
    return (engine.*operation)(&event);
}

template <class Record>
Record* record(Param address) {
    return reinterpret_cast<Record*>(address);
}

CWnd* object_of(Param window) { return CWnd::FromHandle(window_of(window)); }

// Raises the events that have no answer: the default processing follows in any case.
void tell(SkinEngine& e, uint32_t message, Param w, Param l) {
    using E = SkinEngine;
    // clang-format off
    switch (message) {
        case WM_DESTROY: return raise(e, &E::OnRelease);
        case WM_MOVE: return raise(e, &E::OnMove, {point_of(l).x, point_of(l).y});
        case WM_MOVING: return raise(e, &E::OnMoving, {record<RECT>(l)->left, record<RECT>(l)->top});
        case WM_SIZE: return raise(e, &E::OnSize, {low_word(l), high_word(l)});
        case WM_SIZING: return raise(e, &E::OnSizing, {low_word(w), record<RECT>(l)});
        case WM_GETMINMAXINFO: return raise(e, &E::OnMinMax, {record<MINMAXINFO>(l)});
        case WM_WINDOWPOSCHANGING: return raise(e, &E::OnWndPosChanging, {record<WINDOWPOS>(l)});
        case WM_WINDOWPOSCHANGED: return raise(e, &E::OnWndPosChanged, {record<WINDOWPOS>(l)});
        case WM_ACTIVATE:
            return raise(e, &E::OnActivate, {low_word(w), high_word(w) != 0, window_of(l)});
        case WM_ACTIVATEAPP: return raise(e, &E::OnActivateApp, {w != 0, static_cast<uint32_t>(l)});
        case WM_SETFOCUS: return raise(e, &E::OnFocusIn, {object_of(w)});
        case WM_KILLFOCUS: return raise(e, &E::OnFocusOut, {object_of(w)});
        case WM_CAPTURECHANGED: return raise(e, &E::OnCaptureChanged, {object_of(l)});
        case WM_CANCELMODE: return raise(e, &E::OnCancelMode);
        case WM_ENABLE: e.RedrawNc(0); return raise(e, &E::OnEnable, {w != 0});
        case WM_SETTEXT: return raise(e, &E::OnSetText, {record<const char16_t>(l)});
        case WM_SETFONT: return raise(e, &E::OnSetFont, {reinterpret_cast<HFONT>(w), l != 0});
        case WM_STYLECHANGING:
            return raise(e, &E::OnStyleChanging, {w == GWL_EXSTYLE, record<STYLESTRUCT>(l)});
        case WM_STYLECHANGED:
            return raise(e, &E::OnStyleChanged, {w == GWL_EXSTYLE, record<STYLESTRUCT>(l)});
        case WM_HSCROLL: return raise(e, &E::OnHorzScrl, {low_word(w), high_word(w)});
        case WM_VSCROLL: return raise(e, &E::OnVertScrl, {low_word(w), high_word(w)});
        case WM_CUT: return raise(e, &E::OnClipCut);
        case WM_COPY: return raise(e, &E::OnClipCopy);
        case WM_PASTE: return raise(e, &E::OnClipPaste);
        case WM_CLEAR: return raise(e, &E::OnClipClear);
        case WM_IDLEUPDATECMDUI: return e.onIdleUpdUI();
    }
    // clang-format on
}

// Raises the event of a message. An answer other than 0 means that the event was handled, and that
// there is no default processing.
int ask(SkinEngine& e, uint32_t message, Param w, Param l) {
    using E = SkinEngine;
    const auto word = static_cast<uint32_t>(w);
    const auto mouse = [&](uint32_t button) { return MouseEvent{word | button, point_of(l)}; };
    const auto outside = [&](uint32_t button) {
        return NcMouseEvent{button, static_cast<int>(w), ScreenToNonClient(e.hwnd(), point_of(l))};
    };
    // clang-format off
    switch (message) {
        case WM_MOUSEMOVE: return raise(e, &E::OnMouseMove, mouse(0));
        case WM_LBUTTONDOWN: return raise(e, &E::OnMousePress, mouse(MK_LBUTTON));
        case WM_RBUTTONDOWN: return raise(e, &E::OnMousePress, mouse(MK_RBUTTON));
        case WM_MBUTTONDOWN: return raise(e, &E::OnMousePress, mouse(MK_MBUTTON));
        case WM_LBUTTONUP: return raise(e, &E::OnMouseRelease, mouse(MK_LBUTTON));
        case WM_RBUTTONUP: return raise(e, &E::OnMouseRelease, mouse(MK_RBUTTON));
        case WM_MBUTTONUP: return raise(e, &E::OnMouseRelease, mouse(MK_MBUTTON));
        case WM_LBUTTONDBLCLK: return raise(e, &E::OnMouseDblClk, mouse(MK_LBUTTON));
        case WM_RBUTTONDBLCLK: return raise(e, &E::OnMouseDblClk, mouse(MK_RBUTTON));
        case WM_MBUTTONDBLCLK: return raise(e, &E::OnMouseDblClk, mouse(MK_MBUTTON));
        case WM_NCMOUSEMOVE: return raise(e, &E::OnNcMouseMove, outside(0));
        case WM_NCLBUTTONDOWN: return raise(e, &E::OnNcMousePress, outside(MK_LBUTTON));
        case WM_NCRBUTTONDOWN: return raise(e, &E::OnNcMousePress, outside(MK_RBUTTON));
        case WM_NCMBUTTONDOWN: return raise(e, &E::OnNcMousePress, outside(MK_MBUTTON));
        case WM_NCLBUTTONUP: return raise(e, &E::OnNcMouseRelease, outside(MK_LBUTTON));
        case WM_NCRBUTTONUP: return raise(e, &E::OnNcMouseRelease, outside(MK_RBUTTON));
        case WM_NCMBUTTONUP: return raise(e, &E::OnNcMouseRelease, outside(MK_MBUTTON));
        case WM_NCLBUTTONDBLCLK: return raise(e, &E::OnNcMouseDblClk, outside(MK_LBUTTON));
        case WM_NCRBUTTONDBLCLK: return raise(e, &E::OnNcMouseDblClk, outside(MK_RBUTTON));
        case WM_NCMBUTTONDBLCLK: return raise(e, &E::OnNcMouseDblClk, outside(MK_MBUTTON));
        case WM_MOUSEWHEEL:
            return raise(e, &E::OnMouseWheel,
                         {low_word(w), static_cast<int16_t>(high_word(w)), point_of(l)});
        case WM_COMMAND: return raise(e, &E::OnCommand, {high_word(w), low_word(w), window_of(l)});
        case WM_SYSCOMMAND: return raise(e, &E::OnSysCommand, {word, l});
        case WM_TIMER: return raise(e, &E::OnTimer, {word});
    }
    // clang-format on
    tell(e, message, w, l);
    return 0;
}

// Takes the engine's areas off `rect`. If the user can resize the window, the default processing
// then also takes off the desktop's thick frame. Only one pixel of that shall remain, so the rest
// of the frame's width is added here beforehand.
void shrink_to_client(const SkinEngine& engine, RECT& rect) {
    RECT areas;
    engine.GetNcArea(kNcAll, &areas);
    rect = {rect.left + areas.left, rect.top + areas.top, rect.right - areas.right,
            rect.bottom - areas.bottom};
    if (!engine.IsStyle(WS_THICKFRAME)) return;
    rect = inflated(rect, system_metric(SM_CXFRAME) - system_metric(SM_CXBORDER),
                    system_metric(SM_CYFRAME) - system_metric(SM_CYBORDER));
}

int test_hit(SkinEngine& engine, POINT on_screen, Param* result) {
    const HWND window = engine.hwnd();
    if (contains(client_rect(window), screen_to_client(window, on_screen))) return 0;
    *result = static_cast<int32_t>(
        raise(engine, &SkinEngine::OnNcHitTest, {ScreenToNonClient(window, on_screen)}));
    return *result != kHitUndecided;
}

// The sender gets its own notification first, but only from its direct parent: not again when the
// notification is handed further up.
int notify(SkinEngine& engine, NotifyEvent event, Param* result) {
    const HWND window = engine.hwnd(), sender = event.header->hwndFrom;
    const auto back = [&](SkinEngine& child) { return child.OnReflectNotify(&event); };
    const bool handled = (window_parent(sender) == window && call_engine(sender, back)) ||
                         (engine_of(window) && engine.OnNotify(&event));
    *result = event.result;
    return handled;
}

int open_menu(SkinEngine& engine, HMENU handle, Param where) {
    CMenu menu(handle);
    raise(engine, &SkinEngine::OnInitMenuPopup, {&menu, low_word(where), high_word(where) != 0});
    menu.Detach();
    return 0;
}

// A key is offered to the window on which it was typed, and then to each window around it. A
// handler may already have handed the key up to some of those: they are noted here, so that none
// gets it twice.
struct {
    HWND typed_on = nullptr;
    std::vector<HWND> windows;
} handed_up;

bool was_handed_up(const MSG& message, HWND window) {
    if (std::exchange(handed_up.typed_on, message.hwnd) != message.hwnd || message.hwnd == window)
        handed_up.windows.clear();
    return std::erase(handed_up.windows, window) > 0;
}

int offer_key(SkinEngine& engine, const MSG& message) {
    using E = SkinEngine;
    const KeyEvent key{static_cast<uint32_t>(message.wParam), low_word(message.lParam),
                       high_word(message.lParam), message.hwnd};
    switch (message.message) {
        case WM_KEYDOWN:
            return !was_handed_up(message, engine.hwnd()) && raise(engine, &E::OnKeyPress, key);
        case WM_KEYUP:
            return raise(engine, &E::OnKeyRelease, key);
        case WM_SYSKEYDOWN:
            return !was_handed_up(message, engine.hwnd()) && raise(engine, &E::OnSysKeyPress, key);
        case WM_SYSKEYUP:
            return raise(engine, &E::OnSysKeyRelease, key);
        case WM_CHAR:
            return !engine.IsWndType(kWndFrame | kWndPanel) &&
                   raise(engine, &E::OnChar,
                         {static_cast<char16_t>(key.key), key.repeat, key.flags});
    }
    return 0;
}

int hand_up(const SkinEngine& from, int (SkinEngine::*operation)(KeyEvent*), KeyEvent* event) {
    if (from.IsWndType(kWndPanel) && !from.IsStyle(WS_CHILD)) return 0;
    const HWND parent = parent_or_owner(from.hwnd());
    if (!IsWndType(parent, kWndFrame | kWndPanel)) return 0;
    if (!std::ranges::count(handed_up.windows, parent)) handed_up.windows.push_back(parent);
    return call_engine(parent, [&](SkinEngine& engine) { return (engine.*operation)(event); });
}

}  // namespace

int SkinEngine::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    *result = 0;
    // Closing a drop-down tells its opener, which may destroy this window.
    const HWND window = hwnd();
    if (closes_drop_downs(window, message) && !engine_of(window)) return 1;
    const auto done_if = [&](Param answer) { return (*result = answer) != 0; };

    switch (message) {
        case kMsgCallEngine:
            *result = record_of<std::function<Param(SkinEngine&)>>(lParam)(*this);
            return 1;
        case kMsgCloseDropWnds:
            return close_drop_downs(), 1;
        case WM_ACTIVATEAPP:  // a click in another program is a click outside the drop-downs, too
            if (!wParam && IsWndType(kWndFrame)) PostDestroyDropWnd();
            break;
        case WM_ERASEBKGND:
            if (IsWndType(kWndFrame | kWndPanel)) erase_background(reinterpret_cast<HDC>(wParam));
            return 1;
        case WM_NCPAINT:
            return IsExistNonClient() && (paint_non_client(), done_if(1));
        case WM_NCCALCSIZE:
            if (lParam) shrink_to_client(*this, record_of<RECT>(lParam));
            return 0;
        case WM_NCHITTEST:
            return test_hit(*this, point_of(lParam), result);
        case WM_NOTIFY:
            return lParam &&
                   notify(*this, {static_cast<uint32_t>(wParam), record<NMHDR>(lParam)}, result);
        case WM_SETCURSOR:
            return done_if(0 != raise(*this, &SkinEngine::OnCursor,
                                      {object_of(wParam), point_of(lParam).x, high_word(lParam)}));
        case WM_NCACTIVATE:
            return done_if(0 != raise(*this, &SkinEngine::OnNcActivate, {wParam != 0}));
        case WM_COPYDATA:
            return done_if(raise(*this, &SkinEngine::OnCopyData,
                                 {window_of(wParam), record<COPYDATASTRUCT>(lParam)}));
        case WM_HELP:
            return raise(*this, &SkinEngine::OnHelp, {record<HELPINFO>(lParam)}), done_if(1);
        case WM_INITMENUPOPUP:
            return open_menu(*this, reinterpret_cast<HMENU>(wParam), lParam);
    }
    return reflect(message, wParam, lParam, result) || ask(*this, message, wParam, lParam);
}

int SkinEngine::OnPostWndMsg(uint32_t message, Param, Param, Param* result) {
    *result = 0;
    if (message != WM_CREATE) return 0;
    const HWND window = hwnd();
    raise(*this, &SkinEngine::OnInit);
    if (engine_of(window)) raise(*this, &SkinEngine::OnPostInit);
    return 0;
}

// A native child asks this window for colours, drawing and measures. Hands the request back to the
// child's own engine.
int SkinEngine::reflect(uint32_t message, Param wParam, Param lParam, Param* result) {
    const bool colours = message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
    if (!colours && message != WM_DRAWITEM && message != WM_MEASUREITEM) return 0;
    const HWND asker = colours                  ? window_of(lParam)
                       : message == WM_DRAWITEM ? record<DRAWITEMSTRUCT>(lParam)->hwndItem
                                                : CWnd::handle_of(GetWndItem(wParam, 1));
    auto* const child = dynamic_cast<CtrlSkinEngine*>(engine_of(asker));
    if (!child) return 0;
    *result = 1;
    if (colours) {
        CtlColorEvent event{reinterpret_cast<HDC>(wParam), asker};
        *result = as_param(child->OnCtlColor(&event));
    } else if (message == WM_DRAWITEM) {
        auto* const item = record<DRAWITEMSTRUCT>(lParam);
        CustomDrawEvent event{CDC::FromHandle(item->hDC), item, child->GetDrawing(kDrawOwn),
                              child->GetFontSet()};
        child->OnCustomDraw(&event);
    } else {
        MeasureItemEvent event{record<MEASUREITEMSTRUCT>(lParam)};
        child->OnMeasureItem(&event);
    }
    return *result != 0;
}

bool SkinEngine::translate(MSG* message) {
    const HWND window = hwnd();
    const bool kept = call_engine(window, [&](SkinEngine& self) {
        return self.OnPreTransMsg(message) || offer_key(self, *message);
    });
    // An engine that went with its window counts as having kept the message: the caller must not
    // touch the object again.
    return kept || !engine_of(window);
}

int SkinEngine::OnKeyPress(KeyEvent* event) {
    return hand_up(*this, &SkinEngine::OnKeyPress, event);
}

int SkinEngine::OnSysKeyPress(KeyEvent* event) {
    return hand_up(*this, &SkinEngine::OnSysKeyPress, event);
}

// A sub-menu has no id of its own, so it is updated with the id of its first item.
void SkinEngine::OnInitMenuPopup(InitMenuPopupEvent* event) {
    CCmdUI item;
    item.m_pMenu = event->menu;
    for (; item.m_nIndex < event->menu->GetMenuItemCount(); ++item.m_nIndex) {
        const CMenu* const inner = event->menu->GetSubMenu(item.m_nIndex);
        item.m_nID = inner ? inner->GetMenuItemID(0) : event->menu->GetMenuItemID(item.m_nIndex);
        if (item.m_nID != 0 && item.m_nID != kSubMenuId) item.DoUpdate(window_, inner != nullptr);
    }
}

}  // namespace zn
