#include "programs/setup/network/net_inf_panel.h"

#include <algorithm>
#include <bit>
#include <tuple>

#include "app/common/programs/programs.h"
#include "app/context/consoles/responses.h"
#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/masked/ip_addr_ctrl.h"
#include "platform/machine/options.h"
#include "programs/setup/network/pc_address.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/owner.h"
#include "services/identity/messages.h"
#include "services/system/net_settings.h"
#include "upgrade/agent/port_file.h"

namespace zn {
namespace {

constexpr int kMostPcs = 10;
constexpr char16_t kMost[] = u"IDC_NETCON_MAX_EDIT";
constexpr char16_t kDhcp[] = u"IDC_NETCON_DHCP_CHECK", kAutoDns[] = u"IDC_NETCON_DNS_CHECK",
                   kBandwidth[] = u"IDC_NET_BANDWIDTH_SLIDER";

constexpr struct {
    const char16_t* control;
    uint32_t cfgSET_NETINFO::* address;
    bool name_server;
} kAddresses[] = {{u"IDC_NETCON_IP_IP", &cfgSET_NETINFO::uIP, false},
                  {u"IDC_NETCON_SUBNET", &cfgSET_NETINFO::uSubnet, false},
                  {u"IDC_NETCON_GATEWAY", &cfgSET_NETINFO::uGateway, false},
                  {u"IDC_NETCON_DNS1_IP", &cfgSET_NETINFO::uPDNS, true},
                  {u"IDC_NETCON_DNS2_IP", &cfgSET_NETINFO::uSDNS, true}};

// The slider's positions.
constexpr std::pair<const char16_t*, uint32_t> kBands[] = {
    {u"IDS_NET_BAND_64K", 64},         {u"IDS_NET_BAND_128K", 128},
    {u"IDS_NET_BAND_256K", 256},       {u"IDS_NET_BAND_512K", 512},
    {u"IDS_NET_BAND_1536K", 1536},     {u"IDS_NET_BAND_5M", 5120},
    {u"IDS_NET_BAND_10M", 10240},      {u"IDS_NET_BAND_100M", 102400},
    {u"IDS_NET_BAND_NOLIMIT", 1000000}};
constexpr int kLastBand = std::size(kBands) - 1;

constexpr Choice kAllowed[] = {{u"IDS_CONN_ALLOW", 1}, {u"IDS_CONN_DENY", 0}};

constexpr Field<cfgSET_NETINFO> kFields[] = {
    {kMost, &cfgSET_NETINFO::uMaxAcceptable, 2},
    {u"IDC_WEBDVR_CON_COMBO", &cfgSET_NETINFO::bAllowWebDVR},
    {u"IDC_CMS_CON_COMBO", &cfgSET_NETINFO::bAllowCMS},
};

// Whether the recorder's PC can take this address. The page asks that itself, because the recorder
// refuses a wrong address only after it was saved.
bool is_address(uint32_t address, uint32_t mask) {
    return address && mask && std::countl_one(mask) == std::popcount(mask);
}

int position_of(uint32_t bandwidth) {
    const auto found = std::ranges::find(kBands, bandwidth, [](auto& band) { return band.second; });
    return found == std::end(kBands) ? -1 : static_cast<int>(found - kBands);
}

// Puts in the address that the PC has now, because this console may not set another.
void take_from_pc(cfgSET_NETINFO& shown) {
    GetNetAddrFromSys(shown.bDHCP, shown.uIP, shown.uSubnet, shown.uGateway);
    GetNetDnsFromSys(shown.uPDNS, shown.uSDNS);
    shown.bAutoDNS = shown.bDHCP;
}

}  // namespace

const MessageMap* NetInfPanel::GetMessageMap() const {
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {on_notify(kSliderMoving, kBandwidth, &NetInfPanel::OnSlid),
                                 on_control(EN_KILLFOCUS, kMost, &NetInfPanel::OnMostTyped),
                                 on_command(kDhcp, &NetInfPanel::enable_addresses),
                                 on_command(kAutoDns, &NetInfPanel::enable_addresses)}};
    return &map;
}

void NetInfPanel::prepare() {
    may_set_address_ = platform::options().set_network;
    if (auto* const slider = GetCtrl<SliderCtrl>(kBandwidth)) slider->SetRange(0, kLastBand);
    join_spin(*this, u"IDC_NETCON_MAX_SPIN", kMost, 1, kMostPcs);
    fill_choices(*this, u"IDC_WEBDVR_CON_COMBO", kAllowed);
    fill_choices(*this, u"IDC_CMS_CON_COMBO", kAllowed);
    show_owner_note(*this, u"IDC_NETCON_OWNER",
                    may_set_address_ ? u"IDS_NETCON_MOVE_NOTE" : u"IDS_NETCON_OWNER");
}

