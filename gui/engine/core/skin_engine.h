// What makes a window skinned. The engine turns the window's messages into events, and keeps its
// children, drawings, fonts, layout rules and border. Skinned<> joins it to a window class.
//
// Everything is for the GUI thread. Functions that need a window do nothing without one, or answer
// 0. A ControlId is a number or a skin name.
#pragma once

#include "gui/engine/commands/command.h"
#include "gui/engine/core/events.h"
#include "gui/engine/core/messages.h"
#include "gui/engine/helpers/window_text.h"

namespace zn {

class CtrlGroup;
class Panel;
class ResWrap;
class RszRule;
class ToolTipCtrl;
struct RcRule;

// The strips around the client area, from the outside in.
enum NcArea : uint32_t {
    kNcAll = 2,  // the sum of all areas; only for GetNcArea and GetNcAreaAllSize
    kNcBorder = 3,
    kNcCapBar = 4,
};

// Where a drop-down panel opens, seen from its anchor.
enum class DropPlace { kLeft = 1, kAbove, kRight, kBelow };

class SkinEngine : public Command, public EventHandler {
 public:
    explicit SkinEngine(uint32_t type = kWndCtrl);
    ~SkinEngine() override;

    // Loads the program's skin and names the element from which frames are built. 0 on failure.
    static int LoadSkin(const char16_t* profile, const char16_t* frame);
    static const char16_t* main_frame_name();
    // The engine of the frame that was constructed last, while it lives.
    static SkinEngine* main_frame();

    // ---- Identity
    CWnd* GetWnd() const { return window_; }
    HWND hwnd() const { return CWnd::handle_of(window_); }
    virtual uint32_t GetWndId() const;
    virtual void SetWndId(uint32_t id);
    uint32_t GetWndType() const { return type_; }
    void SetWndType(uint32_t type) { type_ = type; }
    uint32_t IsWndType(uint32_t mask) const { return type_ & mask; }
    const ResWrap* GetSkinDesc() const { return element_; }
    void SetSkinDesc(const ResWrap* element) { element_ = element; }
    virtual void LoadSkin() {}

    // ---- Events on which the engine itself acts; the others stand in EventHandler
    virtual void OnInit(InitEvent*);        // after WM_CREATE: makes the rule set
    virtual void OnRelease(ReleaseEvent*);  // at WM_DESTROY: frees all, and deletes the children
    virtual void OnSize(SizeEvent*);        // lays the children out
    virtual void OnClipping(ClippingEvent*);
    virtual void OnNcDraw(NcDrawEvent*);
    virtual void OnNcDrawBorder(NcDrawEvent*);
    // Both hand the key to the panel or frame around this window. A popup panel keeps its keys.
    virtual int OnKeyPress(KeyEvent*);
    virtual int OnSysKeyPress(KeyEvent*);
    virtual void OnStyleChanged(StyleEvent*) { Redraw(); }
    virtual void OnEnable(EnableEvent*) { Redraw(); }
    virtual void OnInitMenuPopup(InitMenuPopupEvent*);
    // Gets a notification that this window itself has sent, before its parent does.
    virtual int OnReflectNotify(NotifyEvent*);
    virtual int OnPreTransMsg(MSG* message);
    // Called before and after the message map. When OnPreWndMsg returns anything but 0, the message
    // map is skipped, and `*result` is the message's answer. When OnPostWndMsg does, `*result`
    // replaces the message map's answer.
    virtual int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result);
    virtual int OnPostWndMsg(uint32_t message, Param wParam, Param lParam, Param* result);
    int OnCmdRouting(uint32_t id, const CmdParam& param) override;
    // Called while a panel makes its controls: OnCreateUnknownWnd to supply one that the engine
    // cannot make, OnWndInit for each new one. The answer of OnWndInit is ignored.
    virtual CWnd* OnCreateUnknownWnd(uint32_t /*id*/, uint32_t /*type*/) { return nullptr; }
    virtual int OnWndInit(CWnd* /*control*/, uint32_t /*type*/) { return 1; }

    // ---- Children, by their ids. The engine owns them, so they must have been made with new. The
    // object of a destroyed child lasts until its running messages have returned.
    int AddWnd(CWnd* window);  // 0 when the id is taken
    int RemWnd(ControlId id, int destroy);
    void RemAllWnd();
    // With `lookup`, finds also a child window that was never added.
    CWnd* GetWndItem(ControlId id, int lookup = 0) const;
    template <class T>
    T* GetCtrl(ControlId id) const {
        return dynamic_cast<T*>(GetWndItem(id));
    }
    std::vector<CWnd*> GetWndItems() const;  // by ascending ids
    int IsExistWnd(ControlId id) const { return GetWndItem(id) != nullptr; }
    virtual CtrlGroup* GetCtrlGroup() const { return nullptr; }

