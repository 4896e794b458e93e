#include "programs/setup/bars/workspace_panel.h"

#include "app/common/shared/panel_basics.h"
#include "gui/engine/helpers/utilities.h"
#include "gui/engine/layout/rule.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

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
            RecalcLayout(1, 1);
            panel->ShowWindow(SW_SHOW);
        }
    }
    redraw_window(m_hWnd, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    return !name || GetPage();
}

}  // namespace zn
