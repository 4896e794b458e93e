#include "common/diagnostics/trace.h"

#include <unistd.h>

#include "common/files/file_io.h"

namespace zn {
namespace {

constexpr size_t kMaxMessage = 4095;
constexpr uint32_t kMaxFile = 1 << 20;

struct Trace {
    FileIO file;
    int next_number = 0;
    uint32_t written = 0;
};

}  // namespace

void ftrace_text(std::u16string text) {
    thread_local Trace trace;
    if (text.size() > kMaxMessage) text.resize(kMaxMessage);
    const uint32_t size = text.size() * sizeof(char16_t);
    if (size == 0) return;
    if (trace.written + size > kMaxFile) trace.file.Close();
    if (!trace.file.IsOpen()) {
        const std::u16string path =
            platform::format(u"C:\\znthr%04d_%04d.txt", gettid(), trace.next_number);
        if (!trace.file.Open(path.c_str(), kFileWrite | kFileCreateAlways | kFileShareRead)) return;
        ++trace.next_number;
        trace.written = 0;
    }
    trace.written += trace.file.Write(text.data(), size);
}

}  // namespace zn
