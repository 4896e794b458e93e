#include "services/system/system_info.h"

#include <gtest/gtest.h>
#include <ifaddrs.h>
#include <netinet/in.h>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"
#include "services/system/net_settings.h"

namespace zn {
namespace {

TEST(SystemInfo, ListsPresentPortsAndMarksTheMicom) {
    platform::replace_file(platform::root_folder() + "/ports",
                           "COM7: /dev/null usb\nCOM2: /dev/pulled-out usb\nCOM12: /dev/zero usb\n"
                           "COM1: /dev/full\nCOM1: /dev/null\nCOM0: /dev/null\nCOM5 /dev/null\n"
                           "COM9: /dev/random usb\n");
    std::vector<stSerialPortInfo> ports;
    SystemInfo::GetSerialPortInfo(ports);
    std::string text;
    for (const auto& port : ports)
        text += platform::format("%ls %d;", port.friendly_name, port.micom);
    EXPECT_EQ(text,
              "USB Serial Port (COM7) 0;USB Serial Port (COM12) 1;Communications Port (COM1) 1;"
              "USB Serial Port (COM9) 0;");
}

TEST(SystemInfo, TheAdapterIsOneThatTheSystemKnows) {
    EXPECT_NE(SystemInfo::GetCpuName(), u"");
    EXPECT_GT(SystemInfo::GetPhyMem(), 100'000'000u);
    uint8_t dhcp;
    uint32_t ip, mask, gateway;
    if (!GetNetAddrFromSys(dhcp, ip, mask, gateway) || !ip) GTEST_SKIP() << "no network";
    std::u16string name;
    ASSERT_TRUE(GetNetName(name));

    const auto number = [](sockaddr* in) {
        return ntohl(reinterpret_cast<sockaddr_in*>(in)->sin_addr.s_addr);
    };
    ifaddrs* all;
    ASSERT_EQ(getifaddrs(&all), 0);
    bool known = false;
    for (const ifaddrs* each = all; each; each = each->ifa_next) {
        known |= each->ifa_addr && each->ifa_addr->sa_family == AF_INET &&
                 platform::to_utf16(each->ifa_name) == name && number(each->ifa_addr) == ip &&
                 number(each->ifa_netmask) == mask;
    }
    freeifaddrs(all);
    EXPECT_TRUE(known);
}

}  // namespace
}  // namespace zn
