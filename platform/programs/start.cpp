#include "platform/programs/start.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

// In the child of a fork, where other threads' locks may stay held for ever: system calls only. A
// grandchild belongs to nobody here, so nobody has to wait for its end.
[[noreturn]] void become(char* const* argv, char* const* envp, const char* folder, int failures) {
    setsid();
    const pid_t child = fork();
    if (child == 0 && chdir(folder) == 0) execve(argv[0], argv, envp);
    const char failed = 1;
    _exit(child <= 0 && write(failures, &failed, 1) == 1);
}

// The other program is on the same PC: a root that is named from this program's working folder
// would be another one.
std::vector<std::string> environment() {
    constexpr std::string_view kRoot = "ZORVANE_ROOT=";
    std::vector<std::string> settings{std::string(kRoot) + root_folder()};
    for (char** setting = environ; *setting; ++setting) {
        if (!std::string_view(*setting).starts_with(kRoot)) settings.emplace_back(*setting);
    }
    return settings;
}

std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (std::string& text : texts) list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

}  // namespace

bool start_program(std::u16string_view path, const std::vector<std::u16string>& arguments) {
    const std::string program = find_path(path), folder = find_path(kProgramFolder);
    if (program.empty()) return false;
    std::vector<std::string> texts{program};
    for (const std::u16string& argument : arguments) texts.push_back(to_utf8(argument));
    std::vector<std::string> settings = environment();
    const std::vector<char*> argv = pointers(texts), envp = pointers(settings);

    int ends[2];  // exec closes the pipe without a word
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    const pid_t pid = fork();
    if (pid == 0) become(argv.data(), envp.data(), folder.c_str(), ends[1]);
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

}  // namespace platform
