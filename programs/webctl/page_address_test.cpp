#include "programs/webctl/page_address.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(PageAddress, OnlyAPlainOriginIsTaken) {
    const auto port = read_page_address("zorvane:http://192.168.0.10:12003");
    ASSERT_TRUE(port);
    EXPECT_EQ(port->host, "192.168.0.10");
    EXPECT_EQ(port->base, "http://192.168.0.10:12003");
    const auto plain = read_page_address("zorvane:http://shop_1.example");
    ASSERT_TRUE(plain);
    EXPECT_EQ(plain->base, "http://shop_1.example");

    for (const char* link :
         {"", "zorvane:", "http://shop", "zorvane:https://shop", "zorvane:file:///etc/passwd",
          "zorvane:http://", "zorvane:http://:80", "zorvane:http://shop:", "zorvane:http://shop:0",
          "zorvane:http://shop:65536", "zorvane:http://shop:80/x", "zorvane:http://shop/x",
          "zorvane:http://me@shop", "zorvane:http://shop:80:80", "zorvane:http://$(reboot)",
          "zorvane:http://shop -x", "zorvane:http://[::1]:80"})
        EXPECT_FALSE(read_page_address(link)) << link;
    EXPECT_FALSE(read_page_address("zorvane:http://" + std::string(254, 'a')));
}

}  // namespace
}  // namespace zn
