// A window as an object. WindowProc gets its messages, looks for a handler in the message map, and
// passes those without one to DefWindowProc. The operations call the desktop's functions, whose
// comments say more.
#pragma once

#include <memory>

#include "platform/desktop/classes/message_map.h"
#include "platform/desktop/input/activation.h"
#include "platform/desktop/input/input.h"
#include "platform/desktop/tree/painting.h"

namespace platform {

class CWnd : public CCmdTarget {
 public:
    CWnd();
    // Destroys the window if it still lives, without telling this object of that.
    ~CWnd() override;

    HWND m_hWnd = nullptr;  // set from the first message to the end of WM_NCDESTROY

    // The window's own object. For a window without one, FromHandle gives an object that lasts as
    // long as the window, and FromHandlePermanent gives null.
    static CWnd* FromHandle(HWND window);
    static CWnd* FromHandlePermanent(HWND window);

    // Create makes a child window, CreateEx any window. Without a class name it is a plain one.
    bool Create(const char16_t* class_name, const char16_t* title, uint32_t style, const RECT& rect,
                CWnd* parent, uint32_t id);
    bool CreateEx(uint32_t ex_style, const char16_t* class_name, const char16_t* title,
                  uint32_t style, const RECT& rect, CWnd* parent, uint32_t id);
    // Takes over a window that exists: its messages come to this object, and DefWindowProc calls
    // the procedure that the window had before.
    bool SubclassWindow(HWND window);
    virtual bool DestroyWindow();

    // May change how the window is to be; false keeps it from being made.
    virtual bool PreCreateWindow(CREATESTRUCT& how);
    // Sees each message that the loop has taken for this window, a window in it or one that it
    // owns. The main window is asked last, for the messages of all windows of its thread. True
    // keeps the message from its window and from the objects that would be asked next.
    virtual bool PreTranslateMessage(MSG* message);
    virtual Param WindowProc(uint32_t message, Param wParam, Param lParam);
    virtual Param DefWindowProc(uint32_t message, Param wParam, Param lParam);
    // Called when the window is gone and none of its messages runs any more: the object may delete
    // itself.
    virtual void PostNcDestroy() {}

    // What the window shows beyond its text, for the driver of tests: "checked", a position, or a
    // line for each row. Controls with a state override it.
    virtual std::u16string Describe() const { return {}; }

    Param SendMessage(uint32_t message, Param wParam = 0, Param lParam = 0) const;
    bool PostMessage(uint32_t message, Param wParam = 0, Param lParam = 0) const;
    // Returns the id, or 0 on failure.
    uint32_t SetTimer(uint32_t id, uint32_t period_ms);

    CWnd* GetParent() const;  // of a top-level window: its owner
    CWnd* GetDlgItem(uint32_t id) const;
    bool IsChild(const CWnd* other) const;  // at any depth
    uint32_t GetDlgCtrlID() const { return window_id(m_hWnd); }
    void SetDlgCtrlID(uint32_t id) { set_window_id(m_hWnd, id); }

    std::u16string GetWindowText() const { return window_title(m_hWnd); }
    bool SetWindowText(const std::u16string& text) { return set_window_title(m_hWnd, text); }
    HFONT GetFont() const;
    void SetFont(HFONT font, bool redraw = true);

    uint32_t GetStyle() const { return window_style(m_hWnd); }
    uint32_t GetExStyle() const { return window_ex_style(m_hWnd); }
    // False when nothing changes. With SWP_ `flags`, set_window_pos is called after a change.
    bool ModifyStyle(uint32_t remove, uint32_t add, uint32_t flags = 0);
    bool ModifyStyleEx(uint32_t remove, uint32_t add, uint32_t flags = 0);

    bool ShowWindow(int command) { return show_window(m_hWnd, command); }
    bool IsWindowVisible() const { return is_visible(m_hWnd); }
    bool EnableWindow(bool enable = true) { return enable_window(m_hWnd, enable); }
    bool IsWindowEnabled() const { return m_hWnd && !(GetStyle() & WS_DISABLED); }

    void GetWindowRect(RECT* rect) const { *rect = window_rect(m_hWnd); }
    void GetClientRect(RECT* rect) const { *rect = client_rect(m_hWnd); }
    void ClientToScreen(POINT* point) const { *point = client_to_screen(m_hWnd, *point); }
    void ClientToScreen(RECT* rect) const { *rect = client_to_screen(m_hWnd, *rect); }
    void ScreenToClient(POINT* point) const { *point = screen_to_client(m_hWnd, *point); }
    void ScreenToClient(RECT* rect) const { *rect = screen_to_client(m_hWnd, *rect); }
    void MoveWindow(const RECT& rect, bool repaint = true) { move_window(m_hWnd, rect, repaint); }
    bool SetWindowPos(HWND after, int x, int y, int cx, int cy, uint32_t flags) {
        return set_window_pos(m_hWnd, after, x, y, cx, cy, flags);
    }
    void CenterWindow(const CWnd* other = nullptr) { center_window(m_hWnd, handle_of(other)); }

    void Invalidate(bool erase = true) { invalidate_rect(m_hWnd, nullptr, erase); }
    void InvalidateRect(const RECT* rect, bool erase = true) {
        invalidate_rect(m_hWnd, rect, erase);
    }
    void UpdateWindow() { update_window(m_hWnd); }
    void RedrawWindow(const RECT* rect = nullptr,
                      uint32_t flags = RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW) {
        redraw_window(m_hWnd, rect, flags);
    }
    // While redrawing is off, nothing is painted in the window. What has become invalid meanwhile
    // is painted after redrawing is turned on again.
    void SetRedraw(bool on) { SendMessage(WM_SETREDRAW, on); }
    // Moves the child windows, too.
    void ScrollWindow(int dx, int dy) { scroll_window(m_hWnd, dx, dy, nullptr, true); }

    // SetFocus and SetCapture return the window that had the keys or the mouse before.
    CWnd* SetFocus() { return m_hWnd ? FromHandle(set_focus(m_hWnd)) : nullptr; }
    CWnd* SetCapture() { return m_hWnd ? FromHandle(set_capture_window(m_hWnd)) : nullptr; }
    static CWnd* GetFocus() { return FromHandle(focus_window()); }
    static CWnd* GetCapture() { return FromHandle(capture_window()); }
    static void ReleaseCapture() { set_capture_window(nullptr); }
    bool SetForegroundWindow() { return set_foreground_window(m_hWnd); }
    // True when the active window belongs to the same chain of parents and owners.
    bool IsTopParentActive() const;

    static HWND handle_of(const CWnd* window) { return window ? window->m_hWnd : nullptr; }

    // True while the object lives: for code that goes on after a message which may have deleted it.
    std::shared_ptr<const bool> life() const { return alive_; }

 private:
    struct Binding;

    bool modify_style(uint32_t before, void (*set)(HWND, uint32_t), uint32_t remove, uint32_t add,
                      uint32_t flags);

    const std::shared_ptr<bool> alive_;
    platform::WindowProc inherited_;
};

}  // namespace platform
