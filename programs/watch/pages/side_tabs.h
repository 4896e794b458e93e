// IDP_SRP_TAB: below the clock, the side bar shows the recorder's status or the PTZ page.
#pragma once

#include "gui/engine/panels/tab_panel.h"

namespace zn {

class WchSrpTabPanel : public TabPanel {
 public:
    enum Tab : uint32_t { kStatus = 1, kPtz };

    void ShowTab(Tab tab) { SwitchTab(tab, 0); }

    void OnInit(InitEvent* event) override {
        TabPanel::OnInit(event);
        AddTab(kStatus, u"IDP_SVRSTS", nullptr, 1);
        AddTab(kPtz, u"IDP_PTZ", nullptr, 1);
        ShowTab(kStatus);
    }
};

}  // namespace zn
