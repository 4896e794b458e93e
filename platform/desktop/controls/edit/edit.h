// A field of one line or several, whose content is the window's text. Lines end in "\r\n".
#pragma once

#include "platform/desktop/controls/control.h"
#include "platform/desktop/controls/edit/edit_lines.h"

namespace platform {

constexpr uint32_t ES_LEFT = 0x0000;
constexpr uint32_t ES_CENTER = 0x0001;
constexpr uint32_t ES_RIGHT = 0x0002;
constexpr uint32_t ES_MULTILINE = 0x0004;
constexpr uint32_t ES_UPPERCASE = 0x0008;
constexpr uint32_t ES_LOWERCASE = 0x0010;
constexpr uint32_t ES_PASSWORD = 0x0020;
constexpr uint32_t ES_AUTOVSCROLL = 0x0040;
// Without this and without WS_HSCROLL, a field of several lines wraps them.
constexpr uint32_t ES_AUTOHSCROLL = 0x0080;
constexpr uint32_t ES_NOHIDESEL = 0x0100;
constexpr uint32_t ES_READONLY = 0x0800;
constexpr uint32_t ES_WANTRETURN = 0x1000;
constexpr uint32_t ES_NUMBER = 0x2000;

// Codes of WM_COMMAND. Every change, also by the program, is told as EN_UPDATE and then EN_CHANGE.
constexpr uint32_t EN_SETFOCUS = 0x0100;
constexpr uint32_t EN_KILLFOCUS = 0x0200;
constexpr uint32_t EN_CHANGE = 0x0300;
constexpr uint32_t EN_UPDATE = 0x0400;

class CEdit : public NativeControl {
 public:
    CEdit();

    // Limits what the user can enter; 0 is the usual limit.
    void LimitText(int length);
    // The caret goes to `end`, and is scrolled into view. An end of -1 means the end of the text. A
    // start of -1 removes the selection and leaves the caret where it is.
    void SetSel(int start, int end);
    void GetSel(int& start, int& end) const;
    void ReplaceSel(const std::u16string& text);

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // what is selected, as "start end"

 private:
    struct Content {
        std::u16string text;
        int anchor = 0, caret = 0;
        int start() const { return anchor < caret ? anchor : caret; }
        int end() const { return anchor < caret ? caret : anchor; }
    };

    // edit.cpp: the text and its picture.
    void paint_event(HDC dc) override;
    void layout_event() override;
    void focus_event(bool has_it, HWND) override;
    RECT view() const override;
    SIZE content_size() override;
    SIZE scroll_step() override;
    bool shows_bar(int bar) const override;
    void paint_line(HDC dc, int line);
    POINT line_origin(int line) const;
    RECT caret_rect() const;
    int index_at(POINT point) const;
    void place_caret(int index, bool extend);
    void take_text(const char16_t* text);
    void change_to(Content next);
    void compose(const std::u16string& text);
    void tell_caret() const;

    // edit_input.cpp: keys, mouse and clipboard.
    void press_event(POINT at, uint32_t keys, bool twice) override;
    void move_event(POINT at) override;
    void key_event(uint32_t key) override;
    void character_event(char16_t unit) override;
    bool wants_key(uint32_t key) const override;
    bool move_caret(uint32_t key, bool by_words, bool extend);
    int step(int direction, bool by_words) const;
    void erase(int direction, bool by_words);
    void enter(std::u16string text, bool typed = false);
    void use_clipboard(uint32_t message);
    void undo();

    Content content_;
    // The characters that an input method is making of several keys. They are shown at the caret,
    // and are no text yet.
    std::u16string composed_;
    std::vector<Content> earlier_;  // for undoing, the latest last
    EditLines lines_;
    int limit_;
    // The x at which Up and Down put the caret, also after a shorter line. -1 once anything else
    // has moved the caret.
    int wanted_x_ = -1;
    // The end of what was typed last. What is typed on from there is undone together with it.
    int typed_up_to_ = -1;
    char16_t first_half_ = 0;
    bool telling_ = false;
    bool selects_by_mouse_ = false;
    bool has_bar_[2] = {};
};

}  // namespace platform
