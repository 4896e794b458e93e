#include "programs/setup/network/ddns_panel.h"

#include <algorithm>

#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr int kLongestName = 63;  // long enough for a mail address, which often names the account
constexpr DurationBoxes kRefresh = {u"IDC_SET_DDNS_REFRESHH_COMBO", u"IDC_SET_DDNS_REFRESHM_COMBO",
                                    u"IDC_SET_DDNS_REFRESHS_COMBO"};

constexpr Field<cfgSET_DDNS> kFields[] = {
    {u"IDC_SET_DDNS_SVRADDR", &cfgSET_DDNS::szHostAddr, 259},
    {u"IDC_SET_DDNS_ID", &cfgSET_DDNS::szAccountId, kLongestName},
    {u"IDC_SET_DDNS_PW", &cfgSET_DDNS::szPassword, kLongestName},
    {u"IDC_SET_DDNS_START_APP", &cfgSET_DDNS::bsyncStart, kDdnsWithRecorder},
    {u"IDC_SET_DDNS_SVRPORT", &cfgSET_DDNS::uServerPort, 5},
    {u"IDC_SET_DDNS_CLTPORT", &cfgSET_DDNS::uClientPort, 5},
};

}  // namespace

void NetDdnsPanel::prepare() { fill_duration(*this, kRefresh); }

void NetDdnsPanel::show() {
    show_fields(*this, kFields, *ddns_);
    show_duration(*this, kRefresh, ddns_->uRefreshTime);
}

void NetDdnsPanel::read() {
    read_fields(*this, kFields, *ddns_);
    read_duration(*this, kRefresh, ddns_->uRefreshTime);
}

// Lets 0 pass, which stands for the usual port.
bool NetDdnsPanel::check() {
    const bool are_ports = std::max(ddns_->uServerPort, ddns_->uClientPort) <= UINT16_MAX;
    if (!are_ports) tell(u"IDS_PORT_EMPTY");
    return are_ports;
}

}  // namespace zn
