#include "platform/dialup/dialup.h"

#include <fcntl.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "platform/files/names.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

std::string folder() { return root_folder() + "/dialup"; }
std::string service() { return folder() + "/service"; }
std::string phone_book() { return folder() + "/phonebook"; }

std::string folded(const std::u16string& name) {
    std::string text = to_utf8(upper_case(name));
    std::replace(text.begin(), text.end(), '/', '_');  // it becomes a file name
    return text;
}

std::string line_file(const std::u16string& name) {
    return folder() + "/" + folded(name) + ".line";
}

// One record a line, fields separated by tabs.
std::vector<std::u16string> fields(const std::string& line) {
    std::vector<std::u16string> found;
    std::istringstream in(line);
    for (std::string field; std::getline(in, field, '\t');) found.push_back(to_utf16(field));
    return found;
}

std::string field(const std::u16string& text) {
    std::string out = to_utf8(text);
    std::erase_if(out, [](char c) { return c == '\t' || c == '\n'; });
    return out;
}

std::vector<DialEntry> read_phone_book() {
    std::vector<DialEntry> entries;
    std::ifstream in(phone_book());
    for (std::string line; std::getline(in, line);) {
        const std::vector<std::u16string> part = fields(line);
        if (part.size() != 7) continue;
        DialEntry entry{part[0], part[1], part[2], part[3]};
        scan(part[4].c_str(), u"%u", &entry.protocol);
        scan(part[5].c_str(), u"%u", &entry.framing);
        scan(part[6].c_str(), u"%u", &entry.options);
        entries.push_back(entry);
    }
    return entries;
}

// The lock belongs to the open file, which the service inherits as its output: it lasts as long as
// the service does.
bool lock_line(int file) {
    struct flock whole{};
    whole.l_type = F_WRLCK;
    return fcntl(file, F_OFD_SETLK, &whole) == 0;
}

bool is_locked(int file) {
    struct flock whole{};
    whole.l_type = F_RDLCK;
    return fcntl(file, F_OFD_GETLK, &whole) == 0 && whole.l_type != F_UNLCK;
}

// Starts the service with the given files as input and output; -1 when that fails.
pid_t start_service(const char* task, int input, int output) {
    const std::string program = service();
    const pid_t pid = fork();
    if (pid != 0) return pid;
    setsid();
    dup2(input, STDIN_FILENO);
    dup2(output, STDOUT_FILENO);
    execl(program.c_str(), program.c_str(), task, static_cast<char*>(nullptr));
    _exit(127);
}

}  // namespace

std::optional<std::vector<DialDevice>> dial_devices() {
    int ends[2];
    if (access(service().c_str(), X_OK) != 0) return std::vector<DialDevice>();
    if (pipe2(ends, O_CLOEXEC) != 0) return std::nullopt;
    const pid_t pid = start_service("devices", STDIN_FILENO, ends[1]);
    close(ends[1]);
    std::string text;
    char block[4096];
    for (ssize_t n; (n = read(ends[0], block, sizeof block)) > 0;) text.append(block, n);
    close(ends[0]);
    int status = 1;
    if (pid > 0) waitpid(pid, &status, 0);
    if (status != 0) return std::nullopt;
    std::vector<DialDevice> devices;
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);) {
        const std::vector<std::u16string> part = fields(line);
        if (part.size() == 2) devices.push_back({part[0], part[1]});
    }
    return devices;
}

std::optional<DialEntry> find_dial_entry(const std::u16string& name) {
    for (const DialEntry& entry : read_phone_book()) {
        if (folded(entry.name) == folded(name)) return entry;
    }
    return std::nullopt;
}

bool save_dial_entry(const DialEntry& entry) {
    std::vector<DialEntry> entries = read_phone_book();
    std::erase_if(entries,
                  [&](const DialEntry& old) { return folded(old.name) == folded(entry.name); });
    entries.push_back(entry);
    std::ostringstream out;
    for (const DialEntry& e : entries) {
        out << field(e.name) << '\t' << field(e.phone) << '\t' << field(e.device_type) << '\t'
            << field(e.device) << '\t' << e.protocol << '\t' << e.framing << '\t' << e.options
            << '\n';
    }
    return make_folders(folder()) && replace_file(phone_book(), out.str());
}

bool dial(const DialEntry& entry, const std::u16string& number, const std::u16string& user,
          const std::u16string& password) {
    if (access(service().c_str(), X_OK) != 0) return false;
    const int line = open(line_file(entry.name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (line < 0) return false;
    int ends[2];
    if (!lock_line(line) || ftruncate(line, 0) != 0 ||
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) {
        close(line);
        return false;
    }
    const pid_t pid = start_service("dial", ends[0], line);
    // hang_up() expects this in the first line. The service prints nothing before it has its task.
    if (pid > 0) dprintf(line, "pid %d\n", pid);
    close(line);
    close(ends[0]);
    const std::string task = field(entry.device) + "\n" + field(number) + "\n" + field(user) +
                             "\n" + field(password) + "\n";
    const bool told = pid > 0 && send(ends[1], task.data(), task.size(), MSG_NOSIGNAL) > 0;
    close(ends[1]);
    return told;
}

DialState dial_state(const std::u16string& name) {
    DialState found;
    const int line = open(line_file(name).c_str(), O_RDONLY | O_CLOEXEC);
    const bool live = line >= 0 && is_locked(line);
    if (line >= 0) close(line);
    std::ifstream in(line_file(name));
    for (std::string text; std::getline(in, text) && !in.eof();) {
        pid_t ended = 0;
        if (!live && scan(text.c_str(), "pid %d", &ended) == 1 && ended > 1)
            waitpid(ended, nullptr, WNOHANG);
        scan(text.c_str(), "state %i", &found.state);
        std::u16string error_text;
        if (scan(text.c_str(), "error %u %u %[^\n]", &found.error, &found.extended_error,
                 &error_text) > 0) {
            found.error_text = error_text;
        }
    }
    if (!live) found.state = kDialDisconnected;
    return found;
}

void hang_up(const std::u16string& name) {
    const int line = open(line_file(name).c_str(), O_RDONLY | O_CLOEXEC);
    if (line < 0) return;
    pid_t pid = 0;
    std::ifstream in(line_file(name));
    std::string text;
    // The number is the service's only while the service holds the lock.
    if (is_locked(line) && std::getline(in, text) && scan(text.c_str(), "pid %d", &pid) == 1 &&
        pid > 1) {
        kill(pid, SIGTERM);
    }
    close(line);
}

}  // namespace platform
