#include "common/diagnostics/debug_output.h"

#include <fcntl.h>
#include <stdio.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "common/time/clocks.h"
#include "platform/files/paths.h"
#include "platform/registry/registry.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr int64_t kLookInterval = 1000;  // ms between looks at the setting

struct TraceSetting {
    std::atomic<bool> on = false;
    std::atomic<int64_t> next_look = 0;
    std::mutex lock;   // guards the file
    std::string file;  // native path, "" for none
};

TraceSetting& setting() {
    static TraceSetting& only = *new TraceSetting;
    return only;
}

void look_at_setting() {
    const auto value =
        platform::read_registry(platform::HKEY_LOCAL_MACHINE, u"SOFTWARE\\Zorvane", u"Trace file");
    const std::lock_guard guard(setting().lock);
    setting().file = platform::find_path(value ? value->text() : u"");
    setting().on = !setting().file.empty();
}

}  // namespace

void debug_text(std::u16string text) {
    text.resize(std::min<size_t>(text.size(), 1023));
    fputs(platform::to_utf8(text).c_str(), stderr);
}

int ZnAssert(const char* file, int line, const char* expression) {
    ZnTrace(u"%hs(%d), assertion failed (%hs)\r\n", file, line, expression ? expression : "");
    return 0;
}

bool is_nptrace_on() {
    const int64_t now = hqtime_now_ms();
    int64_t due = setting().next_look;
    if (now >= due && setting().next_look.compare_exchange_strong(due, now + kLookInterval)) {
        look_at_setting();
    }
    return setting().on;
}

void nptrace_text(std::u16string text) {
    text.resize(std::min<size_t>(text.size(), 511));
    const std::string line = platform::to_utf8(text);
    const std::lock_guard guard(setting().lock);
    // Appended in one piece: several programs write the same file.
    const int fd = open(setting().file.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (fd < 0) return;
    [[maybe_unused]] const ssize_t written = write(fd, line.data(), line.size());
    close(fd);
}

}  // namespace zn
