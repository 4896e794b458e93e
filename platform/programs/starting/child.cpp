#include "platform/programs/starting/child.h"

#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <future>
#include <sstream>
#include <utility>

#include "platform/files/entries.h"
#include "platform/kernel/make_thread.h"
#include "platform/programs/starting/command.h"

namespace platform {
namespace {

// A file in memory: unlike a pipe it takes a text of any length, and nobody has to feed it.
int file_with(std::string_view text) {
    const int file = memfd_create("input", MFD_CLOEXEC);
    if (file >= 0 && (write(file, text.data(), text.size()) != static_cast<ssize_t>(text.size()) ||
                      lseek(file, 0, SEEK_SET) != 0)) {
        close(file);
        return -1;
    }
    return file;
}

int milliseconds_until(std::chrono::steady_clock::time_point end) {
    const auto left =
        std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
    return std::clamp<int64_t>(left.count(), 0, INT32_MAX);
}

// The processes of the group that still run, except its leader.
std::vector<pid_t> others_in_group(pid_t group) {
    std::vector<pid_t> others;
    if (group <= 0) return others;
    for (const std::string& name : names_in("/proc")) {
        std::string line;
        std::getline(std::ifstream("/proc/" + name + "/stat"), line);
        const size_t behind_name = line.rfind(')');
        if (behind_name == line.npos) continue;
        std::istringstream fields(line.substr(behind_name + 1));
        char state = 0;
        pid_t parent = 0, its_group = 0;
        fields >> state >> parent >> its_group;
        const pid_t process = atoi(name.c_str());
        if (its_group == group && process != group && state != 'Z') others.push_back(process);
    }
    return others;
}

// In the child of a fork.
[[noreturn]] void become(const Command& command, int input, pid_t starter, int failures) {
    setsid();
    if (starter) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (getppid() != starter) _exit(1);  // the starter died before prctl()
    }
    const int error = dup2(input, STDIN_FILENO) < 0 ? errno : command.execute();
    _exit(write(failures, &error, sizeof error) == sizeof error);
}

}  // namespace

ChildProgram::~ChildProgram() {
    if (life_ == Life::kAsStarter) end();
    if (pidfd_ >= 0) close(pidfd_);
    if (pid_ > 0) waitpid(pid_, nullptr, WNOHANG);
}

int ChildProgram::start(std::u16string_view path, const std::vector<std::u16string>& arguments,
                        std::string_view input, Life life) {
    life_ = life;
    if (life == Life::kOfItsOwn) return launch(path, arguments, input, life);
    // The system tells a child that its starter has gone as soon as the *thread* that made it ends.
    // So it is started on a thread that stays as long as the child.
    std::promise<int> result;
    std::future<int> error = result.get_future();
    const bool kept = make_thread(keeper_, [&, this, result = std::move(result)]() mutable {
        const int failure = launch(path, arguments, input, life);
        result.set_value(failure);
        if (failure == 0) wait_for_end();
    });
    return kept ? error.get() : EAGAIN;
}

int ChildProgram::launch(std::u16string_view path, const std::vector<std::u16string>& arguments,
                         std::string_view input, Life life) {
    const Command command(path, arguments);
    if (!command.exists()) return ENOENT;
    int ends[2];  // closed without a word when exec succeeds
    if (pipe2(ends, O_CLOEXEC) != 0) return errno;
    const int text = file_with(input);
    int error = errno;
    const pid_t starter = life == Life::kAsStarter ? getpid() : 0;
    const pid_t pid = text < 0 ? -1 : fork();
    if (pid == 0) become(command, text, starter, ends[1]);
    if (pid < 0 && text >= 0) error = errno;
    if (text >= 0) close(text);
    close(ends[1]);
    ssize_t heard = 0;
    while (pid > 0 && (heard = read(ends[0], &error, sizeof error)) < 0 && errno == EINTR) {
    }
    close(ends[0]);
    if (pid > 0 && heard == 0) {
        pidfd_ = syscall(SYS_pidfd_open, pid, 0);
        error = errno;
        if (pidfd_ >= 0) {
            pid_ = pid;
            return 0;
        }
        kill(pid, SIGKILL);
    }
    if (pid > 0) waitpid(pid, nullptr, 0);
    return error;
}

void ChildProgram::wait_for_end() const {
    siginfo_t info;
    while (waitid(P_PID, pid_, &info, WEXITED | WNOWAIT) != 0 && errno == EINTR) {
    }
}

std::optional<int> ChildProgram::wait(std::chrono::milliseconds limit) {
    const auto last = std::chrono::steady_clock::now() + limit;
    pollfd ended{pidfd_, POLLIN, 0};
    while (pid_ > 0) {
        const int found = poll(&ended, 1, milliseconds_until(last));
        if (found == 0) break;
        if (found < 0) continue;
        siginfo_t info;
        if (waitid(P_PID, pid_, &info, WEXITED | WNOWAIT) != 0) break;
        return info.si_code == CLD_EXITED ? info.si_status : 128 + info.si_status;
    }
    return {};
}

bool ChildProgram::wait_for_others(std::chrono::milliseconds limit) const {
    const auto last = std::chrono::steady_clock::now() + limit;
    for (std::vector<pid_t> others; !(others = others_in_group(pid_)).empty();) {
        pollfd ended{static_cast<int>(syscall(SYS_pidfd_open, others[0], 0)), POLLIN, 0};
        const bool in_time = ended.fd < 0 || poll(&ended, 1, milliseconds_until(last)) != 0;
        if (ended.fd >= 0) close(ended.fd);
        if (!in_time) return false;
    }
    return true;
}

void ChildProgram::end() {
    if (pid_ > 0) kill(-pid_, SIGKILL);
    if (keeper_.joinable()) keeper_.join();
    if (pid_ > 0) waitpid(pid_, nullptr, 0);
    pid_ = 0;
}

}  // namespace platform
