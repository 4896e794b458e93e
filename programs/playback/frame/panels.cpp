// The classes of the playback console's panels and controls, by their names in the skin.
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/deint_panel.h"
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
#include "programs/playback/frame/parts.h"
#include "programs/playback/frame/responses.h"
#include "programs/playback/pages/side_panels.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/search/factory.h"

namespace zn {
namespace {

constexpr PanelRow kPanels[] = {
    {u"IDP_TOOL", make_panel<ToolPanel>},
    {u"IDP_SUBOP", make_panel<SubOpPanel>},
    {u"IDP_BAK_DROP", make_panel<BakDropPanel>},

    {u"IDP_CLKCALN", make_panel<EmptyPanel>},
    {u"IDP_CLK", make_panel<EmptyPanel>},
    {u"IDP_CALN", make_panel<CalnPanel>},
    {u"IDP_OP_TAB", make_panel<PlbOpTabPanel>},
    {u"IDP_INFO", make_panel<PlbInfoPanel>},
    {u"IDP_EVT", make_panel<EvtPanel>},
    {u"IDP_ADJ", make_panel<AdjPanel>},
    {u"IDP_ADJ_BR", make_panel<AdjSubPanel>},
    {u"IDP_ADJ_CO", make_panel<AdjSubPanel>},
    {u"IDP_ADJ_SH", make_panel<AdjSubPanel>},
    {u"IDP_DEINT", make_panel<DeintPanel>},

    {u"IDP_DIV_TIME_PLB_TMLN", make_panel<EmptyPanel>},
    {u"IDP_DIV", make_panel<DivPanel>},
    {u"IDP_TIME", make_panel<TimePanel>},
    {u"IDP_PLB", make_panel<PlbPanel>},
    {u"IDP_PLB_SUB", make_panel<PlbSubPanel>},
    {u"IDP_TMLN", make_panel<TmlnPanel>},

    {u"IDP_WORKSPACE", make_panel<PlbWorkspacePanel>},
    {u"IDP_PLB_MAIN", make_panel<EmptyPanel>},
};

}  // namespace

PlbFrame::PlbFrame()
    : ConsoleFrame(u"res\\znresprofile_std_plb.xml", u"IDFRM_PLAYBACK"), parts_(new Parts(*this)) {
    use(kPanels);
    use(search_panels());
    use(playback_answers());
    use(playback_settings());
}

CWnd* PlbFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return Id(name) == Id(u"IDC_DISP") ? new PlbDispCtrl : new_search_ctrl(name);
}

}  // namespace zn
