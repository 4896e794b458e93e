// The area in which one page is shown, and the camera bar beside pages that edit one camera at a
// time. Where the desktop's bars leave a small screen too little room, both scroll.
#pragma once

#include "gui/engine/panels/scrl_panel.h"

namespace zn {

class SetupPanel;

class WorkspacePanel : public ScrlPanel {
 public:
    SetupPanel* GetPage() const;
    // Removes the page that was there, without a question, and makes this one; null for none.
    // 0 when it cannot be made.
    int ShowPage(const char16_t* name);

 private:
    uint32_t page_ = 0;
};

WorkspacePanel* GetWorkspacePanel();  // null while there is none
SetupPanel* GetCurPage();             // likewise

}  // namespace zn
