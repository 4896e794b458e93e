// A new version that the operator brings to the PC himself.
#include <gtest/gtest.h>

#include "app/common/programs/programs.h"
#include "common/archives/archive.h"
#include "common/files/fs.h"
#include "common/registry/registry.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/windows/message.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr std::string_view kInfo = "\n2.0.0.0.1\n2026-12-26 12:00:00\nMODEL=DVR16\nTYPE=SERVER\n",
                           kInstaller = "#!/bin/sh\nexit 1\n";

void make_package(const char16_t* path, const std::string& make) {
    const std::string info = make + std::string(kInfo);
    fs_mak_dir(u"C:\\made");
    fs_replace_file(u"C:\\made\\SetupInfo.txt", info.data(), info.size());
    fs_replace_file(u"C:\\made\\setup.exe", kInstaller.data(), kInstaller.size());
    ASSERT_EQ(ZipComprs().Compress(path, u"C:\\made"), 0);
}

TEST(Operator, ChoosesAPackageAndIsToldWhyItDoesNotFit) {
    // Without a port in this file, the system chooses one.
    constexpr std::string_view kPort = "<proj/>";
    fs_replace_file(u"DoduzidEdedoPort.xml", kPort.data(), kPort.size());
    make_package(u"C:\\other.zip", "other");
    make_package(u"C:\\broken.zip", "Tessaro");
    fs_replace_file(u"C:\\noise.zip", kInfo.data(), kInfo.size());
    set_reg_str(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Zorvane", u"OEM", u"TQM");

    zntest::Driver agent("znupagent");
    agent.wait_until("the agent is there", [] { return GetUpAgentApp() != nullptr; });
    for (const auto& [file, answer] :
         {std::pair("C:\\noise.zip", "Invalid ZIP file."),
          {"C:\\other.zip", "This package is for recorders of another make."},
          {"C:\\broken.zip", "The new version was not installed. The installer has failed."}}) {
        platform::post_message(GetUpAgentApp(), g_uUpgradeMsg, 0, 0);
        agent.click("IDP_FILE/IDC_FILE_NAME");
        agent.type(file);
        agent.key("Enter");
        agent.wait_text("IDC_MSGBOX_TEXT", answer);
        agent.key("Enter");
        agent.wait_gone("IDP_MSGBOX");
    }
}

}  // namespace
}  // namespace zn