    // ---- Texts, as in window_text.h
    int GetWndTextLen() const { return zn::GetWndTextLen(hwnd()); }
    int GetWndText(WndTextTarget target) const { return zn::GetWndText(hwnd(), target); }
    int SetWndText(const WndText& text) { return zn::SetWndText(hwnd(), text); }
    int GetChildWndText(ControlId id, WndTextTarget target) const;
    int SetChildWndText(ControlId id, const WndText& text);

    // ---- The window, as in windows.h
    int IsFocus() const;
    int IsStyle(uint32_t bits, int all = 0) const;
    int IsEnableWnd() const { return !IsStyle(WS_DISABLED); }
    int IsShowWnd() const { return IsStyle(WS_VISIBLE); }
    int ShowWnd(int show);  // 1 when the window was visible before, or is already as wanted
    uint32_t StartTimer(uint32_t id, uint32_t period_ms);
    int StopTimer(uint32_t id);
    Param SendMsg(uint32_t message, Param wParam = 0, Param lParam = 0) const;
    int PostMsg(uint32_t message, Param wParam = 0, Param lParam = 0) const;
    void Redraw(int erase = 1, int now = 1);
    void RedrawRect(const RECT* rect, int erase = 1, int now = 1);
    void RedrawNc(int now = 1);
    HWND StartCapture();  // answers the window that had the mouse
    void StopCapture();
    // The least size to which the user can drag the window, and its size when maximised. Either may
    // be null.
    int GetMinMaxSize(SIZE* least, SIZE* most) const;
    // Answers the id of the button that was pressed.
    int MsgBox(const char16_t* text, const char16_t* caption = nullptr, uint32_t flags = 0);

    // ---- Handing a child's messages on to the parent
    int SendParentCmd(const CmdEvent* event);  // 1 when the parent answered 0
    int SendParentNotify(NotifyEvent* event);

    // ---- Fonts and colours. The setters take ownership of the font.
    int SetWndFont(HFONT font);
    HFONT GetWndFont() const;
    int SetFontSet(std::unique_ptr<FontSet> fonts);  // 0 for an empty one
    FontSet* GetFontSet() const;
    // The font of the set; otherwise the window's; otherwise the default one.
    HFONT GetFontFromId(uint32_t font_id = 0) const;
    // The item's colour in `drawing`, or in the window's own drawing when `drawing` is null. The
    // default text colour when the item is missing.
    COLORREF GetColorFromId(uint32_t colour_id, const Drawing* drawing = nullptr) const;
    static int SetDefFont(HFONT font);
    static HFONT GetDefFont();
    static COLORREF GetDefTextColor();
    static COLORREF GetDefBkgndColor();

    // ---- Drawings, by their DrawingType and slot. Slot 0 is for the window itself. A part of it,
    // such as a list's header, has its child drawing id (IDCDR_) as its slot.
    Drawing* GetDrawing(uint32_t type, uint32_t slot = 0) const;
    // 0 when the place is taken; the drawing is then deleted, unless somebody else uses it.
    int SetDrawing(Drawing* drawing, uint32_t slot = 0);
    int LoadDrawing(const char16_t* name, uint32_t type, uint32_t slot = 0);
    void RemDrawing(uint32_t type, uint32_t slot = 0);
    void RemAllDrawing();
    // When on, a control paints straight onto the screen, and nothing is erased before.
    void SetNativeDraw(int on) { native_draw_ = on; }
    int IsNativeDraw() const { return native_draw_; }
    // DrawParentWnd paints the parent's picture, DrawUnderChild the picture of this window. Both
    // paint only what lies in the rectangle `on_screen`, and put its top left corner at (0, 0).
    int DrawParentWnd(CDC* dc, const RECT* on_screen);
    void DrawUnderChild(HDC dc, const RECT& on_screen);
    // Where the item is missing or has alpha, the parent's picture shows.
    void DrawBkgnd(const DrawEvent* event);  // the item IDDRI_BKGND
    void DrawBkgnd(const DrawEvent* event, uint32_t item);

