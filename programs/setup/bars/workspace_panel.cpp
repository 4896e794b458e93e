#include "programs/setup/bars/workspace_panel.h"

#include "app/common/shared/panel_basics.h"
#include "gui/engine/helpers/utilities.h"
#include "gui/engine/layout/rule.h"
#include "gui/res/elements/windows.h"
#include "platform/drawing/colours.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

constexpr int kFullHeight = 548, kSideMargin = 16, kBottomMargin = 12;  // of pages

// The height that a page needs: less than kFullHeight when its cards end further up.
int height_of_page(const char16_t* name) {
    const ResPanel* const page = find_panel_element(name);
    if (!page) return 0;
    int height = 0;
    for (const ResGroupBox* card : page->GetChildGroupBoxList()) {
        const RcRule place = card->GetRszRule();
        if (place.bottom.kind() != kRuleFixedWH) return kFullHeight;
        height = std::max(height, place.top.value() + place.bottom.value() + kBottomMargin);
    }
    return height;
}

}  // namespace

WorkspacePanel* GetWorkspacePanel() { return find_panel<WorkspacePanel>(u"IDP_WORKSPACE"); }

SetupPanel* GetCurPage() {
    const WorkspacePanel* const workspace = GetWorkspacePanel();
    return workspace ? workspace->GetPage() : nullptr;
}

SetupPanel* WorkspacePanel::GetPage() const { return GetCtrl<SetupPanel>(page_); }

int WorkspacePanel::ShowPage(const char16_t* name) {
    {
        const LockWnd lock(this);
        RemRszRule(page_);
        RemWnd(page_, 1);
        page_ = Id(name);
        Panel* const panel = page_ ? add_child_panel(*this, page_) : nullptr;
        const auto* const page = dynamic_cast<SetupPanel*>(panel);
        const bool beside_cameras = page && page->UseCamBar();
        show_ctrl(*this, u"IDP_CAM", beside_cameras);
        RemAllTabOrder();
        AddTabOrder(u"IDP_CAM");
        AddTabOrder(page_);
        if (panel) {
            RcRule place = kFillRule, bar;
            if (beside_cameras && GetRszRule(u"IDP_CAM", bar)) place.left = bar.right.value();
            AddRszRule(page_, place);
            SetScrlRect(0, beside_cameras ? kFullHeight : height_of_page(name), kSideMargin);
            set_scroll_bar_look(m_hWnd, {.background = look::kWindow});
            ScrlEvent to_top{SB_TOP, 0};
            OnVertScrl(&to_top);
            panel->ShowWindow(SW_SHOW);
        }
    }
    redraw_window(m_hWnd, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    return !name || GetPage();
}

}  // namespace zn
