// The page for dynamic DNS. Tests of other pages can be modelled on these.
#include "config/records/network.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

std::string refresh_shown(PageHost& host) {
    return host.user.text("IDC_SET_DDNS_REFRESHH_COMBO") + ":" +
           host.user.text("IDC_SET_DDNS_REFRESHM_COMBO") + ":" +
           host.user.text("IDC_SET_DDNS_REFRESHS_COMBO");
}

TEST(DdnsPage, StartsTheServiceWithTheRecorderAndLeavesTheRestAsItWas) {
    PageHost host(u"IDP_NET_DDNS");
    host.give(cfgSET_DDNS{.szAccountId = u"maria@cornershop.example",
                          .uServerPort = 1055,
                          .uRefreshTime = 3599,
                          .bAutoService = 1,
                          .bsyncStart = 1});
    EXPECT_EQ(refresh_shown(host), "0:59:59");
    host.user.click("IDC_SET_DDNS_START_APP");
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_DDNS saved = host.saved<cfgSET_DDNS>();
    EXPECT_EQ(saved.bsyncStart, 3);
    EXPECT_EQ(saved.szAccountId, u"maria@cornershop.example");
    EXPECT_EQ(std::tuple(saved.uServerPort, saved.uRefreshTime, saved.bAutoService),
              std::tuple(1055u, 3599u, 1));
}

TEST(DdnsPage, ShowsNoMoreThanADayAndSoAsksAboutALongerTime) {
    PageHost host(u"IDP_NET_DDNS");
    host.give(cfgSET_DDNS{.uRefreshTime = 90061});
    EXPECT_EQ(refresh_shown(host), "0:1:1");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_DDNS>().uRefreshTime, 61u);
}

}  // namespace
}  // namespace zn