    // ---- Layout
    RszRule* GetRszRule() const;  // null before OnInit and after OnRelease
    virtual void RecalcLayout(uint32_t flags, int argument);
    // When RcRule::IsNull holds for `rule`, as for RcRule(), AddRszRule uses the rule that the skin
    // gives the child. kFillRule is used as it is, although IsNull holds for it, too.
    int AddRszRule(ControlId id, const RcRule& rule, int flicker_free = 1);
    int GetRszRule(ControlId id, RcRule& rule) const;
    int SetRszRule(ControlId id, const RcRule& rule);
    int RemRszRule(ControlId id);
    void RemAllRszRule();
    // Sets `rule` to the skin's rule for a child. If the child is a panel for which the skin has no
    // rule, `rule` stays unchanged, and the result is still 1.
    int GetResRszRule(ControlId id, RcRule& rule) const;

    // ---- The non-client area, as widths on the four sides. Only a frame heeds `recalc`.
    void SetNcArea(uint32_t kind, const RECT& widths, int recalc = 1);
    int GetNcArea(uint32_t kind, RECT* widths) const;
    // The sum of the areas from the outside up to and including `kind`; empty when `kind` is not
    // set.
    void GetNcAreaAllSize(RECT* widths, uint32_t kind) const;
    int IsExistNonClient() const;
    void SetBorder(const RECT& widths, int recalc = 1) { SetNcArea(kNcBorder, widths, recalc); }
    void GetBorder(RECT* widths) const { GetNcArea(kNcBorder, widths); }
    // Both rectangles are relative to the window's corner, and either may be null. With 0 as
    // `kind`, `whole` is the whole window. Otherwise the widths that GetNcAreaAllSize gives for
    // `kind` are taken off it.
    int GetNonClientRect(RECT* whole, RECT* client, uint32_t kind = 0) const;
    void RecalcNc();

    // ---- Drop-downs. The engine takes ownership of them, and closes them at a click outside all
    // of them. Rectangles and points are on the screen. A drop-down that would reach below the
    // screen opens above its anchor instead, and one that would reach past the screen's right edge
    // ends at the anchor's right edge.
    void ShowDropWnd(CWnd* drop, const RECT* rect, const RECT* anchor);
    void ShowDropPanel(Panel* panel, HWND notify, CWnd* anchor, POINT at);
    void ShowDropPanel(Panel* panel, HWND notify, CWnd* anchor, DropPlace place);
    void ShowDropPanel(const char16_t* name, HWND notify, CWnd* anchor, DropPlace place);
    void PostDestroyDropWnd();  // closes all, after the running message

    // ---- Tool tips. A parent keeps one ToolTipCtrl for all its children.
    int EnableToolTip(int on);
    ToolTipCtrl* GetToolTipCtrl() const;

    // ---- Drops and scroll bars
    void EnableDropTarget(int enable);
    int IsDropTarget() const;
    // Each scroll bar shows only while there is something to scroll, and is painted from the
    // drawing kDrawScrlBar.
    void EnableScrlBar();

    // ---- Only for programs outside the suite
    void UpdUI() { onIdleUpdUI(); }
    int GetWndText(char16_t* text, int size) const { return zn::GetWndText(hwnd(), text, size); }
    int IsExStyle(uint32_t bits, int all = 0) const;
    int EnableWnd(int enable);  // 1 when the window was disabled before, or is already as wanted
    int PostParentCmd(const CmdEvent* event);
    static void SetDefTextColor(COLORREF colour);
    static void SetDefBkgndColor(COLORREF colour);
    int AddRszRule(const uint32_t* ids, int count, const RcRule& rule, int horizontal,
                   uint32_t interval, uint32_t item_size, const RcRule& margin,
                   int flicker_free = 1);
    void RemNcArea(uint32_t kind);
    void ShowDropPanel(const char16_t* name, HWND notify, CWnd* anchor, POINT at);
    void SetScrlBarSize(int arrow_length, int width);  // -1: the usual
    void SetCustomScrlBar(int from_skin) { custom_scroll_bars_ = from_skin; }

 protected:
    // Frames override this with rules that dock.
    virtual std::unique_ptr<RszRule> MakeRszRule();
    // For Skinned<>.
    void attach(CWnd* window) { window_ = window; }
    bool translate(MSG* message);
    // Calls OnDraw for the whole client area.
    void draw_client(CDC& dc);

 private:
    struct Parts;

    int reflect(uint32_t message, Param wParam, Param lParam, Param* result);
    void erase_background(HDC dc);
    void paint_non_client();

    const std::unique_ptr<Parts> parts_;
    CWnd* window_ = nullptr;
    const ResWrap* element_ = nullptr;
    uint32_t type_;
    bool native_draw_ = false;
    bool custom_scroll_bars_ = true;
};

// Finds a panel among the children of all engines, at whatever depth; null when there is none.
Panel* GetPanel(ControlId id);
// Made by the main frame's factory; it has no window yet.
Panel* NewPanel(ControlId id);

}  // namespace zn
