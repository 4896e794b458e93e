#include "programs/playback/search/factory.h"

#include "gui/engine/panels/tab_panel.h"
#include "programs/playback/search/options/evt_opt_panel.h"
#include "programs/playback/search/options/obj_opt_panel.h"
#include "programs/playback/search/options/pos_opt_panel.h"
#include "programs/playback/search/options/thumb_opt_panel.h"
#include "programs/playback/search/page/disp_ctrl.h"
#include "programs/playback/search/page/main_panel.h"
#include "programs/playback/search/page/mode_panel.h"
#include "programs/playback/search/results/evt_list_panel.h"
#include "programs/playback/search/results/pos_rst_panel.h"
#include "programs/playback/search/results/thumb_rst_panel.h"

namespace zn {
namespace {

// The workspace switches the tabs of these two panels by their numbers.
class QryOptTabPanel : public TabPanel {
    void OnInit(InitEvent* event) override {
        TabPanel::OnInit(event);
        AddTab(1, u"IDP_QRY_EVTOPT", nullptr, 0);
        AddTab(2, u"IDP_QRY_THUMBOPT", nullptr, 0);
        AddTab(3, u"IDP_QRY_OBJOPT", nullptr, 0);
        AddTab(4, u"IDP_QRY_POSOPT", nullptr, 0);
    }
};

class QryRstTabPanel : public TabPanel {
    void OnInit(InitEvent* event) override {
        TabPanel::OnInit(event);
        AddTab(1, u"IDP_QRY_RST_EVTLIST", nullptr, 0);
        AddTab(2, u"IDP_QRY_RST_THUMB", nullptr, 0);
        AddTab(3, u"IDP_QRY_RST_POS", nullptr, 0);
    }
};

constexpr PanelRow kPanels[] = {{u"IDP_QRY_MAIN", make_panel<QryMainPanel>},
                                {u"IDP_QRY_MODE", make_panel<QryModePanel>},
                                {u"IDP_QRY_OPT_TAB", make_panel<QryOptTabPanel>},
                                {u"IDP_QRY_EVTOPT", make_panel<QryEvtOptPanel>},
                                {u"IDP_QRY_THUMBOPT", make_panel<QryThumbOptPanel>},
                                {u"IDP_QRY_OBJOPT", make_panel<QryObjOptPanel>},
                                {u"IDP_QRY_OBJTOOL", make_panel<QryObjToolPanel>},
                                {u"IDP_QRY_POSOPT", make_panel<QryPosOptPanel>},
                                {u"IDP_QRY_RST_TAB", make_panel<QryRstTabPanel>},
                                {u"IDP_QRY_RST_EVTLIST", make_panel<QryEvtListPanel>},
                                {u"IDP_QRY_RST_THUMB", make_panel<QryThumbRstPanel>},
                                {u"IDP_QRY_RST_POS", make_panel<QryPosRstPanel>}};

}  // namespace

std::span<const PanelRow> search_panels() { return kPanels; }

CWnd* new_search_ctrl(std::u16string_view name) {
    return name == u"IDC_QRY_DISP" ? new QryDispCtrl : nullptr;
}

}  // namespace zn
