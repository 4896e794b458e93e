// Answers boxes and dialogs that a page opens in the middle of another action of the test:
//
//     const Attendant closer(host.user, "IDC_MSGBOX_1", [&] { host.user.click("IDC_MSGBOX_1"); });
#pragma once

#include <functional>
#include <string>

#include "platform/desktop/classes/wnd.h"
#include "platform/desktop/driver/testing/driver.h"

namespace zn {

// Runs `act` whenever the dialog is visible.
class Attendant : public platform::CWnd {
 public:
    Attendant(zntest::Driver& user, std::string dialog, std::function<void()> act)
        : user_(user), dialog_(std::move(dialog)), act_(std::move(act)) {
        CreateEx(0, nullptr, nullptr, platform::WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 20);
    }
    platform::Param WindowProc(uint32_t message, platform::Param wParam,
                               platform::Param lParam) override {
        if (message == platform::WM_TIMER && !acts_ && user_.visible(dialog_)) {
            acts_ = true;
            act_();
            acts_ = false;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

 private:
    zntest::Driver& user_;
    const std::string dialog_;
    const std::function<void()> act_;
    bool acts_ = false;
};

}  // namespace zn
