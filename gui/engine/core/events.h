// What happened to a skinned window, one record for each kind of message. An event lives during one
// call; what it points to may be changed, and the default processing then sees the change.
#pragma once

#include "gui/engine/desktop.h"

namespace platform {
class CMenu;
}

namespace zn {

class Drawing;
class FontSet;

// clang-format off
struct PreInitEvent { CREATESTRUCT* create; };
struct InitEvent {};
struct PostInitEvent {};
struct ReleaseEvent {};

struct SizeEvent { int width, height; };       // of the client area
struct SizingEvent { int edge; RECT* rect; };  // a WMSZ_ code
struct MoveEvent { int x, y; };
struct MinMaxEvent { MINMAXINFO* info; };
struct WndPosEvent { WINDOWPOS* pos; };

// The drawing is the window's own, or for OnNcDrawBorder that of the border. It may be null, and so
// may the fonts.
struct DrawEvent { CDC* dc; const RECT* rect; Drawing* drawing; FontSet* fonts; };  // client area
struct NcDrawEvent { CDC* dc; const RECT* rect; Drawing* drawing; FontSet* fonts; };  // window
struct ClippingEvent { CDC* dc; };

// The keys are MK_ flags, and include the button that was pressed or released.
struct MouseEvent { uint32_t keys; POINT point; };  // in the client area
struct MouseWheelEvent { uint32_t keys; int delta; POINT point; };  // on the screen
struct NcMouseEvent { uint32_t button; int hit; POINT point; };  // from the window's corner
struct NcHitTestEvent { POINT point; };  // likewise
struct CursorEvent { CWnd* window; int hit; uint32_t message; };
struct CaptureChangedEvent { CWnd* gains; };  // may be null
struct CancelModeEvent {};

struct KeyEvent { uint32_t key, repeat, flags; HWND window; };
struct CharEvent { char16_t character; uint32_t repeat, flags; };
struct FocusEvent { CWnd* other; };  // may be null

struct NotifyEvent { uint32_t id; NMHDR* header; Param result = 0; };
struct CmdEvent { uint32_t code, id; HWND control; };
struct SysCmdEvent { uint32_t command; Param param; };
struct ClipEvent {};
struct ScrlEvent { int code, position; };  // the position has only 16 bits: see scrolled_position
struct StyleEvent { bool extended; STYLESTRUCT* styles; };
struct CopyDataEvent { HWND sender; COPYDATASTRUCT* data; };
struct InitMenuPopupEvent { CMenu* menu; int position; bool system_menu; };
struct TimerEvent { uint32_t id; };
struct HelpEvent { HELPINFO* info; };
struct EnableEvent { bool enabled = true; };
struct SetTextEvent { const char16_t* text; };  // the window does not have it yet
struct SetFontEvent { HFONT font; bool redraw; };
struct ActivateEvent { int state; bool minimized; HWND other; };
struct ActivateAppEvent { bool active; uint32_t thread; };
struct NcActivateEvent { bool active; };

// A native control asks its parent for drawing, colours and measures. The parent hands the request
// back to the control, as one of these events.
struct CustomDrawEvent { CDC* dc; DRAWITEMSTRUCT* item; Drawing* drawing; FontSet* fonts; };
struct CustomDrawExEvent { CDC* dc; NMCUSTOMDRAW* draw; Drawing* drawing; FontSet* fonts; };
struct CtlColorEvent { HDC dc; HWND window; };
struct MeasureItemEvent { MEASUREITEMSTRUCT* item; };
// clang-format on

using HDRAG = struct ClipObj*;

// An answer of OnNcHitTest: the default processing decides.
constexpr uint32_t kHitUndecided = 1000;

// The events on which the engine itself does not act; the others stand in SkinEngine. An answer
// other than 0 says that the event was handled, and keeps it from the default processing.
class EventHandler {
 public:
    virtual ~EventHandler() = default;

