// The two rows of tabs: the main categories, and the pages of the one that is shown.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

// Sent by both rows: the main category and the page in it that the user wants to see. The frame
// then selects the right tabs, even when it stays on the old page.
constexpr uint32_t kCmdNavigate = 1650;

class MainCtgPanel : public Panel {
 public:
    void SelectMain(int main);  // selects none for a category without a tab

    void OnInit(InitEvent* event) override;
    void onChangeLang() override { fill(); }
    int OnNotify(NotifyEvent* event) override;

 private:
    void fill();
};

class SubCtgPanel : public Panel {
 public:
    void SelectSub(int main, int sub);

    void onChangeLang() override;
    int OnNotify(NotifyEvent* event) override;

 private:
    void fill(int main);

    int main_ = 0;
};

}  // namespace zn
