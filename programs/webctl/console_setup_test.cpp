#include "programs/webctl/console_setup.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>

#include "platform/files/paths.h"
#include "platform/registry/registry.h"
#include "platform/testing/test_aid.h"
#include "platform/testing/web_server.h"
#include "programs/webctl/test_maker.h"

namespace zn {
namespace {

constexpr char kVersionPath[] = "/install/VornWebDVR.ini",
               kInstallerPath[] = "/install/install.exe";

std::string version_file(const std::string& version) {
    return "[VERSION_INFO]\nversion=" + version + "\n";
}

// Unpacks a console, and ends with the last command.
std::string installer(const std::string& version, const std::string& last = "exit 0") {
    return "#!/bin/sh\nfolder=${0%/*}/VornWebDVR; echo >\"$folder/" + version +
           "\"; echo >\"$folder/znkrostdwebwch\"; printf '[VERSION_INFO]\\nversion=" + version +
           "\\n' >\"$folder/VornWebDVR.ini\"\n" + last + "\n";
}

class ConsoleSetupTest : public testing::Test {
 protected:
    ConsoleSetupTest() {
        std::ofstream(signer_) << maker_.signer();
        publish("one");
    }
    ~ConsoleSetupTest() override { std::filesystem::remove_all(brand_folder_); }

    void publish(const std::string& version) {
        answer(kVersionPath, zntest::WebServer::good(version_file(version)));
        answer(kInstallerPath, zntest::WebServer::good(maker_.sign(installer(version))));
    }

    void answer(const std::string& path, const std::string& text) {
        const std::lock_guard lock(mutex_);
        answers_[path] = text;
    }

    // What the user is told; "" when the console is ready.
    std::u16string set_up(bool is_stopped = false) {
        const ConsoleSetup setup =
            set_up_console(server_.address(), [=] { return is_stopped; }, signer_);
        return setup.message ? setup.message : setup.is_ready ? u"" : u"stopped";
    }

    std::vector<std::string> installed_files() const {
        std::vector<std::string> names;
        std::error_code error;
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator(brand_folder_, error))
            names.push_back(entry.path().lexically_relative(brand_folder_));
        std::ranges::sort(names);
        return names;
    }

    const TestMaker maker_{1};
    const zntest::TempFolder folder_;
    const std::string signer_ = folder_.path() + "/signer";
    const std::string brand_folder_ = platform::native_path(u"C:\\Program Files\\Vorn");

 private:
    std::mutex mutex_;  // guards the answers
    std::map<std::string, std::string> answers_;
    const zntest::WebServer server_{[this](const std::string& path) {
        const std::lock_guard lock(mutex_);
        return answers_[path];
    }};
};

using Names = std::vector<std::string>;

constexpr char kProgram[] = "VornWebDVR/znkrostdwebwch";

TEST_F(ConsoleSetupTest, TheRecordersVersionReplacesAnyOther) {
    EXPECT_EQ(set_up(), u"");
    const Names first = {"VornWebDVR", "VornWebDVR/VornWebDVR.ini", "VornWebDVR/one", kProgram};
    EXPECT_EQ(installed_files(), first);
    const auto entry = platform::read_registry(
        platform::HKEY_LOCAL_MACHINE,
        u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\VornWebDVR", u"UnInstallString");
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->text(), u"C:\\Program Files\\Vorn\\VornWebDVR\\UnInstall.exe");

    answer(kInstallerPath, "");  // the version is the same, so nothing fetches the installer
    EXPECT_EQ(set_up(), u"");
    publish("another");
    EXPECT_EQ(set_up(true), u"stopped");
    EXPECT_EQ(installed_files(), first);
    for (const char* state : {"old", "without its program"}) {
        EXPECT_EQ(set_up(), u"") << state;
        EXPECT_EQ(installed_files(), (Names{"VornWebDVR", "VornWebDVR/VornWebDVR.ini",
                                            "VornWebDVR/another", kProgram}))
            << state;
        std::filesystem::remove(brand_folder_ + "/" + kProgram);
    }
}

TEST_F(ConsoleSetupTest, WhatFailsIsToldAndLeavesNothingAndTheNextTryWorks) {
    constexpr char16_t kNoInstaller[] =
        u"The recorder did not send the console. Does it still run?";
    constexpr char16_t kFailed[] = u"install failed";
    const auto good = [](const std::string& text) { return zntest::WebServer::good(text); };
    std::string changed = maker_.sign(installer("one"));
    changed[changed.find("one")] = '0';
    const std::pair<std::string, std::u16string_view> cases[] = {
        {"", kNoInstaller},  // the recorder has died
        {good(changed).substr(0, 200), kNoInstaller},
        {"HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n", kNoInstaller},
        {good("<html>Please log in</html>"), kFailed},
        {good(installer("one")), kFailed},
        {good(changed), kFailed},
        {good(TestMaker(2).sign(installer("one"))), kFailed},
        {good(maker_.sign(installer("one", "exit 2"))), kFailed},
        {good(maker_.sign(installer("one", "kill -9 $$"))), kFailed},
    };
    for (const auto& [text, message] : cases) {
        answer(kInstallerPath, text);
        EXPECT_EQ(set_up(), message) << text;
        EXPECT_EQ(installed_files(), Names{}) << text;
    }
    publish("one");
    EXPECT_EQ(set_up(), u"");
}

TEST_F(ConsoleSetupTest, AnInstalledConsoleStaysWhenTheRecorderTellsNoVersion) {
    EXPECT_EQ(set_up(), u"");
    const Names files = installed_files();
    answer(kVersionPath, "");
    EXPECT_EQ(set_up(), u"The recorder does not answer. Does it still run?");
    answer(kVersionPath, zntest::WebServer::good("<html></html>"));
    EXPECT_EQ(set_up(), u"The recorder does not say which console it has.");
    EXPECT_EQ(installed_files(), files);
}

}  // namespace
}  // namespace zn
