#include "programs/playback/search/page/mode_panel.h"

#include "app/panels/playback/commands.h"
#include "gui/controls/buttons/button.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/search/page/main_panel.h"

namespace zn {
namespace {

constexpr std::pair<const char16_t*, SearchType> kButtons[] = {
    {u"IDC_QRY_MODE_EVT", kSearchEvents},
    {u"IDC_QRY_MODE_SEQ", kSearchSequence},
    {u"IDC_QRY_MODE_THUMB", kSearchThumbnails},
    {u"IDC_QRY_MODE_OBJ", kSearchObjects},
    {u"IDC_QRY_MODE_POS", kSearchSales}};

void press_button_of(const Panel& panel, Param chosen) {
    for (const auto& [id, type] : kButtons) {
        auto* const button = panel.GetCtrl<Button>(id);
        if (button && type == chosen) button->SetGroupCheck();
    }
}

}  // namespace

const CmdMap* QryModePanel::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(), {on_cmd(kCmdSearchType, &QryModePanel::select)}};
    return &map;
}

void QryModePanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    press_button_of(*this, kSearchEvents);
}

int QryModePanel::OnCommand(CmdEvent* event) {
    for (const auto& [id, type] : kButtons) {
        if (event->code == BN_CLICKED && event->id == Id(id)) return select(type), 1;
    }
    return Panel::OnCommand(event);
}

// Leaves the chosen button enabled, because a disabled one would not look chosen. Pressing it while
// the console is busy does nothing.
void QryModePanel::onIdleUpdUI() {
    for (const auto& [id, type] : kButtons)
        enable_ctrl(*this, id, GetAppSts()->is_idle() || is_checked(*this, id));
}

void QryModePanel::select(Param type, Param) {
    QryMainPanel* const page = GetQryMainPanel();
    PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    if (!page || !workspace || !GetAppSts()->IsQryMode() || !GetAppSts()->is_idle()) return;
    if (type < kSearchEvents || type > kSearchSales) return;

    press_button_of(*this, type);
    workspace->SetQryMode(type);
    SendCmd(kCmdFit);
    if (type != kSearchSequence) GetPlbFrame()->views().show_selection();
    if (type == kSearchObjects) page->ShowObjArea(1, 0, 0);
    if (QryOptPanel* const options = page->GetOptPanel()) options->OnModeChanged();
    page->ClearResults();
}

}  // namespace zn
