#include "programs/launcher/message.h"

#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <vector>

namespace launcher {
namespace {

bool is_set(const char* name) {
    const char* const value = getenv(name);
    return value && *value;
}

// Whether the program exists and has shown its text. If it cannot show anything, it ends at once
// with an error. It may also end with an error when the user closes its window, but that is later.
bool shows(const std::vector<std::string>& words) {
    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    const auto begin = std::chrono::steady_clock::now();
    const pid_t program = fork();
    if (program == 0) {
        execvp(arguments[0], arguments.data());
        _exit(1);
    }
    int status = 1;
    if (program < 0 || waitpid(program, &status, 0) < 0) return false;
    return status == 0 || std::chrono::steady_clock::now() - begin > std::chrono::seconds(1);
}

// Tries those programs first whose message stays until it is read.
bool show(const std::string& text) {
    return shows({"zenity", "--error", "--text", text}) || shows({"xmessage", "-center", text}) ||
           shows({"notify-send", "Zorvane", text});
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
