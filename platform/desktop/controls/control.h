// What the native controls share: their messages as events, their font, scrolling, and the ways in
// which they talk to their parent.
//
// A control's own behaviour is its DefWindowProc, so a derived class sees every message first.
// WM_PAINT with a device context in wParam paints the control into that.
#pragma once

#include "platform/desktop/classes/wnd.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"

namespace platform {

class NativeControl : public CWnd {
 public:
    virtual bool Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id);
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

 protected:
    // Between the edge of a cell or field and its text.
    static constexpr int kTextPadding = 8;
    static constexpr int kRowHeight = 24;

    explicit NativeControl(const char16_t* window_class, int cursor = IDC_ARROW);

    // The font is selected and the background transparent.
    virtual void paint_event(HDC dc) = 0;
    // The size, font or style has changed.
    virtual void layout_event() { update_scroll_bars(); }
    virtual void focus_event(bool /*has_it*/, HWND /*other*/) {}
    // The left button. From the press to the release the control has the mouse.
    virtual void press_event(POINT, uint32_t /*keys*/, bool /*twice*/) {}
    virtual void move_event(POINT) {}
    virtual void release_event(POINT) {}
    virtual void key_event(uint32_t /*key*/) {}
    virtual void character_event(char16_t) {}
    virtual void scroll_event(POINT /*by*/) { Invalidate(false); }
    // Whether a dialog is to leave Enter, Escape or Tab to the control.
    virtual bool wants_key(uint32_t /*key*/) const { return false; }

    bool has_style(uint32_t bits) const { return GetStyle() & bits; }
    bool has_focus() const { return m_hWnd && focus_window() == m_hWnd; }
    bool is_pressed() const { return pressed_; }
    HFONT font() const { return font_; }  // null: the default one
    int line_height() const;
    RECT client() const { return client_rect(m_hWnd); }

    // Each returns false when the parent has destroyed the control in reply: then `this` may be
    // gone.
    bool tell_parent(uint32_t code);
    bool notify_parent(int32_t code, NMHDR& record, Param* answer = nullptr);
    bool take_focus();

    // Lets the parent choose the colours: sets the text's colour in `dc`, and returns the
    // background's.
    COLORREF ask_colours(uint32_t message, HDC dc, COLORREF usual_background);

    // Scrolling, in pixels. The view is the part of the client area that moves.
    virtual RECT view() const { return client(); }
    virtual SIZE content_size() { return {}; }
    virtual SIZE scroll_step() { return {kRowHeight, kRowHeight}; }
    virtual bool shows_bar(int /*bar*/) const { return true; }
    POINT scrolled() const { return scrolled_; }
    void scroll_to(POINT place);
    void reveal(const RECT& in_content);
    void update_scroll_bars();

    const char16_t* window_class_;

 private:
    void paint(HDC given);
    void press(Param wParam, Param lParam, bool twice);
    void release(POINT at);
    bool turn_wheel(int distance);
    SIZE room_for_content();

    HFONT font_ = nullptr;
    POINT scrolled_{};
    bool pressed_ = false;
};

}  // namespace platform
