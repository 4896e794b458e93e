// What tests of several processes need: a PC of their own, and further programs on it.
//
// Each test program runs under its own ZORVANE_ROOT. A second process is the test program itself,
// started again to run one part that a test file has registered:
//
//     static const zntest::Part holder("holder", [](zntest::Channel& parent) {
//         ... parent.say("ready"); parent.hear(); ...
//         return 0;
//     });
//     zntest::Process other("holder");
//     ASSERT_EQ(other.hear(), "ready");
//     other.kill();
//
// The two sides keep step by the lines that they exchange, never by sleeping.
#pragma once

#include <sys/types.h>

#include <functional>
#include <string>
#include <vector>

namespace zntest {

// Lines of text between a test and its second process.
class Channel {
 public:
    explicit Channel(int fd) : fd_(fd) {}
    ~Channel();
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;

    // False when the other side is gone.
    bool say(const std::string& line);
    // The next line; "" when the other side is gone or said nothing for four minutes.
    std::string hear();

 protected:
    Channel() = default;
    int fd_ = -1;

 private:
    std::string pending_;
};

// A part begins as the only thread of its process, because only such a process may create a user
// namespace. A part that draws text or opens windows wraps its body in
// platform::run_beside_pictures.
class Part {
 public:
    Part(const char* name, std::function<int(Channel& parent)> body);
};

// What the parent passed to this part (empty in the test itself).
const std::vector<std::string>& part_arguments();

class Process : public Channel {
 public:
    // Under another root folder the process is on another PC.
    explicit Process(const std::string& part, const std::vector<std::string>& arguments = {},
                     const std::string& root = "");
    // Kills what still runs.
    ~Process();

    pid_t pid() const { return pid_; }
    void kill();    // SIGKILL, and waits for the end
    void stop();    // SIGSTOP, and waits until it stands still
    void resume();  // SIGCONT
    // Waits for the end: the exit code, or -signal.
    int wait();

 private:
    pid_t pid_ = -1;
};

// A folder, empty at first, that is deleted with this object.
class TempFolder {
 public:
    TempFolder();
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;
    const std::string& path() const { return path_; }

 private:
    std::string path_;
};

// What the main of a test or benchmark program does: runs a part, or everything under a root of its
// own.
int run_program(int argc, char** argv, int (*run)(int argc, char** argv));

}  // namespace zntest
