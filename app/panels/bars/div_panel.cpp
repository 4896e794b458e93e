#include "app/panels/bars/div_panel.h"

#include <utility>

#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "services/identity/app_id.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

constexpr std::pair<const char16_t*, int> kDivisions[] = {
    {u"IDC_DIV_01", 1},  {u"IDC_DIV_04", 4},  {u"IDC_DIV_06", 6},  {u"IDC_DIV_09", 9},
    {u"IDC_DIV_10", 10}, {u"IDC_DIV_13", 13}, {u"IDC_DIV_16", 16},
};

}  // namespace

DivPanel* GetDivPanel() { return find_panel<DivPanel>(u"IDP_DIV"); }

void DivPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    show_choices();
}

int DivPanel::SetCurDiv(int division) {
    auto* const list = GetCtrl<ComboBox>(u"IDC_DIV_LIST");
    int index = 0;
    for (const auto& [button, views] : kDivisions) {
        check_button(*this, button, views == division);
        if (list && views == division) list->SetCurSel(index);
        ++index;
    }
    return std::exchange(division_, division);
}

void DivPanel::SetDivDropMode(int on) {
    if (std::exchange(drop_mode_, on) != bool(on)) show_choices();
}

void DivPanel::show_choices() {
    auto* const list = GetCtrl<ComboBox>(u"IDC_DIV_LIST");
    const bool as_list = list && drop_mode_;
    if (list) list->DeleteAllItems();
    show_ctrl(*this, u"IDC_DIV_LIST", as_list);
    for (const auto& [button, views] : kDivisions) {
        show_ctrl(*this, button, !as_list && views <= largest_);
        if (list && views <= largest_) list->AddItem(format(u"%d", views), views);
    }
    SetCurDiv(division_);
}

void DivPanel::onIdleUpdUI() {
    const AppSts& status = *GetAppSts();
    const bool usable = status.IsLogined() && (!status.IsQryMode() || status.IsQrySeqMode());
    for (const auto& [button, views] : kDivisions) enable_ctrl(*this, button, usable);
    for (const char16_t* other : {u"IDC_DIV_LIST", u"IDC_DIV_FULL"})
        enable_ctrl(*this, other, usable);
    const bool has_pages = current_ctx() && division_ < current_ctx()->GetCamCount();
    enable_ctrl(*this, u"IDC_DIV_CYCLE", usable && (has_pages || status.IsCycling()));
    check_button(*this, u"IDC_DIV_CYCLE", status.IsCycling());
}

int DivPanel::OnCommand(CmdEvent* event) {
    const auto choose = [this](int division) {
        SetCurDiv(division);
        SendCmd(kCmdDivision, division);
        return 1;
    };
    if (event->code == CBN_SELENDOK && event->id == Id(u"IDC_DIV_LIST")) {
        const auto* const list = GetCtrl<ComboBox>(event->id);
        return list && choose(list->GetItemData(list->GetCurSel()));
    }
    if (event->code != BN_CLICKED) return 0;
    for (const auto& [button, views] : kDivisions) {
        if (event->id == Id(button)) return choose(views);
    }
    if (event->id == Id(u"IDC_DIV_CYCLE")) return SendCmd(kCmdCycle), 1;
    if (event->id != Id(u"IDC_DIV_FULL")) return 0;
    return SendCmd(GetAppSts()->IsFullScrn() ? kCmdFullScreenOff : kCmdFullScreenOn), 1;
}

const CmdMap* DivPanel::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(), {on_cmd(kCmdServerInfo, &DivPanel::OnServerInfo)}};
    return &map;
}

void DivPanel::OnServerInfo(Param info, Param) {
    const int largest = ChToDiv(record_of<tagServerInfo>(info).cameras);
    largest_ = largest > 0 ? largest : INT32_MAX;
    show_choices();
}

}  // namespace zn
