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

// The workspace turns these two to their tabs, which count from 1.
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

template <class T>
Panel* make() {
    return new T;
}

constexpr std::pair<std::u16string_view, Panel* (*)()> kPanels[] = {
    {u"IDP_QRY_MAIN", make<QryMainPanel>},          {u"IDP_QRY_MODE", make<QryModePanel>},
    {u"IDP_QRY_OPT_TAB", make<QryOptTabPanel>},     {u"IDP_QRY_EVTOPT", make<QryEvtOptPanel>},
    {u"IDP_QRY_THUMBOPT", make<QryThumbOptPanel>},  {u"IDP_QRY_OBJOPT", make<QryObjOptPanel>},
    {u"IDP_QRY_OBJTOOL", make<QryObjToolPanel>},    {u"IDP_QRY_POSOPT", make<QryPosOptPanel>},
    {u"IDP_QRY_RST_TAB", make<QryRstTabPanel>},     {u"IDP_QRY_RST_EVTLIST", make<QryEvtListPanel>},
    {u"IDP_QRY_RST_THUMB", make<QryThumbRstPanel>}, {u"IDP_QRY_RST_POS", make<QryPosRstPanel>}};

}  // namespace

Panel* new_search_panel(std::u16string_view name) {
    for (const auto& [id, make_panel] : kPanels) {
        if (id == name) return make_panel();
    }
    return nullptr;
}

CWnd* new_search_ctrl(std::u16string_view name) {
    return name == u"IDC_QRY_DISP" ? new QryDispCtrl : nullptr;
}

}  // namespace zn