    virtual void OnPreInit(PreInitEvent*) {}    // before the window exists
    virtual void OnPostInit(PostInitEvent*) {}  // after OnInit
    virtual void onIdleUpdUI() {}               // when the queue has run dry

    virtual void OnSizing(SizingEvent*) {}
    virtual void OnMove(MoveEvent*) {}
    virtual void OnMoving(MoveEvent*) {}
    virtual void OnMinMax(MinMaxEvent*) {}
    virtual void OnWndPosChanging(WndPosEvent*) {}
    virtual void OnWndPosChanged(WndPosEvent*) {}
    virtual void OnDraw(DrawEvent*) {}

    virtual int OnMousePress(MouseEvent*) { return 0; }
    virtual int OnMouseRelease(MouseEvent*) { return 0; }
    virtual int OnMouseMove(MouseEvent*) { return 0; }
    virtual int OnMouseDblClk(MouseEvent*) { return 0; }
    virtual int OnMouseWheel(MouseWheelEvent*) { return 0; }
    virtual int OnNcMousePress(NcMouseEvent*) { return 0; }
    virtual int OnNcMouseMove(NcMouseEvent*) { return 0; }
    virtual int OnNcMouseRelease(NcMouseEvent*) { return 0; }
    virtual int OnNcMouseDblClk(NcMouseEvent*) { return 0; }
    // Asked only for points outside the client area.
    virtual uint32_t OnNcHitTest(NcHitTestEvent*) { return HTNOWHERE; }
    virtual int OnCursor(CursorEvent*) { return 0; }
    virtual void OnCaptureChanged(CaptureChangedEvent*) {}
    virtual void OnCancelMode(CancelModeEvent*) {}

    virtual int OnChar(CharEvent*) { return 0; }  // not for frames and panels
    virtual int OnKeyRelease(KeyEvent*) { return 0; }
    virtual int OnSysKeyRelease(KeyEvent*) { return 0; }
    virtual void OnFocusIn(FocusEvent*) {}
    virtual void OnFocusOut(FocusEvent*) {}

    // OnNotify and OnCommand are called before the message map is searched.
    virtual int OnNotify(NotifyEvent*) { return 0; }
    virtual int OnCommand(CmdEvent*) { return 0; }
    virtual int OnSysCommand(SysCmdEvent*) { return 0; }
    virtual int OnCopyData(CopyDataEvent*) { return 0; }
    virtual int OnTimer(TimerEvent*) { return 0; }
    virtual void OnHelp(HelpEvent*) {}

    virtual void OnClipCut(ClipEvent*) {}
    virtual void OnClipCopy(ClipEvent*) {}
    virtual void OnClipPaste(ClipEvent*) {}
    virtual void OnClipClear(ClipEvent*) {}
    virtual void OnHorzScrl(ScrlEvent*) {}
    virtual void OnVertScrl(ScrlEvent*) {}

    virtual void OnStyleChanging(StyleEvent*) {}
    virtual void OnSetText(SetTextEvent*) {}
    virtual void OnSetFont(SetFontEvent*) {}
    virtual void OnSetDrawing(Drawing*) {}
    virtual void OnActivate(ActivateEvent*) {}
    virtual void OnActivateApp(ActivateAppEvent*) {}
    virtual int OnNcActivate(NcActivateEvent*) { return 0; }

    // These are called only after EnableDropTarget. Points are in the client area; the answers are
    // DROPEFFECT_ values.
    virtual uint32_t OnDragEnter(HDRAG, uint32_t /*keys*/, CPoint) { return 0; }
    virtual uint32_t OnDragOver(HDRAG, uint32_t /*keys*/, CPoint) { return 0; }
    virtual void OnDragScroll(HDRAG, uint32_t /*keys*/, CPoint) {}
    virtual void OnDragLeave(HDRAG) {}
    virtual void OnDrop(HDRAG, uint32_t /*keys*/, uint32_t /*effect*/, CPoint) {}
};

}  // namespace zn
