// All that programs know of each other lies in the folder "windows" of the root:
//
//     starts           has a byte for each start of a program, so its length numbers them
//     program-17       the mailbox of program 17: a pipe. When nobody reads it, the program is dead
//     window-17825796  a top-level window of that program: a link whose target is its nameplate
//
// Each entry comes, changes and goes in one step, and the kernel keeps what waits in a pipe. So a
// program can be stopped or killed anywhere, and no other one waits for it or finds half of
// something. What the dead leave behind is swept away by those that start later.
#include "platform/windows/programs/mailboxes.h"

#include <errno.h>
#include <fcntl.h>
#include <signal.h>
#include <stdio.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <climits>
#include <utility>

#include "platform/files/entries.h"
#include "platform/files/root.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/utf.h"

namespace platform::windows {
namespace {

constexpr std::string_view kProgram = "program-";
constexpr std::string_view kWindow = "window-";
constexpr std::string_view kNewcomer = "new-";

const std::string& folder() {
    static const std::string& made = *[] {
        make_folder(root_folder() + "/windows");
        return new std::string(root_folder() + "/windows/");
    }();
    return made;
}

std::string path_of(std::string_view kind, uint32_t number) {
    return folder() + std::string(kind) + std::to_string(number);
}

struct Entry {
    std::string name;
    uint32_t number;
    bool complete;  // false for a name like "window-17.new"
};

std::vector<Entry> entries(std::string_view kind) {
    std::vector<Entry> found;
    for (const std::string& name : names_in(folder())) {
        if (!name.starts_with(kind)) continue;
        const char* end = name.data() + name.size();
        uint32_t number = 0;
        const auto read = std::from_chars(name.data() + kind.size(), end, number);
        if (read.ec == std::errc()) found.push_back({name, number, read.ptr == end});
    }
    return found;
}

class OpenFile {
 public:
    OpenFile(const std::string& path, int mode) : fd_(open(path.c_str(), mode | O_CLOEXEC, 0600)) {}
    ~OpenFile() {
        if (fd_ >= 0) close(fd_);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    int fd() const { return fd_; }
    int release() { return std::exchange(fd_, -1); }

 private:
    int fd_;
};

bool has_reader(const std::string& pipe) { return OpenFile(pipe, O_WRONLY | O_NONBLOCK).fd() >= 0; }

void sweep() {
    for (const std::string_view kind : {kProgram, kNewcomer}) {
        for (const Entry& entry : entries(kind)) {
            const std::string pipe = folder() + entry.name;
            if (!has_reader(pipe)) unlink(pipe.c_str());
        }
    }
    for (const Entry& entry : entries(kWindow)) {
        if (!program_lives(entry.number >> kIndexBits)) unlink((folder() + entry.name).c_str());
    }
}

// Returns how many starts there have been, this one included, or 0 on failure. The position after
// an appended byte tells its place even when many programs start at once.
uint32_t count_start() {
    const OpenFile starts(folder() + "starts", O_WRONLY | O_APPEND | O_CREAT);
    give_to_owner(folder() + "starts");
    if (starts.fd() < 0 || write(starts.fd(), ".", 1) != 1) return 0;
    return static_cast<uint32_t>(lseek(starts.fd(), 0, SEEK_CUR));
}

int mailbox = -1;
void (*receiver)(const Mail&);

void read_mailbox() {
    Mail mails[128];
    for (;;) {
        const ssize_t length = read(mailbox, mails, sizeof mails);
        if (length < 0 && errno != EINTR) return;
        for (ssize_t i = 0; i < length / ssize_t{sizeof(Mail)}; ++i) receiver(mails[i]);
    }
}

// The pipe gets its name as a mailbox only once this program has it open, because without a reader
// it would count as dead. 0 when the number is taken, or when another program's sweep took the new
// pipe for a dead one.
uint32_t open_mailbox(uint32_t start) {
    const std::string newcomer = path_of(kNewcomer, start);
    const uint32_t program = (start - 1) % kLastProgram + 1;
    if (mkfifo(newcomer.c_str(), 0600) != 0) return 0;
    OpenFile pipe(newcomer, O_RDWR);
    const bool named =
        pipe.fd() >= 0 && link(newcomer.c_str(), path_of(kProgram, program).c_str()) == 0;
    unlink(newcomer.c_str());
    if (!named) return 0;
    mailbox = pipe.release();
    return program;
}

// Holds back SIGPIPE, which would end this program when the reader dies between our open and our
// write.
bool write_unsignalled(int pipe, const Mail& mail) {
    sigset_t signal, before;
    sigemptyset(&signal);
    sigaddset(&signal, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signal, &before);
    const bool written = write(pipe, &mail, sizeof mail) == sizeof mail;
    if (!written && errno == EPIPE) {
        const timespec at_once{};
        sigtimedwait(&signal, nullptr, &at_once);
    }
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return written;
}

}  // namespace

uint32_t enter_programs(void (*receive)(const Mail&)) {
    receiver = receive;
    sweep();
    uint32_t program = 0;
    for (int tries = 0; tries < 100 && program == 0; ++tries) {
        const uint32_t start = count_start();
        if (start == 0) break;
        program = open_mailbox(start);
    }
    if (program == 0) {
        perror(folder().c_str());
        return 0;
    }
    // The thread runs until the program ends, so nothing that it uses is ever destroyed.
    wait_for_thread(read_mailbox).detach();
    return program;
}

bool send_mail(uint32_t program, const Mail& mail) {
    const OpenFile pipe(path_of(kProgram, program), O_WRONLY | O_NONBLOCK);
    return pipe.fd() >= 0 && write_unsignalled(pipe.fd(), mail);
}

bool program_lives(uint32_t program) { return has_reader(path_of(kProgram, program)); }

std::vector<uint32_t> living_programs() {
    std::vector<uint32_t> living;
    for (const Entry& entry : entries(kProgram)) {
        if (program_lives(entry.number)) living.push_back(entry.number);
    }
    return living;
}

void put_up(HWND window, const Nameplate& plate) {
    const std::string text = std::to_string(plate.thread) + '\n' + to_utf8(plate.class_name) +
                             '\n' + to_utf8(plate.title);
    const std::string path = path_of(kWindow, number_of(window));
    const std::string target(cut_utf8(text, PATH_MAX - 1));
    if (symlink(target.c_str(), path.c_str()) == 0 || errno != EEXIST) return;
    const std::string beside = path + ".new";
    if (symlink(target.c_str(), beside.c_str()) != 0) return;
    if (rename(beside.c_str(), path.c_str()) != 0) unlink(beside.c_str());
}

void take_down(HWND window) { unlink(path_of(kWindow, number_of(window)).c_str()); }

std::optional<Nameplate> read_nameplate(HWND window) {
    char target[PATH_MAX];
    const std::string path = path_of(kWindow, number_of(window));
    const ssize_t length = readlink(path.c_str(), target, sizeof target);
    if (length < 0 || !program_lives(program_of(window))) return std::nullopt;

    const std::string_view text(target, length);
    const size_t name = text.find('\n') + 1;
    const size_t title = text.find('\n', name) + 1;
    Nameplate plate{};
    std::from_chars(text.data(), text.data() + text.size(), plate.thread);
    if (name == 0 || title == 0) return std::nullopt;
    plate.class_name = to_utf16(text.substr(name, title - 1 - name));
    plate.title = to_utf16(text.substr(title));
    return plate;
}

std::vector<HWND> named_windows() {
    std::vector<HWND> windows;
    for (const Entry& entry : entries(kWindow)) {
        if (entry.complete) windows.push_back(reinterpret_cast<HWND>(uintptr_t{entry.number}));
    }
    std::sort(windows.begin(), windows.end());
    return windows;
}

}  // namespace platform::windows
