// Which class stands behind each name of the skin.
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/bars/tool_panel.h"
#include "app/panels/drives/eject_usb_panel.h"
#include "app/panels/logins/exit_panel.h"
#include "app/panels/ptz/ptz_panel.h"
#include "common/text/zn_string.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/panels/bottom_bar.h"
#include "programs/watch/panels/disp_ctrl.h"
#include "programs/watch/panels/log_panel.h"
#include "programs/watch/panels/side_tabs.h"
#include "programs/watch/panels/status_panel.h"

namespace zn {
namespace {

template <class T>
Panel* make() {
    return new T;
}

constexpr std::pair<const char16_t*, Panel* (*)()> kPanels[] = {
    {u"IDP_WORKSPACE", make<WchDispPanel>},  {u"IDP_TOOL", make<ToolPanel>},
    {u"IDP_LOGO", make<EmptyPanel>},         {u"IDP_IBAK_DROP", make<BakDropPanel>},
    {u"IDP_FUNC", make<WchFuncPanel>},       {u"IDP_DIV", make<DivPanel>},
    {u"IDP_CAMSNS", make<EmptyPanel>},       {u"IDP_CAM_LBL", make<WchCamLblPanel>},
    {u"IDP_CAM", make<WchCamPanel>},         {u"IDP_SNS_LBL", make<EmptyPanel>},
    {u"IDP_SNS", make<WchSnsPanel>},         {u"IDP_CSP", make<EmptyPanel>},
    {u"IDP_CLKSVRSTS", make<EmptyPanel>},    {u"IDP_CLK", make<EmptyPanel>},
    {u"IDP_SRP_TAB", make<WchSrpTabPanel>},  {u"IDP_SVRSTS", make<WchSvrStsPanel>},
    {u"IDP_LOG", make<WchLogPanel>},         {u"IDP_PTZ", make<PtzPanel>},
    {u"IDP_EXIT", make<ExitPanel>},          {u"IDP_DBALLOC", make<WchDbAllocPanel>},
    {u"IDP_EJECT_USB", make<EjectUsbPanel>},
};

bool is_named(const char16_t* name, const char16_t* wanted) {
    return ZnStringW(name).compare_nocase(wanted) == 0;
}

}  // namespace

Panel* WchFrame::OnNewPanel(const char16_t* name) {
    for (const auto& [known, make] : kPanels) {
        if (is_named(name, known)) return make();
    }
    return nullptr;
}

CWnd* WchFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return is_named(name, u"IDC_DISP") ? new WchDispCtrl(*this) : nullptr;
}

}  // namespace zn
