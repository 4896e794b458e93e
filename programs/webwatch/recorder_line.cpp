#include "programs/webwatch/recorder_line.h"

#include <algorithm>

#include "platform/text/format.h"
#include "platform/text/scan.h"

namespace zn {
namespace {

std::u16string_view take(std::u16string_view& line, size_t count) {
    const std::u16string_view taken = line.substr(0, count);
    line.remove_prefix(taken.size());
    return taken;
}

// Takes a value, which begins with its opening quote, and everything up to the next item.
std::u16string take_value(std::u16string_view& line) {
    std::u16string value;
    take(line, 1);
    while (!line.empty()) {
        const char16_t next = take(line, 1)[0];
        if (next == u'"' && !line.starts_with(u'"')) break;
        if (next == u'"') take(line, 1);
        value += next;
    }
    take(line, std::min(line.find(u' '), line.size()));
    take(line, 1);
    return value;
}

std::u16string quoted(std::u16string_view value) {
    std::u16string text = u"\"";
    for (const char16_t c : value) text.append(c == u'"' ? 2 : 1, c);
    return text + u'"';
}

}  // namespace

RecorderAddress read_recorder_line(std::u16string_view line) {
    RecorderAddress recorder;
    while (!line.empty()) {
        const std::u16string_view key = take(line, 3);
        if (key == u"-a:") recorder.address = take_value(line);
        if (key == u"-i:") recorder.id = take_value(line);
        if (key == u"-w:") recorder.password = take_value(line);
        if (key == u"-p:") platform::scan(take_value(line).c_str(), u"%u", &recorder.port);
    }
    return recorder;
}

std::u16string write_recorder_line(const RecorderAddress& recorder) {
    return platform::format(u"-a:%s -p:\"%u\" -i:%s -w:%s", quoted(recorder.address), recorder.port,
                            quoted(recorder.id), quoted(recorder.password));
}

}  // namespace zn
