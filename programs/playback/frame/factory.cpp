// The classes of the playback console's panels and controls, by their names in the skin.
#include "programs/playback/search/factory.h"
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/bars/tool_panel.h"
#include "app/panels/playback/adj_panel.h"
#include "app/panels/playback/plb_panel.h"
#include "app/panels/playback/plb_sub_panel.h"
#include "app/panels/playback/sub_op_panel.h"
#include "app/panels/timeline/caln_panel.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/time_panel.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/engine/engine.h"
#include "programs/playback/display/plb_disp_ctrl.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/side_panels.h"
#include "programs/playback/pages/workspace_panel.h"

namespace zn {
namespace {

template <class Class>
Panel* make() {
    return new Class;
}

constexpr std::pair<const char16_t*, Panel* (*)()> kPanels[] = {
    {u"IDP_TOOL", make<ToolPanel>},
    {u"IDP_SUBOP", make<SubOpPanel>},
    {u"IDP_BAK_DROP", make<BakDropPanel>},

    {u"IDP_CLKCALN", make<EmptyPanel>},
    {u"IDP_CLK", make<EmptyPanel>},
    {u"IDP_CALN", make<CalnPanel>},
    {u"IDP_OP_TAB", make<PlbOpTabPanel>},
    {u"IDP_INFO", make<PlbInfoPanel>},
    {u"IDP_EVT", make<EvtPanel>},
    {u"IDP_ADJ", make<AdjPanel>},
    {u"IDP_ADJ_BR", make<AdjSubPanel>},
    {u"IDP_ADJ_CO", make<AdjSubPanel>},
    {u"IDP_ADJ_SH", make<AdjSubPanel>},

    {u"IDP_DIV_TIME_PLB_TMLN", make<EmptyPanel>},
    {u"IDP_DIV", make<DivPanel>},
    {u"IDP_TIME", make<TimePanel>},
    {u"IDP_PLB", make<PlbPanel>},
    {u"IDP_PLB_SUB", make<PlbSubPanel>},
    {u"IDP_TMLN", make<TmlnPanel>},

    {u"IDP_WORKSPACE", make<PlbWorkspacePanel>},
    {u"IDP_PLB_MAIN", make<EmptyPanel>},
};

}  // namespace

Panel* PlbFrame::OnNewPanel(const char16_t* name) {
    for (const auto& [known, make_panel] : kPanels) {
        if (Id(known) == Id(name)) return make_panel();
    }
    return new_search_panel(name);
}

CWnd* PlbFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return Id(name) == Id(u"IDC_DISP") ? new PlbDispCtrl : new_search_ctrl(name);
}

}  // namespace zn
