#include "gui/engine/panels/tab_panel.h"

#include "gui/controls/buttons/button.h"
#include "gui/engine/helpers/utilities.h"

namespace zn {

int TabPanel::AddTab(uint32_t tab, const char16_t* page, const char16_t* button, int create_now) {
    if (!page || !tabs_.try_emplace(tab, Tab{Id(page), Id(button)}).second) return 0;
    if (create_now) page_of(tabs_[tab]);
    return 1;
}

// The window of a tab's page. Makes it, hidden, when there is none yet.
CWnd* TabPanel::page_of(const Tab& tab) {
    if (CWnd* const page = GetWndItem(tab.page)) return page;
    Panel* const page = add_child_panel(*this, tab.page);
    if (!page) return nullptr;
    RcRule rule;
    GetResRszRule(tab.page, rule);
    AddRszRule(tab.page, rule.IsNotDefined() ? kFillRule : rule);
    return page;
}

int TabPanel::SwitchTab(uint32_t tab, int destroy_previous) {
    if ((shown_page_ && tab == current_) || !tabs_.contains(tab)) return 0;
    const Tab wanted = tabs_[tab];
    {
        const LockWnd lock(this);
        // The old page goes first, because it may hand its settings on to the new one as it ends.
        if (destroy_previous && shown_page_) {
            RemRszRule(shown_page_);
            RemWnd(shown_page_, 1);
        }
        CWnd* const page = page_of(wanted);
        if (!page && !IsExistWnd(shown_page_)) shown_page_ = 0;
        if (page) {
            show_window(handle_of(GetWndItem(shown_page_)), SW_HIDE);
            RecalcLayout(1, 1);
            page->ShowWindow(SW_SHOW);
            shown_page_ = wanted.page;
            current_ = tab;
            if (auto* const button = GetCtrl<Button>(wanted.button)) button->SetGroupCheck();
        }
    }
    redraw_window(m_hWnd, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    return shown_page_ && current_ == tab;
}

}  // namespace zn
