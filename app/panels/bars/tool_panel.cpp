#include "app/panels/bars/tool_panel.h"

#include "app/common/programs/programs.h"
#include "app/context/consoles/logins.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/buttons/button.h"
#include "gui/engine/popups/tool_tip_ctrl.h"

namespace zn {
namespace {

// Where the user can go. The button of the place where he is stays down, and sends nothing.
struct Place {
    const char16_t* button;
    uint32_t command;
    ZnApp program;
    int right;
};
constexpr int kBackupRight = -1;  // each console has its own right: see may_back_up()
constexpr Place kPlaces[] = {
    {u"IDC_TOOL_WCH", kCmdWatch, kAppWatch, PMS_WATCH_LOGIN},
    {u"IDC_TOOL_PLB", kCmdPlayback, kAppPlayback, PMS_PLB_LOGIN},
    {u"IDC_TOOL_QRY", kCmdSearch, kAppPlayback, PMS_PLB_LOGIN},
    {u"IDC_TOOL_BAK_CSL", kCmdBackupConsole, kAppBackup, kBackupRight},
    {u"IDC_TOOL_SETUP", kCmdSetup, kAppSetup, PMS_SET_LOGIN},
};

bool is_here(const Place& place) {
    if (!IsZnApp(place.program)) return false;
    return place.program != kAppPlayback ||
           (place.command == kCmdSearch) == bool(GetAppSts()->IsQryMode());
}

// The watch console can always be reached without a recorder, because users log in there.
bool may_go(const Place& place) {
    if (IsZnApp(place.program)) return !GetAppSts()->IsSearching();
    if (place.program == kAppWatch && !current_ctx()) return true;
    return place.right == kBackupRight ? may_back_up() : has_right(place.right);
}

bool records_current_camera() {
    return current_ctx() && current_ctx()->IsInstRecCam(GetAppSts()->GetCurCamId());
}

}  // namespace

void ToolPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    for (const Place& place : kPlaces) {
        if (IsInstalledZnApp(GetZnAppId(place.program))) installed_ |= 1 << place.program;
    }
    onIdleUpdUI();
}

void ToolPanel::onIdleUpdUI() {
    const AppSts& status = *GetAppSts();
    for (const Place& place : kPlaces) {
        check_button(*this, place.button, is_here(place));
        enable_ctrl(*this, place.button,
                    is_here(place) || ((installed_ >> place.program & 1) && may_go(place)));
    }
    enable_ctrl(*this, u"IDC_TOOL_IREC", has_right(PMS_WATCH_IREC));
    check_button(*this, u"IDC_TOOL_IREC", records_current_camera());
    enable_ctrl(*this, u"IDC_TOOL_IPLB",
                has_right(PMS_WATCH_PLB) && !status.IsCycling() && !status.IsFullViewTimer());
    check_button(*this, u"IDC_TOOL_IPLB", status.IsInstPlb());
    enable_ctrl(*this, u"IDC_TOOL_BAK",
                IsZnApp(kAppPlayback) ? status.is_idle() : has_right(PMS_WATCH_BACKUP));
    enable_ctrl(*this, u"IDC_TOOL_PTZ",
                (status.IsPtzCam() || status.IsPtzMode()) && !status.IsInstPlb());
    check_button(*this, u"IDC_TOOL_PTZ", status.IsPtzMode());
    enable_ctrl(*this, u"IDC_TOOL_VOL", status.IsLogined());
    show_user();
}

void ToolPanel::show_user() {
    const AppCtx* const context = current_ctx();
    const std::u16string user = context && !is_guest(context->GetId()) ? context->GetId() : u"";
    auto* const button = GetCtrl<Button>(u"IDC_TOOL_LOGIN");
    if (!button || user == shown_user_) return;
    shown_user_ = user;
    button->SetWndText(LoadStringW(user.empty() ? u"IDS_LOG_IN" : u"IDS_LOG_OUT"));
    button->SetIconState(!user.empty());
    EnableToolTip(1);
    if (ToolTipCtrl* const tips = GetToolTipCtrl())
        tips->AddTool(button,
                      user.empty() ? u"" : format(LoadStringW(u"IDS_USER_IS"), user).c_str());
}

int ToolPanel::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED) return 0;
    const auto is = [&](const char16_t* button) { return event->id == Id(button); };
    for (const Place& place : kPlaces) {
        if (is(place.button)) return is_here(place) || (SendCmd(place.command), 1);
    }
    if (is(u"IDC_TOOL_LOGIN")) return SendCmd(kCmdLogin), 1;
    if (is(u"IDC_TOOL_IREC")) return SendCmd(kCmdInstantRecord), 1;
    if (is(u"IDC_TOOL_IPLB")) return SendCmd(kCmdInstantPlayback), 1;
    if (is(u"IDC_TOOL_PTZ")) return SendCmd(kCmdEnterPtz), 1;
    if (is(u"IDC_TOOL_BAK")) return drop_backup_panel(), 1;
    if (is(u"IDC_TOOL_VOL")) return open_volume(), 1;
    if (event->control) return 0;
    // The command was chosen in the drop-down panel, which has closed by now.
    return event->id > IDCANCEL && SendCmd(event->id);
}

void ToolPanel::drop_backup_panel() {
    ShowDropPanel(IsZnApp(kAppPlayback) ? u"IDP_BAK_DROP" : u"IDP_IBAK_DROP", m_hWnd,
                  GetWndItem(u"IDC_TOOL_BAK"), DropPlace::kBelow);
}

void ToolPanel::open_volume() {
    const CSize popup = panel_size(u"IDP_VOLADJ");
    // The popup's bottom left corner: the popup lies below the bar, right-aligned with the volume
    // button.
    const POINT corner{window_rect(handle_of(GetWndItem(u"IDC_TOOL_VOL"))).right - popup.cx,
                       window_rect(m_hWnd).bottom + popup.cy};
    SendCmd(kCmdVolume, as_param(&corner));
}

}  // namespace zn
