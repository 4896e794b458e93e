// The area in which one page is shown, and the camera bar beside pages that edit one camera at a
// time.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class SetupPanel;

class WorkspacePanel : public Panel {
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
