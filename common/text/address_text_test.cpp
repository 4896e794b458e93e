#include "common/text/address_text.h"

#include <gtest/gtest.h>

#include <string>

namespace zn {
namespace {

TEST(AddressText, ReadsAndWrites) {
    const struct {
        const char16_t* text;
        int result;
        uint32_t address;
        uint16_t port;
    } cases[] = {
        {u"192.168.0.5:8080", 1, IPV4(192, 168, 0, 5), 8080},
        {u"10.1", 1, IPV4(10, 1, 0, 0), 0},
        {u"1a.2.3.4", 1, IPV4(1, 2, 3, 4), 0},
        {u"", 1, 0, 0},
        {u"192.168.1.256", 0, 7, 7},
        {u"a.2.3.4", 0, 7, 7},
        {u"1.2.3.99999999999", 0, 7, 7},
    };
    for (const auto& c : cases) {
        uint32_t address = 7;
        uint16_t port = 7;
        EXPECT_EQ(addrtoipv4port(c.text, address, port), c.result);
        EXPECT_EQ(address, c.address);
        EXPECT_EQ(port, c.port);
    }
    char16_t text[22];
    ipv4toaddrport(text, 22, IPV4(192, 168, 0, 5), 8080);
    EXPECT_EQ(std::u16string(text), u"192.168.0.5:8080");
    ipv4toaddr(text, 4, IPV4(192, 168, 0, 5));
    EXPECT_EQ(std::u16string(text), u"192");
    EXPECT_EQ(ipv4toaddr(nullptr, 4, 0), 0);
}

}  // namespace
}  // namespace zn
