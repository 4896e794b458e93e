// The platform's own dialogs, for programs and moments without a skin: a title, by which the dialog
// is moved, a cross that closes it, and below that what the dialog is about.
#pragma once

#include "platform/desktop/classes/dialog.h"
#include "platform/desktop/dialogs/push_button.h"
#include "platform/drawing/classes/cdc.h"

namespace platform {

class PlainDialog : public CDialog {
 public:
    PlainDialog(const std::u16string& title, SIZE size, CWnd* parent = nullptr);
    ~PlainDialog() override;

    // Sizes, centres and titles the window.
    bool OnInitDialog() override;
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

 protected:
    static constexpr int kTitleHeight = 44, kMargin = 20;

    // Paints what is below the title. The default font is selected and the background transparent.
    virtual void paint_event(HDC) const {}
    // Draws the label above its field.
    void draw_label(HDC dc, const char16_t* text, const RECT& field) const;
    void add_button(PushButton& button, const char16_t* text, const RECT& rect, uint32_t id);

 private:
    class Cross;

    void paint(HDC dc) const;

    const std::u16string title_;
    const SIZE size_;
    const std::unique_ptr<Cross> cross_;
    CFont title_font_, label_font_, button_font_;
};

}  // namespace platform
