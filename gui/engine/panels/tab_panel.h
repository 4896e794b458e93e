// A panel that shows one of several pages. Derived classes add their tabs in OnInit, and switch at
// the clicks of their buttons.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class TabPanel : public Panel {
 public:
    explicit TabPanel(int popup = 0) : Panel(popup) {}

    // A page is a panel of the skin, made now or when it is first shown. It fills the whole
    // TabPanel unless the skin gives it another place. The button may be null. 0 when the tab is
    // there already.
    int AddTab(uint32_t tab, const char16_t* page, const char16_t* button, int create_now);
    // Shows the tab's page, and its button as the checked one of its group. Returns 0 for the
    // current tab, an unknown one, and one whose page cannot be made.
    int SwitchTab(uint32_t tab, int destroy_previous);
    uint32_t GetCurTab() const { return current_; }  // 0 before the first switch

 private:
    struct Tab {
        uint32_t page, button;
    };

    CWnd* page_of(const Tab& tab);

    std::map<uint32_t, Tab> tabs_;
    uint32_t current_ = 0;
    uint32_t shown_page_ = 0;
};

}  // namespace zn
