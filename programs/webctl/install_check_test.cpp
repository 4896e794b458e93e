#include "programs/webctl/install_check.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/testing/test_aid.h"
#include "programs/webctl/test_maker.h"

namespace zn {
namespace {

TEST(InstallCheck, AVersionIsAnyTextButNone) {
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/VornWebDVR.ini";
    EXPECT_EQ(version_in(file), "");
    constexpr std::pair<const char*, const char*> kCases[] = {
        {"[VERSION_INFO]\nversion=5f3a9c\n", "5f3a9c"},
        {"[OTHER]\r\nversion=1\r\n[VERSION_INFO]\r\nversion=2 b\r\n", "2 b"},
        {"[VERSION_INFO]\nversion=none\n", ""},
        {"<html>version=1</html>\nversion=1\n", ""},
    };
    for (const auto& [text, version] : kCases) {
        std::ofstream(file) << text;
        EXPECT_EQ(version_in(file), version) << text;
    }
}

TEST(InstallCheck, OnlyAProgramOfTheControlsOwnMakerMayRun) {
    const TestMaker maker(1), other(2);
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/install.exe", signer = folder.path() + "/signer";
    std::ofstream(file) << maker.sign("#!/bin/sh\n");
    EXPECT_FALSE(is_from_our_maker(file, signer));
    std::ofstream(signer) << maker.signer();
    EXPECT_TRUE(is_from_our_maker(file, signer));
    std::ofstream(signer) << other.signer();
    EXPECT_FALSE(is_from_our_maker(file, signer));
}

}  // namespace
}  // namespace zn
