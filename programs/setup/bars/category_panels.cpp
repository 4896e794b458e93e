#include "programs/setup/bars/category_panels.h"

#include <algorithm>

#include "gui/controls/navigation/tab_ctrl.h"
#include "gui/engine/layout/rule.h"
#include "programs/setup/frame/pages.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

struct MainTab {
    int main;
    const char16_t* text;
};
constexpr MainTab kMainTabs[] = {{1, u"IDS_MAINCTG_HWR"}, {3, u"IDS_MAINCTG_REC"},
                                 {4, u"IDS_MAINCTG_EVT"}, {5, u"IDS_MAINCTG_BAK"},
                                 {6, u"IDS_MAINCTG_NET"}, {7, u"IDS_MAINCTG_SYS"},
                                 {8, u"IDS_MAINCTG_ADD"}};
constexpr int kAddOns = 8;
constexpr int kMainTabWidth = 124, kSubTabWidth = 148;

// Makes the control as wide as its tabs need, because they share its width.
void fit(SkinEngine& panel, ControlId tabs, int count, int width) {
    RcRule rule;
    if (!panel.GetRszRule(tabs, rule)) return;
    rule.right = {kRuleFixedWH, count * width};
    panel.SetRszRule(tabs, rule);
    panel.RecalcLayout(1, 0);
}

// The tab to which the user has gone, or -1.
int chosen_tab(const SkinEngine& panel, ControlId tabs, const NotifyEvent& event) {
    const bool is_choice = event.id == tabs.number() && event.header->code == kTabChanged;
    return is_choice && panel.GetCtrl<TabCtrl>(tabs)
               ? reinterpret_cast<const NMCTRL*>(event.header)->index
               : -1;
}

}  // namespace

void MainCtgPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    fill();
}

void MainCtgPanel::fill() {
    auto* const tabs = GetCtrl<TabCtrl>(u"IDC_MAINCTG");
    if (!tabs) return;
    const int selected = tabs->GetCurSel();
    tabs->RemAllItem();
    int count = 0;
    for (const MainTab& tab : kMainTabs) {
        if (tab.main != kAddOns || IsZnOem(kOemKro))
            count += tabs->AddItem(-1, LoadStringW(tab.text)) >= 0;
    }
    fit(*this, u"IDC_MAINCTG", count, kMainTabWidth);
    tabs->SetCurSel(selected);
}

void MainCtgPanel::SelectMain(int main) {
    const auto* const tab = std::ranges::find(kMainTabs, main, &MainTab::main);
    if (auto* const tabs = GetCtrl<TabCtrl>(u"IDC_MAINCTG"))
        tabs->SetCurSel(tab == std::end(kMainTabs) ? -1 : static_cast<int>(tab - kMainTabs));
}

int MainCtgPanel::OnNotify(NotifyEvent* event) {
    const int tab = chosen_tab(*this, u"IDC_MAINCTG", *event);
    if (tab < 0) return Panel::OnNotify(event);
    SendCmd(kCmdNavigate, kMainTabs[tab].main, 0);
    return 1;
}

void SubCtgPanel::fill(int main) {
    auto* const tabs = GetCtrl<TabCtrl>(u"IDC_SUBCTG");
    tabs->RemAllItem();
    int count = 0;
    for (const PageRow& page : pages()) {
        if (page.main == main && page.tab) count += tabs->AddItem(-1, LoadStringW(page.tab)) >= 0;
    }
    fit(*this, u"IDC_SUBCTG", count, kSubTabWidth);
    tabs->EnableWindow(count > 0);  // otherwise the Tab key would stop at an empty row
    main_ = main;
}

void SubCtgPanel::onChangeLang() {
    auto* const tabs = GetCtrl<TabCtrl>(u"IDC_SUBCTG");
    if (!tabs) return;
    const int selected = tabs->GetCurSel();
    fill(main_);
    tabs->SetCurSel(selected);
}

void SubCtgPanel::SelectSub(int main, int sub) {
    auto* const tabs = GetCtrl<TabCtrl>(u"IDC_SUBCTG");
    if (!tabs) return;
    if (main != main_) fill(main);
    tabs->SetCurSel(sub);
}

int SubCtgPanel::OnNotify(NotifyEvent* event) {
    const int tab = chosen_tab(*this, u"IDC_SUBCTG", *event);
    if (tab < 0) return Panel::OnNotify(event);
    SendCmd(kCmdNavigate, main_, tab);
    return 1;
}

}  // namespace zn
