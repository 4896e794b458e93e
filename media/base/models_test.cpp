#include "media/base/models.h"

#include <gtest/gtest.h>

#include <string_view>

using namespace zn;

TEST(Models, Recorders) {
    EXPECT_EQ(GetSvrModel(u"VE-1008"), 0x0001);
    EXPECT_EQ(GetSvrModel(u"ve-1008"), 0);
    EXPECT_EQ(GetSvrModel(uint16_t{0x0003}), nullptr);
    EXPECT_EQ(GetSvrModel(uint16_t{0x1004}), std::u16string_view(u"MQ-816"));
    EXPECT_EQ(GetChipCount(0x0102), 0);
    EXPECT_EQ(GetChipCount(0x0040), 4);
    EXPECT_EQ(IsPCSvrModel(0x2000), 1);

    std::set<uint16_t> codes = {7};
    GetAllPCSvrModel(codes);
    EXPECT_EQ(codes.size(), 13u);
    GetAllMQSvrModel(codes);
    EXPECT_EQ(codes, (std::set<uint16_t>{0x1000, 0x1001, 0x1002, 0x1004}));
}

TEST(Models, IpCameras) {
    EXPECT_EQ(GetIpCamModelType(u"zavurerur i-400"), 2u);
    EXPECT_EQ(GetIpCamModelType(nullptr), 0u);
    EXPECT_EQ(GetIpCamModelName(3), nullptr);
}

TEST(Models, AddressesOrderBeforePorts) {
    EXPECT_LT(ipkey(10, 80), ipkey(10, 8000));
    EXPECT_GT(ipkey(0xFFFFFFFF, 1), ipkey(1, 0xFFFFFFFF));
    EXPECT_EQ(ipkey(), ipkey(0, 0));
}
