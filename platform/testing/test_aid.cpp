#include "platform/testing/test_aid.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "platform/drawing/module/module.h"

namespace zntest {
namespace {

constexpr int kParentFd = 3;  // where a second process finds its end of the channel
constexpr char kPartOption[] = "--part=";

std::map<std::string, std::function<int(Channel&)>>& parts() {
    static std::map<std::string, std::function<int(Channel&)>> all;
    return all;
}

std::vector<std::string> own_arguments;

[[noreturn]] void fail(const char* what) {
    perror(what);
    abort();
}

}  // namespace

Channel::~Channel() { close(fd_); }

bool Channel::say(const std::string& line) {
    const std::string text = line + "\n";
    size_t sent = 0;
    while (sent < text.size()) {
        const ssize_t n = send(fd_, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        sent += n;
    }
    return true;
}

std::string Channel::hear() {
    for (;;) {
        const size_t end = pending_.find('\n');
        if (end != std::string::npos) {
            std::string line = pending_.substr(0, end);
            pending_.erase(0, end + 1);
            return line;
        }
        pollfd ready{fd_, POLLIN, 0};
        const int found = poll(&ready, 1, 240'000);
        if (found < 0 && errno == EINTR) continue;
        if (found <= 0) return "";
        char block[4096];
        const ssize_t n = recv(fd_, block, sizeof block, 0);
        if (n <= 0) return "";
        pending_.append(block, n);
    }
}

Part::Part(const char* name, std::function<int(Channel&)> body) { parts()[name] = std::move(body); }

const std::vector<std::string>& part_arguments() { return own_arguments; }

Process::Process(const std::string& part, const std::vector<std::string>& arguments,
                 const std::string& root) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) fail("socketpair");
    fd_ = ends[0];

    // Everything that allocates happens before the fork: another thread may hold the heap's lock.
    const std::string option = kPartOption + part;
    std::vector<char*> argv = {const_cast<char*>("/proc/self/exe"),
                               const_cast<char*>(option.c_str())};
    for (const std::string& text : arguments) argv.push_back(const_cast<char*>(text.c_str()));
    argv.push_back(nullptr);
    const std::string root_setting = "ZORVANE_ROOT=" + root;
    std::vector<char*> envp;
    for (char** text = environ; *text; ++text) {
        if (root.empty() || strncmp(*text, "ZORVANE_ROOT=", 13) != 0) envp.push_back(*text);
    }
    if (!root.empty()) envp.push_back(const_cast<char*>(root_setting.c_str()));
    envp.push_back(nullptr);

    const pid_t parent = getpid();
    pid_ = fork();
    if (pid_ < 0) fail("fork");
    if (pid_ == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (getppid() != parent) _exit(1);
        if (ends[1] == kParentFd) {
            fcntl(kParentFd, F_SETFD, 0);
        } else if (dup2(ends[1], kParentFd) < 0) {
            _exit(1);
        }
        execve("/proc/self/exe", argv.data(), envp.data());
        _exit(127);
    }
    close(ends[1]);
}

Process::~Process() {
    if (pid_ > 0) kill();
}

void Process::kill() {
    if (pid_ <= 0) return;
    ::kill(pid_, SIGKILL);
    wait();
}

void Process::stop() {
    if (pid_ <= 0) return;  // a signal to -1 would stop every process of the machine
    ::kill(pid_, SIGSTOP);
    // WNOWAIT keeps the reported state for later calls: a second stop() returns at once, and wait()
    // still gets the exit status.
    siginfo_t news;
    while (waitid(P_PID, pid_, &news, WSTOPPED | WEXITED | WNOWAIT) != 0 && errno == EINTR) {
    }
}

void Process::resume() {
    if (pid_ > 0) ::kill(pid_, SIGCONT);
}

int Process::wait() {
    if (pid_ <= 0) return -1;
    int status = 0;
    while (waitpid(pid_, &status, 0) < 0) {
        if (errno != EINTR) fail("waitpid");
    }
    pid_ = -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

TempFolder::TempFolder() {
    const char* base = getenv("TMPDIR");
    // Recordings need a disk's room, and /tmp may be in memory.
    path_ = std::string(base && *base ? base : "/var/tmp") + "/zntest-XXXXXX";
    if (!mkdtemp(path_.data())) fail("mkdtemp");
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}

// Windows of tests, and of the programs that they start, open on two screens in memory.
static void use_no_screen(const std::string& root) {
    const std::string screens = root + "/screens.json";
    std::ofstream(screens) << R"({"screens": [
        {"name": "first", "x": 0, "y": 0, "width": 1920, "height": 1080,
         "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1},
        {"name": "second", "x": -1280, "y": 0, "width": 1280, "height": 720,
         "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1}]})";
    setenv("QT_QPA_PLATFORM", ("offscreen:configfile=" + screens).c_str(), 1);
    setenv("ZORVANE_SCREENS", "1920x1080 1280x720-1280+0", 1);
    setenv("XDG_RUNTIME_DIR", root.c_str(), 1);
}

int run_program(int argc, char** argv, int (*run)(int argc, char** argv)) {
    const size_t option = strlen(kPartOption);
    if (argc > 1 && strncmp(argv[1], kPartOption, option) == 0) {
        const auto part = parts().find(argv[1] + option);
        if (part == parts().end()) {
            fprintf(stderr, "no part named %s\n", argv[1] + option);
            return 1;
        }
        own_arguments.assign(argv + 2, argv + argc);
        Channel parent(kParentFd);
        return part->second(parent);
    }
    TempFolder root;
    setenv("ZORVANE_ROOT", root.path().c_str(), 1);
    use_no_screen(root.path());
    setenv("ZORVANE_SOUND", "none", 1);  // the developer's speakers and mixer are left alone
    return platform::run_beside_pictures([&] { return run(argc, argv); });
}

}  // namespace zntest
