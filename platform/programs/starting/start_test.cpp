#include "platform/programs/starting/start.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

constexpr char kScript[] = "#!/bin/sh\necho \"$ZORVANE_ROOT $1\" >told.new && mv told.new told\n";

const zntest::Part starter("starts a program", [](zntest::Channel& parent) {
    const std::string folder = native_path(kProgramFolder);
    std::ofstream(folder + "/tell") << kScript;
    std::filesystem::permissions(folder + "/tell", std::filesystem::perms::owner_all);
    if (start_program(u"missing") || !start_program(u"TELL", {u"a; b"})) return 1;
    while (access((folder + "/told").c_str(), F_OK) != 0) usleep(1000);
    std::string told;
    std::getline(std::ifstream(folder + "/told"), told);
    parent.say(told);
    return 0;
});

TEST(StartProgram, RunsItOnTheSamePc) {
    const zntest::TempFolder root;
    zntest::Process program("starts a program", {}, std::filesystem::relative(root.path()));
    EXPECT_EQ(program.hear(), root.path() + " a; b");
}

}  // namespace
}  // namespace platform
