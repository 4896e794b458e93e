#include "platform/programs/start.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace platform {

bool start_program(std::u16string_view path, const std::vector<std::u16string>& arguments) {
    const std::string program = find_path(path);
    if (program.empty() || access(program.c_str(), X_OK) != 0) return false;
    std::vector<std::string> texts{program};
    for (const std::u16string& argument : arguments) texts.push_back(to_utf8(argument));
    std::vector<char*> argv;
    for (std::string& text : texts) argv.push_back(text.data());
    argv.push_back(nullptr);

    int ends[2];  // tells whether the program runs: exec closes the pipe without a word
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    const pid_t pid = fork();
    if (pid == 0) {
        // A grandchild belongs to nobody here, so nobody has to wait for its end.
        setsid();
        const pid_t child = fork();
        if (child != 0) _exit(child < 0);
        execv(program.c_str(), argv.data());
        const char failed = 1;
        _exit(write(ends[1], &failed, 1) < 0 ? 126 : 127);
    }
    close(ends[1]);
    int status = 1;
    if (pid > 0) {
        while (waitpid(pid, &status, 0) < 0 && errno == EINTR) {
        }
    }
    char failed;
    const bool runs = status == 0 && read(ends[0], &failed, 1) == 0;
    close(ends[0]);
    return runs;
}

}  // namespace platform
