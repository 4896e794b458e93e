#include "platform/disks/health/disk_service.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>

#include "platform/files/root.h"

namespace platform {
namespace {

// Answers as the service of a PC with one disk, and a drive that tells nothing.
constexpr char kBusctl[] = R"(#!/bin/sh
case "$*" in
*tree*) printf '%s\n' / /org/freedesktop/UDisks2 /org/freedesktop/UDisks2/drives \
    /org/freedesktop/UDisks2/drives/TS_1 /org/freedesktop/UDisks2/drives/DVD ;;
*DVD*) exit 1 ;;
*SmartEnabled*) echo 'b true' ;;
*Model*) printf '%s\n' 's "TS \"1\""' 's "ABC123"' ;;
*SmartGetAttributes*) echo 'a(ysqiiixia{sv}) 2 5 "reallocated-sector-count" 15 100 90 36 0 1 0' \
    '194 "temperature-celsius-2" 15 64 50 0 309150 4 0' ;;
esac
)";

TEST(DiskService, ItsAnswersReadAsThoseOfTheDisks) {
    const std::string folder = root_folder() + "/tools", before = getenv("PATH");
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/busctl") << kBusctl;
    std::filesystem::permissions(folder + "/busctl", std::filesystem::perms::owner_all);
    setenv("PATH", (folder + ":" + before).c_str(), 1);

    Sector sector;
    AtaRequest request{};
    request.command = kAtaIdentify;
    EXPECT_FALSE(open_served_port(0)->send(request, sector));
    EXPECT_FALSE(open_served_port(2));
    const auto port = open_served_port(1);
    ASSERT_TRUE(port && port->send(request, sector));
    EXPECT_EQ(std::string(&sector[20], &sector[26]), "BA1C32");
    EXPECT_EQ(std::string(&sector[54], &sector[62]), "ST\" \"1  ");

    request.command = kAtaSmart;
    request.features = kSmartReadAttributes;
    ASSERT_TRUE(port->send(request, sector));
    EXPECT_EQ(sector[2], 5);
    EXPECT_EQ(sector[5], 100);
    EXPECT_EQ(sector[14], 194);
    EXPECT_EQ(sector[19], 36);  // degrees Celsius
    request.features = kSmartReadThresholds;
    ASSERT_TRUE(port->send(request, sector));
    EXPECT_EQ(sector[3], 36);
    setenv("PATH", before.c_str(), 1);
}

}  // namespace
}  // namespace platform
