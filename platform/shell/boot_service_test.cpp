#include "platform/shell/boot_service.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

std::string read_file(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Stand-ins for the system's tools write down what they are asked.
const zntest::Part user("a user with services", [](zntest::Channel&) {
    const std::string home = zntest::part_arguments()[0];
    for (const char* tool : {"systemctl", "loginctl"}) {
        std::ofstream(home + "/" + tool) << "#!/bin/sh\necho \"$*\" >>" + home + "/asked\n"
                                         << "test ! -e " + home + "/broken\n";
        std::filesystem::permissions(home + "/" + tool, std::filesystem::perms::owner_all);
    }
    setenv("PATH", (home + ":" + getenv("PATH")).c_str(), 1);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    setenv("XDG_RUNTIME_DIR", home.c_str(), 1);
    std::filesystem::create_directories(home + "/systemd/private");
    const BootService service = {"shop", "The shop", {"/srv/100% $new/sell", "--all"}, {"Nice=5"}};
    // The second time it is renewed, and stays as its owner has left it.
    if (has_boot_service("shop") || !set_boot_service(service, "").empty() ||
        !has_boot_service("shop") || !set_boot_service(service, "").empty()) {
        return 1;
    }
    std::ofstream(home + "/broken").close();
    const bool told =
        !set_boot_service(service, "on").empty() && !set_boot_service(service, "off").empty();
    return told ? 0 : 1;
});

const zntest::Part trial("a second PC of that user", [](zntest::Channel&) {
    const std::string home = zntest::part_arguments()[0];
    setenv("PATH", (home + ":" + getenv("PATH")).c_str(), 1);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    const BootService service = {"shop", "shop", {"/srv/trial"}};
    const bool taken = has_boot_service("shop") || set_boot_service(service, "").empty() ||
                       set_boot_service(service, "off").empty();
    return taken ? 1 : 0;
});

TEST(BootService, IsWrittenAndSwitchedOn) {
    const zntest::TempFolder home, root;
    EXPECT_EQ(zntest::Process("a user with services", {home.path()}, root.path()).wait(), 0);
    const zntest::TempFolder other;
    EXPECT_EQ(zntest::Process("a second PC of that user", {home.path()}, other.path()).wait(), 0);
    EXPECT_EQ(
        read_file(home.path() + "/systemd/user/shop.service"),
        "[Unit]\nDescription=The shop\n\n[Service]\nEnvironment=\"ZORVANE_ROOT=" + root.path() +
            "\"\nExecStart=\"/srv/100%% $$new/sell\" \"--all\"\n"
            "Restart=on-failure\nRestartSec=5\nNice=5\n\n[Install]\nWantedBy=default.target\n");
    // Lingering comes first: it is what starts the manager of a user who is not logged in.
    const std::string linger = std::string("enable-linger ") + getpwuid(getuid())->pw_name + '\n';
    EXPECT_EQ(read_file(home.path() + "/asked"),
              linger + "--user daemon-reload\n--user enable --now shop.service\n" +
                  "--user daemon-reload\n" + linger + "--user disable --now shop.service\n");
}

}  // namespace
}  // namespace platform
