#include "platform/programs/versions/successor.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>
#include <thread>

#include "platform/testing/test_aid.h"

namespace platform {
namespace {

// Writes the script that this test's processes (zntest::Part) execute as their successor. It has
// their name, which is "exe" because they are started as /proc/self/exe.
void write_successor(const std::string& root, const std::string& text) {
    const std::string file = root + "/c/zorvane/exe";
    std::ofstream(file) << text;
    chmod(file.c_str(), 0700);
}

const zntest::Part installer("installs", [](zntest::Channel& parent) {
    const ProgramHold hold, second;
    parent.say(hold.is_mine() ? "holds" : "");
    parent.hear();
    return 0;
});

const zntest::Part program("makes way", [](zntest::Channel& parent) {
    parent.say(are_programs_held() ? "held" : "free");
    char name[] = "program", code[] = "7";
    char* arguments[] = {name, code, nullptr};
    become_successor(arguments);  // none is planned
    plan_successor();
    become_successor(arguments);
    return 1;
});

const zntest::Part hanging("hangs", [](zntest::Channel& parent) {
    std::thread([] {
        plan_successor();
        end_at_once();
    }).detach();
    parent.hear();
    return 1;
});

TEST(Successor, ComesAtOnceAfterAProgramThatHangs) {
    const zntest::TempFolder root;
    // The program that hangs must not wait for the installer before it starts its successor,
    // because the installer may be waiting for that program.
    zntest::Process installer("installs", {}, root.path());
    ASSERT_EQ(installer.hear(), "holds");
    write_successor(root.path(), "#!/bin/sh\nexit $2\n");
    EXPECT_EQ(zntest::Process("hangs", {"7"}, root.path()).wait(), 7);
}

TEST(Successor, IsTheFileThatLiesThereOnceTheInstallerHasGone) {
    const zntest::TempFolder root;
    zntest::Process holder("installs", {}, root.path());
    ASSERT_EQ(holder.hear(), "holds");
    write_successor(root.path(), "#!/bin/sh\nexit 2\n");
    zntest::Process old("makes way", {}, root.path());
    ASSERT_EQ(old.hear(), "held");
    write_successor(root.path(), "#!/bin/sh\nexit $1\n");
    holder.kill();
    EXPECT_EQ(old.wait(), 7);
    EXPECT_EQ(zntest::Process("makes way", {}, root.path()).hear(), "free");
}

}  // namespace
}  // namespace platform
