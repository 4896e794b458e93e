#include "platform/shell/boot_service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/shell/user_folders.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

std::string read_file(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::string live_at_home() {
    const std::string home = zntest::part_arguments()[0];
    setenv("PATH", (home + ":" + getenv("PATH")).c_str(), 1);
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
        setenv(name, home.c_str(), 1);
    return home;
}

// Stand-ins for the system's tools write down what they are asked, and then do `also`.
void put_tools(const std::string& home, const std::string& also) {
    for (const char* tool : {"systemctl", "loginctl"}) {
        std::ofstream(home + "/" + tool) << "#!/bin/sh\ncase $1 in show-user) test ! -e " + home +
                                                "/new && echo yes; exit ;; esac\necho \"$*\" >>" +
                                                home + "/asked\n" + also + '\n';
        std::filesystem::permissions(home + "/" + tool, std::filesystem::perms::owner_all);
    }
    std::filesystem::create_directories(home + "/systemd/private");
}

const zntest::Part user("a user with services", [](zntest::Channel&) {
    const std::string home = live_at_home(),
                      link = home + "/systemd/user/default.target.wants/shop.service";
    put_tools(home, "test ! -e " + home + "/broken");
    const BootService service = {"shop", "The shop", {"/srv/100% $new/sell", "--all"}, {"Nice=5"}};
    if (!set_boot_service(service, "off").empty() || has_boot_service("shop") ||
        !set_boot_service(service, "").empty() || !has_boot_service("shop")) {
        return 1;
    }
    // The owner has switched the service off. The next call renews its file, and leaves it off.
    std::filesystem::remove(link);
    if (!set_boot_service(service, "").empty()) return 1;
    std::filesystem::create_symlink("/home/before/shop.service", link);
    if (!set_boot_service(service, "").empty()) return 1;
    std::ofstream(home + "/broken").close();
    const bool told =
        !set_boot_service(service, "on").empty() && !set_boot_service(service, "off").empty();
    return told ? 0 : 1;
});

const zntest::Part trial("a second PC of that user", [](zntest::Channel&) {
    live_at_home();
    const BootService service = {"shop", "shop", {"/srv/trial"}};
    const bool taken = has_boot_service("shop") || set_boot_service(service, "").empty() ||
                       set_boot_service(service, "off").empty();
    return taken ? 1 : 0;
});

const zntest::Part installer("installs the shop", [](zntest::Channel&) {
    live_at_home();
    return set_boot_service({"shop", "The shop", {"/srv/sell"}}, "").empty() ? 0 : 1;
});

const zntest::Part heir("has a service", [](zntest::Channel&) {
    live_at_home();
    return has_boot_service("shop") ? 0 : 1;
});

TEST(BootService, IsWrittenAndSwitchedOn) {
    const zntest::TempFolder home, other, next_home;
    const auto file_in = [](const zntest::TempFolder& folder) {
        return folder.path() + "/systemd/user/shop.service";
    };
    const auto run = [](const char* part, const zntest::TempFolder& at, const std::string& root) {
        return zntest::Process(part, {at.path()}, root).wait();
    };
    EXPECT_EQ(run("a user with services", home, home.path() + "/pc"), 0);
    EXPECT_EQ(run("a second PC of that user", home, other.path()), 0);
    std::string service = read_file(file_in(home));
    EXPECT_EQ(service,
              "[Unit]\nDescription=The shop\n\n[Service]\nEnvironment=\"ZORVANE_ROOT=%h/pc\"\n"
              "ExecStartPre=-loginctl enable-linger %u\n"
              "ExecStart=/bin/sh -c 'exec \"$$0\" \"$$@\"' \"/srv/100%% $$new/sell\" \"--all\"\n"
              "SyslogIdentifier=shop\nRestart=on-failure\nRestartSec=5\nNice=5\n\n"
              "[Install]\nWantedBy=default.target\n");
    // Lingering comes first: it is what starts the manager of a user who is not logged in.
    const std::string linger = "enable-linger " + user_name() + '\n',
                      renew = "--user daemon-reload\n",
                      on = linger + renew + "--user enable --now shop.service\n";
    EXPECT_EQ(read_file(home.path() + "/asked"),
              on + renew + on + linger + "--user disable --now shop.service\n");

    // The file of an earlier version, in a home that was copied to another user.
    std::filesystem::create_directories(next_home.path() + "/systemd/user");
    std::ofstream(file_in(next_home)) << service.replace(service.find("%h"), 2, home.path());
    EXPECT_EQ(run("has a service", next_home, next_home.path() + "/pc"), 0);
    EXPECT_EQ(run("has a service", next_home, other.path()), 1);
}

TEST(BootService, IsSwitchedOnWhenItsFirstInstallationWasCutShort) {
    const zntest::TempFolder home;
    const auto install = [&] {
        return zntest::Process("installs the shop", {home.path()}, home.path() + "/pc").wait();
    };
    put_tools(home.path(), "case \"$*\" in *enable\\ --now*) kill -9 $PPID ;; esac");
    EXPECT_EQ(install(), -SIGKILL);
    put_tools(home.path(), "");
    std::filesystem::remove(home.path() + "/asked");
    EXPECT_EQ(install(), 0);
    EXPECT_THAT(read_file(home.path() + "/asked"),
                testing::EndsWith("--user enable --now shop.service\n"));
}

TEST(BootService, IsSwitchedOnWhenTheHomeMovedToANewSystemWithoutItsLinks) {
    const zntest::TempFolder home;
    const auto asked = [&] {
        std::filesystem::remove(home.path() + "/asked");
        zntest::Process("installs the shop", {home.path()}, home.path() + "/pc").wait();
        return read_file(home.path() + "/asked");
    };
    put_tools(home.path(), "");
    const std::string on = "--user enable --now shop.service\n";
    EXPECT_THAT(asked(), testing::EndsWith(on));
    std::filesystem::remove_all(home.path() + "/systemd/user/default.target.wants");
    EXPECT_THAT(asked(), testing::Not(testing::EndsWith(on)));
    std::ofstream(home.path() + "/new").close();
    EXPECT_THAT(asked(), testing::EndsWith(on));
}

}  // namespace
}  // namespace platform
