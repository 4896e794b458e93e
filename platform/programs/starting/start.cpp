#include "platform/programs/starting/start.h"

#include <errno.h>
#include <fcntl.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>

#include "platform/files/paths.h"
#include "platform/programs/starting/command.h"

namespace platform {
namespace {

// In the child of a fork. A grandchild belongs to nobody here, so nobody has to wait for its end.
[[noreturn]] void become(const Command& command, int failures) {
    setsid();
    const pid_t child = fork();
    if (child == 0) command.execute();
    const char failed = 1;
    _exit(child <= 0 && write(failures, &failed, 1) == 1);
}

}  // namespace

bool start_program(std::u16string_view path, const std::vector<std::u16string>& arguments) {
    const Command command(path, arguments);
    if (!command.exists()) return false;

    // A byte in this pipe means that the program could not be started. If it was started, the pipe
    // closes without a byte, and read() returns 0.
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    const pid_t pid = fork();
    if (pid == 0) become(command, ends[1]);
    close(ends[1]);
    char failed;
    ssize_t heard = -1;
    while (pid > 0 && (heard = read(ends[0], &failed, 1)) < 0 && errno == EINTR) {
    }
    close(ends[0]);
    while (pid > 0 && waitpid(pid, nullptr, 0) < 0 && errno == EINTR) {
    }
    return heard == 0;
}

std::u16string system_program(std::string_view name) {
    const char* path = getenv("PATH");
    std::istringstream folders(path ? path : "/usr/bin:/bin");
    for (std::string folder; std::getline(folders, folder, ':');) {
        const std::string program = folder + '/' + std::string(name);
        if (folder.starts_with('/') && access(program.c_str(), X_OK) == 0)
            return suite_path(program);
    }
    return u"";
}

}  // namespace platform
