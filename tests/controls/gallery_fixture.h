// The gallery in the test's own process. Tests use it through the driver, and also call its
// controls directly.
#pragma once

#include <gtest/gtest.h>

#include "platform/desktop/driver/testing/driver.h"
#include "tests/controls/gallery.h"

namespace zn {

class GalleryTest : public testing::Test {
 protected:
    void SetUp() override {
        ASSERT_TRUE(open_gallery());
        user.wait_for("IDP_GALLERY");
        heard();
    }
    void TearDown() override {
        if (!GetFrame()) return;
        gallery().listener = nullptr;
        gallery().on_heard = nullptr;
        GetFrame()->DestroyWindow();
    }

    template <class Control>
    static Control& the(const char16_t* name) {
        return *gallery().GetCtrl<Control>(name);
    }
    static std::string heard() { return gallery().take_heard(); }
    static std::string name_of(const CWnd* window) {
        return "#" + std::to_string(window->GetDlgCtrlID());
    }

    zntest::Driver user;
};

}  // namespace zn
