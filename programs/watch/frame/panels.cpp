// Which class stands behind each name of the skin.
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/bars/tool_panel.h"
#include "app/panels/drives/eject_usb_panel.h"
#include "app/panels/logins/exit_panel.h"
#include "app/panels/ptz/ptz_panel.h"
#include "gui/res/ids.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/panels/bottom_bar.h"
#include "programs/watch/panels/disp_ctrl.h"
#include "programs/watch/panels/log_panel.h"
#include "programs/watch/panels/side_tabs.h"
#include "programs/watch/panels/status_panel.h"
#include "programs/watch/recorders/news.h"

namespace zn {
namespace {

constexpr PanelRow kPanels[] = {
    {u"IDP_WORKSPACE", make_panel<WchDispPanel>},  {u"IDP_TOOL", make_panel<ToolPanel>},
    {u"IDP_LOGO", make_panel<EmptyPanel>},         {u"IDP_IBAK_DROP", make_panel<BakDropPanel>},
    {u"IDP_FUNC", make_panel<WchFuncPanel>},       {u"IDP_DIV", make_panel<DivPanel>},
    {u"IDP_CAMSNS", make_panel<EmptyPanel>},       {u"IDP_CAM_LBL", make_panel<WchCamLblPanel>},
    {u"IDP_CAM", make_panel<WchCamPanel>},         {u"IDP_SNS_LBL", make_panel<EmptyPanel>},
    {u"IDP_SNS", make_panel<WchSnsPanel>},         {u"IDP_CSP", make_panel<EmptyPanel>},
    {u"IDP_CLKSVRSTS", make_panel<EmptyPanel>},    {u"IDP_CLK", make_panel<EmptyPanel>},
    {u"IDP_SRP_TAB", make_panel<WchSrpTabPanel>},  {u"IDP_SVRSTS", make_panel<WchSvrStsPanel>},
    {u"IDP_LOG", make_panel<WchLogPanel>},         {u"IDP_PTZ", make_panel<PtzPanel>},
    {u"IDP_EXIT", make_panel<ExitPanel>},          {u"IDP_DBALLOC", make_panel<WchDbAllocPanel>},
    {u"IDP_EJECT_USB", make_panel<EjectUsbPanel>},
};

}  // namespace

WchFrame::WchFrame(ZnShl& shell)
    : ConsoleFrame(u"res\\znresprofile_std_wch.xml", u"IDFRM_WATCH"), shell_(shell) {
    use(kPanels);
    use(watch_answers());
    use(Settings::table());
}

CWnd* WchFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return Id(name) == Id(u"IDC_DISP") ? new WchDispCtrl(*this) : nullptr;
}

}  // namespace zn
