#include "app/panels/bars/bak_drop_panel.h"

#include "app/common/programs/programs.h"
#include "app/panels/shared/panel_help.h"
#include "gui/engine/popups/drop_downs.h"

namespace zn {
namespace {

constexpr std::pair<const char16_t*, uint32_t> kChoices[] = {
    {u"IDC_DROP_IBAK", kCmdInstantBackup},    {u"IDC_DROP_BAK", kCmdBackup},
    {u"IDC_DROP_BAK_CSL", kCmdBackupConsole}, {u"IDC_DROP_OPEN", kCmdOpenBackupFolder},
    {u"IDC_DROP_LOCAL", kCmdLocalRecorder},
};

}  // namespace

void BakDropPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    enable_ctrl(*this, u"IDC_DROP_BAK_CSL",
                may_back_up() && IsInstalledZnApp(GetZnAppId(kAppBackup)));
    onIdleUpdUI();
}

void BakDropPanel::onIdleUpdUI() {
    const bool ready = may_back_up() && GetAppSts()->IsEnableBak();
    enable_ctrl(*this, u"IDC_DROP_IBAK", ready && !GetAppSts()->IsInstPlb());
    enable_ctrl(*this, u"IDC_DROP_BAK", ready);
    enable_ctrl(*this, u"IDC_DROP_OPEN", !GetAppSts()->IsQryMode());
    enable_ctrl(*this, u"IDC_DROP_LOCAL",
                current_ctx() && current_ctx() != GetCtxMgr()->GetLocalCtx());
}

int BakDropPanel::OnCommand(CmdEvent* event) {
    for (const auto& [button, command] : kChoices) {
        if (event->code != BN_CLICKED || event->id != Id(button)) continue;
        zn::PostMsg(GetNotifyWnd(), WM_COMMAND, command);
        close_drop_downs();
        return 1;
    }
    return 0;
}

void BakDropPanel::OnCancel() { close_drop_downs(); }

}  // namespace zn
