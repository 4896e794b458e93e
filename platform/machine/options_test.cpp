#include "platform/machine/options.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {
namespace {

TEST(Options, OnlyTheWordOnAllowsSomething) {
    const std::string path = root_folder() + "/options";
    unlink(path.c_str());
    unlink((root_folder() + "/last-good/options").c_str());
    Options now = options();
    EXPECT_FALSE(now.set_clock || now.set_network || now.power || now.empty_passwords);
    EXPECT_EQ(now.crash_report_host, "");
    EXPECT_EQ(access(path.c_str(), F_OK), 0);

    replace_file(path,
                 "clock on\r\n# power on\nnetwork yes\nempty-passwords on please\n"
                 "crash-reports reports.example\n");
    now = options();
    EXPECT_TRUE(now.set_clock);
    EXPECT_FALSE(now.set_network || now.power || now.empty_passwords);
    EXPECT_EQ(now.crash_report_host, "reports.example");
    replace_file(path, "# nothing\n");
}

TEST(Options, ASlipOrALostFileEndsLoginsWithoutAPassword) {
    const std::string path = root_folder() + "/options";
    for (const char* text : {"clock on\nempty-passwords of\n", "clock on\nempty-passwords o", "",
                             "Clock on\npasswords off\n"}) {
        SCOPED_TRACE(text);
        replace_file(path, "clock on\nempty-passwords on\n");
        EXPECT_TRUE(options().empty_passwords);
        replace_file(path, text);
        for (int reading = 0; reading < 2; ++reading) {
            EXPECT_FALSE(options().empty_passwords);
            EXPECT_TRUE(options().set_clock) << "what is no door stays as it was";
        }
    }
    replace_file(path, "# nothing\n");
}

}  // namespace
}  // namespace platform
