#include "net/dialup/ras_wrapper.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "common/sync/threads.h"
#include "platform/dialup/dialup.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

constexpr char kService[] = R"(#!/bin/sh
if [ "$1" = devices ]; then printf 'isdn\tCard\nModem\tTest 56k\n'; exit; fi
read -r device; read -r number; read -r user; read -r password
echo "state 5"
if [ "$password" != right ]; then echo "error 691 2 Access denied."; exec sleep 600; fi
echo "state 8192"
exec sleep 600
)";

void install_service(const char* script) {
    const std::string folder = platform::root_folder() + "/dialup";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/service") << script;
    chmod((folder + "/service").c_str(), 0700);
}

void wait_until_down() {
    while (platform::dial_state(u"T Network").state != platform::kDialDisconnected)
        thr_sleep_ms(10);
}

const zntest::Part dialler("dialler", [](zntest::Channel& parent) {
    CRasWrapper line;
    parent.say(line.Connect(u"555-1234", u"user", u"right") ? "connected" : "failed");
    parent.hear();
    return 0;
});

TEST(RasWrapper, TellsWhyALineDoesNotStand) {
    auto failed = std::make_unique<CRasWrapper>();
    CRasWrapper& line = *failed;
    EXPECT_EQ(line.GetModemName(), 0);
    EXPECT_EQ(line.GetStatusText(), u"There is no modem installed in your computer!");
    EXPECT_EQ(line.Connect(u"1", u"", u""), 0) << "nobody is there to dial";

    install_service(kService);
    EXPECT_EQ(line.Connect(u"555-1234", u"user", u"wrong"), 0);
    EXPECT_EQ(line.GetStatusText(), u"Access denied. Extended Error Code: 2");
    wait_until_down();

    {
        CRasWrapper other;
        ASSERT_EQ(other.Connect(u"555-1234", u"user", u"right"), 1);
        failed.reset();
        thr_sleep_ms(100);  // time for a hang-up that must not come
        EXPECT_EQ(other.IsConnected(u"T Network"), 1);
    }
    wait_until_down();
}

TEST(RasWrapper, ALineLivesLongerThanTheProgramThatDialled) {
    install_service(kService);
    zntest::Process other("dialler");
    EXPECT_EQ(other.hear(), "connected");
    other.kill();

    CRasWrapper line;
    EXPECT_EQ(line.IsConnected(u"t network"), 1);
    EXPECT_EQ(line.GetCurrentModemName(), u"Test 56k");
    EXPECT_EQ(line.Connect(u"555-1234", u"user", u"right"), 0) << "hangs up first";
    wait_until_down();
    EXPECT_EQ(line.Connect(u"555-1234", u"user", u"right"), 1);
    EXPECT_EQ(line.GetStatusText(), u"Connect to remote server successfully!\n Please wait...");
    line.DisConnect();
    wait_until_down();
    {
        CRasWrapper forgotten;
        EXPECT_EQ(forgotten.Connect(u"555-1234", u"user", u"right"), 1);
    }
    wait_until_down();
}

}  // namespace
}  // namespace zn
