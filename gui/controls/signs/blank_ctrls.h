// Types of control that a skin may name and that no program works with: they show their background.
#pragma once

#include "gui/engine/core/ctrl_skin_engine.h"
#include "gui/engine/layout/rule.h"

namespace zn {

// Windows scroll with bars of their own, not with this.
struct ScrollBar : DrawnCtrl {
    ScrollBar() : DrawnCtrl(kCtrlScrollBar, u"ScrollBar") {}
};

struct TreeListCtrl : DrawnCtrl {
    TreeListCtrl() : DrawnCtrl(kCtrlTreeList, u"TreeListCtrl") {}
};

struct StsCtrl : DrawnCtrl {
    StsCtrl() : DrawnCtrl(kCtrlSts, u"StsCtrl") {}
};

struct SliceCtrl : DrawnCtrl {
    SliceCtrl() : DrawnCtrl(kCtrlSlice, u"SliceCtrl") {}
};

struct tagStatusItem {
    enum Mask : uint32_t { kPanelId = 1, kValue = 2, kRule = 4 };
    uint32_t mask = 0;
    uint32_t panel_id = 0;
    uint32_t value = 0;
    Rule rule{};
};

class StatusBar : public DrawnCtrl {
 public:
    StatusBar() : DrawnCtrl(kCtrlStatusBar, u"StatusBar") {}
    void AddItem(const tagStatusItem* item) { items_.push_back(*item); }

 private:
    std::vector<tagStatusItem> items_;
};

}  // namespace zn
