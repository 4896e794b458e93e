#include "programs/setup/frame/pages.h"

#include "app/panels/settings/mot_schd_set_panel.h"
#include "gui/res/ids.h"
#include "programs/setup/accounts/sys_usr_panel.h"
#include "programs/setup/addons/add_keypad_panel.h"
#include "programs/setup/addons/add_pos_panel.h"
#include "programs/setup/addons/add_pos_tlk_panel.h"
#include "programs/setup/backups/bak_schd_panel.h"
#include "programs/setup/devices/hwr_arm_panel.h"
#include "programs/setup/devices/hwr_aud_panel.h"
#include "programs/setup/devices/hwr_cam_panel.h"
#include "programs/setup/devices/hwr_ext_spot_panel.h"
#include "programs/setup/events/evt_emgc_panel.h"
#include "programs/setup/events/hwr_vls_panel.h"
#include "programs/setup/events/mot_panel.h"
#include "programs/setup/events/net_ntf_panel.h"
#include "programs/setup/network/ddns_panel.h"
#include "programs/setup/network/net_emg_mon_panel.h"
#include "programs/setup/network/net_inf_panel.h"
#include "programs/setup/network/net_stream_panel.h"
#include "programs/setup/network/port_panel.h"
#include "programs/setup/page/setup_panel.h"
#include "programs/setup/recording/crs_panel.h"
#include "programs/setup/recording/rec_panel.h"
#include "programs/setup/recording/stg_calc_panel.h"
#include "programs/setup/system/sys_dtm_panel.h"
#include "programs/setup/system/sys_inf_panel.h"
#include "programs/setup/system/sys_set_panel.h"

namespace zn {
namespace {

template <class Class>
Panel* make() {
    return new Class;
}

// The times for motion on the page of the recording schedule, which only shows them.
Panel* make_motion_times() { return new MotSchdSetPanel(0, u"IDP_REC_MOTSCHD"); }

// clang-format off
constexpr PageRow kPages[] = {
    {1, 0, u"IDP_HWR_CAM",      u"IDS_SUBCTG_HWR_CAM",    make<HwrCamPanel>},
    {1, 1, u"IDP_HWR_AUD",      u"IDS_SUBCTG_HWR_AUD",    make<HwrAudPanel>},
    {1, 2, u"IDP_HWR_ARM",      u"IDS_SUBCTG_HWR_ARM",    make<HwrArmPanel>},
    {1, 3, u"IDP_HWR_EXT_SPOT", u"IDS_SUBCTG_HWR_EXT",    make<HwrExtSpotPanel>},

    {3, 0, u"IDP_CRS",          u"IDS_SUBCTG_REC_CRS",    make<CrsPanel>},
    {3, 1, u"IDP_REC",          u"IDS_SUBCTG_REC_RS",     make<RecPanel>},
    {3, 2, u"IDP_STG_CALC",     u"IDS_SUBCTG_STG_CALC",   make<StgCalcPanel>},

    {0, 0, u"IDP_REC_MOTSCHD",  nullptr,                  make_motion_times},

    {4, 0, u"IDP_MOT",          u"IDS_SUBCTG_EVT_MOT",    make<MotPanel>},
    {4, 1, u"IDP_EVT_EMGC",     u"IDS_SUBCTG_EVT_EMER",   make<EvtEmgcPanel>},
    {4, 2, u"IDP_HWR_VLS",      u"IDS_SUBCTG_EVT_VLOSS",  make<HwrVlsPanel>},
    {4, 3, u"IDP_NET_NTF",      u"IDS_SUBCTG_EVT_NTF",    make<NetNtfPanel>},

    {5, 0, u"IDP_BAK_SCHD",     nullptr,                  make<BakSchdPanel>},

    {6, 0, u"IDP_NET_INF",      u"IDS_SUBCTG_NET_INF",    make<NetInfPanel>},
    {6, 1, u"IDP_NET_DDNS",     u"IDS_SUBCTG_NET_DDNS",   make<NetDdnsPanel>},
    {6, 2, u"IDP_NET_STREAM",   u"IDS_SUBCTG_NET_STM",    make<NetStreamPanel>},
    {6, 3, u"IDP_NET_EMGMON",   u"IDS_SUBCTG_NET_EMGMON", make<NetEmgMonPanel>},
    {6, 4, u"IDP_NET_PORT",     u"IDS_SUBCTG_NET_PORT",   make<NetPortPanel>},

    {7, 0, u"IDP_SYS_USR",      u"IDS_SUBCTG_SYS_USR",    make<SysUsrPanel>},
    {7, 1, u"IDP_SYS_SET",      u"IDS_SUBCTG_SYS_SET",    make<SysSetPanel>},
    {7, 2, u"IDP_SYS_DTM",      u"IDS_SUBCTG_SYS_DTM",    make<SysDtmPanel>},
    {7, 3, u"IDP_SYS_INF",      u"IDS_SUBCTG_SYS_INF",    make<SysInfPanel>},

    {8, 0, u"IDP_ADD_KEYPAD",   u"IDS_SUBCTG_ADD_KEYPAD", make<AddKeypadPanel>},
    {8, 1, u"IDP_ADD_POS",      u"IDS_SUBCTG_ADD_POS",    make<AddPosPanel>},
    {8, 2, u"IDP_ADD_POSTLK",   u"IDS_SUBCTG_ADD_POSTLK", make<AddPosTlkPanel>},
};
// clang-format on

}  // namespace

std::span<const PageRow> pages() { return kPages; }

const PageRow* page_at(int main, int sub) {
    for (const PageRow& page : kPages) {
        if (page.main && page.main == main && page.sub == sub) return &page;
    }
    return nullptr;
}

Panel* new_page(const char16_t* name) {
    for (const PageRow& page : kPages) {
        if (Id(page.name) == Id(name)) return page.make();
    }
    return nullptr;
}

}  // namespace zn
