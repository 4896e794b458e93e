#include "common/diagnostics/debug_output.h"

#include <stdio.h>
#include <stdlib.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "common/files/file_io.h"
#include "common/time/clocks.h"
#include "platform/programs/assertion.h"
#include "platform/registry/registry.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr int64_t kLookInterval = 1000;  // ms between looks at the setting

struct TraceSetting {
    std::atomic<bool> on = false;
    std::atomic<int64_t> next_look = 0;
    std::mutex lock;      // guards the file
    std::u16string file;  // its path, "" for none
};

TraceSetting& setting() {
    static TraceSetting& only = *new TraceSetting;
    return only;
}

void look_at_setting() {
    const auto value =
        platform::read_registry(platform::HKEY_LOCAL_MACHINE, u"SOFTWARE\\Zorvane", u"Trace file");
    const std::lock_guard guard(setting().lock);
    setting().file = value ? value->text() : u"";
    setting().on = !setting().file.empty();
}

}  // namespace

void debug_text(std::u16string text) {
    text.resize(std::min<size_t>(text.size(), 1023));
    fputs(platform::to_utf8(text).c_str(), stderr);
}

int ZnAssert(const char* file, int line, const char* expression) {
    ZnTrace(u"%hs(%d), assertion failed (%hs)\r\n", file, line, expression ? expression : "");
    static std::atomic<bool> asking = false;
    if (asking.exchange(true)) return 0;
    const platform::AssertionAnswer answer =
        platform::ask_about_assertion(platform::format(u"%hs(%d)", file, line));
    asking = false;
    if (answer == platform::AssertionAnswer::kAbort) abort();
    return answer == platform::AssertionAnswer::kRetry;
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
    constexpr uint32_t kFlags = kFileWrite | kFileAppend | kFileShareRead | kFileShareWrite;
    const char16_t* path = setting().file.c_str();
    FileIO file;
    if (file.Open(path, kFlags) || file.Open(path, kFlags | kFileCreateNew)) {
        file.Write(line.data(), line.size());
    }
}

}  // namespace zn
