// Who has no mouse, or does not like it, must reach all that a page offers.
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

TEST(Keys, TabReachesAllThatAPageOffers) {
    for (const PageRow& row : pages()) {
        if (!row.main) continue;
        PageHost host(row.name);
        host.give_the_rest();
        std::set<platform::HWND> left = usable_controls(host.page());
        for (int presses = 0; presses < 150 && !left.empty(); ++presses) {
            std::erase_if(left, [](platform::HWND control) {
                return platform::holds_window(control, platform::focus_window());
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
