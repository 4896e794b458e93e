#include "platform/machine/control.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

// Replaces the system's tools with scripts that write their names and arguments into a file.
class MachineControl : public testing::Test {
 protected:
    MachineControl() {
        setenv("PATH", tools_.path().c_str(), 1);
        for (const char* name : {"timedatectl", "systemctl", "nmcli"}) {
            put_tool(name, "printf '%s|' \"${0##*/}\" \"$@\" >> " + notes_ + "; echo >> " + notes_ +
                               "; echo 22-bb");
        }
    }
    ~MachineControl() override {
        allow("# nothing\n");
        setenv("PATH", old_path_.c_str(), 1);
    }

    void put_tool(const std::string& name, const std::string& script) {
        const std::string path = tools_.path() + '/' + name;
        std::ofstream(path) << "#!/bin/sh\n" << script << '\n';
        chmod(path.c_str(), 0700);
    }
    void allow(const char* lines) { replace_file(root_folder() + "/options", lines); }
    std::string commands() {
        std::ostringstream text;
        text << std::ifstream(notes_).rdbuf();
        unlink(notes_.c_str());
        return text.str();
    }

    const zntest::TempFolder tools_;
    const std::string notes_ = tools_.path() + "/notes";
    const std::string old_path_ = getenv("PATH") ? getenv("PATH") : "";
};

TEST_F(MachineControl, DoesNothingThatTheOptionsDoNotAllow) {
    allow("network on\npower on\n");
    EXPECT_FALSE(set_clock(0) || set_time_zone("Europe/Berlin"));
    allow("clock on\npower on\n");
    EXPECT_FALSE(set_adapter_address("eth7", true, 0, 0, 0) || set_name_servers("eth7", 1, 2));
    allow("clock on\nnetwork on\n");
    EXPECT_FALSE(restart_machine() || switch_off_machine());
    EXPECT_EQ(commands(), "");
}

TEST_F(MachineControl, ClockZoneAndPower) {
    allow("clock on\npower on\n");
    EXPECT_TRUE(set_clock(946'684'800'050));
    EXPECT_TRUE(set_time_zone("Asia/Seoul"));
    EXPECT_FALSE(set_time_zone("--host=elsewhere"));
    EXPECT_TRUE(restart_machine());
    EXPECT_EQ(commands(),
              "timedatectl|--no-ask-password|set-time|2000-01-01 00:00:00.050 UTC|\n"
              "timedatectl|--no-ask-password|set-timezone|Asia/Seoul|\n"
              "systemctl|--no-ask-password|reboot|\n");
    put_tool("systemctl", "exit 1");
    EXPECT_FALSE(switch_off_machine());
    EXPECT_FALSE(keeps_clock_itself());
    put_tool("timedatectl", "echo yes");
    EXPECT_TRUE(keeps_clock_itself());
}

TEST_F(MachineControl, Network) {
    allow("network on\n");
    const auto change = [](const std::string& settings) {
        return "nmcli|-g|GENERAL.CON-UUID,CONNECTIONS.AVAILABLE-CONNECTIONS|device|show|eth7|\n"
               "nmcli|connection|modify|uuid|22-bb|" +
               settings + "\nnmcli|device|reapply|eth7|\n";
    };
    EXPECT_TRUE(set_adapter_address("eth7", false, 0xC0A80014, 0xFFFFFF00, 0xC0A80001));
    EXPECT_EQ(commands(), change("ipv4.method|manual|ipv4.addresses|192.168.0.20/24|ipv4.gateway|"
                                 "192.168.0.1|ipv4.route-metric|1|"));
    EXPECT_TRUE(set_name_servers("eth7", 0, 0));
    EXPECT_EQ(commands(), change("ipv4.dns||ipv4.ignore-auto-dns|no|"));
    EXPECT_FALSE(set_adapter_address("eth7", false, 0xC0A80014, 0xFF00FF00, 0));
    commands();

    // Where no router gives addresses, no connection runs on the adapter. Then the first
    // connection that could run there is changed and started.
    put_tool("nmcli", "printf '%s|' \"$@\" >> " + notes_ + "; echo >> " + notes_ + R"(
case "$*" in
*"show eth8") echo; echo "33-cc | Wired connection 1 | 44-dd | Another" ;;
*reapply*) exit 4 ;;
esac)");
    EXPECT_TRUE(set_adapter_address("eth8", true, 0, 0, 0));
    EXPECT_TRUE(commands().ends_with(
        "connection|modify|uuid|33-cc|ipv4.method|auto|ipv4.addresses||ipv4.gateway||\n"
        "device|reapply|eth8|\n-w|10|connection|up|uuid|33-cc|ifname|eth8|\n"));
    EXPECT_FALSE(set_name_servers("eth9", 1, 2));
}

}  // namespace
}  // namespace platform
