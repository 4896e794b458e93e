#include "programs/setup/network/net_emg_mon_panel.h"

#include "programs/setup/page/event_choice.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr uint32_t kUsualPort = 12005, kMostPorts = 0xFFFF;
constexpr Field<cfgSET_EMG_MONITOR_ITEM> kFields[] = {
    {u"IDC_EMGCMON_NAME_EDIT", &cfgSET_EMG_MONITOR_ITEM::szItemName, 127},
    {u"IDC_EMGCMON_ADDR_EDIT", &cfgSET_EMG_MONITOR_ITEM::szEmgcAddr, 127},
    {u"IDC_EMGCMON_PORT_EDIT", &cfgSET_EMG_MONITOR_ITEM::uEmgcPort, 5},
};
constexpr DurationBoxes kTime = {u"IDC_EMGCMON_TRSTIMEH_COMBO", u"IDC_EMGCMON_TRSTIMEM_COMBO",
                                 u"IDC_EMGCMON_TRSTIMES_COMBO"};
constexpr EventChoice kEvents = {u"IDC_EMGCMON_EMGC_RADIO",   u"IDC_EMGCMON_EVENT_RADIO",
                                 u"IDC_EMGCMON_MDCAM_CAMSEL", u"IDC_EMGCMON_OBJWCH_CAMSEL",
                                 u"IDC_EMGCMON_VLCAM_CAMSEL", u"IDC_EMGCMON_ALMIN_CAMSEL"};

}  // namespace

NetEmgMonPanel::NetEmgMonPanel()
    : EntryPage(PMS_SET_EMGMON,
                {u"IDC_EMGCMON_LIST_LISTCTRL",
                 u"IDC_EMGCMON_ADD_BTN",
                 u"IDC_EMGCMON_EDT_BTN",
                 u"IDC_EMGCMON_DEL_BTN",
                 {{u"IDS_NO", 40}, {u"IDS_NAME", 110}, {u"IDS_ADDRESS", 130}, {u"IDS_PORT", 60}}}) {
}

const MessageMap* NetEmgMonPanel::GetMessageMap() const {
    static const MessageMap map{EntryPage::GetMessageMap(),
                                {on_command(kEvents.emergencies, &NetEmgMonPanel::OnEvents),
                                 on_command(kEvents.chosen, &NetEmgMonPanel::OnEvents)}};
    return &map;
}

void NetEmgMonPanel::prepare() {
    EntryPage::prepare();
    fill_duration(*this, kTime);
}

void NetEmgMonPanel::enable(bool on) {
    EntryPage::enable(on);
    enable_events(*this, kEvents, on);
}

void NetEmgMonPanel::OnEvents() { enable_events(*this, kEvents, is_loaded()); }

EntryRow NetEmgMonPanel::row_of(int number, const Item& monitor) const {
    return {format(u"%d", number), monitor.szItemName.c_str(), monitor.szEmgcAddr.c_str(),
            format(u"%u", monitor.uEmgcPort)};
}

void NetEmgMonPanel::begin_entry(Item& monitor) const { monitor.uEmgcPort = kUsualPort; }

void NetEmgMonPanel::show_entry(const Item& monitor) {
    show_fields(*this, kFields, monitor);
    show_duration(*this, kTime, monitor.uDwellTime);
    show_events(*this, kEvents, monitor);
    OnEvents();
}

void NetEmgMonPanel::read_entry(Item& monitor) const {
    read_fields(*this, kFields, monitor);
    read_duration(*this, kTime, monitor.uDwellTime);
    read_events(*this, kEvents, monitor);
}

std::u16string NetEmgMonPanel::refusal(const Item& monitor, int) const {
    if (!*monitor.szEmgcAddr) return u"IDS_ADDR_EMPTY";
    if (!monitor.uEmgcPort || monitor.uEmgcPort > kMostPorts) return u"IDS_PORT_EMPTY";
    return monitor.uDwellTime ? u"" : u"IDS_EMGMON_TIME_EMPTY";
}

}  // namespace zn
