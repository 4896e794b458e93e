// For tests of pages: how they look, and the boxes that they show.
#pragma once

#include <cstdlib>

#include "tests/setup/page_host.h"

namespace zn {

// Saves a picture of the page as the smallest screen shows it, in the folder that the environment
// variable ZN_PICTURES names. Does nothing without that variable.
inline void keep_picture(PageHost& host, const std::string& name) {
    const char* const folder = std::getenv("ZN_PICTURES");
    if (!folder) return;
    host.user.place("class:ZNGUI_Frame", {0, 0, 1280, 720});
    host.user.picture(std::string(folder) + "/" + name);
}

// Chooses an item of a combo box by keys such as "Down".
inline void choose_item(PageHost& host, const std::string& box, const std::string& key,
                        int times = 1) {
    host.user.click(box);
    for (int i = 0; i < times; ++i) host.user.key(key);
    host.user.key("Enter");
}

// Reads the box that the user's action opens, and presses its first button.
class BoxReader : public platform::CWnd {
 public:
    explicit BoxReader(PageHost& host) : host_(host) {
        CreateEx(0, nullptr, nullptr, platform::WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 50);
    }
    const std::string& told() const { return told_; }

    platform::Param WindowProc(uint32_t message, platform::Param wParam,
                               platform::Param lParam) override {
        if (message != platform::WM_TIMER || !told_.empty() || !host_.user.visible("IDP_MSGBOX"))
            return CWnd::WindowProc(message, wParam, lParam);
        told_ = host_.user.describe("IDP_MSGBOX");
        host_.user.click("IDP_MSGBOX/IDC_MSGBOX_1");
        return 0;
    }

 private:
    PageHost& host_;
    std::string told_;
};

}  // namespace zn
