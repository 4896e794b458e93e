#include <gmock/gmock.h>

#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/tree/watched_window.h"
#include "platform/windows/hooks.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Input : public testing::Test {
 protected:
    WatchedWindow top{{100, 100, 500, 400}};
    WatchedWindow panel{{0, 0, 200, 100}, &top, 1};
    WatchedWindow left{{0, 0, 50, 50}, &panel, 2}, right{{60, 0, 110, 50}, &panel, 3};
    zntest::Driver user;
};

TEST_F(Input, TheMouseGoesWhereHitTestAndCaptureSay) {
    const auto kinds = {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_NCLBUTTONDOWN,
                        WM_MOUSELEAVE};
    user.hold("Shift", true);
    user.double_click("#3", POINT{5, 7});
    user.hold("Shift", false);
    EXPECT_EQ(right.last(WM_LBUTTONDOWN).wParam, MK_LBUTTON | MK_SHIFT);
    EXPECT_EQ(point_of(right.last(WM_LBUTTONDOWN).lParam), (POINT{5, 7}));
    EXPECT_THAT(right.take(kinds),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP));

    right.SetCapture();
    user.click("#2", POINT{0, 0});
    EXPECT_EQ(point_of(right.last(WM_LBUTTONUP).lParam), (POINT{-60, 0}));
    CWnd::ReleaseCapture();
    right.take({});
    user.wheel("#2", -1);
    EXPECT_THAT(right.take(kinds), ElementsAre(WM_MOUSELEAVE));
    EXPECT_EQ(static_cast<int16_t>(high_word(top.last(WM_MOUSEWHEEL).wParam)), -WHEEL_DELTA);

    const struct {
        int code;
        std::vector<uint32_t> own, parents;
    } cases[] = {{HTNOWHERE, {}, {}},
                 {HTBORDER, {WM_NCLBUTTONDOWN}, {}},
                 {HTTRANSPARENT, {}, {WM_LBUTTONDOWN}}};
    for (const auto& row : cases) {
        left.handler = [&](uint32_t message, Param, Param) {
            return message == WM_NCHITTEST ? std::optional<Param>(row.code) : std::nullopt;
        };
        user.click("#1", POINT{5, 5});
        EXPECT_EQ(left.take({WM_LBUTTONDOWN, WM_NCLBUTTONDOWN}), row.own);
        EXPECT_EQ(panel.take({WM_LBUTTONDOWN}), row.parents);
    }
    left.handler = {};
}

TEST_F(Input, AStalledProgramGetsTheLastMoveAndTheRelease) {
    set_cursor_position({110, 110});
    make_button_input(MK_LBUTTON, true);
    for (int i = 0; i < 20'000; ++i) set_cursor_position({110 + i % 20, 110});
    make_button_input(MK_LBUTTON, false);
    EXPECT_THAT(left.take({WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP}),
                ElementsAre(WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_MOUSEMOVE, WM_LBUTTONUP));
}

TEST_F(Input, DisablingTakesMouseAndKeysFromAllInside) {
    left.SetFocus();
    left.SetCapture();
    top.EnableWindow(false);
    left.SetFocus();
    EXPECT_EQ(focus_window(), nullptr);
    EXPECT_EQ(capture_window(), nullptr);
    user.move("#2");
    make_button_input(MK_LBUTTON, true);
    make_button_input(MK_LBUTTON, false);
    user.type("a");
    EXPECT_THAT(left.take({WM_CANCELMODE, WM_KILLFOCUS, WM_LBUTTONDOWN, WM_CHAR}),
                ElementsAre(WM_CANCELMODE, WM_KILLFOCUS));
    EXPECT_THAT(top.take({WM_LBUTTONDOWN, WM_CHAR}), IsEmpty());
}

TEST_F(Input, TheFocusComesBackAndNeverStaysInWhatIsGone) {
    right.SetFocus();
    {
        WatchedWindow other({600, 100, 700, 200}, nullptr, 9);
        EXPECT_EQ(focus_window(), other.m_hWnd);
        EXPECT_FALSE(right.IsTopParentActive());
        user.click("#2");
        EXPECT_EQ(top.last(WM_ACTIVATE).wParam, WA_CLICKACTIVE);
        EXPECT_EQ(focus_window(), right.m_hWnd);
        user.click("#9");
    }
    EXPECT_TRUE(right.IsTopParentActive());
    EXPECT_EQ(focus_window(), right.m_hWnd);
    right.DestroyWindow();
    EXPECT_EQ(focus_window(), panel.m_hWnd);
    panel.ShowWindow(SW_HIDE);
    EXPECT_EQ(focus_window(), top.m_hWnd);
}

TEST_F(Input, HooksKeepKeysAndClicksButNoCharacterOfTheSameNumber) {
    const HookProc no_f1 = [](int, Param key, Param) -> Param { return key == VK_F1; };
    const HookProc no_alt = [](int, Param, Param lParam) -> Param {
        return record_of<KBDLLHOOKSTRUCT>(lParam).flags & LLKHF_ALTDOWN;
    };
    const HookProc no_press = [](int, Param message, Param) -> Param {
        return message == WM_LBUTTONDOWN;
    };
    const uint32_t hooks[] = {install_hook(WH_KEYBOARD, no_f1, 0),
                              install_hook(WH_KEYBOARD_LL, no_alt, 0),
                              install_hook(WH_MOUSE, no_press, 0)};
    left.SetFocus();
    user.key("F1");
    user.key("Alt+F4");
    user.type("p");
    user.click("#2");
    for (const uint32_t hook : hooks) remove_hook(hook);
    EXPECT_THAT(left.take({WM_KEYDOWN, WM_SYSKEYDOWN, WM_CHAR, WM_LBUTTONDOWN, WM_LBUTTONUP}),
                ElementsAre(WM_KEYDOWN, WM_CHAR, WM_LBUTTONUP));
    user.key("F1");
    EXPECT_EQ(top.last(WM_HELP).hwnd, top.m_hWnd);
    user.key("Alt+F4");
    EXPECT_EQ(top.m_hWnd, nullptr);
}

}  // namespace
}  // namespace platform
