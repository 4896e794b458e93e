#include "platform/programs/starting/tool.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <stdio.h>
#include <string.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {
namespace {

constexpr int kPatienceMs = 60'000;  // a tool that prints nothing for so long hangs

// -1 when it does not start.
pid_t start_tool(std::vector<std::string>& words, int output, bool tells_errors) {
    std::vector<char*> argv;
    for (std::string& word : words) argv.push_back(word.data());
    argv.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (!tells_errors)
        posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t pid;
    const int error = posix_spawnp(&pid, argv[0], &files, nullptr, argv.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    if (error && tells_errors) fprintf(stderr, "%s: %s\n", argv[0], strerror(error));
    return error ? -1 : pid;
}

}  // namespace

std::optional<std::string> run_tool(std::vector<std::string> words, bool tells_errors) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    const pid_t pid = start_tool(words, ends[1], tells_errors);
    close(ends[1]);
    std::string printed;
    for (pollfd output = {ends[0], POLLIN, 0}; pid > 0;) {
        if (TEMP_FAILURE_RETRY(poll(&output, 1, kPatienceMs)) <= 0) {
            kill(pid, SIGKILL);
            break;
        }
        char block[1024];
        const ssize_t size = TEMP_FAILURE_RETRY(read(ends[0], block, sizeof block));
        if (size <= 0) break;
        printed.append(block, size);
    }
    close(ends[0]);
    int status = 1;
    if (pid > 0) TEMP_FAILURE_RETRY(waitpid(pid, &status, 0));
    return status == 0 ? std::optional(printed) : std::nullopt;
}

}  // namespace platform
