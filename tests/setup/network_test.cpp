// The pages for the connection and for the web page's port.
#include <gmock/gmock.h>

#include "app/context/consoles/responses.h"
#include "config/records/network.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

cfgSET_NETINFO some_network() {
    return {.uIP = 0x0A000005,
            .uPort = 12000,
            .uBandwidth = 300,  // which the slider lacks
            .uMaxAcceptable = 10,
            .bAllowWebDVR = 1,
            .uUpAgentPort = 12004};
}

void photograph(PageHost& host, const char* name) {
    if (const char* keep = getenv("ZN_PICTURES")) host.user.picture(keep + std::string("/") + name);
}

void retype(PageHost& host, const char* field, const char* text) {
    host.user.click(field);
    host.user.key("Ctrl+A");
    host.user.key("Delete");
    host.user.type(text);
}

TEST(ConnectionPage, ALookChangesNothingAndTheOwnerDecidesAboutThePc) {
    PageHost host(u"IDP_NET_INF");
    host.give(some_network());
    EXPECT_FALSE(host.user.enabled("IDC_NETCON_DHCP_CHECK"));
    EXPECT_FALSE(host.user.enabled("IDC_NETCON_IP_IP"));
    EXPECT_NE(host.user.text("IDC_NETCON_OWNER").find("“network on” into the file /"),
              std::string::npos);
    photograph(host, "connection.png");
    EXPECT_EQ(host.leave(), 1);
}

TEST(ConnectionPage, AnUncheckedPortGoesBackAndTheRestIsSaved) {
    PageHost host(u"IDP_NET_INF");
    host.give(some_network());
    retype(host, "IDC_NETCON_PORT_EDIT", "12004");
    host.press("IDC_NETCON_PORT_BTN");
    EXPECT_EQ(host.user.text("IDC_NETCON_PORT_EDIT"), "12000") << "the other one has it";
    retype(host, "IDC_NETCON_PORT_EDIT", "");
    retype(host, "IDC_NETCON_MAX_EDIT", "");
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.user.text("IDC_NETCON_PORT_EDIT"), "12000");
    EXPECT_THAT(host.told(), testing::HasSubstr("Let at least one PC connect."));
    retype(host, "IDC_NETCON_PORT_EDIT", "12345");
    retype(host, "IDC_NETCON_MAX_EDIT", "4");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_NETINFO>().uPort, 12000u);
    EXPECT_EQ(host.saved<cfgSET_NETINFO>().uMaxAcceptable, 4u);
    EXPECT_EQ(host.saved<cfgSET_NETINFO>().uBandwidth, 300u);
}

TEST(WebPortPage, SavesOnlyWhatTheRecorderFoundFree) {
    PageHost host(u"IDP_NET_PORT");
    host.give(cfgSET_PORT{.uDvrPort = 1, .uWebDvrPort = 12003});
    photograph(host, "web-page-port.png");
    EXPECT_EQ(host.leave(), 1);
    retype(host, "IDC_WEBPORT_EDIT", "8080");
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.user.text("IDC_WEBPORT_EDIT"), "12003");
}

}  // namespace
}  // namespace zn
