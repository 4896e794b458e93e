#include "programs/launcher/message.h"

#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <vector>

namespace launcher {
namespace {

bool is_set(const char* name) {
    const char* const value = getenv(name);
    return value && *value;
}

// Its exit code; 127 when there is no such program.
int run(const std::vector<std::string>& words) {
    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    const pid_t program = fork();
    if (program == 0) {
        execvp(arguments[0], arguments.data());
        _exit(127);
    }
    int status = 0;
    return program > 0 && waitpid(program, &status, 0) > 0 && WIFEXITED(status)
               ? WEXITSTATUS(status)
               : 127;
}

// Those come first that stay until they are read, and how they are closed means nothing.
bool show(const std::string& text) {
    return run({"zenity", "--error", "--text", text}) != 127 ||
           run({"xmessage", "-center", text}) != 127 || run({"notify-send", "Zorvane", text}) == 0;
}

void write_beside_package(const std::string& text) {
    char package[PATH_MAX] = {};
    if (readlink("/proc/self/exe", package, sizeof package - 1) <= 0) return;
    FILE* const file = fopen((std::string(package) + ".txt").c_str(), "wxe");
    if (!file) return;
    fprintf(file, "%s\n", text.c_str());
    fclose(file);
}

}  // namespace

void tell(const std::string& text) {
    fprintf(stderr, "%s\n", text.c_str());
    if (!is_set("DISPLAY") && !is_set("WAYLAND_DISPLAY")) return;
    if (fork() != 0) return;
    if (!show(text)) write_beside_package(text);
    _exit(0);
}

}  // namespace launcher
