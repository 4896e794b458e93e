#include "platform/programs/starting/child.h"

#include <errno.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/starting/start.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

using std::chrono::milliseconds;
constexpr milliseconds kLong = std::chrono::minutes(2);

std::string program_folder() { return native_path(kProgramFolder) + '/'; }

void write_program(const std::string& name, const std::string& text, int mode = 0700) {
    std::ofstream(program_folder() + name) << text;
    chmod((program_folder() + name).c_str(), mode);
}

// Programs, and a pipe that stays open as long as one of them lives.
class Line {
 public:
    Line() {
        write_program("hold", "#!/bin/sh\nexec 9>line\necho >&9\nexec sleep 1000\n");
        write_program("two", "#!/bin/sh\nexec 9>line\nsleep 1000 &\necho >&9\nwait\n");
        write_program("wait", "#!/bin/sh\nexec 9>line\necho >&9\nread word <go\necho >&9\n");
        write_program("leave", "#!/bin/sh\nexec 9>line\n(read word <go) &\necho >&9\nexit 0\n");
        for (const char* name : {"line", "go"}) mkfifo((program_folder() + name).c_str(), 0600);
    }
    ~Line() { close(line_); }
    // 1 when a program has sent a word, 0 when all programs are gone. The first call also
    // waits until a program has opened the pipe.
    ssize_t hear() {
        if (line_ < 0) line_ = open((program_folder() + "line").c_str(), O_RDONLY);
        char word;
        return read(line_, &word, 1);
    }

 private:
    int line_ = -1;
};

TEST(ChildProgram, GetsItsInputAndTellsItsEnd) {
    write_program("end", "#!/bin/sh\nread code\ntest $code = 9 && kill -9 $$\nexit $code\n");
    for (const auto& [input, code] : {std::pair("7\n", 7), {"0\n", 0}, {"9\n", 128 + SIGKILL}}) {
        ChildProgram program;
        ASSERT_EQ(program.start(u"end", {}, input), 0);
        EXPECT_EQ(program.wait(kLong), code);
        EXPECT_EQ(program.wait(kLong), code);
    }
}

TEST(ChildProgram, TellsWhyItCouldNotStart) {
    write_program("closed", "#!/bin/sh\n", 0600);
    write_program("noise", "\x7f\x45nothing that runs");
    for (const auto& [name, error] :
         {std::pair(u"missing", ENOENT), {u"closed", EACCES}, {u"noise", ENOEXEC}}) {
        ChildProgram program;
        EXPECT_EQ(program.start(name), error);
        EXPECT_FALSE(program.wait(kLong));
    }
}

const zntest::Part keeper("keeps a program", [](zntest::Channel& parent) {
    Line line;
    ChildProgram program;
    const bool own = zntest::part_arguments()[0] == "own";
    // The thread that starts the program ends at once. That must not end the program, because its
    // starter is this whole process.
    std::thread([&] {
        program.start(own ? u"wait" : u"hold", {}, {},
                      own ? ChildProgram::Life::kOfItsOwn : ChildProgram::Life::kAsStarter);
    }).join();
    line.hear();
    parent.say(program.wait(milliseconds(20)) ? "ended" : "runs");
    parent.hear();
    return 0;
});

TEST(ChildProgram, EndsWithAllThatItHasStarted) {
    Line line;
    ChildProgram program;
    ASSERT_EQ(program.start(u"two"), 0);
    EXPECT_EQ(line.hear(), 1);
    EXPECT_FALSE(program.wait(milliseconds(20)));
    program.end();
    EXPECT_EQ(line.hear(), 0);
}

TEST(ChildProgram, TellsWhenWhatItHasLeftBehindHasEndedToo) {
    Line line;
    ChildProgram program;
    ASSERT_EQ(program.start(u"leave"), 0);
    EXPECT_EQ(line.hear(), 1);
    EXPECT_EQ(program.wait(kLong), 0);
    EXPECT_FALSE(program.wait_for_others(milliseconds(20)));
    std::ofstream(program_folder() + "go") << "on\n";
    EXPECT_TRUE(program.wait_for_others(kLong));
}

TEST(ChildProgram, EndsWithItsStarterUnlessItHasALifeOfItsOwn) {
    for (const bool own : {false, true}) {
        const zntest::TempFolder root;
        zntest::Process starter("keeps a program", {own ? "own" : "with"}, root.path());
        ASSERT_EQ(starter.hear(), "runs");
        const std::string folder = root.path() + "/c/zorvane/";
        const int line = open((folder + "line").c_str(), O_RDONLY);
        starter.kill();
        char word;
        if (own) {
            std::ofstream(folder + "go") << "on\n";
            EXPECT_EQ(read(line, &word, 1), 1);
        }
        EXPECT_EQ(read(line, &word, 1), 0);
        close(line);
    }
}

TEST(SystemProgram, IsFoundByPath) {
    const std::u16string shell = system_program("sh");
    EXPECT_NE(find_path(shell), "");
    EXPECT_EQ(system_program("no-such-program"), u"");
}

}  // namespace
}  // namespace platform
