// Works a modal dialog of the test's own process from inside its loop:
//
//     const zntest::Meanwhile meanwhile([&] { user.click("text:Yes"); });
//     EXPECT_EQ(MsgBox(...), IDYES);
#pragma once

#include <functional>

#include "platform/desktop/classes/wnd.h"

namespace zntest {

class Meanwhile : public platform::CWnd {
 public:
    explicit Meanwhile(std::function<void()> act) : act_(std::move(act)) {
        CreateEx(0, nullptr, nullptr, platform::WS_POPUP, {}, nullptr, 0);
        again();
    }
    // Acts once more, when messages are handled next.
    void again() { PostMessage(platform::WM_NULL); }

    platform::Param WindowProc(uint32_t message, platform::Param wParam,
                               platform::Param lParam) override {
        if (message == platform::WM_NULL) act_();
        return CWnd::WindowProc(message, wParam, lParam);
    }

 private:
    std::function<void()> act_;
};

}  // namespace zntest
