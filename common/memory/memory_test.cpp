#include <gtest/gtest.h>

#include <climits>
#include <string>

#include "common/memory/address_text.h"
#include "common/memory/buffer.h"

namespace zn {
namespace {

TEST(Buffer, GrowsAsItsCallersCount) {
    const std::string bytes(200, 'x');
    LBuf buffer(50);
    buffer.ensure_max(100);
    buffer.add_mem(bytes.data(), 80);
    EXPECT_EQ(buffer.add_mem(bytes.data(), 60), 1);
    EXPECT_EQ(buffer.get_max(), 140);
    EXPECT_EQ(buffer.add_mem(bytes.data(), 1), 1);
    EXPECT_EQ(buffer.get_max(), 190);
    EXPECT_EQ(buffer.add_mem(bytes.data(), INT_MAX) + buffer.add_mem(bytes.data(), -1), 0);
    EXPECT_EQ(buffer.ensure_max(-1), 0);
    EXPECT_EQ(buffer.get_len(), 141);
}

TEST(Buffer, ShiftsAndGivesItsBlockAway) {
    const HLBUF buffer = lbuf_create();
    lbuf_add_mem(buffer, "abcdef", 6, 0);
    EXPECT_EQ(lbuf_shift_mem(buffer, 7) + lbuf_shift_mem(buffer, 0), 0);
    EXPECT_EQ(lbuf_shift_mem(buffer, 4), 1);
    EXPECT_EQ(std::string(lbuf_ptr(buffer), lbuf_ptr(buffer) + lbuf_len(buffer)), "ef");
    uint8_t* const block = lbuf_fetch(buffer);
    EXPECT_EQ(block[1], 'f');
    EXPECT_EQ(lbuf_ptr(buffer), nullptr);
    EXPECT_EQ(lbuf_len(buffer) + lbuf_max(buffer), 0);
    lbuf_destroy(buffer);
    delete[] block;

    EXPECT_EQ(mem_compare("abc", "abd", 3), -1);
    EXPECT_EQ(mem_compare("abc", "abd", 2) + mem_compare(nullptr, "a", 1), 0);
}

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
