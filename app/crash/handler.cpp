// The heap and any lock may be broken when the handler runs. So it allocates nothing, and takes
// no lock but the loader's, in backtrace_symbols_fd.
#include "app/crash/handler.h"

#include <errno.h>
#include <execinfo.h>
#include <fcntl.h>
#include <limits.h>
#include <signal.h>
#include <string.h>
#include <unistd.h>

#include <atomic>
#include <charconv>
#include <chrono>

#include "services/identity/app_id.h"

namespace zn::crash {
namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};
constexpr int kMostFrames = 128;
// A program that hangs in its report would never be started again.
constexpr unsigned kSecondsForReport = 20;

// A text that is cut where it does not fit.
class Text {
 public:
    Text& add(std::string_view text) {
        length_ += text.copy(text_ + length_, sizeof text_ - 1 - length_);
        return *this;
    }
    Text& add(uint64_t number, size_t least_digits = 1, int base = 10) {
        char digits[20];
        const size_t count = std::to_chars(digits, std::end(digits), number, base).ptr - digits;
        for (size_t i = count; i < least_digits; ++i) add("0");
        return add({digits, count});
    }
    const char* c_str() const { return text_; }
    std::string_view view() const { return {text_, length_}; }

 private:
    char text_[PATH_MAX] = {};
    size_t length_ = 0;
};

// Prepared before any crash.
Text folder, first_line;
long zone_offset = 0;  // seconds
struct sigaction earlier[std::size(kSignals)];

void put(int file, std::string_view text) {
    for (ssize_t written; !text.empty(); text.remove_prefix(written)) {
        if ((written = write(file, text.data(), text.size())) <= 0) return;
    }
}

Text path_at(time_t utc) {
    using namespace std::chrono;
    const sys_seconds local{seconds(utc + zone_offset)};
    const year_month_day date{floor<days>(local)};
    const hh_mm_ss time{local - floor<days>(local)};
    Text path = folder;
    path.add("/").add(kNameStart).add(unsigned{date.month()}, 2).add("-");
    path.add(unsigned{date.day()}, 2).add("-").add(int{date.year()}, 4).add("(");
    path.add(time.hours().count(), 2).add(".").add(time.minutes().count(), 2).add(".");
    return path.add(time.seconds().count(), 2).add(")").add(kNameEnd);
}

// Programs that crash in the same second write different files: each names its file after the next
// second that is free.
int create_report() {
    for (time_t second = time(nullptr);; ++second) {
        const int file =
            open(path_at(second).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (file >= 0 || errno != EEXIST) return file;
    }
}

void put_heading(int file, const siginfo_t& info) {
    const ZNVER version = GetZnsVersion(GetZnAppId());
    Text text = first_line;
    text.add("\nVersion: ").add(version.major);
    for (uint32_t part : {version.minor, version.release, version.build, version.date}) {
        text.add(".").add(part);
    }
    text.add("\nSignal: SIG").add(sigabbrev_np(info.si_signo));
    // Only the kernel's own signals have an address.
    text.add("\nAddress: 0x")
        .add(info.si_code > 0 ? reinterpret_cast<uintptr_t>(info.si_addr) : 0, 1, 16);
    put(file, text.add("\nThread: ").add(gettid()).add("\n").view());
}

void put_stack(int file) {
    void* frames[kMostFrames];
    put(file, "\nStack:\n");
    backtrace_symbols_fd(frames, backtrace(frames, kMostFrames), file);
}

void put_maps(int file) {
    put(file, "\nMemory map:\n");
    const int maps = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    char piece[4096];
    for (ssize_t length; (length = read(maps, piece, sizeof piece)) > 0;) {
        put(file, {piece, static_cast<size_t>(length)});
    }
    close(maps);
}

void on_crash(int number, siginfo_t* info, void*) {
    static std::atomic_flag reporting;
    // A second thread that crashes waits here, until the first one has ended the program.
    while (reporting.test_and_set()) pause();
    alarm(kSecondsForReport);
    if (const int file = create_report(); file >= 0) {
        put_heading(file, *info);
        put_stack(file);
        put_maps(file);
        close(file);
    }
    remove_handler();
    raise(number);
}

}  // namespace

std::string program_line() { return std::string("Program: ") + program_invocation_short_name; }

void install_handler(const std::string& native_folder) {
    folder = Text().add(native_folder);
    first_line = Text().add(program_line());
    const time_t now = time(nullptr);
    if (tm local; localtime_r(&now, &local)) zone_offset = local.tm_gmtoff;
    void* frame;
    backtrace(&frame, 1);  // the first call loads a library

    struct sigaction action = {};
    action.sa_sigaction = on_crash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int number : kSignals) sigaddset(&action.sa_mask, number);
    for (size_t i = 0; i < std::size(kSignals); ++i) sigaction(kSignals[i], &action, &earlier[i]);
}

void remove_handler() {
    for (size_t i = 0; i < std::size(kSignals); ++i) sigaction(kSignals[i], &earlier[i], nullptr);
}

}  // namespace zn::crash
