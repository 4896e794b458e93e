#include "platform/desktop/classes/assertion_box.h"

#include <optional>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/driver/requests.h"
#include "platform/desktop/host/host.h"
#include "platform/desktop/tree/node.h"

namespace platform::desktop {
namespace {

constexpr RECT kBox{0, 0, 480, 176};
constexpr int kMargin = 20, kCaption = 44, kSymbol = 32;
constexpr int kButtonWidth = 96, kButtonHeight = 32, kButtonGap = 8, kRadius = 6;

constexpr struct {
    const char16_t* text;
    AssertionAnswer answer;
} kButtons[] = {{u"Abort", AssertionAnswer::kAbort},
                {u"Retry", AssertionAnswer::kRetry},
                {u"Ignore", AssertionAnswer::kIgnore}};
constexpr int kCount = std::size(kButtons);

constexpr RECT button_rect(int index) {
    const int first = (kBox.right - kCount * kButtonWidth - (kCount - 1) * kButtonGap) / 2;
    return moved({0, 0, kButtonWidth, kButtonHeight}, {first + index * (kButtonWidth + kButtonGap),
                                                       kBox.bottom - kMargin - kButtonHeight});
}

class AssertionBoxWindow : public CWnd {
 public:
    explicit AssertionBoxWindow(const std::u16string& place) : place_(place) {}

    std::optional<AssertionAnswer> answer;

    std::u16string Describe() const override { return place_; }

    // Keeps the box's keys from the windows that own it, which would be offered them, too.
    bool PreTranslateMessage(MSG* message) override {
        if (message->message == WM_KEYDOWN) press(message->wParam);
        return message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        switch (message) {
            case WM_PAINT:
                return paint(CPaintDC(this)), 0;
            case WM_NCHITTEST:
                return screen_to_client(m_hWnd, point_of(lParam)).y < kCaption ? HTCAPTION
                                                                               : HTCLIENT;
            case WM_LBUTTONUP:
                for (int i = 0; i < kCount; ++i) {
                    if (contains(button_rect(i), point_of(lParam))) answer = kButtons[i].answer;
                }
                return 0;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

 private:
    void press(Param key) {
        if (key == VK_LEFT) chosen_ = (chosen_ + kCount - 1) % kCount;
        if (key == VK_RIGHT || key == VK_TAB) chosen_ = (chosen_ + 1) % kCount;
        if (key == VK_RETURN || key == VK_SPACE) answer = kButtons[chosen_].answer;
        if (key == VK_ESCAPE) answer = AssertionAnswer::kIgnore;
        Invalidate();
    }

    void paint(HDC dc) const {
        constexpr uint32_t kLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
        fill_rect(dc, kBox, look::kPanel);
        Draw3dRect(dc, kBox, look::kFaint, look::kFaint);
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, look::kText);
        const RECT symbol = moved({0, 0, kSymbol, kSymbol}, {kMargin, kCaption + kMargin / 2});
        draw_symbol(dc, symbol, u"error", kSymbol, look::kDanger);
        DrawText(dc, place_,
                 {symbol.right + kMargin, symbol.top, kBox.right - kMargin, symbol.bottom},
                 kLine | DT_PATH_ELLIPSIS);

        CFont strong, heading;
        strong.Attach(create_font(u"Inter", 13, FW_MEDIUM));
        heading.Attach(create_font(u"Inter", 15, FW_MEDIUM));
        SelectObject(dc, heading);
        DrawText(dc, GetWindowText(), {kMargin, 0, kBox.right, kCaption}, kLine);
        SelectObject(dc, strong);
        for (int i = 0; i < kCount; ++i) {
            fill_round_rect(dc, button_rect(i), kRadius,
                            i == chosen_ ? look::kAccent : look::kRaised);
            SetTextColor(dc, i == chosen_ ? look::kWindow : look::kText);
            DrawText(dc, kButtons[i].text, button_rect(i), kLine | DT_CENTER);
        }
    }

    const std::u16string place_;
    int chosen_ = kCount - 1;
};

// A wish to quit waits until the box is answered.
void wait_for_answer(const AssertionBoxWindow& box) {
    std::optional<int> quit;
    while (!run_loop_until([&] { return box.answer || !box.m_hWnd; })) {
        MSG message;
        while (get_message(message)) deliver_message(message);
        quit = message.wParam;
    }
    if (quit) post_quit_message(*quit);
}

}  // namespace

AssertionAnswer show_assertion_box(const std::u16string& place) {
    if (!host().has_screen() && !is_driven()) return AssertionAnswer::kIgnore;
    // Disables only this thread's windows: for another window, enable_window waits for its thread,
    // which may be waiting for this one.
    const HWND active = active_window();
    std::vector<HWND> disabled;
    for (const HWND window : child_windows(nullptr)) {
        if (is_own_thread(window) && is_visible(window) && !enable_window(window, false))
            disabled.push_back(window);
    }

    AssertionBoxWindow box(place);
    box.CreateEx(WS_EX_TOPMOST, nullptr, u"Assertion Failed!", WS_POPUP, kBox,
                 is_own_thread(active) ? CWnd::FromHandle(active) : nullptr, 0);
    box.CenterWindow();
    box.ShowWindow(SW_SHOW);
    box.SetForegroundWindow();
    wait_for_answer(box);
    for (const HWND window : disabled) enable_window(window, true);
    return box.answer.value_or(AssertionAnswer::kIgnore);
}

}  // namespace platform::desktop