void NetInfPanel::show() {
    cfgSET_NETINFO shown = *network_;
    if (!may_set_address_) take_from_pc(shown);
    show_fields(*this, kFields, shown);
    check_button(*this, kDhcp, shown.bDHCP);
    check_button(*this, kAutoDns, shown.bAutoDNS);
    for (const auto& row : kAddresses) {
        if (auto* const field = GetCtrl<IpAddrCtrl>(row.control))
            field->SetIpv4(shown.*row.address);
    }
    consoles_.Show(network_.saved().uPort, network_->uPort);
    updates_.Show(network_.saved().uUpAgentPort, network_->uUpAgentPort);
    const int band = position_of(shown.uBandwidth);
    if (auto* const slider = GetCtrl<SliderCtrl>(kBandwidth))
        slider->SetPos(band < 0 ? kLastBand : band);
    OnSlid(nullptr, nullptr);
}

void NetInfPanel::read() {
    read_fields(*this, kFields, *network_);
    network_->uMaxAcceptable = std::min<uint32_t>(network_->uMaxAcceptable, kMostPcs);
    network_->uPort = consoles_.Read();
    network_->uUpAgentPort = updates_.Read();
    // A value that the slider lacks stays until somebody moves the slider.
    const auto* const slider = GetCtrl<SliderCtrl>(kBandwidth);
    const int band = position_of(network_->uBandwidth);
    if (slider && slider->GetPos() != (band < 0 ? kLastBand : band))
        network_->uBandwidth = kBands[slider->GetPos()].second;
    if (!may_set_address_) return;
    network_->bDHCP = is_checked(*this, kDhcp);
    network_->bAutoDNS = is_checked(*this, kAutoDns);
    for (const auto& row : kAddresses) {
        const bool given = row.name_server ? network_->bAutoDNS : network_->bDHCP;
        const auto* const field = GetCtrl<IpAddrCtrl>(row.control);
        if (field && !given) field->GetIpv4((*network_).*row.address);
    }
}

void NetInfPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_ctrl(*this, u"IDC_NET_BANDWIDTH_EDIT", false);
    for (const char16_t* const box : {kDhcp, kAutoDns})
        enable_ctrl(*this, box, on && may_set_address_);
    enable_addresses();
}

void NetInfPanel::enable_addresses() {
    for (const auto& row : kAddresses) {
        const bool given = is_checked(*this, row.name_server ? kAutoDns : kDhcp);
        enable_ctrl(*this, row.control, is_loaded() && may_set_address_ && !given);
    }
}

void NetInfPanel::OnSlid(NMHDR*, Param*) {
    const auto* const slider = GetCtrl<SliderCtrl>(kBandwidth);
    CWnd* const text = GetWndItem(u"IDC_NET_BANDWIDTH_EDIT");
    if (slider && text) text->SetWindowText(LoadStringW(kBands[slider->GetPos()].first));
}

void NetInfPanel::OnMostTyped() {
    if (read_number(*this, kMost, 0) > kMostPcs) show_number(*this, kMost, kMostPcs);
}

// ---- The ports

int NetInfPanel::OnCommand(CmdEvent* event) {
    if (consoles_.IsButton(*event)) return consoles_.Check(updates_.Read()), 1;
    if (updates_.IsButton(*event)) return updates_.Check(consoles_.Read()), 1;
    return SetupPanel::OnCommand(event);
}

void NetInfPanel::OnAnswer(const Response& answer) {
    if (answer.code() != response_to(kPkIsPortUsed)) return;
    const auto body = answer.body<PKB_PORT_USED_RSP>();
    if (!body) return;
    consoles_.OnAnswer(*body);
    updates_.OnAnswer(*body);
}

bool NetInfPanel::put_back_unchecked(CheckedPort& field, uint32_t cfgSET_NETINFO::* port) {
    if (field.IsFree()) return false;
    field.PutBack();
    (*network_).*port = network_.saved().*port;
    return true;
}

// If the user has typed a port and not checked it, puts the saved port back. His other changes
// stay, and he is asked whether to save them.
bool NetInfPanel::check() {
    const bool consoles = put_back_unchecked(consoles_, &cfgSET_NETINFO::uPort);
    const bool updates = put_back_unchecked(updates_, &cfgSET_NETINFO::uUpAgentPort);
    if (consoles || updates) MsgBox(LoadStringW(u"IDS_PORT_CHECK"), LoadStringW(u"IDS_SET"));
    if (!network_->uPort || !network_->uUpAgentPort) return warn(u"IDS_PORT_EMPTY"), false;
    if (!network_->uMaxAcceptable) return warn(u"IDS_NETCON_NOBODY"), false;
    const auto address = [](const cfgSET_NETINFO& network) {
        return std::tuple(network.bDHCP, network.uIP, network.uSubnet);
    };
    if (address(*network_) != address(network_.saved()) && !network_->bDHCP &&
        !is_address(network_->uIP, network_->uSubnet)) {
        return warn(u"IDS_NETCON_NO_ADDRESS"), false;
    }
    return network_.is_changed();
}

// ---- Saving

Restart NetInfPanel::restart() const {
    return moves_pc(network_.saved(), *network_) ? Restart::kByRecorder : Restart::kNone;
}

void NetInfPanel::on_saved(const PageRecord&) {
    const uint16_t port = network_->uUpAgentPort;
    if (port == network_.saved().uUpAgentPort) return;
    if (const HWND agent = GetUpAgentApp()) {
        post_message(agent, g_uUpdateUpAgentPortMsg, port, 0);
    } else {
        write_agent_port(port);  // the agent reads it at its next start
    }
}

}  // namespace zn
