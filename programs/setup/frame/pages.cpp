#include "programs/setup/frame/pages.h"

#include "gui/res/ids.h"
#include "programs/setup/backups/bak_schd_panel.h"
#include "programs/setup/events/evt_emgc_panel.h"
#include "programs/setup/events/hwr_vls_panel.h"
#include "programs/setup/events/mot_panel.h"
#include "programs/setup/network/ddns_panel.h"
#include "programs/setup/network/net_inf_panel.h"
#include "programs/setup/network/port_panel.h"
#include "programs/setup/page/setup_panel.h"
#include "programs/setup/preview/preview.h"
#include "programs/setup/system/sys_dtm_panel.h"
#include "programs/setup/system/sys_set_panel.h"

namespace zn {
namespace {

// In the place of a page that is not built.
class EmptyPage : public SetupPanel {
 public:
    EmptyPage() : SetupPanel(PMS_SET_LOGIN) {}

 private:
    void show() override {}
    void read() override {}
};

// The live picture alone, in the place of all that can be set for a camera.
class CameraPicture : public SetupPanel {
 public:
    CameraPicture() : SetupPanel(PMS_SET_CAM) {}
    int UseCamBar() const override { return 1; }

 private:
    void show() override { preview().Show(curCam); }
    void read() override {}
};

template <class Class>
Panel* make() {
    return new Class;
}

// clang-format off
constexpr PageRow kPages[] = {
    {1, 0, u"IDP_HWR_CAM",      u"IDS_SUBCTG_HWR_CAM",    make<CameraPicture>},
    {1, 1, u"IDP_HWR_AUD",      u"IDS_SUBCTG_HWR_AUD",    make<EmptyPage>},
    {1, 2, u"IDP_HWR_ARM",      u"IDS_SUBCTG_HWR_ARM",    make<EmptyPage>},
    {1, 3, u"IDP_HWR_EXT_SPOT", u"IDS_SUBCTG_HWR_EXT",    make<EmptyPage>},

    {3, 0, u"IDP_CRS",          u"IDS_SUBCTG_REC_CRS",    make<EmptyPage>},
    {3, 1, u"IDP_REC",          u"IDS_SUBCTG_REC_RS",     make<EmptyPage>},
    {3, 2, u"IDP_STG_CALC",     u"IDS_SUBCTG_STG_CALC",   make<EmptyPage>},

    {4, 0, u"IDP_MOT",          u"IDS_SUBCTG_EVT_MOT",    make<MotPanel>},
    {4, 1, u"IDP_EVT_EMGC",     u"IDS_SUBCTG_EVT_EMER",   make<EvtEmgcPanel>},
    {4, 2, u"IDP_HWR_VLS",      u"IDS_SUBCTG_EVT_VLOSS",  make<HwrVlsPanel>},
    {4, 3, u"IDP_NET_NTF",      u"IDS_SUBCTG_EVT_NTF",    make<EmptyPage>},

    {5, 0, u"IDP_BAK_SCHD",     nullptr,                  make<BakSchdPanel>},

    {6, 0, u"IDP_NET_INF",      u"IDS_SUBCTG_NET_INF",    make<NetInfPanel>},
    {6, 1, u"IDP_NET_DDNS",     u"IDS_SUBCTG_NET_DDNS",   make<NetDdnsPanel>},
    {6, 2, u"IDP_NET_STREAM",   u"IDS_SUBCTG_NET_STM",    make<EmptyPage>},
    {6, 3, u"IDP_NET_EMGMON",   u"IDS_SUBCTG_NET_EMGMON", make<EmptyPage>},
    {6, 4, u"IDP_NET_PORT",     u"IDS_SUBCTG_NET_PORT",   make<NetPortPanel>},

    {7, 0, u"IDP_SYS_USR",      u"IDS_SUBCTG_SYS_USR",    make<EmptyPage>},
    {7, 1, u"IDP_SYS_SET",      u"IDS_SUBCTG_SYS_SET",    make<SysSetPanel>},
    {7, 2, u"IDP_SYS_DTM",      u"IDS_SUBCTG_SYS_DTM",    make<SysDtmPanel>},
    {7, 3, u"IDP_SYS_INF",      u"IDS_SUBCTG_SYS_INF",    make<EmptyPage>},

    {8, 0, u"IDP_ADD_KEYPAD",   u"IDS_SUBCTG_ADD_KEYPAD", make<EmptyPage>},
    {8, 1, u"IDP_ADD_POS",      u"IDS_SUBCTG_ADD_POS",    make<EmptyPage>},
    {8, 2, u"IDP_ADD_POSTLK",   u"IDS_SUBCTG_ADD_POSTLK", make<EmptyPage>},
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
