// The classes of the panels that this console has besides those of LiveFrame, by their names in the
// skin.
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/drives/eject_usb_panel.h"
#include "app/panels/logins/exit_panel.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/frame/news.h"
#include "programs/watch/pages/bottom_bar.h"
#include "programs/watch/pages/log_panel.h"
#include "programs/watch/pages/side_tabs.h"
#include "programs/watch/pages/status_panel.h"

namespace zn {
namespace {

constexpr PanelRow kPanels[] = {
    {u"IDP_DEINT", make_panel<DeintPanel>},        {u"IDP_IBAK_DROP", make_panel<BakDropPanel>},
    {u"IDP_FUNC", make_panel<WchFuncPanel>},       {u"IDP_CAMSNS", make_panel<EmptyPanel>},
    {u"IDP_SNS_LBL", make_panel<EmptyPanel>},      {u"IDP_SNS", make_panel<WchSnsPanel>},
    {u"IDP_CSP", make_panel<EmptyPanel>},          {u"IDP_CLKSVRSTS", make_panel<EmptyPanel>},
    {u"IDP_CLK", make_panel<EmptyPanel>},          {u"IDP_SRP_TAB", make_panel<WchSrpTabPanel>},
    {u"IDP_SVRSTS", make_panel<WchSvrStsPanel>},   {u"IDP_LOG", make_panel<WchLogPanel>},
    {u"IDP_EXIT", make_panel<ExitPanel>},          {u"IDP_DBALLOC", make_panel<WchDbAllocPanel>},
    {u"IDP_EJECT_USB", make_panel<EjectUsbPanel>},
};

}  // namespace

WchFrame::WchFrame(ZnShl& shell)
    : LiveFrame(u"res\\znresprofile_std_wch.xml", u"IDFRM_WATCH"), shell_(shell) {
    use(kPanels);
    use(watch_answers());
    use(Settings::table());
}

}  // namespace zn
