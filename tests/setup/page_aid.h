// For tests of pages: how they look, and the boxes that they show.
#pragma once

#include <cstdlib>

#include "tests/setup/attendant.h"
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

// Presses the first button of each box that the user's action opens, and keeps what it said.
class BoxReader {
 public:
    explicit BoxReader(PageHost& host)
        : attendant_(host.user, "IDP_MSGBOX", [this, &host] {
              told_ += host.user.describe("IDP_MSGBOX") + "\n";
              host.user.click("IDP_MSGBOX/IDC_MSGBOX_1");
          }) {}
    const std::string& told() const { return told_; }

 private:
    std::string told_;
    const Attendant attendant_;
};

}  // namespace zn
