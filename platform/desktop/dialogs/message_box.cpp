#include "platform/desktop/dialogs/message_box.h"

#include <algorithm>

#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/dialogs/plain_dialog.h"

namespace platform {
namespace {

constexpr int kSymbol = 32, kGap = 16, kWidestText = 480;
constexpr SIZE kSmallest{300, 150}, kButton{96, 32};

SIZE size_of_text(const std::u16string& text) {
    const RECT box = draw_text_block(CClientDC(nullptr), text, {0, 0, kWidestText, 0},
                                     DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX, 0);
    return {width_of(box), height_of(box)};
}

class MessageBoxDialog : public PlainDialog {
 public:
    MessageBoxDialog(const std::u16string& text, const char16_t* caption, BoxIcon icon,
                     CWnd* parent)
        : MessageBoxDialog(text, caption, icon, parent, size_of_text(text)) {}

    bool OnInitDialog() override {
        PlainDialog::OnInitDialog();
        const RECT all = client_rect(m_hWnd);
        const POINT corner{(all.right - kButton.cx) / 2, all.bottom - kMargin - kButton.cy};
        add_button(ok_, u"OK", CRect(corner, kButton), IDOK);
        return true;
    }

    std::u16string Describe() const override { return text_; }

 private:
    static constexpr int kTextLeft = kMargin + kSymbol + kGap;

    MessageBoxDialog(const std::u16string& text, const char16_t* caption, BoxIcon icon,
                     CWnd* parent, SIZE needed)
        : PlainDialog(caption,
                      {std::max(kSmallest.cx, kTextLeft + needed.cx + kMargin),
                       std::max(kSmallest.cy, kTitleHeight + std::max(needed.cy, kSymbol) +
                                                  2 * kMargin + kButton.cy)},
                      parent),
          text_(text),
          icon_(icon) {}

    void paint_event(HDC dc) const override {
        const bool is_error = icon_ == BoxIcon::kError;
        const RECT all = client_rect(m_hWnd);
        draw_symbol(dc, moved({0, 0, kSymbol, kSymbol}, {kMargin, kTitleHeight}),
                    is_error ? u"error" : u"info", kSymbol,
                    is_error ? look::kDanger : look::kAccent);
        draw_text_block(
            dc, text_,
            {kTextLeft, kTitleHeight, all.right - kMargin, all.bottom - 2 * kMargin - kButton.cy},
            DT_WORDBREAK | DT_VCENTER | DT_NOPREFIX, 0);
    }

    const std::u16string text_;
    const BoxIcon icon_;
    PushButton ok_;
};

}  // namespace

void show_message_box(const std::u16string& text, const char16_t* caption, BoxIcon icon,
                      CWnd* parent) {
    MessageBoxDialog(text, caption, icon, parent).DoModal();
}

}  // namespace platform
