// A user who has no mouse, or does not like it, must reach all that a page offers.
#include <set>

#include "gui/controls/buttons/button.h"
#include "gui/engine/helpers/engines.h"
#include "platform/text/utf.h"
#include "programs/setup/frame/pages.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

constexpr uint32_t kSigns[] = {kCtrlLabel, kCtrlPicture, kCtrlProgress, kCtrlSpin};

std::set<platform::HWND> usable_controls(const SetupPanel& page) {
    std::set<platform::HWND> controls;
    for (const platform::CWnd* control : page.GetWndItems()) {
        if (control->IsWindowVisible() && control->IsWindowEnabled() &&
            !std::ranges::count(kSigns, GetWndType(control->m_hWnd)))
            controls.insert(control->m_hWnd);
    }
    return controls;
}

// The window gets the room that the desktop's bars leave on a small screen. There pages scroll.
TEST(Keys, TabReachesAndShowsAllThatAPageOffers) {
    for (const PageRow& row : pages()) {
        if (!row.main) continue;
        PageHost host(row.name);
        host.give_the_rest();
        host.user.place("main", {0, 0, 1280, 670});
        const RECT sight = host.user.rect("IDP_WORKSPACE");
        ASSERT_LT(platform::height_of(sight), 548);
        std::set<platform::HWND> left = usable_controls(host.page());
        for (int presses = 0; presses < 150 && !left.empty(); ++presses) {
            std::erase_if(left, [&](platform::HWND control) {
                return platform::holds_window(control, platform::focus_window()) &&
                       platform::window_rect(control).bottom <= sight.bottom;
            });
            host.user.key("Ctrl+Tab");  // not through each cell of a table
        }
        for (const platform::HWND control : left) {
            ADD_FAILURE() << "out of reach: "
                          << platform::to_utf8(StrId(platform::window_id(control)));
        }
    }
}

TEST(Keys, TabGoesOnFromAButtonThatWasDisabledByItsClick) {
    PageHost host(u"IDP_NET_PORT");
    host.give_the_rest();
    for (const char* button : {"IDC_WEBPORT_EDIT", "IDC_PORTCHECK_BTN"}) {
        EXPECT_TRUE(host.user.focused(button)) << button;
        host.page().GetWndItem(platform::to_utf16(button).c_str())->EnableWindow(false);
        host.page().FocusPast(host.page().m_hWnd, false);
    }
}

}  // namespace
}  // namespace zn
