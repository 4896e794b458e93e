#include "programs/webctl/console_start.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>
#include <sstream>

#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

TEST(ConsoleStart, TheLineComesByTheStandardInputAndAFailureIsTold) {
    const zntest::TempFolder folder;
    const std::string heard = folder.path() + "/heard";
    const std::string script = "#!/bin/sh\necho \"$*\" > " + heard + "\ncat >> " + heard + "\n";
    const struct {
        std::string program;
        mode_t mode;
        const char16_t* told;
    } cases[] = {
        {script, 0700, nullptr},  // ends at once, and reports success
        {script + "exit 1\n", 0700, u"The watch console has not opened its window."},
        {script, 0600, u"The operating system denied access to the specified file."},
        {"no program", 0700, u"The program file is damaged."},
        {"", 0, u"The specified file was not found."},
    };
    const std::string file = folder.path() + "/console";
    for (const auto& [program, mode, told] : cases) {
        unlink(file.c_str());
        if (mode) std::ofstream(file) << program;
        chmod(file.c_str(), mode);
        const char16_t* const text =
            start_console(platform::suite_path(file), {u"1.2.3.4", u"ann", u"a \"secret\"", 12000},
                          [] { return false; });
        EXPECT_EQ(std::u16string(text ? text : u""), told ? told : u"") << program;
    }
    std::stringstream text;
    text << std::ifstream(heard).rdbuf();
    EXPECT_EQ(text.str(), "-\n-a:\"1.2.3.4\" -p:\"12000\" -i:\"ann\" -w:\"a \"\"secret\"\"\"\n");
}

}  // namespace
}  // namespace zn
