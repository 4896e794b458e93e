#include "config/panel_states/setup_panel_manager.h"

#include "config/panel_states/records.h"

namespace zn {
namespace {

std::u16string& folder() {
    static std::u16string path;
    return path;
}

constexpr uint8_t kOrdinary = 5;  // state of a control

struct PanelRow {
    int type;
    const char16_t* element;  // the panel's XML element, inside the root element "proj"
    const SetupRecord& (*record)();
    void (*set_defaults)(void* record);
};

// Set the numbers of a new panel. All others are 0.
void set_numbers(cfgSET_RES_CAM_PANEL& panel) { panel.uBaseValue = 127; }
void set_numbers(cfgSET_REC_CAMSCHD_PANEL& panel) { panel.nQualityStep = 5; }
void set_numbers(cfgSET_REC_RECSCHD_PANEL& panel) {
    panel.nExcType = 16;
    panel.bMotSchd = 5;
}
void set_numbers(cfgSET_EVT_MOTION_PANEL& panel) {
    panel.uBlockWidth = 10;
    panel.uBlockHeight = 15;
}
void set_numbers(cfgSET_EVT_OBJWCH_PANEL& panel) {
    panel.uBlockWidth = 10;
    panel.uBlockHeight = 15;
}
void set_numbers(cfgSET_NET_INFO_PANEL& panel) { panel.uMaxAcceptClient = 10; }
void set_numbers(cfgSET_NET_STREAM_PANEL& panel) { panel.nChipCnt = 4; }
template <class Panel>
void set_numbers(Panel&) {}

template <class Panel>
constexpr PanelRow row(int type, const char16_t* element) {
    return {type, element, &Panel::record, [](void* record) {
                std::fill_n(static_cast<uint8_t*>(record), control_count<Panel>(), kOrdinary);
                set_numbers(*static_cast<Panel*>(record));
            }};
}

constexpr PanelRow kRows[] = {
    row<cfgSET_ALL_PANEL>(0, u"all_pnl"),
    row<cfgSET_RES_CAM_PANEL>(10, u"res_cam_pnl"),
    row<cfgSET_RES_PTZ_PANEL>(11, u"res_ptz_pnl"),
    row<cfgSET_RES_AUD_PANEL>(12, u"res_aud_pnl"),
    row<cfgSET_RES_ARMIN_PANEL>(13, u"res_armin_pnl"),
    row<cfgSET_RES_ARMOUT_PANEL>(14, u"res_armout_pnl"),
    row<cfgSET_SCR_EXTOUT_PANEL>(20, u"res_extout_pnl"),
    row<cfgSET_REC_CAMSCHD_PANEL>(30, u"rec_camschd_pnl"),
    row<cfgSET_REC_RECSCHD_PANEL>(31, u"rec_recschd_pnl"),
    row<cfgSET_REC_STG_PANEL>(32, u"rec_stg_pnl"),
    row<cfgSET_REC_EVTSTG_PANEL>(33, u"rec_evtstg_pnl"),
    row<cfgSET_EVT_MOTION_PANEL>(40, u"evt_motion_pnl"),
    row<cfgSET_EVT_OBJWCH_PANEL>(41, u"evt_objwch_pnl"),
    row<cfgSET_EVT_ARMIN_PANEL>(42, u"evt_armin_pnl"),
    row<cfgSET_EVT_VLOSS_PANEL>(43, u"evt_vloss_pnl"),
    row<cfgSET_EVT_EMGC_PANEL>(44, u"evt_emgc_pnl"),
    row<cfgSET_EVT_MAIL_PANEL>(45, u"evt_mail_pnl"),
    row<cfgSET_BAK_BAKSCHD_PANEL>(50, u"bak_bakschd_pnl"),
    row<cfgSET_NET_INFO_PANEL>(60, u"net_info_pnl"),
    row<cfgSET_NET_DDNS_PANEL>(61, u"net_ddns_pnl"),
    row<cfgSET_NET_STREAM_PANEL>(63, u"net_stmctrl_pnl"),
    row<cfgSET_NET_EMGMON_PANEL>(62, u"net_emgmon_pnl"),
    row<cfgSET_SYS_USER_PANEL>(70, u"sys_user_pnl"),
    row<cfgSET_SYS_LOG_PANEL>(71, u"sys_log_pnl"),
    row<cfgSET_SYS_DATETIME_PANEL>(72, u"sys_datetime_pnl"),
    row<cfgSET_SYS_ETC_PANEL>(73, u"sys_etc_pnl"),
};

}  // namespace

void SetupPanelManager::SetRepositoryName(const char16_t* path) {
    set_setup_folder(folder(), path);
}

std::optional<SetupRepository::Entry> SetupPanelManager::find(int type) const {
    const PanelRow* row = std::ranges::find(kRows, type, &PanelRow::type);
    if (row == std::end(kRows)) return std::nullopt;
    const std::u16string element = std::u16string(u"proj\\") + row->element;
    return Entry{{.element = element,
                  .record = row->record(),
                  .in_place = true,
                  .shared = true,
                  .needed = element,
                  .at_least = 1},
                 row->set_defaults};
}

std::u16string SetupPanelManager::file_of(int) const { return folder() + u"\\setup_pnl_item.xml"; }

}  // namespace zn
